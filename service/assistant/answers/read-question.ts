import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { isAsking, isFollowUp, namesIn, sentencesOf, wordsOf } from '../../language/language.ts';
import { isOneOf, setOf } from '../../language/phrases.ts';
import { questionsIn } from '../../language/questions.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import { isDateWord } from '../../language/when.ts';
import { rareWordsOf } from '../../listening/everyday-words.ts';
import { HELPER, type Look, lookOf, MEASURES, TIME } from './answer-looks.ts';

/** Reads what a question is about: which of its words an answer should hold, and how much each of them says. */

export interface Sought {
  /** In the user's words. */
  readonly question: string;
  /** How an answer looks. */
  readonly look: Look | undefined;
  /** How much each word says, the most telling one first. */
  readonly weights: ReadonlyMap<string, number>;
  /** Those of the question itself. */
  readonly own: readonly string[];
  /** Whether these name what it is about, unlike "What's the number?" */
  readonly isTelling: boolean;
  /** Those that an answer can't do without. */
  readonly needed: readonly string[];
  /** What is asked for, where the question names it: "Which antibiotic …?" What doesn't speak of any is hardly the answer. */
  readonly thing: string | undefined;
  /** Whose thing is asked for: "Laura's phone number". That of somebody else is no answer at all. */
  readonly owners: readonly string[];
}

/** What was said before a question in its chat. */
export interface Before {
  readonly asked: string;
  /** What was quoted to answer that. */
  readonly quoted: string;
}

const THING = 2;
/** Verbs and properties stand in an answer in other words more often. */
const OTHER = 1.2;
const EVERYDAY = 0.5;
/** Why somebody asks, and what they asked before, tells a little of what they ask now; more where the question points at it. */
const CONTEXT = 0.3;
const MEANT = 0.7;
const POINTING =
  /\b(?:he|she|it|they|him|them|hers?|his|its|their|there|ones?|mine|th(?:at|is|ose|ese)(?=\W*$| (?:is|was|are|were|has|had|will|can|or|and|again|for|in|on|to|cost)\b))\b/i;
/** A pasted question can be endless. */
const MOST_WORDS = 20;

/** What such words ask for stands in the answer without them: "Our dentist is Dr. Weber". */
const FORM: ReadonlySet<string> = setOf(
  `name names called kind type sort way exactly currently happen happens happened idea info information details answer question actually
  latest mean means know remember wondering looking check wonder forgot forgotten need until since per date care sum summarize summarise
  summary open read view display list noted told written everything now still supposed promise promised clue else`,
);

/** "How long" wants minutes, and not the word "long"; "which day" wants a date, and "what did we decide" whatever was said. */
const FORMED = /(?<=\b(?:how|what|which|(?:we|they|you)(?: have| just| ever)?) )\p{L}+/giu;
const isForm = isOneOf(MEASURES, 'day date time week month year decide agree agreed discuss talk settle');

const NUMBER = /\d/;
const THINGS: ReadonlySet<ReadWord['kind'] | undefined> = new Set<ReadWord['kind']>(['NOUN', 'PROPN', 'NUM']);

type Weights = Map<string, number>;

/** The words of a text, each with what it says by itself. */
function weigh(text: string, read: readonly ReadWord[]): Weights {
  const readAs = new Map(read.map((word) => [word.text.toLowerCase(), word]));
  const formed = new Set(text.match(FORMED)?.filter(isForm));
  const saysSomething = (word: string) => {
    const { kind, base = word } = readAs.get(word.toLowerCase()) ?? {};
    const isCommon = base !== word.toLowerCase() && wordsOf(base).length === 0;
    return kind !== 'INTJ' && !isCommon && !FORM.has(word.toLowerCase()) && !formed.has(word);
  };
  const words = wordsOf(text).filter(saysSomething);
  const rare = new Set(rareWordsOf(words.join(' ')));
  const weightOf = (word: string) => {
    const isVerb = !THINGS.has(readAs.get(word.toLowerCase())?.kind ?? 'NOUN');
    if (NUMBER.test(word)) return THING;
    if (rare.has(word)) return isVerb ? OTHER : THING;
    return EVERYDAY;
  };
  return new Map(words.map((word) => [word, weightOf(word)]));
}

const isTelling = (weights: Weights) => [...weights.values()].some((weight) => weight >= THING);

/** The words, with those around them, which say less. */
function within(own: Weights, around: Weights, share: number): Weights {
  const others = [...around].filter(([word]) => !own.has(word));
  return new Map([...own, ...others.map(([word, weight]) => [word, weight * share] as const)]);
}

