/** Moments as the clock on the user's wall shows them. Moments are in seconds, and times on the wall are dates whose UTC fields count. */

export const DAY_SECONDS = 24 * 60 * 60;

/** The zone, or that of this computer where the device doesn't say or names an unknown one. */
function formatter(timeZone: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  try {
    return new Intl.DateTimeFormat('en-US', { ...options, timeZone: timeZone || undefined });
  } catch {
    return new Intl.DateTimeFormat('en-US', options);
  }
}

/** Making a clock takes much longer than reading it, and many readings follow one another in the same zone. */
let lastClock: { readonly timeZone: string; readonly clock: Intl.DateTimeFormat } | undefined;

function clockIn(timeZone: string): Intl.DateTimeFormat {
  if (lastClock?.timeZone !== timeZone) {
    const fields = { year: 'numeric', month: 'numeric', day: 'numeric', hour: 'numeric', minute: 'numeric', second: 'numeric' } as const;
    lastClock = { timeZone, clock: formatter(timeZone, { ...fields, hourCycle: 'h23' }) };
  }
  return lastClock.clock;
}

export function toWall(moment: number, timeZone: string): Date {
  const parts = clockIn(timeZone).formatToParts(moment * 1000);
  const of = (type: Intl.DateTimeFormatPartTypes) => Number(parts.find((part) => part.type === type)?.value);
  return new Date(Date.UTC(of('year'), of('month') - 1, of('day'), of('hour'), of('minute'), of('second')));
}

/** An hour that the change to summer time leaves out counts as the one after it. */
export function fromWall(wall: Date, timeZone: string): number {
  const shown = wall.getTime() / 1000;
  const offsetAt = (moment: number) => toWall(moment, timeZone).getTime() / 1000 - moment;
  const guesses = [shown - offsetAt(shown - DAY_SECONDS), shown - offsetAt(shown + DAY_SECONDS)];
  return guesses.find((guess) => guess + offsetAt(guess) === shown) ?? Math.max(...guesses);
}

/** Midnight of a day on the wall, so many days later. */
export const dayOf = (wall: Date, later = 0): Date =>
  new Date(Date.UTC(wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate() + later));

const RELATIVE_DAYS: Record<number, string> = { [-1]: 'yesterday', 0: 'today', 1: 'tomorrow' };

/** The day in words: "Thursday, December 31" or "Thu, Dec 31", with the year where it is another one. */
export function describeDay(moment: number, now: number, timeZone: string, names: 'long' | 'short' = 'long'): string {
  const isOtherYear = toWall(moment, timeZone).getUTCFullYear() !== toWall(now, timeZone).getUTCFullYear();
  const year = isOtherYear ? 'numeric' : undefined;
  return formatter(timeZone, { weekday: names, month: names, day: 'numeric', year }).format(moment * 1000);
}

export function describeClock(moment: number, timeZone: string): string {
  return formatter(timeZone, { hour: 'numeric', minute: '2-digit', hourCycle: 'h12' })
    .format(moment * 1000)
    .replace(/\s([AP]M)$/, (_, period: string) => ` ${period.toLowerCase()}`);
}

/** A moment in words that leave no doubt: "tomorrow, Thursday, December 31, at 10:00 am". */
export function describeMoment(moment: number, now: number, timeZone: string): string {
  const days = (dayOf(toWall(moment, timeZone)).getTime() - dayOf(toWall(now, timeZone)).getTime()) / 1000 / DAY_SECONDS;
  const relative = RELATIVE_DAYS[days];
  return `${relative ? `${relative}, ` : ''}${describeDay(moment, now, timeZone)}, at ${describeClock(moment, timeZone)}`;
}
