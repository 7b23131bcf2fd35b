import { CLOCK, SURE_CLOCK } from '../language/clock-words.ts';
import { ANY_WEEKDAY, anyOf, NUMBER, NUMBERS } from '../language/date-words.ts';

/** How people say times beside those that are written: "at seven twenty", "first thing every morning", "at noon sharp". */

export const EVERY = '(?:every(?: single)?|each)';

const DAY = `${ANY_WEEKDAY}s?\\b`;
const SEVERAL = '(?:once|twice|thrice|[\\w-]+ times) (?:a|per|every|each)';
const TWO_WEEKS = '(?:every (?:two|2|second|other) weeks?|fortnightly|bi-?weekly|(?:once )?(?:a|every|each|per) fortnight)';

/** Typed in a hurry, or said in more words than it needs. */
const SAID: readonly (readonly [said: RegExp, usual: string])[] = [
  [/\b(?:evry|evey|evrey|eveyr|everry|evvery)\b/gi, 'every'],
  [/\bhrs?\b/gi, 'hours'],
  [/\bmins?\b/gi, 'minutes'],
  [/(?<![\p{L}'’])['’]?til\b/giu, 'until'],
  [new RegExp(`(?<=\\b${DAY}) ?(?:\\+|\\bn\\b) ?(?=${DAY})`, 'gi'), ' and '],
  // "Tomorrow and every day after that"
  [/\b(?:(?:from|starting) )?(?:today|tomorrow),? and (?=(?:then )?every\b)/gi, ''],
  [/(?<=\bevery \w+) (?:after that|thereafter)\b|\bfrom (?:now|then) on,?/gi, ''],
  // "At the end of each working day, half past five"
  [
    new RegExp(`\\bat the end of (?:every|each|the) (?=(?:(?:work(?:ing)?|school|business) )?day,? (?:at ${CLOCK}|${SURE_CLOCK}))`, 'gi'),
    'every ',
  ],
  // "Twice a week, so Tuesday and Friday": the days say it all.
  [new RegExp(`\\b${SEVERAL} week,?(?: (?:so|that is|i\\.e\\.|say|namely|meaning))?,? (?:on )?(?=${DAY}(?:,| and) )`, 'gi'), 'every '],
  // "Every two weeks on Friday", "Fridays, every two weeks"
  [new RegExp(`\\b${TWO_WEEKS},? (?:on )?(?:an? )?(?=${DAY})`, 'gi'), 'every other '],
  [new RegExp(`\\b(?:on |every )?(${DAY}),? ${TWO_WEEKS}\\b`, 'gi'), 'every other $1'],
];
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
  const plain = SAID.reduce((said, [words, usual]) => said.replace(words, usual), text)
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
