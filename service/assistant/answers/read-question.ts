import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { isAsking, isFollowUp, namesIn, sentencesOf, wordsOf } from '../../language/language.ts';
import { questionsIn } from '../../language/questions.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import { isDateWord } from '../../language/when.ts';
import { rareWordsOf } from '../../listening/everyday-words.ts';
import { lookOf } from './answer-looks.ts';

/** Reads what a question is about: which of its words an answer should hold, and how much each of them says. */

export interface Sought {
  /** In the user's words. */
  readonly question: string;
  /** How an answer looks. */
  readonly look: RegExp | undefined;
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
  /\b(?:he|she|it|they|him|her|them|his|hers|its|their|there|ones?|mine|(?:that|this|those|these)(?=\W*$| (?:is|was|are|were|has|had|will|can|or|and|again|for|in|on|to|cost)\b))\b/i;
/** A pasted question can be endless. */
const MOST_WORDS = 20;

/** What such words ask for stands in the answer without them: "Our dentist is Dr. Weber". */
const FORM =
  /^(?:name|names|called|kind|type|sort|way|exactly|currently|happen(?:s|ed)?|idea|info(?:rmation)?|details?|answer|question|actually|latest|mean|means|know|remember|wondering|looking|check|wonder|forgot|forgotten|need|until|since|per|date|care|sum|summari[sz]e|summary|open|read|view|display|list|noted|told|written|everything|now|still|supposed|promised?|clue|else)$/i;

/** "What did we decide about …?" */
const TALK = /\b(?:we|they|you) (?:\w+ )?(?:decided?|agreed?|discuss(?:ed)?|talk(?:ed)?|settled?)\b/i;
const TALKING = /^(?:decided?|agreed?|discuss(?:ed)?|talk(?:ed)?|settled?)$/i;

/** "How long" wants minutes, and not the word "long"; "which day" wants a date. */
const MEASURE =
  /\b(?:what|which) (?:(day) of the )?(day|date|time|week|month|year)\b|\bhow (long|big|old|high|wide|tall|far|often|heavy|expensive|large|warm|soon|late|early|many|much)\b/gi;

type Weights = Map<string, number>;

/** The words of a text, each with what it says by itself. */
function weigh(text: string, read: readonly ReadWord[]): Weights {
  const readAs = new Map(read.map((word) => [word.text.toLowerCase(), word]));
  const isTalk = TALK.test(text);
  const measures = new Set([...text.matchAll(MEASURE)].flatMap(([, ...words]) => words));
  const saysSomething = (word: string) => {
    const { kind, base = word } = readAs.get(word.toLowerCase()) ?? {};
    const isCommon = base !== word.toLowerCase() && wordsOf(base).length === 0;
    return kind !== 'INTJ' && !isCommon && !FORM.test(word) && !measures.has(word) && !(isTalk && TALKING.test(word));
  };
  const words = wordsOf(text).filter(saysSomething);
  const rare = new Set(rareWordsOf(words.join(' ')));
  const weightOf = (word: string) => {
    const isVerb = !/^(?:NOUN|PROPN|NUM)$/.test(readAs.get(word.toLowerCase())?.kind ?? 'NOUN');
    if (/^\d/.test(word)) return THING;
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
  return new Map([...weigh(quoted, read)].filter(([word]) => unknown.has(word) && !/\d/.test(word)));
}

const WHEN = /\b(?:when|what time|(?:what|which) (?:day|date))\b/i;

/** "The hotel in Hamburg" is no thing of Hamburg's. */
const BESIDE = '\\b(?:in|at|to|from|for|on|about|with|of|by|near|and|or) (?:the )?';

const ASKED_THING =
  /\b(?:what|which) (?:[\p{L}-]+ ){0,2}?(?<thing>[\p{L}-]+) (?:is|are|was|were|do|does|did|has|have|had|can|could|will|would|should|must)\b/iu;

/** What a part of a message asks, read with the rest of it and with what was said before. */
function readPart(part: string, message: string, { asked, quoted }: Before, read: readonly ReadWord[]): Sought {
  const own = weigh(part, read);
  const share = POINTING.test(part) ? MEANT : CONTEXT;
  const isOwnTelling = [...own.values()].some((weight) => weight >= OTHER);
  // "The launch, was that on the first of March? When is it now?" Who asks for a day may have guessed one.
  const around = [...weigh(message, read)].filter(([word]) => !isDateWord(word) || !WHEN.test(part));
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
  const needed = [...own.keys()].filter((word) => names.includes(word) || unknown.has(word) || /^\d/.test(word));
  const owners = names.filter((name) => !isDateWord(name) && !new RegExp(`${BESIDE}${name}`, 'i').test(part));
  const look = lookOf(part, message) ?? (isTelling(own) ? undefined : lookOf(message)) ?? (isClear ? undefined : lookOf(asked));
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
