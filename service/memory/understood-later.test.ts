import { expect, it } from 'vitest';
import { lastingIn, pointsAtUnnamed } from './understood-later.ts';

it.each([
  ['The barn is sold. Can you let Ines know?', ['The barn is sold.']],
  ['Remember that the barn has a new roof.', ['The barn has a new roof.']],
  ['anyway. tom bought the barn on 3 May', ['tom bought the barn on 3 May']],
  // Questions, orders, scraps, and what was true for a day
  ['And what does the barn say?', []],
  ['Sold the barn, sadly, to a man with a trailer.', []],
  ['Sold the barn that leaked.', []],
  ['Back from the barn, exhausted.', []],
  ['Ask Tom if the barn is dry.', []],
  ['The barn is open today.', []],
  ['She called it a barn in front of everybody.', []],
  ['The barn won.', []],
  ['The garden is full of snails.', []],
])('keeps of "%s" what tells something of the barn later: %j', (passage, known) => {
  expect(lastingIn(passage, ['barn'], { isOwn: true })).toEqual(known);
});

it('leaves out what somebody else says of themselves', () => {
  const passage = 'I moved into the barn in May. The barn has two rooms.';
  expect(lastingIn(passage, ['barn'], { isOwn: false })).toEqual(['The barn has two rooms.']);
});

it.each([
  ['I’ll bring them to her.', true],
  ['I’ll do that on Monday.', true],
  ['I’ll find the keys and bring them.', false],
  ['I promise that I’ll call the bank.', false],
  ['I’ll ask Anna if she has time.', false],
])('knows whether "%s" points at what it doesn’t name: %s', (sentence, isPointing) => {
  expect(pointsAtUnnamed(sentence)).toBe(isPointing);
});
