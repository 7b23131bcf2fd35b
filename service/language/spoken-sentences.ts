import { withCapitals } from '../../common/spoken-words.ts';
import type { LanguageReader, ReadWord } from './reader.ts';
import { isAsked, questionWordAt } from './spoken-questions.ts';
import { thingsIn } from './things.ts';
import { hasVerb, isWellFormed } from './well-formed.ts';

/** Finds the sentences in what somebody has said: the recogniser knows no full stops, but speakers pause between them for a moment. */

export interface TimedWord {
  /** In small letters but for the user's own terms, which can be several words. */
  readonly text: string;
  readonly startMs: number;
  readonly endMs: number;
  /** As the recogniser tells it, the power of 1.0001 that gives the probability: 0 is certain, -7000 an even chance, and -12000 one of 0.3. */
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
  /** The things that it talks about: "payment page". */
  readonly things: readonly string[];
  /** Whether its words don't stand together as people write them: it was misheard, or is a part of one only. */
  readonly isFragment?: true;
}

/** Speech in another language, noise and what is played backwards mostly have less. */
const LEAST_CERTAINTY = -12_000;

/** Whether the words are likely to be what was said: the recogniser writes English words whatever it hears. */
export const isUnderstood = ({ certainty }: Pick<Sentence, 'certainty'>): boolean => certainty >= LEAST_CERTAINTY;

/** Whether others can read it, too. */
export const isClear = (said: Pick<Sentence, 'certainty' | 'isFragment'>): boolean => isUnderstood(said) && !said.isFragment;

/** Where less of the words was understood, the rest was so by chance. */
const LEAST_UNDERSTOOD = 0.5;
const lengthOf = (sentences: readonly Sentence[]) => sentences.reduce((sum, { words }) => sum + words.split(' ').length, 0);

/** Those of a session's sentences that something may be made of. */
export function understood<Each extends Sentence>(sentences: readonly Each[]): readonly Each[] {
  const clear = sentences.filter(isUnderstood);
  return lengthOf(clear) < lengthOf(sentences) * LEAST_UNDERSTOOD ? [] : clear;
}

/** The sentence as people write it. */
export const written = ({ words, end }: Pick<Sentence, 'words' | 'end'>): string => withCapitals(words) + end;

/** All that somebody has said at once, as people write it. */
export const writtenAll = ({ sentences }: { readonly sentences: readonly Sentence[] }): string => sentences.map(written).join(' ');

/** Between words of one sentence there is seldom a longer one. */
const PAUSE_MS = 50;

/** Who ends with such a word hasn't ended. */
const WANTING_KINDS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['DET', 'CCONJ', 'SCONJ']);
const WANTING_WORDS = new Set(
  'to not my your our their its very than as of for with from into because if when while which i we he she they'.split(' '),
);
const ENDING_WORDS = new Set(['though', 'that', 'all', 'both', 'no', 'either']);
/** What begins with such a word belongs to what was said before. */
const GOES_ON = new Set(['because', 'than', 'which', 'whose', 'until', 'unless']);
/** What people say alone, without a verb. */
const REPLY =
  /^(?:(?:yes|yeah|no|okay|ok|sure|right|good|great|fine|perfect|wonderful|exactly|absolutely|agreed|sorry|thanks|thank you|please|hello|hi|hey|bye|well|oh|of course|no problem|all right|alright|good (?:morning|question|luck|idea)|me too|not me|with me|for me|as well|everybody)(?: |$))+$/;

interface Part {
  readonly words: readonly TimedWord[];
  readonly read: readonly ReadWord[];
  /** Whether it stays by itself, although it can't stand alone. */
  readonly isLeft?: true;
}

const textOf = (words: readonly TimedWord[]) => words.map(({ text }) => text).join(' ');

