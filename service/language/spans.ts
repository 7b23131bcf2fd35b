import { CLOCK, readClock } from './clock-words.ts';
import { WEEKDAY } from './date-words.ts';
import { readMoment } from './moments.ts';

/** What is done "from 7 to 8 pm" begins at 7 pm. */

const SPAN = new RegExp(
  `(?:\\b(?:from|between) |(?<=\\b(?:today|tomorrow|${WEEKDAY}),? )(?=\\d[\\d:]* ?(?:[-–]|to \\d\\S* ?[ap]m\\b)))(?<first>${CLOCK})(?: (?:to|till|until|and) | ?[-–] ?)(?<last>${CLOCK})(?![\\p{L}\\p{N}:%]| (?!this )\\p{L}{3,}s(?!\\p{L})| people)`,
  'iu',
);
const NOON = 12 * 60;

const digits = (minutes: number) => [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':');

/** The text with only the beginning of such a span. "Chapters from 2 to 4" has no day, and "tomorrow at 5" a time of its own. */
export function withStart(text: string): string {
  const { 0: span = '', index = 0, groups: { first = '', last = '' } = {} } = SPAN.exec(text) ?? {};
  const [start, end] = [readClock(first), readClock(last)];
  const [before, after] = [text.slice(0, index), text.slice(index + span.length)];
  if (!span || !start || !end || / at \d/i.test(before + after)) return text;
  if (end.isVague && !readMoment(`${before}${after}`, 0, 'UTC')?.hasDay) return text;
  // "From 7 to 8 pm" is in the evening, but "from 11 to 1 pm" begins in the morning.
  const isLater = start.isVague && !end.isVague && start.minutes < NOON && start.minutes + NOON < end.minutes;
  return `${before}at ${isLater ? digits(start.minutes + NOON) : first}${after}`;
}
