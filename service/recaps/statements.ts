import { setImmediate as nextTurn } from 'node:timers/promises';
import { withCapitals } from '../../common/spoken-words.ts';
import { isAsked } from '../language/spoken-questions.ts';
import { isUnderstood, type Sentence, written } from '../language/spoken-sentences.ts';
import { asWritten } from '../language/written-words.ts';
import { beginningOf, tellingWords } from '../timeline/topics.ts';
import { type Figure, figuresIn, withoutFigures } from './figures.ts';

/** What was said, in pieces that mean something by themselves. */

/** A sentence, and who said it. */
export interface SpokenSentence extends Sentence {
  /** The name that is shown; empty where nobody knows. */
  readonly speaker: string;
}

export interface Statement {
  /** In small letters, without what people only say to begin and to end. */
  readonly words: string;
  /** What they said to begin: "good then". */
  readonly opening: string;
  /** As people write it. */
  readonly text: string;
  readonly speaker: string;
  readonly isQuestion: boolean;
  /** What was asked last, and not long ago. */
  readonly question: Statement | undefined;
  /** Whether it is the first thing that somebody else said to that. */
  readonly isAnswer: boolean;
  /** What somebody else has told just before. */
  readonly told: Statement | undefined;
  /** What anybody has said just before. */
  readonly before: Statement | undefined;
  /** What anybody has named last, also where the rest of it was misheard: "the computer". */
  readonly mentioned: string;
  /** What was brought up last: "What about working from home?" */
  readonly topic: Statement | undefined;
  /** The sentence that named somebody, who is "she" or "he" from then on. */
  readonly introduces?: { readonly person: string; readonly text: string };
  /** Who has agreed to it at once, and how: "Sure." */
  readonly agreed?: { readonly speaker: string; readonly text: string };
  readonly startMs: number;
  readonly endMs: number;
  readonly things: readonly string[];
  /** That of its words, on average. */
  readonly certainty: number;
  /** Whether it doesn't read as people write. */
  readonly isFragment: boolean;
  readonly figures: readonly Figure[];
  /** The beginnings of the words that tell what it is about, without numbers. */
  readonly stems: ReadonlySet<string>;
}

const OPENERS =
  'hello everybody|hello|good morning|okay|ok|um|uh|oh|h|m|hmm|well|so|and|but|yes|yeah|yep|no|sure|right|great|perfect|fine|all right|alright|agreed|sorry|now|then|good|i mean|you know|i think|of course|once more|hang on';
const STARTERS =
  'then|so|because|we|he|she|it|they|i|you|the|a|an|that|there|this|what|when|where|who|how|why|is|are|do|does|did|can|could|should|let|tonight|tomorrow|on|at|by|in|my|our|your|his|her|their|thirty|forty|fifty';
