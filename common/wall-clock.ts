/** Moments as the clock on the user's wall shows them. Moments are in seconds, and times on the wall are dates whose UTC fields count. */

export const DAY_SECONDS = 24 * 60 * 60;

/** The zone, or that of this computer where the device doesn't say or names an unknown one. */
export function formatterIn(timeZone: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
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
    lastClock = { timeZone, clock: formatterIn(timeZone, { ...fields, hourCycle: 'h23' }) };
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
