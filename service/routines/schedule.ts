import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';

/** At which full hour of which days something happens. Sunday is 0. */
export interface Schedule {
  readonly weekdays: readonly number[];
  readonly hour: number;
}

/** The first time after `after`, by the clock on the user's wall. In seconds. */
export function nextTime({ weekdays, hour }: Schedule, after: number, timeZone: string): number {
  const today = toWall(after, timeZone);
  for (let later = 0; later <= 7; later++) {
    const day = dayOf(today, later);
    const time = fromWall(new Date(day.getTime() + hour * 3_600_000), timeZone);
    if (time > after && weekdays.includes(day.getUTCDay())) return time;
  }
  throw new Error('A schedule needs a weekday');
}
