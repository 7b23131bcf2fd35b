import { CLOCK } from '../language/clock-words.ts';
import { anyOf, NUMBER, NUMBERS } from '../language/date-words.ts';

/** How people say times beside those that are written: "at seven twenty", "first thing every morning", "at noon sharp". */

export const EVERY = '(?:every(?: single)?|each)';

/** Typed in a hurry. */
const MISTYPED = /\b(?:evry|evey|evrey|eveyr|everry|evvery)\b/gi;
/** Moments of the day that have an hour for everybody. */
const LUNCH = /\bat lunch(?: ?time)?\b/gi;
/** They only say how early. */
const AT_ONCE = /\b(?:first thing|right|bright and early)(?: on)?,? (?=(?:every|each|in the|after) )/gi;
/** "At eight o'clock sharp" */
const SHARP = /(?<=\d|clock|[ap]m|noon) (?:sharp|on the dot|precisely|exactly)\b/gi;
/** "Seven twenty", "eight-fifteen", "seven oh five" */
export const SPOKEN_MINUTES = [
  'oh five',
  'ten',
  'fifteen',
  'twenty',
  'twenty-five',
  'thirty',
  'thirty-five',
  'forty',
  'forty-five',
  'fifty',
  'fifty-five',
];
const SPOKEN_CLOCK = new RegExp(`\\b(at|by|around) (${NUMBER})[ -](${anyOf(SPOKEN_MINUTES)})\\b(?![ -]\\p{L}+s\\b)`, 'giu');
/** "Every morning at 7 and every evening at 9": each time has a part of the day for itself. */
const PART_AND_CLOCK = new RegExp(
  `\\b(?:(?:${EVERY}|in the) )?(morning|afternoon|evening|night)s?,? at (${CLOCK})(?! ?(?:in the|at night))`,
  'giu',
);

/** The same in words that patterns can find. */
export function inUsualWords(text: string): string {
  const plain = text
    .replace(MISTYPED, 'every')
    .replace(
      SPOKEN_CLOCK,
      (_, at, hour, minutes) =>
        `${at} ${NUMBERS.indexOf(hour.toLowerCase()) + 1}:${String((SPOKEN_MINUTES.indexOf(minutes.toLowerCase()) + 1) * 5).padStart(2, '0')}`,
    )
    .replace(LUNCH, 'at noon')
    .replace(AT_ONCE, '')
    .replace(SHARP, '');
  if ((plain.match(PART_AND_CLOCK)?.length ?? 0) < 2) return plain;
  let isFirst = true;
  return plain.replace(PART_AND_CLOCK, (_, part, clock) => {
    const days = isFirst ? 'every day ' : '';
    isFirst = false;
    return `${days}at ${clock} ${part === 'night' ? 'at night' : `in the ${part}`}`;
  });
}