const OPENING = new RegExp(`^(?:(?:${OPENERS})\\s+)+(?=(?:${STARTERS})(?:['’]\\p{L}+)?\\s)`, 'u');
/** Where the recogniser heard no pause: "it's easy to explain good then the price is nine euros". */
const LATE_OPENING =
  /^.*\s(?:then|so) (?:once more )?(?=(?:let['’]s|let us|the \p{L}+(?: is)?|we|she|he|they) \p{L}+ \p{L}+ \p{L}+)|^(?:\S+ ){1,4}(?=(?:can|could) you \p{L}+ \p{L}+)/u;
const ENDING =
  /(?:\s+(?:i guess|i think|you know|by the way|right|okay|though|please|too|whoa|then|so|the|a|an|and|but|or|its|of|to|for|i|why|(?<!\babout\s)that))+$/u;
/** What goes on with the sentence before. */
const GOES_ON = /^(?:(?:and|but|because|or) |that['’]s (?:not enough|too|why)\b)/u;
const REFERS = /^(?:he|she|it|they|those|these|that(?=['’]))(?:['’]\p{L}+)? /u;
const AGREEING = /^(?:yes|yeah|yep|sure|of course|okay|ok|all right|no problem|absolutely|gladly)\b/u;
const FOLLOWS_MS = 1000;
const SHORTEST = 3;
/** Nobody reads on in a longer line. */
const LONGEST = 36;
/** Longer ones don't help anybody to understand the answer. */
const LONGEST_CONTEXT = 18;
const QUESTION_MS = 12_000;
const TOLD_MS = 8000;

/** Others can't explain anything. */
const FEWEST_TELLING_WORDS = 2;

/** So people bring something up. */
const BRINGS_UP = /^(?:what about|(?:it|that)['’]s about|now (?:the|about)) /u;
const TOPIC_MS = 40_000;
/** Where the thing that a sentence ends with begins. */
const PHRASE = /^.+(?<!\b(?:for|of|in|on|at|to|by|with|from) )(?=(?:the|an?|my|our|your) )|^.+(?=\ban? )/u;

/** What a misheard sentence was about: "And you would for a restaurant for Friday evening." */
export const phraseOf = (words: string): string => words.replace(PHRASE, '').replace(ENDING, '');

const LONGEST_PHRASE = 6;
/** "The text for the newspapers", where a sentence ends with it. */
function lastThingOf({ words, things }: SpokenSentence): string | undefined {
  const phrase = phraseOf(words);
  const thing = things.findLast((name) => phrase.includes(name));
  if (!thing || !/^(?:the|an?|my|our|your) /u.test(phrase)) return undefined;
  const whole = phrase.slice(0, phrase.lastIndexOf(thing) + thing.length);
  return lengthOf(whole) <= LONGEST_PHRASE && !/\bones?\b/u.test(whole) ? whole : undefined;
}

const lengthOf = (words: string) => words.split(' ').length;

function split(said: string): { opening: string; words: string } {
  const late = LATE_OPENING.exec(said)?.[0] ?? '';
  const opening = late + (OPENING.exec(said.slice(late.length))?.[0] ?? '');
  return { opening, words: said.slice(opening.length).replace(ENDING, '') };
}

/** Words of a sentence as they are written there. */
const quote = (words: string, sentence: SpokenSentence) => asWritten(words, [written(sentence)]);

const write = (words: string, sentence: SpokenSentence, isQuestion = false) =>
  `${withCapitals(quote(words, sentence))}${isQuestion ? '?' : '.'}`;

const read = (words: string): Pick<Statement, 'words' | 'figures' | 'stems'> => ({
  words,
  figures: figuresIn(words),
  stems: new Set(tellingWords(withoutFigures(words).replace(/n['’]t\b|\bmy job\b/gu, '')).map(beginningOf)),
});

/** Those that are left in its words. */
const thingsOf = ({ things }: SpokenSentence, words: string) => things.filter((thing) => words.includes(thing));

const PERSON = /\b(?:he|she|him|her|his|it)\b/u;

/** "I liked Maria best", but not "My sister has a shop". */
function introducedBy({ words, text, things, introduces }: Statement, next: string): Statement['introduces'] {
  const person = /^(?:she|he)\b/u.exec(next)?.[0];
  const isNamed = things.some((thing) =>
    new RegExp(`(?<!\\b(?:the|an?|my|our|your|their|this|that) )\\b${thing}(?!\\p{L})`, 'u').test(words),
  );
  return introduces ?? (person && isNamed && !PERSON.test(words) ? { person, text } : undefined);
}

/** What a speaker adds at once belongs to it: "I liked Maria best. She was calm, and she asked good questions." */
const add = (statement: Statement, sentence: SpokenSentence): Statement => {
  const words = sentence.words.replace(ENDING, '');
  const length = lengthOf(words);
  const text = /^(?:and|but|because|or) /u.test(words)
    ? `${statement.text.slice(0, -1)}, ${quote(words, sentence)}.`
    : `${statement.text} ${write(words, sentence)}`;
  const introduces = introducedBy(statement, words);
  return {
    ...statement,
    ...(introduces && { introduces }),
    endMs: sentence.endMs,
    ...read(`${statement.words} ${words}`),
    text,
    things: [...statement.things, ...thingsOf(sentence, words)],
    certainty: (statement.certainty * lengthOf(statement.words) + sentence.certainty * length) / (lengthOf(statement.words) + length),
  };
};

/** "There's a concert in the evening. Tickets are sixty euros." */
const PRICE = /^\p{L}+s (?:are|cost) /u;

const follows = (sentence: SpokenSentence, other: Pick<SpokenSentence, 'speaker' | 'endMs'> | undefined) =>
  other?.speaker === sentence.speaker && sentence.startMs - other.endMs < FOLLOWS_MS;

/** What was said, unless that is long ago. */
const within = <T extends { readonly endMs: number }>(time: number, said: T | undefined, { startMs }: SpokenSentence): T | undefined =>
  said && startMs - said.endMs < time ? said : undefined;

function goesOn(sentence: SpokenSentence, words: string, before: Statement): boolean {
  const refers = REFERS.test(sentence.words) || PRICE.test(sentence.words);
  return (
    (GOES_ON.test(sentence.words) || (refers && before.things.length > 0)) &&
    follows(sentence, before) &&
    !(before.isQuestion || before.isFragment || sentence.isFragment) &&
    lengthOf(before.words) + lengthOf(words) <= LONGEST
  );
}

/** Hears one sentence after the other, and knows what each can refer to. */
class StatementReader {
  readonly statements: Statement[] = [];
  #question: Statement | undefined;
  /** What somebody has told last. */
  #told: Statement | undefined;
  /** "Good." */
  #reply: SpokenSentence | undefined;
  #topic: Statement | undefined;
  #mentioned = { phrase: '', endMs: 0 };

  hear(sentence: SpokenSentence): void {
    const mentioned = within(TOLD_MS, this.#mentioned, sentence)?.phrase ?? '';
    const phrase = lastThingOf(sentence);
    if (phrase) this.#mentioned = { phrase: quote(phrase, sentence), endMs: sentence.endMs };
    if (!isUnderstood(sentence)) return;
    const { opening, words } = split(sentence.words);
    const isQuestion = sentence.end === '?' || ((opening !== '' || sentence.end === '') && isAsked(words));
    const before = this.statements.at(-1);
    if (lengthOf(words) < SHORTEST) this.#hearReply(sentence, before);
    else if (before && !isQuestion && !this.#reply && goesOn(sentence, words, before)) this.#goOn(before, add(before, sentence));
    else this.#begin(this.#understand(sentence, { opening, words, isQuestion, mentioned }, before));
  }

  #hearReply(sentence: SpokenSentence, before: Statement | undefined): void {
    const { speaker, words } = sentence;
    this.#reply = sentence;
    if (!before?.isQuestion || before !== this.#question || speaker === before.speaker || !AGREEING.test(words)) return;
    this.#question = { ...before, agreed: { speaker, text: write(words, sentence) } };
    this.statements[this.statements.length - 1] = this.#question;
  }

  #goOn(before: Statement, whole: Statement): void {
    this.statements[this.statements.length - 1] = whole;
    if (this.#told === before) this.#told = whole;
    if (this.#topic === before) this.#topic = whole;
  }

  #understand(
    sentence: SpokenSentence,
    { opening, ...said }: Pick<Statement, 'opening' | 'words' | 'isQuestion' | 'mentioned'>,
    before: Statement | undefined,
  ): Statement {
    const { speaker, startMs, endMs, certainty, isFragment = false } = sentence;
    const told = within(TOLD_MS, this.#told, sentence);
    return {
      ...said,
      ...read(said.words),
      ...{ speaker, startMs, endMs, certainty, isFragment },
      things: thingsOf(sentence, said.words),
      opening: follows(sentence, this.#reply) ? `${this.#reply?.words} ${opening}` : opening,
      text: write(said.words, sentence, said.isQuestion),
      question: within(QUESTION_MS, this.#question, sentence),
      isAnswer: before !== undefined && before === this.#question && before.speaker !== speaker,
      before: within(TOLD_MS, before, sentence),
      topic: within(TOPIC_MS, this.#topic, sentence),
      told: told?.speaker === speaker ? undefined : told,
    };
  }

  #begin(statement: Statement): void {
    const { words, things, stems, isQuestion, isFragment } = statement;
    this.statements.push(statement);
    this.#reply = undefined;
    if (BRINGS_UP.test(words) && things.length > 0) this.#topic = statement;
    if (lengthOf(words) > LONGEST_CONTEXT) return;
    if (isQuestion) this.#question = statement;
    else if (stems.size >= FEWEST_TELLING_WORDS && !isFragment) this.#told = statement;
  }
}

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 100;

/** What of the sentences was understood. */
export async function statementsIn(sentences: readonly SpokenSentence[]): Promise<readonly Statement[]> {
  const reader = new StatementReader();
  for (const [place, sentence] of sentences.entries()) {
    if (place % BATCH === 0) await nextTurn();
    reader.hear(sentence);
  }
  return reader.statements;
}
