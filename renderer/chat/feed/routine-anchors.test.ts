/*
 * Checks the order of the clues: words for listening or an empty text win even over a next run,
 * then a next run or clock time means schedule, and the rest are events.
 */
import { expect, it } from 'vitest';
import { triggerKindOfText } from './routine-anchors.ts';

it.each([
  ['When you start listening at 9:30', 0, 'listening'],
  ['聆聽時', 0, 'listening'],
  ['', 1, 'listening'],
  ['Every day at 9:30', 0, 'schedule'],
  ['每天 9：30', 0, 'schedule'],
  ['Fridays, 7pm', 0, 'schedule'],
  ['每天9点', 0, 'schedule'],
  ['After a new mail', 0, 'event'],
  ['On workdays', 1, 'schedule'],
  ['10 amazing things', null, 'event'],
])('takes "%s" with the next run at %s for "%s"', (text, nextRunAt, kind) => {
  expect(triggerKindOfText(text, nextRunAt)).toBe(kind);
});
