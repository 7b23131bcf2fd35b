import { expect, it } from 'vitest';
import { joinDictation } from './dictated-text.ts';

it.each([
  ['', 'the meeting is on friday', 'The meeting is on Friday'],
  ['Dear all,', 'the meeting', 'Dear all, the meeting'],
  ['It is over.', 'we can go', 'It is over. We can go'],
  ['Dear all,\n', 'we can go', 'Dear all,\nWe can go'],
  ['He said “no!”', 'so we go', 'He said “no!” So we go'],
  ['Tell ', 'ada', 'Tell ada'],
  ['/find ', 'the contract', '/find The contract'],
  ['', 'iPhone sales', 'iPhone sales'],
  ['Dear all,', '', 'Dear all,'],
])('joins "%s" and "%s"', (draft, dictated, joined) => {
  expect(joinDictation(draft, dictated)).toBe(joined);
});
