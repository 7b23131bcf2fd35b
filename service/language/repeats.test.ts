import { expect, it } from 'vitest';
import { firstDeadline } from '../todos/recurrence.ts';
import { readMoment, readRepeat, splitTime } from './moments.ts';

/** A Wednesday. */
const NOW = new Date(2027, 0, 13, 10).getTime() / 1000;
const ZONE = Intl.DateTimeFormat().resolvedOptions().timeZone;

/** How often, and when first. */
function readTimes(said: string): string {
  const { recurrence, first } = readRepeat(said) ?? { first: said };
  const when = readMoment(first, NOW, ZONE, true) ?? readMoment(`${first} tomorrow`, NOW, ZONE, true);
  const at = new Date(firstDeadline(when?.at ?? 0, recurrence ?? '') * 1000);
  return `${recurrence ?? 'once'}, ${at.toLocaleString('sv').slice(5, 16)}`;
}

it.each([
  ['recycling every second Thursday, starting tomorrow', 'Every other Thursday, 01-14 09:00'],
  ['recycling every other tuesday, starts next week', 'Every other Tuesday, 01-19 09:00'],
  ['payroll every other Friday, starting this week', 'Every other Friday, 01-15 09:00'],
  ['payroll every other friday by 3, next one’s the 22nd', 'Every other Friday, 01-22 15:00'],
  ['pay the cleaner every Monday starting 1 April', 'Mondays, 04-05 09:00'],
  ['water the seedlings every other day at 8', 'Every 2 days, 01-14 08:00'],
  ['emergency lighting test, every three months, next one 1 April', 'Every 3 months, 04-01 09:00'],
  ['worm the dog every quarter from 1 April', 'Every 3 months, 04-01 09:00'],
  ['new batteries every 6 months, let’s start 1 feb', 'Every 6 months, 02-01 09:00'],
  ['water the plants tuesdays and fridays', 'Tuesdays and Fridays, 01-15 09:00'],
  ['call Mum every Monday, Wednesday and Friday at 18:00', 'Mondays, Wednesdays and Fridays, 01-13 18:00'],
  ['call sheet by 6 every evening, Monday to Saturday', 'Mondays to Saturdays, 01-13 18:00'],
  ['feed the cat Mondays to Thursdays at 19:00', 'Mondays to Thursdays, 01-13 19:00'],
  ['extinguishers, first Monday of the month, 9am', 'First Monday of the month, 02-01 09:00'],
  ['pay Rosa on the last Friday of every month', 'Last Friday of the month, 01-29 09:00'],
  ['pills twice a day', 'once, 01-14 09:00'],
  ['run three times a week', 'once, 01-14 09:00'],
  ['stretch every two hours', 'once, 01-14 09:00'],
])('reads how often and when first: “%s”', (said, times) => expect(readTimes(said)).toBe(times));

it.each([
  'Book the hotel from Monday to Thursday',
  'Move the call from Monday to Tuesday at 10',
  'Ask Ben about the first Monday in May',
  'The next one is better than the first',
])('takes no repetition from “%s”', (said) => expect(readRepeat(said)).toBeUndefined());

it('leaves only what is to be done', () => {
  expect(splitTime('Hours go in every other friday by 3, next one’s the 22nd')?.rest).toBe('Hours go in');
});
