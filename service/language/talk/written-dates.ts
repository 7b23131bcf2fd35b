import { anyOf, ORDINALS, ordinal, WEEKDAY } from '../date-words.ts';

/** Dates that are named without their month, in figures, as in "the 29th": so they are told from "the fifth floor". */

/** People count a first, a second and a third of many things, but seldom more. */
const DAY = anyOf(ORDINALS.slice(3).map((word) => word.replace('-', '[ -]')));
/** What stands behind a date, and not behind "the fifth" of other things. */
const AFTER = `(?=['’]s |[,.?!;]|$| (?:at|by|for|from|to|on|with|is|was|and|or|but|then|if|as|because|so|before|after|till|until|now|already|instead|we|they|he|she|it|i|will|would|could|can['’]t|works|suits)(?!\\p{L}))`;
const DATE = new RegExp(`(?<=(?<!\\p{L})(?:the|${WEEKDAY},?) )${DAY}${AFTER}|^${DAY}(?=[,.?!]|$)`, 'giu');

export const withDatesInFigures = (text: string): string =>
  text.replace(DATE, (word) => ordinal(String(ORDINALS.indexOf(word.toLowerCase().replace(' ', '-')) + 1)));
