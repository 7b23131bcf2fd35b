import { anyOf, GERMAN_WEEKDAYS, WEEKDAYS } from './date-words.ts';
import { dayOf, fromWall, toWall } from './wall-clock.ts';
import { type Period, readPeriod } from './when.ts';

/** Reads when something was, as people write it: "yesterday", "on Monday", "last week". */

const DAYS = [...WEEKDAYS, ...GERMAN_WEEKDAYS];

/** So many days back from today, and how many there are from then on. */
type Reach = readonly [back: number, days: number];
const PASTS: readonly (readonly [pattern: RegExp, reach: (sinceMonday: number, match: RegExpExecArray) => Reach])[] = [
  [/\b(?:the )?day before yesterday(?:['’]s)?\b|\bvorgestern\b/i, () => [2, 1]],
  [/\byesterday(?:['’]s)?(?: (?:morning|afternoon|evening))?\b|\blast night\b|\bgestern\b/i, () => [1, 1]],
  [/\btoday(?:['’]s)?\b|\bthis (?:morning|afternoon|evening)(?:['’]s)?\b|\b(?:earlier|just now)\b|\bheute\b/i, () => [0, 1]],
  [/\b(?:last|past) week(?:['’]s)?\b|\bletzte woche\b/i, (sinceMonday) => [sinceMonday + 7, 7]],
  [/\b(?:this|the) week(?:['’]s)?\b|\bdiese woche\b/i, (sinceMonday) => [sinceMonday, 7]],
  [/\bin the (?:last|past) few days\b|\brecently\b/i, () => [7, 8]],
  [
    new RegExp(`\\b(?:(?:on|last|this|am|letzten) )?(${anyOf(DAYS)})(?:['’]s)?(?: (?:morning|afternoon|evening))?\\b`, 'i'),
    (sinceMonday, [, day = '']) => {
      const weekday = DAYS.indexOf(day.toLowerCase()) % WEEKDAYS.length;
      return [(sinceMonday + 1 - weekday + 7) % 7, 1];
    },
  ],
];

/** The days that a question about the past means, with the text that is left. */
export function readPast(text: string, now: number, timeZone: string): Period | undefined {
  const today = dayOf(toWall(now, timeZone));
  const sinceMonday = (today.getUTCDay() + 6) % 7;
  for (const [pattern, reach] of PASTS) {
    const match = pattern.exec(text);
    if (!match) continue;
    const [back, days] = reach(sinceMonday, match);
    const rest = text.replace(pattern, ' ');
    return { from: fromWall(dayOf(today, -back), timeZone), to: fromWall(dayOf(today, days - back), timeZone), rest };
  }
  // A date without a year that lies ahead was last year's.
  const dated = readPeriod(text, now, timeZone);
  if (!dated || dated.from <= now) return dated;
  const lastYear = (moment: number) => {
    const wall = toWall(moment, timeZone);
    return fromWall(new Date(Date.UTC(wall.getUTCFullYear() - 1, wall.getUTCMonth(), wall.getUTCDate())), timeZone);
  };
  return { ...dated, from: lastYear(dated.from), to: lastYear(dated.to) };
}
