import { plainWords } from '../../common/plain-words.ts';
import { MONTH, MONTHS, WEEKDAYS } from '../language/date-words.ts';

/** Whether the names, days and figures of a line stand in what it was made of: a language model may make them up. */

const ORDINAL_ENDS: readonly (readonly [RegExp, string])[] = [
  [/\bfirst\b/g, 'one'],
  [/\bsecond\b/g, 'two'],
  [/\bthird\b/g, 'three'],
  [/\bfifth\b/g, 'five'],
  [/\beighth\b/g, 'eight'],
  [/\bninth\b/g, 'nine'],
  [/\btwelfth\b/g, 'twelve'],
  [/\b(\w+t)ieth\b/g, '$1y'],
  [/\b(four|six|seven|ten|eleven|\w+teen)th\b/g, '$1'],
];
/** What people say for some numbers. */
const OTHER_WORDS: readonly (readonly [RegExp, string])[] = [
  [/\bhalf past (\w+)\b/g, '$1 thirty $&'],
  [/\bquarter past (\w+)\b/g, '$1 fifteen $&'],
  [/\b(?:noon|dozen)\b/g, 'twelve $&'],
  [/\b(?:both|couple|pair|twice)\b/g, 'two $&'],
  [/\bhalf an hour\b/g, 'thirty minutes $&'],
  [/\bfortnight\b/g, 'two weeks $&'],
  [/\bgrand\b/g, 'thousand'],
  [/\ban? (?=hundred|thousand|million|dozen)/g, 'one '],
];

const change = (text: string, forms: typeof ORDINAL_ENDS) => forms.reduce((rest, [form, other]) => rest.replace(form, other), text);

/** "Four thousand two hundred", however it is written. */
const numbersAlike = (words: string) => change(words.toLowerCase().replace(/-/g, ' '), ORDINAL_ENDS).replace(/ and (?=\w+)/g, ' ');

const UNIT = 'zero|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\\w+teen|one';
const TEN = 'twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety';
const SCALE = 'hundred|thousand|million|billion';
const NUMBER = new RegExp(`\\b(?:${UNIT}|${TEN}|${SCALE})(?: (?:${UNIT}|${TEN}|${SCALE}))*\\b`, 'g');

/** "Five" isn't said with "twenty-five", nor "four" with "four thousand". */
const holdsNumber = (source: string, number: string) => new RegExp(`(?<!(?:${TEN}) )\\b${number}\\b(?! (?:${SCALE}))`).test(source);

/** Also in front of their sentence, where every word has a capital. "May" and "March" are mostly other words. */
const DAY = new RegExp(
  `\\b(?:${[...WEEKDAYS, ...MONTHS.filter((month) => !/^ma/.test(month)), 'today', 'tonight', 'tomorrow', 'yesterday'].join('|')})\\b`,
  'g',
);
/** Words with a capital within their sentence. */
const NAME = /(?<=[\p{L}\p{N},;’'”")] )\p{Lu}[\p{L}\p{N}-]+/gu;

const DATE = new RegExp(
  `(?:the )?(?:(${MONTH}) (\\d{1,2})|(\\d{1,2})(?:st|nd|rd|th)?(?: of)? (${MONTH}))(?:st|nd|rd|th)?(?!\\p{L}|\\d)`,
  'giu',
);
const ordinal = (day: string) => `${day}${['st', 'nd', 'rd'][Number(/(?<!1)[123]$/.exec(day)?.[0]) - 1] ?? 'th'}`;

/** "The 25th" for "December 25", where nobody has said the month. */
export const withoutUnsaidMonths = (line: string, said: string): string =>
  line.replace(DATE, (date, month = '', day = '', dayBefore = '', monthAfter = '') =>
    said.toLowerCase().includes((month || monthAfter).toLowerCase()) ? date : `the ${ordinal(day || dayBefore)}`,
  );

/**
 * `said` are the words of what the line is about, and `all` those of the whole talk: people are often called by their names
 * long before.
 */
export function isHeldIn(line: string, said: string, all = said): boolean {
  const source = change(said.toLowerCase().replace(/-/g, ' '), OTHER_WORDS);
  const own = plainWords(line).toLowerCase();
  const numbers = numbersAlike(source);
  const isNamed = (name: string) =>
    plainWords(name)
      .split(/[ -]/)
      .every((word) => ` ${all}`.toLowerCase().includes(` ${word.toLowerCase().replace(/s$/, '')}`));
  return (
    (line.match(NAME) ?? []).every(isNamed) &&
    (own.match(DAY) ?? []).every((day) => source.includes(day)) &&
    // "That one" counts nothing.
    (numbersAlike(own).match(NUMBER) ?? []).every((number) => number === 'one' || holdsNumber(numbers, number))
  );
}
