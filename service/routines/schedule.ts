import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';

/** At which times of which days something happens, by the clock on the user's wall. */
export interface Schedule {
  /** Sunday is 0. */
  readonly weekdays?: readonly number[];
  /** Days of each month, in place of weekdays. One that a month lacks is its last day. */
  readonly monthDays?: readonly number[];
  /** In minutes after midnight, the earliest first. */
  readonly times: readonly number[];
}

/** No schedule pauses longer than from the first of one month to the first of the next. */
const LONGEST_PAUSE_DAYS = 32;

function isOn({ weekdays, monthDays = [] }: Schedule, day: Date): boolean {
  if (weekdays) return weekdays.includes(day.getUTCDay());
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
