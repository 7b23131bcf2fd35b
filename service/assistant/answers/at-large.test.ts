/*
 * Checks how questions that name no thing are split into a state and the rest, and that others are
 * left alone.
 */
import { expect, it } from 'vitest';
import { readAtLarge } from './at-large.ts';

it.each([
  ['What’s still open right now?', 'open', ' right now'],
  ['What else is new since Monday', 'new', ' since Monday'],
  ['And what’s coming up next?', 'next', ''],
  ['Is there anything planned for Friday', 'planned', ' for Friday'],
  ['Do I have anything on tomorrow', 'on', ' tomorrow'],
  ['What do I have tomorrow', 'tomorrow', ''],
])('%s', (question, state, rest) => {
  // The rest keeps its closing question mark, which the trailing \W* lets pass.
  expect(readAtLarge(question)).toMatchObject({ state, rest: expect.stringMatching(new RegExp(`^${rest}\\W*$`)) });
});

it('finds no state where a question names somebody', () => {
  expect(readAtLarge('When does Anna start?')).toBeUndefined();
});
