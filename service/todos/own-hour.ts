import { DAY_SECONDS, dayOf, toWall } from '../language/wall-clock.ts';
import { EVENING, MORNING } from '../language/when.ts';

const TIMES_OF_DAY = [MORNING, EVENING].map((minutes) => minutes * 60 * 1000);

/** Whether it is due at an hour of its own: "leave at five past three". */
export function hasOwnHour(deadline: number, timeZone: string): boolean {
  const wall = toWall(deadline, timeZone);
  return !TIMES_OF_DAY.includes(wall.getTime() - dayOf(wall).getTime());
}

const GONE_SECONDS = 1.5 * DAY_SECONDS;

/** Whether its moment has gone: nobody leaves at five past three two days later, but the train can still be booked. */
export const hasGone = (deadline: number, now: number, timeZone: string): boolean =>
  deadline < now - GONE_SECONDS && hasOwnHour(deadline, timeZone);
