import { expect, it } from 'vitest';
import { firstDeadline } from '../todos/recurrence.ts';
import { readMoment, readRepeat } from './moments.ts';

/** A Wednesday. */
const NOW = new Date(2027, 0, 13, 10).getTime() / 1000;

function read(said: string) {
  const { recurrence = '', first = said } = readRepeat(said) ?? {};
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const when = readMoment(first, NOW, zone, true) ?? readMoment(`${first} tomorrow`, NOW, zone, true);
  const at = new Date(firstDeadline(when?.at ?? 0, recurrence) * 1000);
  return [recurrence, at.toLocaleString('sv').slice(5, 16), when?.rest];
}

it.each([
  ['recycling every second Thursday, starting tomorrow'],
  ['water the plants Tuesdays and Fridays'],
  ['every other day starting tomorrow, 8 in the morning'],
  ['call sheet by 6 every evening, Monday to Saturday'],
  ['feed the cat Monday to Thursday at 19:00'],
  ['emergency lighting test, every three months, next one 1 April'],
  ['furnace filter every 6 months'],
  ['first Monday of the month, 9am, extinguishers'],
  ['payroll every other Friday'],
  ['payroll every other Friday, starting this week'],
  ["payroll hours every other friday by 3, next one's the 22nd"],
  ['recycling every other tuesday, starts next week'],
  ["new batteries every 6 months, let's start 1 feb"],
  ['Gift Aid forms every three months, next on the 31st of March'],
  ['pay the cleaner every Monday starting 1 April'],
  ['worm the dog every three months from 1 April'],
  ['worm paste every three months, first time on 1 June'],
  ['clean the bathroom every second saturday, starting with this one'],
  ['pills twice a day'],
  ['run three times a week'],
])('reads “%s”', (said) => console.log(said, '->', JSON.stringify(read(said))));