function isBrokenOff({ read }: Part): boolean {
  const last = read.at(-1);
  const word = last?.text.toLowerCase() ?? '';
  return (
    last !== undefined &&
    !ENDING_WORDS.has(word) &&
    (WANTING_KINDS.has(last.kind) || WANTING_WORDS.has(word) || /['’](?:m|re|ve|ll)$/.test(word))
  );
}

/** "Can you [60] also check the price" */
const ASKING = /^(?:(?:and|but|so|then|okay) )?(?:can|could|will|would) you$/;
/** "if we can" mostly goes on, but "it stays as it is" may not, and "the fifth of may" does not. */
const isOpen = (part: Part) =>
  isBrokenOff(part) || ASKING.test(textOf(part.words)) || (part.read.at(-1)?.kind === 'AUX' && part.read.at(-2)?.kind !== 'ADP');

/** "Good." and "What about Monday?" can stand alone, too. */
const isWhole = (part: Part) => {
  const text = textOf(part.words);
  return REPLY.test(text) || ((hasVerb(part.read) || isAsked(text)) && !GOES_ON.has(part.read[0]?.text.toLowerCase() ?? ''));
};

const gap = (before: Part, after: Part) => (after.words[0]?.startMs ?? 0) - (before.words.at(-1)?.endMs ?? 0);

const join = (one: Part, other: Part): Part => ({ words: [...one.words, ...other.words], read: [...one.read, ...other.read] });

/** Whether what can't stand alone belongs to what comes after it: what it wants, else the one that is nearer. */
function belongsForward(part: Part, before: Part | undefined, after: Part | undefined): boolean {
  if (!before || !after) return after !== undefined;
  if (isOpen(before)) return false;
  if (isOpen(part)) return true;
  // "… [200] for three nights", "… the fifth of May [80] how do we get there"
  return part.read[0]?.kind !== 'ADP' && !isAsked(textOf(after.words)) && gap(part, after) < gap(before, part);
}

/** Who goes on with a sentence after a longer pause begins so: "in February", "and on Sunday". */
const LONG_PAUSE_MS = 150;
const GOING_ON: ReadonlySet<ReadWord['kind'] | undefined> = new Set(['ADP', 'CCONJ']);

/** Who says this has ended the sentence before. */
const REPLIES = /^(?:yes|yeah|no|okay|great|good|perfect|fine|sure|sorry|thanks|oh|well)(?: |$)/;

const SUBJECT = /^(?:i|we|you|he|she|it|they|there|the|let)\b/;
/** "On the train", "last week". */
const isAddition = ({ words, read }: Part) =>
  read[0]?.kind === 'ADP' || /(?:day|tomorrow|(?<!\ban? )(?:time|week|month|year))$/.test(textOf(words));
/** Whether a sentence needs nothing of what was said before it: "okay not too late", "they only had twenty tickets". */
const beginsAnew = (part: Part, after: Part) => isAsked(textOf(after.words)) || (SUBJECT.test(textOf(after.words)) && !isAddition(part));

/** Whether a part would only spoil the sentence beside it: what was misheard, or belongs to nothing. */
function spoils(part: Part, before: Part | undefined, after: Part | undefined): boolean {
  const other = (before ?? after) as Part;
  if (!isWhole(other) || isOpen(other) || !isWellFormed(other.read) || (before && isOpen(part))) return false;
  const isApart = before
    ? REPLIES.test(textOf(part.words)) || (gap(before, part) >= LONG_PAUSE_MS && !GOING_ON.has(part.read[0]?.kind))
    : beginsAnew(part, other);
  return isApart || !isWellFormed([...(before?.read ?? []), ...part.read, ...(after?.read ?? [])]);
}

function joined(parts: readonly Part[]): readonly Part[] {
  // Whoever breaks off at the end has still said the rest in sentences of its own.
  const at = parts.findIndex((part, place) => !part.isLeft && (!isWhole(part) || (isOpen(part) && place < parts.length - 1)));
  const part = parts[at];
  if (parts.length < 2 || !part) return parts;
  const [before, after] = belongsForward(part, parts[at - 1], parts[at + 1]) ? [undefined, parts[at + 1]] : [parts[at - 1], undefined];
  if (spoils(part, before, after)) return joined(parts.with(at, { ...part, isLeft: true }));
  const first = before ? at - 1 : at;
  return joined([...parts.slice(0, first), join(parts[first] as Part, parts[first + 1] as Part), ...parts.slice(first + 2)]);
}

/** All as one sentence, for words whose own times nobody knows. */
export const oneSentence = (said: Pick<Sentence, 'words' | 'startMs' | 'endMs'>, read: readonly ReadWord[] = []): Sentence => ({
  words: said.words,
  startMs: said.startMs,
  endMs: said.endMs,
  end: isAsked(said.words) ? '?' : '.',
  certainty: 0,
  things: thingsIn(read),
});

type Said = Parameters<typeof oneSentence>[0];

/** The same for texts of which nobody knows more, each as one sentence. */
export async function readWhole<Text extends Said>(
  texts: readonly Text[],
  reader: Pick<LanguageReader, 'read'>,
): Promise<(Text & { readonly sentences: readonly Sentence[] })[]> {
  const read = await reader.read(texts.map(({ words }) => words));
  return texts.map((said, place) => ({ sentences: [oneSentence(said, read[place])], ...said }));
}

/** The sentences of one speaker's words, in their order. No word is lost. */
export async function spokenSentences(heard: readonly TimedWord[], reader: Pick<LanguageReader, 'read'>): Promise<Sentence[]> {
  const texts = heard.map(({ text }) => text);
  const asked = texts.map((_, at) => questionWordAt(texts, at));
  const words = heard.map((word, at) => ({ ...word, text: asked[at] ?? word.text }));
  const isPause = (at: number) => at === 0 || (words[at] as TimedWord).startMs - (words[at - 1] as TimedWord).endMs >= PAUSE_MS;
  const begins = words.flatMap((_, at) => (asked[at] || (isPause(at) && !asked[at - 1]) ? [at] : []));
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
      things: thingsIn(part.read),
      ...(!isWellFormed(part.read) && { isFragment: true }),
    };
  });
}
