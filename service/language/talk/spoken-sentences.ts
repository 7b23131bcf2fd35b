import { plainWords } from '../../../common/plain-words.ts';
import { withCapitals } from '../../../common/spoken-words.ts';
import { type HeardWord, LEAST_CERTAINTY, textOf, type Utterance } from '../../recogniser/heard.ts';
import type { LanguageReader, ReadWord } from '../reader.ts';
import { thingsIn } from '../things.ts';
import { isAsked } from './spoken-questions.ts';

/** What somebody has said, sentence by sentence: as people write it, and in plain words. */

export interface Sentence {
  /** In small letters but for the user's own terms, without marks, and with numbers as words: what reads speech reads these. */
  readonly words: string;
  /** The sentence as people write it, with its end. Transcripts from before have none: the function `written` is for whoever shows it. */
  readonly written?: string;
  readonly startMs: number;
  readonly endMs: number;
  /** Empty where the speaker broke off. */
  readonly end: '.' | '?' | '';
  /** That of its words, on average. */
  readonly certainty: number;
  /** The things that it talks about: "payment page". */
  readonly things: readonly string[];
}

/** Whether the words are likely to be what was said: the recogniser writes English words whatever it hears. */
export const isUnderstood = ({ certainty }: Pick<Sentence, 'certainty'>): boolean => certainty >= LEAST_CERTAINTY;

/** Where less of the words was understood, the rest was so by chance. */
const LEAST_UNDERSTOOD = 0.5;
const lengthOf = (sentences: readonly Sentence[]) => sentences.reduce((sum, { words }) => sum + words.split(' ').length, 0);

/** Those of a session's sentences that something may be made of. */
export function understood<Each extends Sentence>(sentences: readonly Each[]): readonly Each[] {
  const clear = sentences.filter(isUnderstood);
  return lengthOf(clear) < lengthOf(sentences) * LEAST_UNDERSTOOD ? [] : clear;
}

/** The sentence as people write it. */
export const written = ({ words, end, written: own }: Pick<Sentence, 'words' | 'end' | 'written'>): string =>
  own ?? withCapitals(words) + end;

