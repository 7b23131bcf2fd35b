import { expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { formatGreeting, timezoneOffsetMs, zonedClock } from './greeting.ts';

setupI18n([], { language: 'en' });

const greet = (date: string, hour: number, name: string) =>
  formatGreeting(zonedClock(Date.parse(`${date}T00:00Z`) + hour * 3_600_000, 'UTC'), name);

const [MONDAY, WEDNESDAY, THURSDAY, FRIDAY, SATURDAY] = ['2026-05-04', '2026-05-06', '2026-05-07', '2026-05-08', '2026-05-09'] as const;

it.each([
  [SATURDAY, 9, 'Mara', 'Enjoy your weekend.'],
  [SATURDAY, 23, ' ', 'Quiet night. Hello.'],
  [MONDAY, 11, 'Mara', 'New week. Good morning.'],
  [MONDAY, 4, '', 'Quiet night. Hello.'],
  [FRIDAY, 20, ' Mara ', 'Happy Friday, Mara.'],
  [FRIDAY, 20, ' ', 'Happy Friday.'],
  [WEDNESDAY, 14, '', 'Long light. Good afternoon.'],
])('on %s at %i greets "%s"', (date, hour, name, greeting) => {
  expect(greet(date, hour, name)).toBe(greeting);
});

it('says the same all morning, and something else on the next one', () => {
  const morning = greet(WEDNESDAY, 5, '$& {{x}}');
  expect(greet(WEDNESDAY, 10, '$& {{x}}')).toBe(morning);
  expect(greet(THURSDAY, 9, '$& {{x}}')).not.toBe(morning);
  const days = ['2026-05-05', WEDNESDAY, THURSDAY].map((date) => greet(date, 9, '$& {{x}}'));
  expect(days.toSorted()).toEqual(['A fresh start. Good morning.', 'Good morning, $& {{x}}.', "New day. Let's begin."]);
  expect(new Set(days.map((_, index) => greet(`2026-05-0${index + 5}`, 9, ''))).size).toBe(2);
});

it.each([
  ['Asia/Kolkata', 19_800_000],
  ['America/Los_Angeles', -28_800_000],
  ['UTC', 0],
])('knows how far %s is ahead', (zone, offset) => {
  expect(timezoneOffsetMs(Date.UTC(2026, 0, 1), zone)).toBe(offset);
});