/** Without the names and months in whose place a follow-up puts others. */
function withoutReplaced(earlier: Weights, own: Weights, text: string): Weights {
  const names = [...own.keys()].filter((word) => /^\p{Lu}/u.test(word));
  const earlierNames = namesIn([...earlier.keys()], text);
  const isReplaced = (word: string) => earlierNames.includes(word) && names.some((name) => isDateWord(name) === isDateWord(word));
  return new Map([...earlier].filter(([word]) => !isReplaced(word)));
}

/** Those whom an answer names: "she" is one of them. */
function named(quoted: string, read: readonly ReadWord[]): Weights {
  const unknown = new Set(read.filter(({ kind, isKnown }) => kind === 'PROPN' || isKnown === false).map(({ text }) => text));
  return new Map([...weigh(quoted, read)].filter(([word]) => unknown.has(word) && !NUMBER.test(word)));
}

/** "The hotel in Hamburg" is no thing of Hamburg's. */
const BESIDE: ReadonlySet<ReadWord['kind'] | undefined> = new Set<ReadWord['kind']>(['ADP', 'PART', 'CCONJ']);

function isBeside(name: string, read: readonly ReadWord[]): boolean {
  const at = read.findIndex(({ text }) => text === name);
  return BESIDE.has(read[read[at - 1]?.kind === 'DET' ? at - 2 : at - 1]?.kind);
}

const ASKED_THING = new RegExp(`\\b(?:what|which) (?:[\\p{L}-]+ ){0,2}?(?<thing>[\\p{L}-]+) ${HELPER}\\b`, 'iu');

/** What a part of a message asks, read with the rest of it and with what was said before. */
function readPart(part: string, message: string, { asked, quoted }: Before, read: readonly ReadWord[]): Sought {
  const own = weigh(part, read);
  const share = POINTING.test(part) ? MEANT : CONTEXT;
  const isOwnTelling = [...own.values()].some((weight) => weight >= OTHER);
  const ownLook = lookOf(part, message);
  // "The launch, was that on the first of March? When is it now?" Who asks for a day may have guessed one.
  const around = [...weigh(message, read)].filter(([word]) => !isDateWord(word) || ownLook !== TIME);
  const inMessage = within(own, new Map(around), isOwnTelling ? share : 1);
  // "What's the number?" asks for that of something.
  const nouns = new Set(read.flatMap(({ text, kind }) => (kind === 'NOUN' ? text : [])));
  const isOfSomething = [...inMessage].every(([word, weight]) => weight < OTHER && nouns.has(word));
  const isClear = !isOfSomething && !isFollowUp(message) && !POINTING.test(message);
  const earlier = within(withoutReplaced(weigh(asked, read), own, asked), named(quoted, read), CONTEXT);
  const all = isClear ? inMessage : within(inMessage, earlier, isTelling(inMessage) ? share : 1);
  const weights = new Map([...all].toSorted(([, one], [, other]) => other - one).slice(0, MOST_WORDS));
  // "When does maria start?"
  const unknown = new Set(read.flatMap(({ text, isKnown }) => (isKnown === false ? text : [])));
  const names = namesIn([...own.keys()], message);
  const needed = [...own.keys()].filter((word) => names.includes(word) || unknown.has(word) || NUMBER.test(word));
  const owners = names.filter((name) => !isDateWord(name) && !isBeside(name, read));
  const look = ownLook ?? (isTelling(own) ? undefined : lookOf(message)) ?? (isClear ? undefined : lookOf(asked));
  const thing = [...own.keys()].find((word) => word === ASKED_THING.exec(part)?.groups?.thing);
  return { question: part, look, weights, own: [...own.keys()], isTelling: isTelling(own), needed, thing, owners };
}

/** Who pastes a long text asks something before or after it. */
const withoutPasted = (text: string): string =>
  text.length > LONGEST_SENTENCE ? `${text.slice(0, LONGEST_SENTENCE / 2)} ${text.slice(-LONGEST_SENTENCE / 2)}` : text;

/** All that a message asks, each by itself. */
export async function readQuestion(
  message: string,
  { asked: earlier, quoted }: Before,
  reader: Pick<LanguageReader, 'read'>,
): Promise<Sought[]> {
  const text = withoutPasted(message);
  const before = { asked: withoutPasted(earlier), quoted };
  const sentences = sentencesOf(text);
  const read = await reader.read([...sentences, before.asked, before.quoted]);
  const parts = sentences.flatMap((sentence, at) => questionsIn(sentence, read[at] ?? []));
  const asking = parts.length > 0 ? parts : sentences.filter(isAsking);
  const asked = (asking.length > 0 ? asking : [text]).map((part) => readPart(part, text, before, read.flat()));
  return asked.filter(({ weights }) => weights.size > 0);
}
