import { numberInWords, ordinalInWords, yearInWords } from './numbers-in-words.ts';

/** Written text as it is said: in small letters and without marks, with numbers as words. All that reads words reads it so. */

const MONTH = '(?:January|February|March|April|May|June|July|August|September|October|November|December)';
const DAY = '(?:3[01]|[12]\\d|0?[1-9])(?:st|nd|rd|th)?';
const NUMBER = '\\d{1,3}(?:,\\d{3})+(?:\\.\\d+)?|\\d+(?:\\.\\d+)?';
/** "May 15 people come" names no day. */
const COUNTS = '(?! (?:people|\\p{L}{3,}s)(?!\\p{L}))';

type Form = readonly [pattern: string, say: (...parts: string[]) => string];

const numberOf = (written: string) => numberInWords(written.replaceAll(',', ''));
const dateOf = (day: string, month: string) => `the ${ordinalInWords(Number.parseInt(day, 10))} of ${month}`;

const CURRENCIES: Readonly<Record<string, readonly [one: string, more: string]>> = {
  $: ['dollar', 'dollars'],
  '€': ['euro', 'euros'],
  '£': ['pound', 'pounds'],
};

function sumOf(currency: string, amount: string, hundredths = ''): string {
  const [one, more] = CURRENCIES[currency] ?? ['', ''];
  const rest = Number(hundredths) > 0 ? ` ${numberOf(String(Number(hundredths)))}` : '';
  return `${numberOf(amount)} ${amount === '1' ? one : more}${rest}`;
}

function clockOf(hour: string, minute: string): string {
  const minutes = minute === '00' ? '' : minute.startsWith('0') ? ` oh ${numberOf(minute.slice(1))}` : ` ${numberOf(minute)}`;
  return numberOf(String(Number(hour))) + minutes;
}

/** Written as several words, and said in another order, or as a whole. */
const LONG: readonly Form[] = [
  [`(?:the )?(${DAY})(?: of)? (${MONTH})`, dateOf],
  [`(${MONTH}) (${DAY})(?![\\d:%]|[.,]\\d)${COUNTS}`, (month, day) => dateOf(day, month)],
  [
    `([$€£])(${NUMBER}) (thousand|million|billion)`,
    (currency, amount, scale) => `${numberOf(amount)} ${scale} ${CURRENCIES[currency]?.[1]}`,
  ],
  ['No\\. (?=\\d)(\\d+)', (number) => `number ${numberOf(number)}`],
];

const SHORT: readonly Form[] = [
  ['([$€£])(\\d[\\d,]*)(?:\\.(\\d\\d))?', sumOf],
  [`(${NUMBER})%`, (number) => `${numberOf(number)} percent`],
  ['%', () => 'percent'],
  ['#(\\d+)', (number) => `number ${numberOf(number)}`],
  ['([01]?\\d|2[0-3]):([0-5]\\d)', clockOf],
  // "9.30" is a time as well, and "3.14" is none.
  ['([01]?\\d|2[0-3])\\.([0-5][05])', clockOf],
  ['(\\d+)(?:st|nd|rd|th)', (number) => ordinalInWords(Number(number))],
  ['((?:1[1-9]|20)\\d\\d)', (year) => yearInWords(Number(year))],
  [`(${NUMBER})`, numberOf],
  ['(\\S*\\d)?([ap])\\.?m', (time, half) => `${time ? say(time) : ''} ${half}m`],
  ['mr', () => 'mister'],
  ['mrs', () => 'missus'],
  ['dr', () => 'doctor'],
  ['&', () => 'and'],
];

const OPENING = '["“‘\'(\\[]*';
const PIECE = new RegExp(`${OPENING}(?:${LONG.map(([pattern]) => pattern).join('|')})(?!\\p{L})\\S*|\\S+`, 'gu');
const AROUND = new RegExp(`^${OPENING}|[.,!?;:…"”’')\\]–—-]+$`, 'gu');

const FORMS = [...LONG, ...SHORT].map(([pattern, say]) => [new RegExp(`^(?:${pattern})$`, 'iu'), say] as const);

/** "10-15", "24/7" */
const JOINED = /(?<=\d)[-–](?=\d)/gu;

function say(core: string): string {
  for (const [pattern, inWords] of FORMS) {
    const match = pattern.exec(core);
    if (match) return inWords(...match.slice(1)).toLowerCase();
  }
  const parts = /\d/.test(core) ? core.replace(JOINED, '/to/').split(/[-–/]/) : [core];
  if (parts.length > 1) return parts.map(say).join(' ');
  return core.toLowerCase().replace(/[^\p{L}\p{M}\p{N}'’\s-]/gu, ' ');
}

/** What stands together in a written text, and the words that it is when somebody says it. */
export interface SaidPiece {
  readonly written: string;
  readonly words: readonly string[];
}

const withoutMarks = (word: string) => word.replace(AROUND, '');

/** `terms` keep their spelling: those words of the text that somebody has taught Zelu. */
export function piecesOf(written: string, terms: readonly string[] = []): SaidPiece[] {
  const kept = new Set(terms.flatMap((term) => term.split(/\s+/)).map(withoutMarks));
  return [...written.matchAll(PIECE)].flatMap(([piece]) => {
    const words = piece.split(/\s+/);
    return words.some((word) => kept.has(withoutMarks(word)))
      ? words.map((word) => toPiece(word, kept.has(withoutMarks(word))))
      : toPiece(piece, false);
  });
}

function toPiece(written: string, isTerm: boolean): SaidPiece {
  const core = withoutMarks(written);
  return { written, words: (isTerm ? core : say(core)).split(/\s+/).filter(Boolean) };
}

export const plainWords = (written: string, terms: readonly string[] = []): string =>
  piecesOf(written, terms)
    .flatMap(({ words }) => words)
    .join(' ');