/** The same for what is a question, whatever end it got. */
export const writtenAsked = (said: Sentence): string => written(said).replace(/[.?!…]*(["”’)]*)$/u, '?$1');

/** What sentences say, in plain words. */
export const wordsOf = (sentences: readonly Sentence[]): string => sentences.map(({ words }) => words).join(' ');

/** All that somebody has said at once, as people write it. */
export const writtenAll = ({ sentences }: { readonly sentences: readonly Sentence[] }): string => sentences.map(written).join(' ');

const MARK = /[.?!…]["”’)]*$/;
/** "Mr." ends no sentence. */
const SHORTENED = /^["“‘'(]*(?:mr|mrs|ms|dr|prof|st|no|vs|e\.g|i\.e)\.$/i;
/** Who says this goes on, as often as not: "Yes, I will", "It’s late, but we stay". */
const LEADS = /^(?:yes|yeah|no|oh|well|so|um|uh)$/i;
/** Also "on Friday, the fifth of February". */
const GOES_ON =
  /^(?:and|but|or|because|if|when|for|to|which|who|than|please|right|too|though|everybody|everyone|the (?:first|second|third|\p{L}+th|\d+\p{L}+))(?!\p{L})/iu;

/** The places behind the sentences. The recogniser marks most ends; where people answer each other at once, it writes commas. */
function endsIn(heard: Utterance): number[] {
  let begin = 0;
  return heard.flatMap(({ text, mayEnd }, at) => {
    const next = heard[at + 1]?.text;
    const goesOn = GOES_ON.test(textOf(heard.slice(at + 1, at + 3)));
    const isMarked = MARK.test(text) && !SHORTENED.test(text) && !(text.endsWith('.') && /^\p{Ll}/u.test(next ?? ''));
    const isLead = at === begin && LEADS.test(text.replace(/,$/, ''));
    if (next !== undefined && !isMarked && !(mayEnd && !isLead && !goesOn)) return [];
    begin = at + 1;
    return [begin];
  });
}

/** The model takes some for nouns. */
const isVerb = ({ kind, text }: ReadWord) => kind === 'VERB' || kind === 'AUX' || /^(?:i['’]m|costs|leaves)$/i.test(text);
const hasVerb = (read: readonly ReadWord[]) => read.some(isVerb);

/** Who ends with such a word was interrupted. */
const BROKEN_OFF =
  /(?:^| )(?:an?|the|and|but|or|to|my|your|our|their|of|for|with|from|into|because|if|when|while|i|we|he|she|they)$|['’](?:m|re|ve|ll)$/iu;

function toSentence(heard: Utterance, words: string, read: readonly ReadWord[], isText: boolean): Sentence {
  const [first, last] = [heard[0], heard.at(-1)] as [HeardWord, HeardWord];
  const text = withCapitals(textOf(heard)).replace(/[,;:–—-]+$/, '');
  const [own = ''] = MARK.exec(text) ?? [];
  const isQuestion = own.startsWith('?') || (!(isText && own) && isAsked(words));
  const end = !own && BROKEN_OFF.test(words) ? '' : isQuestion ? '?' : '.';
  return {
    words,
    // "Can we go." is a question all the same.
    written: /^[?!…]/.test(own) ? text : text.replace(/\.?(["”’)]*)$/u, `${end}$1`),
    startMs: first.startMs,
    endMs: last.endMs,
    end,
    certainty: Math.round(heard.reduce((sum, { certainty }) => sum + certainty, 0) / heard.length),
    things: thingsIn(read),
  };
}

const termsIn = (words: Utterance) => words.flatMap(({ text, isTerm }) => (isTerm ? text : []));

/** Only so do people begin a sentence for which the recogniser has no mark at all: "we leave at eight where do we meet". */
const BEGINS =
  /^(?:(?:i|we|you|he|she|it|they|there)(?:['’]\p{L}+)? |that(?:['’]s| is| was) |let['’]s |(?:(?:who|what|when|where|why|how)(?: \p{L}+)? )?(?:is|are|was|were|do|does|did|has|have|can|could|will|would|shall|should) (?:i|we|you|he|she|it|they|there|that)(?!\p{L}))/iu;

/** What needs no verb to be said by itself: "We meet at nine, okay, next point". */
const ANSWERS = /^(?:yes|yeah|no|oh|ok(?:ay)?|all ?right|right|good|great|perfect|fine|thanks?|sorry|next|now|anything)(?!\p{L})/iu;
/** "That's tight, isn't it?", "it's no joke, I hope". */
const ADDED =
  /^(?:(?:is|are|was|were|do|does|did|has|have|can|could|will|would|should|wo|ca)(?:n['’]t)? (?:i|we|you|he|she|it|they|there)|i(?:['’]m afraid| hope| think| guess| suppose)|you know)$/iu;

interface Part {
  readonly heard: Utterance;
  readonly words: string;
  readonly read: readonly ReadWord[];
}

/** Whether it is a sentence of its own, and not the end of the one before: "we take the train", but not "on the fifth of May". */
function standsAlone({ words, read }: Part, before: Part): boolean {
  const { text = '' } = before.heard.at(-1) ?? {};
  if (MARK.test(text)) return true;
  if (ADDED.test(words)) return false;
  return text.endsWith(',')
    ? hasVerb(read) || !hasVerb(before.read) || ANSWERS.test(words)
    : hasVerb(read) && hasVerb(before.read) && BEGINS.test(words);
}

async function readParts(parts: readonly Utterance[], reader: Pick<LanguageReader, 'read'>): Promise<Part[]> {
  const plain = parts.map((words) => plainWords(textOf(words), termsIn(words)));
  const read = await reader.read(plain);
  return parts.map((heard, at) => ({ heard, words: plain[at] ?? '', read: read[at] ?? [] }));
}

/** The sentences of one speaker's words, in their order. No word is lost. In a text (`isText`), somebody has set the marks. */
export async function spokenSentences(heard: Utterance, reader: Pick<LanguageReader, 'read'>, isText = false): Promise<Sentence[]> {
  const cut = endsIn(heard).map((end, place, ends) => heard.slice(ends[place - 1] ?? 0, end));
  const parts = await readParts(cut, reader);
  const begins = parts.flatMap((part, at) => (at === 0 || standsAlone(part, parts[at - 1] as Part) ? [at] : []));
  const whole = begins.map((begin, at) => cut.slice(begin, begins[at + 1]).flat());
  const sentences = whole.length < cut.length ? await readParts(whole, reader) : parts;
  return sentences.map(({ heard, words, read }) => toSentence(heard, words, read, isText));
}

/** Whether a text is written, with marks or figures, and not in plain words. */
export const isWritten = (text: string): boolean => /\d|[.,?!;:…]["”’)]*(?:\s|$)/u.test(text);

type Said = Pick<Sentence, 'words' | 'startMs' | 'endMs'>;

/** All as one sentence, for words whose own times nobody knows. */
export function oneSentence({ words: text, startMs, endMs }: Said, read: readonly ReadWord[] = []): Sentence {
  const words = isWritten(text) ? plainWords(text) : text;
  const [mark] = MARK.exec(text) ?? [];
  return {
    ...{ words, startMs, endMs },
    ...(words !== text && { written: mark ? text : `${text}${isAsked(words) ? '?' : '.'}` }),
    end: mark?.startsWith('?') || (!mark && isAsked(words)) ? '?' : '.',
    certainty: 0,
    things: thingsIn(read),
  };
}

/** The words of a written text, as if all of them had taken the same time. */
function timed({ words, startMs, endMs }: Said): Utterance {
  const texts = words.split(/\s+/).filter(Boolean);
  const timeOf = (place: number) => Math.round(startMs + ((endMs - startMs) * place) / texts.length);
  return texts.map((text, at) => ({ text, startMs: timeOf(at), endMs: timeOf(at + 1), certainty: 0 }));
}

/** The same for texts of which nobody knows more: plain words each as one sentence, and written ones as those that they have. */
export async function readWhole<Text extends Said>(
  texts: readonly Text[],
  reader: Pick<LanguageReader, 'read'>,
): Promise<(Text & { readonly sentences: readonly Sentence[] })[]> {
  const read = await reader.read(texts.map(({ words }) => words));
  return Promise.all(
    texts.map(async (said, place) => {
      if (!isWritten(said.words)) return { sentences: [oneSentence(said, read[place])], ...said };
      const sentences = await spokenSentences(timed(said), reader, true);
      return { sentences, ...said, words: wordsOf(sentences) };
    }),
  );
}
