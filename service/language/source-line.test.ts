import { expect, it } from 'vitest';
import { sourceLine } from './source-line.ts';

const TUESDAY = Date.UTC(2026, 11, 29, 11, 4) / 1000;
const DAY = 24 * 60 * 60;
const LINK = '[Design review](zelu://listening/recap?listening_chat_id=1)';

it.each([
  ['the weekday and the time within a week', 6, `Ana ${LINK} Tue, 11:04 am`],
  ['the date after a week', 7, `Ana ${LINK} Tue, Dec 29, 2026`],
])('tells who said it, where, and %s', (_, days, line) => {
  expect(sourceLine({ by: 'Ana', place: LINK, at: TUESDAY }, TUESDAY + days * DAY, 'UTC')).toBe(line);
});

it.each([
  [{ by: 'You', place: 'in “Travel”', at: TUESDAY }, 'You, in “Travel”, Tue, 11:04 am'],
  [{ by: 'You', place: `about ${LINK}`, at: TUESDAY }, `You, about ${LINK} Tue, 11:04 am`],
  [{ at: TUESDAY }, 'Tue, 11:04 am'],
  [{ place: LINK }, LINK],
])('keeps apart what no link does: %j', (origin, line) => {
  expect(sourceLine(origin, TUESDAY, 'UTC')).toBe(line);
});
