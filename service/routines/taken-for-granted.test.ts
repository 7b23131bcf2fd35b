/*
 * Checks that an order loses the ending that only says when to stay silent, and that similar words
 * stay where they carry the order itself.
 */
import { expect, it } from 'vitest';
import { withoutTakenForGranted } from './taken-for-granted.ts';

// Punctuation before the cut stays, as the comma after “due” shows, but no space may remain at the
// end, since `toBe` compares exactly.
it.each([
  ['Every day at 5 remind me of the log, unless I’ve already told you it’s written', 'Every day at 5 remind me of the log'],
  ['Remind me at noon on Mondays to water the ferns if I haven’t told you I did', 'Remind me at noon on Mondays to water the ferns'],
  ['Fridays at 3 the open questions. If there are none, leave me alone.', 'Fridays at 3 the open questions.'],
  ['Every morning at 8 what’s due, otherwise say nothing', 'Every morning at 8 what’s due,'],
  ['Each evening tell me who hasn’t answered. If everybody has, I don’t need to hear it', 'Each evening tell me who hasn’t answered.'],
])('of “%s”, only “%s” says what to do', (order, own) => {
  expect(withoutTakenForGranted(order)).toBe(own);
});

// Here the silence or the condition is the very thing asked for, or, as in the last row, nothing
// stands before it.
it.each([
  'Tell me if nobody has answered my question',
  'Every Friday remind me to ask if the hall is done',
  'Remind me daily to say nothing about the party',
  'If I haven’t told you about lunch by noon',
])('keeps “%s”', (order) => {
  expect(withoutTakenForGranted(order)).toBe(order);
});
