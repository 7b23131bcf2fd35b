import { expect, it } from 'vitest';
import { withStart } from './spans.ts';

it.each([
  ['practise the harp tomorrow from 5 to 6', 'practise the harp tomorrow at 5'],
  ['rehearse on Sunday from 7 to 8 pm', 'rehearse on Sunday at 19:00'],
  ['swim on Friday from 11 to 1 pm', 'swim on Friday at 11'],
  ['ring the bank tomorrow between 9 and 12', 'ring the bank tomorrow at 9'],
  ['meet the landlord Monday, 3 to 4 pm', 'meet the landlord Monday, at 15:00'],
  ['sort the shed, Saturday 14:00-16:00', 'sort the shed, Saturday at 14:00'],
])('takes the beginning of what lasts: %s', (said, start) => {
  expect(withStart(said)).toBe(start);
});

it.each([
  'read the chapters from 2 to 4',
  'read the pages from 20 to 40 tomorrow',
  'read the chapters from 2 to 4 tomorrow at 5',
  'cook for 4 to 6 people tomorrow',
  'tomorrow ten to five ring Ben',
  'the train from Leeds to York on Friday',
])('leaves what is no span of time: %s', (said) => {
  expect(withStart(said)).toBe(said);
});
