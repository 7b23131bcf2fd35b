import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { formatRelativeTime } from './relative-time.ts';

process.env.TZ = 'UTC';
beforeAll(() => void setupI18n([], { language: 'en' }));

const now = Date.parse('2025-03-05T15:00:00Z');
const at = (text: string) => Date.parse(`${text}Z`);

it.each([
  [0, ''],
  [Number.NaN, ''],
  [now + 60_000, 'Just now'],
  [now - 59_000, 'Just now'],
  [(now - 61_000) / 1000, '1m ago'],
  [at('2025-03-05T12:01'), '2h ago'],
  [at('2025-03-05T00:30'), '12:30 am'],
  [at('2025-03-04T16:30'), 'Yesterday'],
  [at('2025-03-03T23:59'), 'Mar 3'],
  [at('2024-12-31T23:59'), 'Dec 31, 2024'],
])('tells when %d was as "%s"', (timestamp, text) => {
  expect(formatRelativeTime(timestamp, 'en', now)).toBe(text);
});

it('counts the days of the given zone', () => {
  const options = { timeZone: 'Pacific/Auckland' };
  expect(formatRelativeTime(at('2025-03-05T10:30'), 'en', now, options)).toBe('Yesterday');
  // The day when clocks are put back has 25 hours.
  const berlin = { timeZone: 'Europe/Berlin' };
  expect(formatRelativeTime(at('2025-10-25T21:30'), 'en', at('2025-10-26T22:45'), berlin)).toBe('Yesterday');
  expect(formatRelativeTime(0, 'en', now, { fallback: 'justNow' })).toBe('Just now');
});

it.each([
  ['ja', '2分前'],
  ['zh-Hant', '2分鐘前'],
  ['ko', '2분 전'],
])('has blanks in %s only where the language has some', (locale, text) => {
  expect(formatRelativeTime(now - 120_000, locale, now)).toBe(text);
});
