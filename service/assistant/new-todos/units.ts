import { isOnlyTime, readMoment, readRepeat } from '../../language/moments.ts';
import type { ReadWord } from '../../language/reader.ts';
import { AT_CLOCK } from '../orders/read-wishes.ts';

/** Takes an order apart into its words and signs, where all words that say when stand together. */

/** What a time tells: "monday at ten" has a day and a clock, and "an hour before" counts from another one. */
export type Told = 'day' | 'clock' | 'part of day' | 'repeat' | 'ahead';

export interface Unit {
  readonly text: string;
  readonly start: number;
  readonly end: number;
  /** What it does in its sentence. */
  readonly kind: string;
  /** None where it is no time. */
  readonly time: readonly Told[];
}

/** "Dr.", "9.30", "neighbour's", "," */
const TOKEN =
  /(?<![\p{L}\p{N}])(?:dr|mrs?|ms|st|prof|\p{L}*str|no|nr)\.(?= \p{L}| \d)|[\p{L}\p{N}]+(?:['’.:/-][\p{L}\p{N}]+)*['’]?|[^\s\p{L}\p{N}]/giu;
const LONGEST_TIME = 9;
/** "An hour before", "the evening before that", "a week earlier" */
export const AHEAD_OF =
  /^(?:(?:on )?the (?<part>\p{L}+day|day|evening|night|morning|week)|(?:an?|one|two|three|four|five|six|ten|half an|\d+|a quarter of an|a few|the) (?:minutes?|mins?|hours?|days?|weeks?|months?)) (?:before(?:hand)?|earlier|in advance|ahead)(?: (?:that|it|then))?$/iu;

function toldBy(text: string): Told[] {
  if (AHEAD_OF.test(text)) return ['ahead'];
  if (!isOnlyTime(text)) return [];
  const { hasDay, hasClock } = readMoment(text, 0, 'UTC') ?? {};
  const clock = AT_CLOCK.test(text) ? 'clock' : 'part of day';
  return [...(readRepeat(text) ? (['repeat'] as const) : hasDay ? (['day'] as const) : []), ...(hasClock ? ([clock] as const) : [])];
}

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
    for (let last = Math.min(tokens.length, at + LONGEST_TIME) - 1; isWord[at] && last >= at; last--) {
      const end = tokens[last]?.end ?? 0;
      const some = text.slice(token.start, end);
      const time = isWord[last] ? toldBy(some) : [];
      if (time.length === 0) continue;
      unit = { text: some, start: token.start, end, kind: 'TIME', time };
      at = last;
      break;
    }
    units.push(unit);
  }
  return units;
}
