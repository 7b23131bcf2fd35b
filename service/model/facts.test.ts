import { expect, it } from 'vitest';
import { inventsFacts } from './facts.ts';

const GIVEN =
  'Carla: The kitchen costs four thousand dollars, and it comes on the 12th of April. Ask Mr. Novak. The painter comes on the twentieth.';

it.each([
  ['The kitchen costs $4,000 and comes on April 12.', false],
  ['Die Küche kommt am 12. April und kostet 4000 Dollar.', false],
  ['La cuisine arrive le 12 avril.', false],
  ['Carla said that Novak knows more.', false],
  ['The painter comes on April 20.', false],
  ['It costs $5,000.', true],
  ['Sie kommt am 12. Mai.', true],
  ['It comes on Friday.', true],
  ['Peter said so.', true],
  ['Ask Mr. Nowak.', true],
])('knows whether "%s" makes something up', (text, isInvented) => {
  expect(inventsFacts(text, GIVEN)).toBe(isInvented);
});
