import { DAY_SECONDS, dayOf, formatterIn, toWall } from '../../common/wall-clock.ts';

/** Days and times in words. */

export { DAY_SECONDS, dayOf, fromWall, toWall } from '../../common/wall-clock.ts';

const RELATIVE_DAYS: Record<number, string> = { [-1]: 'yesterday', 0: 'today', 1: 'tomorrow' };

/** The day in words: "Thursday, December 31" or "Thu, Dec 31", with the year where it is another one. */
export function describeDay(moment: number, now: number, timeZone: string, names: 'long' | 'short' = 'long'): string {
  const isOtherYear = toWall(moment, timeZone).getUTCFullYear() !== toWall(now, timeZone).getUTCFullYear();
  const year = isOtherYear ? 'numeric' : undefined;
  return formatterIn(timeZone, { weekday: names, month: names, day: 'numeric', year }).format(moment * 1000);
}

export function describeClock(moment: number, timeZone: string): string {
  return formatterIn(timeZone, { hour: 'numeric', minute: '2-digit', hourCycle: 'h12' })
    .format(moment * 1000)
    .replace(/\s([AP]M)$/, (_, period: string) => ` ${period.toLowerCase()}`);
}

/** A moment in words that leave no doubt: "tomorrow, Thursday, December 31, at 10:00 am". */
export function describeMoment(moment: number, now: number, timeZone: string): string {
  const days = (dayOf(toWall(moment, timeZone)).getTime() - dayOf(toWall(now, timeZone)).getTime()) / 1000 / DAY_SECONDS;
  const relative = RELATIVE_DAYS[days];
  return `${relative ? `${relative}, ` : ''}${describeDay(moment, now, timeZone)}, at ${describeClock(moment, timeZone)}`;
}
