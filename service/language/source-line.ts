import { DAY_SECONDS, dayOf, describeClock, describeDay, toWall } from './wall-clock.ts';

/** Where a quote comes from. */
export interface Origin {
  /** Who said or wrote it, as Markdown. */
  readonly by?: string | undefined;
  /** What holds it, as Markdown: best a link. */
  readonly place?: string;
  /** In seconds. */
  readonly at?: number;
}

const WEEK = 7;

/** "Tue, 11:04 am", or "Tue, Dec 22" of what is a week ago. */
function describeWhen(at: number, now: number, timeZone: string): string {
  const dayNumber = (moment: number) => dayOf(toWall(moment, timeZone)).getTime() / 1000 / DAY_SECONDS;
  const days = dayNumber(now) - dayNumber(at);
  const day = describeDay(at, now, timeZone, 'short');
  return days >= 0 && days < WEEK ? `${day.split(',', 1)[0]}, ${describeClock(at, timeZone)}` : day;
}

/** The line below a quote: "Ana Duarte [Design review](…) Tue, 11:04 am". Pages draw the link as a button, which tells the parts apart. */
export function sourceLine({ by = '', place = '', at }: Origin, now: number, timeZone: string): string {
  const parts = [by, place, at === undefined ? '' : describeWhen(at, now, timeZone)].filter(Boolean);
  return parts.reduce((line, part) => `${line}${line.endsWith(')') || part.startsWith('[') ? '' : ','} ${part}`);
}
