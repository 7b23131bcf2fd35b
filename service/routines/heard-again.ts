import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { isSchedule, type When } from './plan.ts';
import { nextTime } from './schedule.ts';

/** How far a run has to look ahead, so that nothing comes before the next one tells of it. */

const HALF_DAY_SECONDS = 12 * 60 * 60;

/** When the day begins on which a routine works again, `later` seconds after that; that isn't today. */
export function untilNextDay(when: When, time: number, timeZone: string, later = 0): number {
  const tomorrow = fromWall(dayOf(toWall(time, timeZone), 1), timeZone);
  if (!isSchedule(when)) return tomorrow;
  return Math.max(tomorrow, fromWall(dayOf(toWall(nextTime(when, time, timeZone) + later, timeZone)), timeZone));
}

/** Who hears of their meetings at eight has to hear of what begins at seven tomorrow, and in the evening of all that is tomorrow. */
export function untilHeardAgain(when: When, time: number, timeZone: string): number {
  const day = untilNextDay(when, time, timeZone, HALF_DAY_SECONDS);
  return isSchedule(when) ? Math.max(day, nextTime(when, time, timeZone)) : day;
}
