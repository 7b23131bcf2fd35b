/*
 * Checks that the look read from a question accepts a text that could answer it, and turns down
 * one that merely shares its words.
 */
import { expect, it } from 'vitest';
import { lookOf } from './answer-looks.ts';

// "How much flour" wants a number, so "two bags" will do. In "How much is the sofa?" no thing
// follows "much", so only money counts.
it.each([
  ["What is Ada's cat called?", "Ada's cat has a limp.", false],
  ["What is Ada's cat called?", "Ada's cat sees the vet on Monday.", false],
  ["What is Ada's cat called?", 'Her cat Biscuit has a limp.', true],
  ['What size shoe does Bob take?', "Bob's shoes are wet, and he's cross.", false],
  ['What size shoe does Bob take?', 'Bob takes a 44.', true],
  ['Where is the spare key?', 'The spare key is with Rosa.', true],
  ['What size are his shirts?', 'Shirts in L, always.', true],
  ['How much flour is left?', 'There are two bags of flour.', true],
  ['How much is the sofa?', 'There are two sofas.', false],
  ['How much is the sofa?', 'The sofa is 480 euros.', true],
  ['Which day suits her?', 'Any Friday suits her.', true],
  ['How long can I park there?', 'You can park there for 2 euros.', false],
])('%s %s', (question, text, isAnswer) => {
  expect(lookOf(question)?.test(text)).toBe(isAnswer);
});
