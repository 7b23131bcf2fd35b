import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import * as dates from './dates.ts';

// Some of the days below are others in other zones.
process.env.TZ = 'UTC';
const now = new Date(2025, 2, 5, 15, 0);
const at = (text: string) => new Date(`${text.includes('T') ? text : `2025-03-05T${text}`}:00`);

beforeAll(() => {
  vi.useFakeTimers({ now });
  setupI18n([], { language: 'en' });
});
afterAll(() => void vi.useRealTimers());

it.each([
  [1e9, 1e12],
  [1.7e12, 1.7e12],
  [1e12, 1e15],
  [1e12 + 1, 1e12 + 1],
])('takes the moment %d as %d ms', (timestamp, ms) => expect(dates.toMilliseconds(timestamp)).toBe(ms));

it.each([
  [0, '0s'],
  [59.9, '59s'],
  [60, '1m'],
  [303, '5m 3s'],
  [3599, '59m 59s'],
  [3600.9, '1h'],
  [7260, '2h 1m'],
  [90_061, '25h 1m'],
  [-5, '0s'],
  [Number.NaN, '0s'],
])('writes %d seconds as "%s"', (seconds, text) => expect(dates.formatDurationCompact(seconds)).toBe(text));

it.each([
  ['00:30', '12:30 am'],
  ['09:05', '9:05 am'],
  ['12:00', '12:00 pm'],
  ['23:59', '11:59 pm'],
])('writes the clock of %s as "%s"', (time, text) => expect(dates.formatClock(at(time))).toBe(text));

it.each([
  ['de', 'Dezember'],
  ['ja', '12月'],
  ['zh-Hans', '12月'],
])('names a month in %s so that a day can stand beside it', (locale, month) =>
  expect(dates.formatMonth(new Date('2025-12-31'), locale)).toBe(month),
);

it('writes the clock of another zone', () => {
  expect(dates.formatClock(new Date('2000-01-01T15:00Z'), { timeZone: 'UTC' })).toBe('3:00 pm');
});

it.each([
  ['09:00', '10:30', '9:00 – 10:30 am'],
  ['11:00', '12:15', '11:00 am – 12:15 pm'],
])('writes the range from %s to %s as "%s"', (start, end, text) => expect(dates.formatClockRange(at(start), at(end))).toBe(text));

it.each<[string, Intl.DateTimeFormatOptions, string]>([
  ['en-US', { month: 'short', day: 'numeric' }, 'Mar 5, 9:05 am'],
  ['en-US', { dateStyle: 'medium' }, 'Mar 5, 2025, 9:05 am'],
  ['de-DE', { dateStyle: 'medium' }, '05.03.2025, 9:05 am'],
  ['ko-KR', { dateStyle: 'medium' }, '2025. 3. 5. 9:05 am'],
])('puts the clock behind the date of %s %o', (locale, options, text) =>
  expect(dates.formatDateWithClock(at('09:05'), locale, options)).toBe(text),
);

it.each([
  ['09:00', '10:30', '9:00 am - 10:30 am'],
  ['2025-03-03T09:00', '2025-03-03T10:30', 'Mar 3 9:00 am - 10:30 am'],
  ['2025-03-04T23:30', '00:30', 'Mar 4 11:30 pm - Today 12:30 am'],
  ['2024-12-31T23:00', '2025-01-01T01:00', 'Dec 31, 2024 11:00 pm - Jan 1 1:00 am'],
  ['2024-12-30T10:00', undefined, 'Dec 30, 2024 10:00 am'],
  ['never', '10:30', '10:30 am'],
  [undefined, undefined, ''],
])('writes a recap from %s to %s as "%s"', (start, end, text) => {
  expect(dates.formatRecapInterval(start ? at(start) : undefined, end ? at(end) : undefined, { locale: 'en-US', today: 'Today' })).toBe(
    text,
  );
});

it.each([
  [now.getTime() / 1000, 'Mar 5, 2025'],
  [now.getTime(), 'Mar 5, 2025'],
  [0, 'Jan 1, 1970'],
  ['soon', 'soon'],
  ['', 'Not set'],
  [null, 'Not set'],
])('writes the day of %s as "%s"', (value, text) => expect(dates.formatDate(value)).toBe(text));

it.each([
  ['CONNECTED', 'success'],
  ['inactive', 'neutral'],
  ['connected_error', 'danger'],
  ['reauth_required', 'warning'],
  [undefined, 'neutral'],
])('gives the status %s the tone "%s"', (status, tone) => expect(dates.statusTone(status)).toBe(tone));
