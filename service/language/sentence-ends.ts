import { plainWords } from '../../common/plain-words.ts';
import { type HeardWord, textOf, type Utterance } from '../recogniser/heard.ts';
import type { LanguageReader, ReadWord } from './reader.ts';
import { isAsked } from './spoken-questions.ts';
import { hasVerb } from './well-formed.ts';

/** Where the sentences end in what somebody has said. The recogniser marks most ends, and takes some for commas. */

/** Words that belong together. */
export interface Part {
  readonly words: Utterance;
  readonly plain: string;
  readonly read: readonly ReadWord[];
}

/** How a written sentence ends. */
export const MARK: RegExp = /[.?!…]["”’)]*$/;

/** "Mr." ends no sentence. */
const SHORTENED = /^["“‘'(]*(?:mr|mrs|ms|dr|prof|st|no|vs|e\.g|i\.e)\.$/i;
/** Only a sentence begins with them, also where the recogniser has left out the full stop. */
const BEGINS =
  /^(?:Oh|Sure|Yes|No|Okay|The|We|You|They|It|Then|(?:That|There|What|Where|How|Who)(?:['’]s)?|Why|When|Can|Could|Should|Do|Does|Did|Is|Are)$/;

const isEnd = ({ text }: HeardWord, next: HeardWord) =>
  (MARK.test(text) && !SHORTENED.test(text) && !(text.endsWith('.') && /^\p{Ll}/u.test(next.text))) ||
  (/[\p{L}\p{N}]$/u.test(text) && BEGINS.test(next.text));

const ASKING = 'what|when|where|who|which|how|why';
/** "We take the one at half past eight where do we meet": nobody tells anything in that order. */
const ASKS = new RegExp(
  `^(?:(?:${ASKING})(?: \\S+){0,2} )?(?:can|could|do|does|did|should|shall|will|would) (?:i|we|you|he|she|they) `,
  'iu',
);
/** But "how many people can we let in", "so do I" and "I know what can we do". */
const ASKED_BEFORE = new RegExp(
  `(?<!\\p{L})(?:${ASKING})(?!\\p{L})|(?<!\\p{L})(?:know|wonder|ask|is|was|so|neither|nor|and|but|if|whether|that)$`,
  'iu',
);
const [LOOK_BACK, LOOK_AHEAD] = [4, 6];

/** Whether a question begins with a word, where the recogniser has left out the mark before it. */
const isAskedFrom = (heard: Utterance, at: number): boolean =>
  ASKS.test(`${textOf(heard.slice(at, at + LOOK_AHEAD))} `) && !ASKED_BEFORE.test(textOf(heard.slice(Math.max(0, at - LOOK_BACK), at)));

/** Where people answer each other at once, the recogniser writes commas between their sentences, too. */
const PAUSE_MS = 100;

/** What people say alone. "Yes" and "okay" go on as often as not. */
const REPLY =
  /^(?:(?:great|perfect|good|fine|wonderful|lovely|excellent|exactly|absolutely|thanks|thank you|of course|hello|hi|hi there|good (?:morning|question|luck|idea|point)|no problem|me too|very \p{L}+)(?: |$))+$/u;
/** What leads to a sentence, or was only put in: a single word, "you know", "if it rains". */
const LEADS =
  /^(?:\p{L}+|all right|oh (?:yes|no)|hang on|i (?:think|mean|guess|hope|know|suppose|see|said)|you (?:know|see|mean))$|^(?:(?:and|but|so|then) )?(?:if|when|once|unless|while|whenever|as soon as|since|after|before|because|until)(?!\p{L})/u;
const GOES_ON =
  /^(?:and|but|or|so|because|which|who|than|please|right|too|though|as|not|to|for|from|then)(?!\p{L})|^(?:i (?:think|mean|guess|hope|know|suppose|see)|you (?:know|see|mean))$/u;

const LONGEST_ADDRESS = 3;

/** Whether a comma stands between two sentences: "He said it, the written quote comes on Friday." */
function isApart({ plain: before }: Part, { plain: after, read }: Part): boolean {
  if (LEADS.test(before) && !REPLY.test(before)) return false;
  // "Good morning, everybody."
  return isAsked(after) || (!GOES_ON.test(after) && (hasVerb(read) || (REPLY.test(before) && read.length > LONGEST_ADDRESS)));
}

const join = (one: Part, other: Part): Part => ({
  words: [...one.words, ...other.words],
  plain: `${one.plain} ${other.plain}`,
  read: [...one.read, ...other.read],
});

type Place = { readonly at: number; readonly isCertain: boolean };

/** Where a sentence begins, or may begin. */
function beginsIn(heard: Utterance): Place[] {
  return heard.flatMap((word, at) => {
    const before = heard[at - 1];
    const isCertain = !before || isEnd(before, word);
    const isPossible = before?.text.endsWith(',') ? word.startMs - before.endMs >= PAUSE_MS : isAskedFrom(heard, at);
    return isCertain || isPossible ? [{ at, isCertain }] : [];
  });
}

const termsIn = (words: Utterance) => words.flatMap(({ text, isTerm }) => (isTerm ? text : []));

/** One speaker's words as sentences, in their order. No word is lost. */
export async function divide(heard: Utterance, reader: Pick<LanguageReader, 'read'>): Promise<readonly Part[]> {
  const begins = beginsIn(heard);
  const parts = begins.map(({ at }, place) => heard.slice(at, begins[place + 1]?.at));
  const plain = parts.map((words) => plainWords(textOf(words), termsIn(words)));
  const read = await reader.read(plain);
  const sentences: Part[] = [];
  let before: Part | undefined;
  for (const [place, words] of parts.entries()) {
    const part = { words, plain: plain[place] ?? '', read: read[place] ?? [] };
    const open = sentences.at(-1);
    if (!open || !before || begins[place]?.isCertain || isApart(before, part)) sentences.push(part);
    else sentences[sentences.length - 1] = join(open, part);
    before = part;
  }
  return sentences;
}
