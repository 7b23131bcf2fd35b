import { plainWords } from '../../common/plain-words.ts';
import { MONTH, MONTHS, ordinal, WEEKDAYS } from '../language/date-words.ts';
import { fold } from '../language/stem.ts';
import { isFirstName } from '../people/first-names.ts';

/** Tells whether a model keeps to what it was given: names, days and numbers are what it makes up, and what people rely on. */

const LANGUAGES = ['de', 'es', 'fr', 'it', 'pt'];
const SUNDAY = Date.UTC(2023, 0, 1);
const DAY_MS = 86_400_000;

/** The days and months of other languages by their names there. */
const FOREIGN: ReadonlyMap<string, string> = new Map(
  LANGUAGES.flatMap((language) => {
    const nameOf = (options: Intl.DateTimeFormatOptions, time: number) =>
      new Intl.DateTimeFormat(language, { ...options, timeZone: 'UTC' }).format(time).toLowerCase();
    return [
      ...WEEKDAYS.map((day, at) => [nameOf({ weekday: 'long' }, SUNDAY + at * DAY_MS), day] as const),
      ...MONTHS.map((month, at) => [nameOf({ month: 'long' }, Date.UTC(2023, at, 1)), month] as const),
    ];
  }),
);

type Forms = readonly (readonly [RegExp, string])[];

