import { withCapitals } from '../../common/spoken-words.ts';
import type { LanguageReader, ReadWord } from './reader.ts';
import { isAsked } from './spoken-questions.ts';

/** Finds the sentences in what somebody has said: the recogniser knows no full stops, but speakers pause between them for a moment. */

export interface TimedWord {
  /** In small letters but for the user's own terms, which can be several words. */
  readonly text: string;
  readonly startMs: number;
  readonly endMs: number;
  /** As the recogniser tells it. */
  readonly certainty: number;
}

export interface Sentence {
  /** As in `TimedWord`, without punctuation: `written` is for whoever shows them. */
  readonly words: string;
  readonly startMs: number;
  readonly endMs: number;
  /** Empty where the speaker broke off. */
  readonly end: '.' | '?' | '';
  /** That of its words, on average. */
  readonly certainty: number;
}

/** The sentence as people write it. */
export const written = ({ words, end }: Pick<Sentence, 'words' | 'end'>): string => withCapitals(words) + end;

/** Between words of one sentence there is seldom a longer one. */
const PAUSE_MS = 50;

/** Who ends with such a word hasn't ended. */
const WANTING_KINDS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['DET', 'CCONJ', 'SCONJ']);
const WANTING_WORDS = new Set(
  'to not my your our their its very than as of for with from into because if when while which i we he she they'.split(' '),
);
/** What begins with such a word belongs to what was said before. */
const GOES_ON = new Set(['because', 'than', 'which', 'whose', 'until', 'unless']);

interface Part {
  readonly words: readonly TimedWord[];
  readonly read: readonly ReadWord[];
}

const textOf = (words: readonly TimedWord[]) => words.map(({ text }) => text).join(' ');

const hasVerb = ({ read }: Part) => read.some(({ kind }) => kind === 'VERB' || kind === 'AUX');

function isBrokenOff({ read }: Part): boolean {
  const last = read.at(-1);
  return last !== undefined && (WANTING_KINDS.has(last.kind) || WANTING_WORDS.has(last.text.toLowerCase()));
}

/** "if we can" mostly goes on, but "it stays as it is" may not. */
const isOpen = (part: Part) => isBrokenOff(part) || part.read.at(-1)?.kind === 'AUX';

const isWhole = (part: Part) => hasVerb(part) && !isOpen(part) && !GOES_ON.has(part.read[0]?.text.toLowerCase() ?? '');

const gap = (before: Part, after: Part) => (after.words[0]?.startMs ?? 0) - (before.words.at(-1)?.endMs ?? 0);

const join = (one: Part, other: Part): Part => ({ words: [...one.words, ...other.words], read: [...one.read, ...other.read] });

/** Whether what can't stand alone belongs to what comes after it: what it wants, else the one that is nearer. */
function belongsForward(part: Part, before: Part | undefined, after: Part | undefined): boolean {
  if (!before || !after) return after !== undefined;
  if (isOpen(before)) return false;
  // "… [200] for three nights"
  return isOpen(part) || (part.read[0]?.kind !== 'ADP' && gap(part, after) < gap(before, part));
}

function joined(parts: readonly Part[]): readonly Part[] {
  const at = parts.findIndex((part) => !isWhole(part));
  if (parts.length < 2 || at < 0) return parts;
  const first = belongsForward(parts[at] as Part, parts[at - 1], parts[at + 1]) ? at : at - 1;
  return joined([...parts.slice(0, first), join(parts[first] as Part, parts[first + 1] as Part), ...parts.slice(first + 2)]);
}

/** All as one sentence, for words of which no more is known. */
export const oneSentence = (said: Pick<Sentence, 'words' | 'startMs' | 'endMs'>): Sentence => ({
  words: said.words,
  startMs: said.startMs,
  endMs: said.endMs,
  end: isAsked(said.words) ? '?' : '.',
  certainty: 0,
});

/** The sentences of one speaker's words, in their order. No word is lost. */
export async function spokenSentences(words: readonly TimedWord[], reader: Pick<LanguageReader, 'read'>): Promise<Sentence[]> {
  const begins = words.flatMap(({ startMs }, at) => (at === 0 || startMs - (words[at - 1] as TimedWord).endMs >= PAUSE_MS ? [at] : []));
  const parts = begins.map((begin, place) => words.slice(begin, begins[place + 1]));
  const read = await reader.read(parts.map(textOf));
  return joined(parts.map((words, at) => ({ words, read: read[at] ?? [] }))).map((part) => {
    const text = textOf(part.words);
    const [first, last] = [part.words[0], part.words.at(-1)] as [TimedWord, TimedWord];
    return {
      words: text,
      startMs: first.startMs,
      endMs: last.endMs,
      end: isBrokenOff(part) ? '' : isAsked(text) ? '?' : '.',
      certainty: Math.round(part.words.reduce((sum, { certainty }) => sum + certainty, 0) / part.words.length),
    };
  });
}
