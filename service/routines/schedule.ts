import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';

/** At which times of which days something happens, by the clock on the user's wall. */
export interface Schedule {
  /** Sunday is 0. */
  readonly weekdays?: readonly number[];
  /** Days of each month, in place of weekdays. One that a month lacks is its last day. */
  readonly monthDays?: readonly number[];
  /** Of the weekdays, only those at these places in each month: 1 is the first, and 5 the last. */
  readonly places?: readonly number[];
  /** Only in every second week: from the next one on, or in those with an even (0) or odd (1) number. */
  readonly everyOther?: 'next' | 0 | 1;
  /** In minutes after midnight, the earliest first. */
  readonly times: readonly number[];
}

/** No schedule pauses longer than from the first Monday of one month to that of the next. */
const LONGEST_PAUSE_DAYS = 36;

/** Counted from 1970, each beginning on a Monday. */
const weekOf = (day: Date) => Math.floor((dayOf(day).getTime() / 86_400_000 + 3) / 7);

const LAST_PLACE = 5;
function isInPlace(places: readonly number[], day: Date): boolean {
  const isLast = dayOf(day, 7).getUTCMonth() !== day.getUTCMonth();
  return places.includes(Math.ceil(day.getUTCDate() / 7)) || (isLast && places.includes(LAST_PLACE));
}

function isOn({ weekdays, monthDays = [], places, everyOther = 'next' }: Schedule, day: Date): boolean {
  const isOff = (places && !isInPlace(places, day)) || (everyOther !== 'next' && weekOf(day) % 2 !== everyOther);
  if (weekdays) return !isOff && weekdays.includes(day.getUTCDay());
  const isLast = dayOf(day, 1).getUTCDate() === 1;
  return monthDays.some((each) => each === day.getUTCDate() || (isLast && each > day.getUTCDate()));
}

function timesOn(schedule: Schedule, day: Date, timeZone: string): number[] {
  if (!isOn(schedule, day)) return [];
  return schedule.times.map((minutes) => fromWall(new Date(day.getTime() + minutes * 60_000), timeZone));
}

/** The first time after `after`. In seconds. */
export function nextTime(schedule: Schedule, after: number, timeZone: string): number {
  const today = toWall(after, timeZone);
  for (let later = 0; later <= LONGEST_PAUSE_DAYS; later++) {
    const next = timesOn(schedule, dayOf(today, later), timeZone).find((time) => time > after);
    if (next !== undefined) return next;
  }
  throw new Error('A schedule needs a day and a time');
}

/** The last time until `until`. In seconds. */
export function lastTime(schedule: Schedule, until: number, timeZone: string): number {
  const today = toWall(until, timeZone);
  for (let earlier = 0; earlier <= LONGEST_PAUSE_DAYS; earlier++) {
    const last = timesOn(schedule, dayOf(today, -earlier), timeZone).findLast((time) => time <= until);
    if (last !== undefined) return last;
  }
  throw new Error('A schedule needs a day and a time');
}

/** What is done every other week begins with the next one. */
export const begun = (schedule: Schedule, now: number, timeZone: string): Schedule =>
  schedule.everyOther === 'next'
    ? { ...schedule, everyOther: weekOf(toWall(nextTime(schedule, now, timeZone), timeZone)) % 2 === 0 ? 0 : 1 }
    : schedule;
