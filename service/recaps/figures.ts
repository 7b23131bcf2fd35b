import { anyOf, MONTH, NUMBERS as NUMBER_WORDS, ORDINALS } from '../language/date-words.ts';

/** Dates, times, sums and numbers in what was said, where they are words. */

const UNITS = anyOf(NUMBER_WORDS.slice(0, 9));
const NUMBER = `(?:${anyOf(NUMBER_WORDS)}|thirteen|fourteen|fifteen|sixteen|seventeen|eighteen|nineteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand|million|\\d+)`;
const NUMBERS = `(?:an? )?${NUMBER}(?:[ -](?:and )?${NUMBER})*`;
const ORDINAL = `(?:(?:twenty|thirty)[ -])?${anyOf(ORDINALS.filter((word) => !word.includes('-')))}`;

const KINDS = {
  date: new RegExp(`\\b(?:the )?(${ORDINAL}) of ${MONTH}\\b`, 'gu'),
  time: new RegExp(
    `\\b(?:(?:at|by|until|say) (${NUMBERS}|noon)(?= (?:in the|o['’]clock|tomorrow|on|is)\\b|$)|(half past ${UNITS})|(${NUMBERS}) o['’]clock)`,
    'gu',
  ),
  sum: new RegExp(
    `\\b(${NUMBERS}) (?:euros?|dollars?|pounds?|cents?|percent)\\b|\\b(${NUMBER}(?:[ -]${NUMBER})* thousand)\\b|\\b(?:it['’]?s|costs?) (${NUMBERS})$`,
    'gu',
  ),
  /** How long something takes is seldom looked up. */
  length: new RegExp(`\\b(${NUMBERS}) (?:more )?(?:minute|hour|day|week|month|year)s?\\b`, 'gu'),
  count: new RegExp(
    `(?<!\\ban? )\\b((?!one\\b|an? )${NUMBERS}) (?!of\\b|or\\b|and\\b|more\\b|in\\b|is\\b|times?\\b|${NUMBER}\\b)\\p{L}{3,}`,
    'gu',
  ),
} as const;

export interface Figure {
  readonly kind: keyof typeof KINDS;
  readonly value: string;
  /** With what it counts or measures: "nine euros". */
  readonly said: string;
}

/** Each number once, as the most that it can be: "nine euros" is a sum and no count. */
export function figuresIn(words: string): Figure[] {
  let rest = words.toLowerCase();
  return (Object.keys(KINDS) as Figure['kind'][]).flatMap((kind) => {
    const found = [...rest.matchAll(KINDS[kind])];
    rest = rest.replace(KINDS[kind], ' ');
    return found.map((match) => ({ kind, value: match.slice(1).find(Boolean) ?? '', said: match[0] }));
  });
}

/** The words beside the numbers. */
export const withoutFigures = (words: string): string =>
  Object.values(KINDS)
    .reduce((rest, pattern) => rest.replace(pattern, ' '), words.toLowerCase())
    .replace(new RegExp(`\\b(?:${NUMBER}|${ORDINAL}|${MONTH}|euros?|dollars?|months?|years?)\\b`, 'gu'), ' ');
