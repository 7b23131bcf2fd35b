import { numberInWords } from '../../common/numbers-in-words.ts';
import { plainWords } from '../../common/plain-words.ts';
import { MONTHS, NUMBERS, ORDINALS, WEEKDAYS } from '../language/date-words.ts';
import { sentencesOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { isFirstName } from '../people/first-names.ts';

/** Tells whether a model keeps to what it was given: names, days and numbers are what it makes up, and what people rely on. */

const TENS =
  'thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety hundred thousand million billion';
/** "One", "second" and "may" say other things more often. */
const OTHER_MEANINGS = new Set(['one', 'two', 'may', 'march']);
const FIGURES: ReadonlySet<string> = new Set([...NUMBERS, ...TENS.split(' '), ...WEEKDAYS, ...MONTHS]);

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

/** "The fifteenth" is written "15" as well. */
const CARDINALS: ReadonlyMap<string, string> = new Map(
  ORDINALS.flatMap((word, at) => (word.includes('-') ? [] : [[word, numberInWords(String(at + 1))] as const])),
);

const WORD = /[\p{L}\p{M}\p{N}]+/gu;
const NUMBER = /\d+(?:[.,]\d+)*/g;
const inEnglish = (text: string) => text.replace(/[\p{L}-]+/gu, (word) => FOREIGN.get(word.toLowerCase()) ?? word);
const saidIn = (text: string): string[] => (fold(plainWords(text)).match(WORD) ?? []).map((word) => CARDINALS.get(word) ?? word);

/** "12. Mai", "May 12" */
const DATED = /\d\.? (?:may|march)\b|\b(?:may|march) \d/gi;

function figuresIn(text: string): string[] {
  const english = inEnglish(text);
  // Signs of other languages stand right beside a number.
  const numbers = (english.match(NUMBER) ?? []).flatMap(saidIn);
  const months = (english.match(DATED) ?? []).flatMap(saidIn).filter((word) => MONTHS.includes(word));
  const others = saidIn(english).filter((word) => !OTHER_MEANINGS.has(word) && (FIGURES.has(word) || /\d/.test(word)));
  return [...numbers, ...months, ...others];
}

/** German writes all nouns large. */
const GERMAN = /(?<!\p{L})(?:der|die|das|und|ist|sind|nicht|wir|ihr|ein|eine|für|mit|wird|werden)(?!\p{L})/u;

/** Capitals in the middle of a sentence, and first names anywhere. */
function namesIn(text: string): string[] {
  const isGerman = GERMAN.test(text);
  return sentencesOf(text).flatMap((sentence) =>
    (sentence.match(/\p{L}[\p{L}\p{M}]*/gu) ?? []).filter(
      (word, at) =>
        /^\p{Lu}/u.test(word) && word !== 'I' && !FOREIGN.has(word.toLowerCase()) && (isFirstName(word) || (at > 0 && !isGerman)),
    ),
  );
}

/** How many of a text's names, days and numbers stand in another one. */
export function sharedFacts(text: string, other: string): number {
  const said = new Set([...saidIn(inEnglish(other)), ...figuresIn(other)]);
  return new Set([...figuresIn(text), ...namesIn(text).map(fold)].filter((fact) => said.has(fact))).size;
}

/** Whether a text names somebody, a day or a number that isn't in what it was made of. */
export function inventsFacts(text: string, given: string): boolean {
  const [figures, words] = [new Set(figuresIn(given).concat(saidIn(given))), new Set(fold(given).match(WORD) ?? [])];
  return figuresIn(text).some((figure) => !figures.has(figure)) || namesIn(text).some((name) => !words.has(fold(name)));
}
