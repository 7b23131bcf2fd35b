import { MONTHS, ORDINALS, WEEKDAYS } from '../date-words.ts';
import { likelyKinds, type Weights } from '../regression.ts';
import weights from './weights.json' with { type: 'json' };

/** What people do with a sentence: settle something, take it on, ask for it, leave it open, tell a fact, go on to something else, or just talk. */

export const TALK_KINDS = ['decision', 'promise', 'request', 'open', 'fact', 'turn', 'chat'] as const;
export type TalkKind = (typeof TALK_KINDS)[number];

/** How likely each kind is, together 1. */
export type TalkReading = Readonly<Record<TalkKind, number>>;

/** Of each word and each pair of words. */
export type TalkWeights = Weights;

const NUMBER =
  /^(?:zero|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\p{L}+teen|(?:twen|thir|for|fif|six|seven|eigh|nine)ty(?:-\p{L}+)?|hundred|thousand|million|\d+)$/u;
const ORDINAL: ReadonlySet<string> = new Set(ORDINALS.slice(2));
const DAYS: ReadonlySet<string> = new Set(WEEKDAYS.flatMap((day) => [day, `${day}s`]));
const MONTH: ReadonlySet<string> = new Set(MONTHS.filter((month) => month !== 'may' && month !== 'march'));

/** All numbers are one word here, and so are weekdays. */
function kindOfWord(word: string): string {
  if (NUMBER.test(word) || ORDINAL.has(word)) return '#';
  if (DAYS.has(word)) return '#day';
  return MONTH.has(word) ? '#month' : word;
}

const SHORTENED: readonly (readonly [ending: RegExp, word: string])[] = [
  [/'ll$/, ' will'],
  [/'re$/, ' are'],
  [/'ve$/, ' have'],
  [/'m$/, ' am'],
];
/** "I'll" is "I will". */
const inFull = (word: string) => SHORTENED.reduce((whole, [ending, full]) => whole.replace(ending, full), word);

/** What counts in a sentence, each thing once: its words, and those that stand side by side, also at its beginning and its end. */
export function featuresOf(words: string, isAsked: boolean): string[] {
  const plain = words
    .toLowerCase()
    .replaceAll('’', "'")
    .split(/\s+/)
    .flatMap((word) => inFull(word).split(' '))
    .filter(Boolean)
    .map(kindOfWord);
  const whole = plain.filter((word, at) => word !== '#' || plain[at - 1] !== '#');
  const placed = ['^', ...whole, isAsked ? '?' : '.'];
  return [...new Set([...whole, ...placed.slice(1).map((word, at) => `${placed[at]} ${word}`), ...(isAsked ? ['?'] : [])])];
}

export function readWith(known: TalkWeights, features: readonly string[]): TalkReading {
  const likely = likelyKinds(features, known, TALK_KINDS.length);
  return Object.fromEntries(TALK_KINDS.map((kind, at) => [kind, likely[at] ?? 0])) as Record<TalkKind, number>;
}

/** Reads a sentence in plain words. */
export const readTalk = ({ words, end }: { readonly words: string; readonly end: string }): TalkReading =>
  readWith(weights, featuresOf(words, end === '?'));

/** From here on, a decision is worth telling to somebody who asked for decisions alone: below, too much only sounds settled. */
export const SURELY_SETTLES = 0.65;
