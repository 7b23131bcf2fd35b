import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { formatChatCardTimestamp, formatChatTimestamp } from './chat-timestamps.ts';

process.env.TZ = 'UTC';
beforeAll(() => void setupI18n([], { language: 'en' }));

const now = Date.parse('2025-03-05T15:00:00Z');

it.each([
  ['2025-03-05T00:05', '12:05 am'],
  ['2025-03-04T23:50', 'Yesterday 11:50 pm'],
  ['2025-03-03T09:00', 'Mar 3, 9:00 am'],
  ['2024-03-05T15:00', 'Mar 5, 2024, 3:00 pm'],
])('writes the time of a message of %s as "%s"', (time, text) => {
  const timestamp = Date.parse(`${time}Z`);
  expect([timestamp, timestamp / 1000].map((each) => formatChatTimestamp(each, 'en', now))).toEqual([text, text]);
});

it('has no text for a message without a time', () => {
  expect([0, -1, Number.NaN].map((each) => formatChatTimestamp(each, 'en', now))).toEqual(['', '', '']);
});

it.each([
  [now - 300_000, '5m ago'],
  [` ${(now - 300_000) / 1000} `, '5m ago'],
  [now + 3_600_000, 'Today, 4:00 pm'],
  [(now + 64_800_000) / 1000, 'Tomorrow, 9:00 am'],
  [now + 5 * 86_400_000, 'Mar 10, 3:00 pm'],
  [' Next Monday ', 'Next Monday'],
  ['2025', '2025'],
  [undefined, ''],
  [1e300, ''],
])('shows the time %j of a card as "%s"', (value, text) => expect(formatChatCardTimestamp(value, 'en', now)).toBe(text));

it('writes no comma between day and clock where the language has none', () => {
  expect(formatChatCardTimestamp(now + 5 * 86_400_000, 'ja', now)).toBe('3月10日 3:00 pm');
});
