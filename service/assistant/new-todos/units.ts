import { isOnlyTime, readMoment, readRepeat } from '../../language/moments.ts';
import { asPlainTime, eachTime, isTimeWord } from '../../language/noted-times.ts';
import type { ReadWord } from '../../language/reader.ts';
import { AT_CLOCK } from '../orders/read-wishes.ts';

/** Takes an order apart into its words and signs, where all words that say when stand together. */

/** What a time tells: "monday at ten" has a day and a clock, and "an hour before" counts from another one. */
export type Told = 'day' | 'first day' | 'clock' | 'part of day' | 'repeat' | 'daily' | 'ahead';

export interface Unit {
  readonly text: string;
  readonly start: number;
  readonly end: number;
  /** What it does in its sentence. */
  readonly kind: string;
  /** None where it is no time. */
  readonly time: readonly Told[];
  /** A time as it is read everywhere: "at 19:00" for "1900". */
  readonly plain?: string;
  /** Whether it could be something else as well: "2", "lunch". */
  readonly isLoose?: boolean;
}

/** "Dr.", "9.30", "9 a.m.", "on the 8.9. at ten", "neighbour's", "," */
export const TOKEN =
  /(?<![\p{L}\p{N}])(?:dr|mrs?|ms|st|prof|\p{L}*str|no|nr)\.(?= \p{L}| \d)|(?<![\p{L}\p{N}])(?:\d{1,2}\.(?:0?[1-9]|1[0-2])\.(?=,| \p{Ll}| \d)|[ap]\.m\.)|[\p{L}\p{N}]+(?:['’.:/-][\p{L}\p{N}]+)*['’]?|[^\s\p{L}\p{N}]/giu;
const LONGEST_TIME = 9;
/** "An hour before", "the evening before that", "a week earlier", "3 days before" */
export const AHEAD_OF =
  /^(?:(?:on )?(?:the )?(?<part>\p{L}+day|day|evening|night|morning|week)|(?:an?|one|two|three|four|five|six|ten|fifteen|twenty|thirty|half an|one and (?:a )?half|\d+|a quarter of an|a couple of|a few|the) ?(?:minutes?|mins?|h|hrs?|hours?|days?|weeks?|months?)) (?:before(?:hand)?|earlier|in advance|ahead)(?: (?:that|it|then))?$/iu;

/** "Start on Monday", "home at six": these words belong to a time only within it. */
const NEVER_FIRST =
  /^(?:start|end|beginning|home|work|school|office|service|way|shift|business|close|break|still|already|go|my|or|and|few|couple)\b(?! of\b)/i;

/** "Change for the till" */
const AS_THING = /(?<!\p{L})(?:the|an?|my|our|your|this|that) till$/iu;

/** Where these stand, nothing but a time can be meant: "17h", "1930", "5:30a". "2" and "lunch" could be something else. */
const SURELY_TIME =
  /\d ?(?:[ap]\.?(?:m\b|$)|uhr\b|h\b|h\d|:\d)|^(?:[01]\d|2[0-3])[0-5][05]$|day\b|\bto(?:morrow|night)\b|\b(?:mon|tues?|weds?|thurs?|fri|sat|sun)\b.*\d/i;

function toldBy(text: string): Pick<Unit, 'time' | 'plain' | 'isLoose'> {
  if (NEVER_FIRST.test(text)) return { time: [] };
  if (AHEAD_OF.test(text)) return { time: ['ahead'] };
  const plain = asPlainTime(text);
  const [first = '', ...others] = eachTime(plain);
  if (![first, ...others].every(isOnlyTime)) return { time: [] };
  const { hasDay, hasClock } = readMoment(first, 0, 'UTC') ?? {};
  const repeat = readRepeat(first);
  const clock = AT_CLOCK.test(first) ? 'clock' : 'part of day';
  const time: Told[] = [
    ...(repeat
      ? ([repeat.recurrence && DAILY.includes(repeat.recurrence) ? 'daily' : 'repeat'] as const)
      : hasDay
        ? (['day'] as const)
        : []),
    ...(hasClock ? ([clock] as const) : []),
  ];
  return { time, plain, isLoose: !isOnlyTime(text) && !SURELY_TIME.test(text) };
}

const DAILY: readonly string[] = ['daily', 'weekdays'];
/** "Every morning from Friday on": what stands behind these is when it begins. */
const FROM = /^(?:from|start|starts|starting|begin|begins|beginning|next|first)$/i;
/** "Truck 14 Friday 7 am", "iPhone 13 today": the number belongs to the thing. */
const NUMBER_BEFORE_DAY = /^\d{1,2} (?:to(?:day|morrow|night)|(?:mon|tues|wednes|thurs|fri|satur|sun)day)\b/i;

/** Each word's kind. The reader takes "he's" for two words, which is how a reason often begins. */
function kindsOf(tokens: readonly string[], read: readonly ReadWord[]): string[] {
  const near = 6;
  let next = 0;
  return tokens.map((token) => {
    const at = read.findIndex(({ text }, place) => place >= next && place < next + near && token.startsWith(text));
    if (at < 0) return '';
    const first = read[at]?.text ?? '';
    const second = read[at + 1]?.text ?? '';
    const isTwo = first !== token && second !== '' && token === first + second;
    next = at + (isTwo ? 2 : 1);
    return `${read[at]?.kind}${isTwo ? read[at + 1]?.kind : ''}`;
  });
}

export function unitsOf(text: string, read: readonly ReadWord[]): Unit[] {
  const tokens = [...text.matchAll(TOKEN)].map(({ 0: word, index }) => ({ text: word, start: index, end: index + word.length }));
  const kinds = kindsOf(
    tokens.map((token) => token.text),
    read,
  );
  const isWord = tokens.map((token) => /^[\p{L}\p{N}]/u.test(token.text));
  const units: Unit[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at];
    if (!token) break;
    let unit: Unit = { ...token, kind: kinds[at] ?? '', time: [] };
    const other = tokens.findIndex(({ text: word }, place) => place >= at && isWord[place] && !isTimeWord(word));
    const most = Math.min(other < 0 ? tokens.length : other, at + LONGEST_TIME);
    const isWithin = isWord[at - 1] === true && !isTimeWord(tokens[at - 1]?.text ?? '');
    for (let last = most - 1; isWord[at] && last >= at; last--) {
      const end = tokens[last]?.end ?? 0;
      const some = text.slice(token.start, end);
      const isThing = (isWithin && NUMBER_BEFORE_DAY.test(some)) || AS_THING.test(text.slice(0, token.end));
      const told = isWord[last] && !isThing ? toldBy(some) : { time: [] };
      if (told.time.length === 0) continue;
      const isFirst = [tokens[at - 1]?.text, token.text].some((word) => word !== undefined && FROM.test(word));
      const time = told.time.map((each) => (each === 'day' && isFirst ? 'first day' : each));
      unit = { text: some, start: token.start, end, kind: told.isLoose ? 'LOOSE' : 'TIME', ...told, time };
      at = last;
      break;
    }
    units.push(unit);
  }
  return units;
}
