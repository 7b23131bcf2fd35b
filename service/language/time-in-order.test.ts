import { expect, it } from 'vitest';
import { withTimeInOrder } from './time-in-order.ts';

it.each([
  [
    'The roofers come on 12 March and the yard is full, so two days before that remind me to clear it',
    'The roofers come on 12 March and the yard is full, remind me two days before that to clear it',
  ],
  [
    'We fly on the 20th, so on the Friday before at noon remind me to pack',
    'We fly on the 20th, remind me on the Friday before at noon to pack',
  ],
  [
    'The kiln is cold by now and tomorrow at eight please remind me to empty it',
    'The kiln is cold by now, please remind me tomorrow at eight to empty it',
  ],
])('puts the time of a reminder behind what was told: %s', (said, meant) => {
  expect(withTimeInOrder(said)).toBe(meant);
});

it.each([
  'Tomorrow at eight remind me to empty the kiln',
  'The shop shuts at six, remind me to call them',
  'It is Ben’s birthday on Friday remind me to bake',
])('leaves a time where it belongs: %s', (said) => {
  expect(withTimeInOrder(said)).toBe(said);
});