/** "The fifteenth" is written "15" as well. */
const ORDINAL_ENDS: Forms = [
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
const OTHER_WORDS: Forms = [
  [/\bhalf past (\w+)\b/g, '$1 thirty $&'],
  [/\bquarter past (\w+)\b/g, '$1 fifteen $&'],
  [/\b(?:noon|dozen)\b/g, 'twelve $&'],
  [/\b(?:both|couple|pair|twice)\b/g, 'two $&'],
  [/\bhalf an hour\b/g, 'thirty minutes $&'],
  [/\bfortnight\b/g, 'two weeks $&'],
  [/\bgrand\b/g, 'thousand'],
  [/\ban? (?=hundred|thousand|million|dozen)/g, 'one '],
];
const change = (text: string, forms: Forms) => forms.reduce((rest, [form, other]) => rest.replace(form, other), text);

/** Signs of other languages stand right beside a number, which `plainWords` leaves as it is. */
const FIGURE = /\d+(?:[.,]\d+)*/g;

/** In many languages "1.200" is more than a thousand. */
const THOUSANDS = /(?<=(?<!\d)[1-9]\d{0,2}(?:\.\d{3})*)\.(?=\d{3}(?!\d))/g;

/** The plain words of a text in any language. */
export const wordsOfText = (text: string): string => plainWords(text.replace(THOUSANDS, ','));

/** Plain words in small letters, with the days and months of other languages as English ones. */
const inEnglish = (words: string): string =>
  words
    .toLowerCase()
    .replace(FIGURE, (figure) => ` ${plainWords(figure)} `)
    .replace(/\p{L}+/gu, (word) => FOREIGN.get(word) ?? word);

/** "Two hundred and five", but not "four and seven". */
const AND_IN_NUMBER = /\b(hundred|thousand|million|billion) and /g;
/** "Four thousand two hundred", however it is written. */
const numbersAlike = (words: string) => change(words.replace(/-/g, ' '), ORDINAL_ENDS).replace(AND_IN_NUMBER, '$1 ');

const UNIT = 'zero|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\\w+teen|one';
const TEN = 'twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety';
const SCALE = 'hundred|thousand|million|billion';
const NUMBER = new RegExp(`\\b(?:${UNIT}|${TEN}|${SCALE})(?: (?:${UNIT}|${TEN}|${SCALE}))*\\b`, 'g');

/** "Five" isn't said with "twenty-five", nor "four" with "four thousand". */
const holdsNumber = (source: string, number: string) => new RegExp(`(?<!(?:${TEN}) )\\b${number}\\b(?! (?:${SCALE}))`).test(source);

const isOften = (month: string) => /^ma/.test(month);
/** "May" and "March" are mostly other words, but for "the twelfth of May". */
const DAY = new RegExp(
  `\\b(?:${[...WEEKDAYS, ...MONTHS.filter((month) => !isOften(month)), 'today', 'tonight', 'tomorrow', 'yesterday'].join('|')})\\b|(?<=\\b(?:\\w+(?:st|nd|rd|th) of|${UNIT}|${TEN}) )(?:${MONTHS.filter(isOften).join('|')})\\b`,
  'g',
);

/** Words with a capital within their sentence. */
const CAPITALS = /(?<=[\p{L}\p{N},;’'”")] |\b(?:Mrs?|Ms|Dr)\. )\p{Lu}[\p{L}\p{M}\p{N}-]+/gu;
/** German writes all nouns large. */
const GERMAN = /(?<!\p{L})(?:[Dd](?:er|ie|as)|[Ww]ir|[Ii]hr|[Ee]ine?|und|ist|sind|nicht|für|mit|wird|werden)(?!\p{L})/u;

function namesIn(text: string): string[] {
  const names = GERMAN.test(text) ? [] : (text.match(CAPITALS) ?? []);
  const firstNames = (text.match(/\p{Lu}[\p{L}\p{M}]+/gu) ?? []).filter(isFirstName);
  return [...new Set([...names, ...firstNames])].filter((word) => !FOREIGN.has(word.toLowerCase()));
}

interface Facts {
  readonly names: readonly string[];
  readonly days: readonly string[];
  readonly numbers: readonly string[];
}

function factsIn(text: string): Facts {
  const words = inEnglish(wordsOfText(text));
  // "That one" counts nothing.
  const numbers = (numbersAlike(words).match(NUMBER) ?? []).filter((number) => number !== 'one');
  return { names: namesIn(text), days: [...new Set(words.match(DAY))], numbers: [...new Set(numbers)] };
}

/** Those of the facts that stand in these words. People are often called by their names long before: `all` are the words of everything. */
function standing({ names, days, numbers }: Facts, said: string, all = said): Facts {
  const source = change(inEnglish(said).replace(/-/g, ' '), OTHER_WORDS);
  const sourceNumbers = numbersAlike(source);
  const words = ` ${fold(all).replace(/-/g, ' ')}`;
  const isNamed = (name: string) =>
    fold(plainWords(name))
      .split(/[ -]/)
      .every((word) => words.includes(` ${word.replace(/s$/, '')}`));
  return {
    names: names.filter(isNamed),
    days: days.filter((day) => source.includes(day)),
    numbers: numbers.filter((number) => holdsNumber(sourceNumbers, number)),
  };
}

const count = ({ names, days, numbers }: Facts): number => names.length + days.length + numbers.length;

/** Whether all names, days and numbers of a text stand in the plain words that it was made of. */
export function isHeldIn(text: string, said: string, all?: string): boolean {
  const facts = factsIn(text);
  return count(standing(facts, said, all)) === count(facts);
}

/** How many of a text's names, days and numbers stand in another one. */
export const sharedFacts = (text: string, other: string): number => count(standing(factsIn(text), wordsOfText(other)));

const WEEKDAY = new RegExp(WEEKDAYS.join('|'), 'g');
const weekdaysIn = (words: string): readonly string[] => inEnglish(words).match(WEEKDAY) ?? [];

/** Whether a text says "Saturday" where the words that it was made of say "Sunday". */
export function hasOtherDay(text: string, said: string): boolean {
  const [days, saidDays] = [weekdaysIn(text), weekdaysIn(said)];
  return days.some((day) => !saidDays.includes(day)) && saidDays.some((day) => !days.includes(day));
}

const DATE = new RegExp(
  `(?:the )?(?:(${MONTH}) (\\d{1,2})|(\\d{1,2})(?:st|nd|rd|th)?(?: of)? (${MONTH}))(?:st|nd|rd|th)?(?!\\p{L}|\\d)`,
  'giu',
);

/** "The 25th" for "December 25", where nobody has said the month. */
export const withoutUnsaidMonths = (line: string, said: string): string =>
  line.replace(DATE, (date, month = '', day = '', dayBefore = '', monthAfter = '') =>
    said.toLowerCase().includes((month || monthAfter).toLowerCase()) ? date : `the ${ordinal(day || dayBefore)}`,
  );
