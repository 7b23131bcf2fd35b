import { expect, it } from 'vitest';
import { joinDictation } from './dictated-text.ts';

it.each([
  ['', 'The meeting is on Friday.', 'The meeting is on Friday.'],
  ['It is over.', 'We can go.', 'It is over. We can go.'],
  ['Dear all,\n', 'We can go.', 'Dear all,\nWe can go.'],
  ['He said “no!”', 'So we go.', 'He said “no!” So we go.'],
  ['/find ', 'The contract', '/find The contract'],
  ['', 'iPhone sales', 'iPhone sales'],
  ['Dear all,', '', 'Dear all,'],
  // Within a sentence
  ['Can you', 'Send the report tomorrow.', 'Can you send the report tomorrow'],
  ['Dear all, ', 'The meeting is over. We can go.', 'Dear all, the meeting is over. We can go.'],
  ['Is it', 'Friday?', 'Is it Friday?'],
  ['Of course', 'I’m there.', 'Of course I’m there'],
  ['Please ask', 'Anna about it.', 'Please ask Anna about it'],
  ['Please ask', 'The others.', 'Please ask the others'],
  ['We need', 'Milk and eggs.', 'We need milk and eggs'],
])('joins "%s" and "%s"', (draft, dictated, joined) => {
  expect(joinDictation(draft, dictated)).toBe(joined);
});

it.each([
  ['Yesterday', 'Gareth called.', 'Yesterday Gareth called'],
  ['The', 'Gareths of this world.', 'The gareths of this world'],
])('keeps the capital of the user’s terms in "%s" and "%s"', (draft, dictated, joined) => {
  expect(joinDictation(draft, dictated, ['Zorinth', 'Gareth'])).toBe(joined);
});
