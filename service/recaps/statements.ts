import { setImmediate as nextTurn } from 'node:timers/promises';
import { plainWords } from '../../common/plain-words.ts';
import { withCapitals } from '../../common/spoken-words.ts';
import { MONTH, WEEKDAY } from '../language/date-words.ts';
import { withLaterFigures } from '../language/talk/later-figures.ts';
import { readTalk, type TalkReading } from '../language/talk/read-talk.ts';
import { isUnderstood, type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { beginningOf, tellingWords } from '../timeline/topics.ts';
import { type Pointer, pointerIn } from './context.ts';
import { type Figure, figuresIn, withoutFigures } from './figures.ts';

/** What was said, sentence by sentence: what people did with each, and what it is about. */

/** A sentence, and who said it. */
export interface SpokenSentence extends Sentence {
  /** The name that is shown; empty where nobody knows. */
  readonly speaker: string;
}

export interface Statement {
  /** As people write it, without what they only say to begin, and with the figures that held in the end. */
  readonly text: string;
  /** The same in plain words. */
  readonly words: string;
  readonly speaker: string;
  readonly isQuestion: boolean;
  readonly startMs: number;
  readonly endMs: number;
  /** How likely it settles something, takes it on, and so on. */
  readonly reading: TalkReading;
  readonly things: readonly string[];
  /** What it points at before it names anything. */
  readonly points: Pointer | undefined;
  readonly figures: readonly Figure[];
  /** The beginnings of the words that tell what it is about, without numbers. */
  readonly stems: ReadonlySet<string>;
}

/** In words. */
export const lengthOf = ({ words }: Pick<Statement, 'words'>): number => words.split(' ').length;

const STARTER =
  '(?:i|we|you|he|she|it|they|there|that|this|the|a|an|my|our|your|let|can|could|would|should|will|is|are|do|does|what|when|where|who|how|why|if|at|on|in|by|then|so)(?![\\p{L}-])';
/** What people say to begin, and what says nothing to whoever reads it. */
const OPENING = new RegExp(
  `^(?:(?:(?:so|and|but|well|okay|ok|oh|ooh|ah|yeah|yep|hey|because|anyway|also)(?:,| (?!far |much |many |long |that,|what,|does |do |did |on |off ))|(?:yes|no|now|right|good|great|lovely|perfect|fine|sure|sorry|look|listen|actually|agreed|then|all ?right|of course|i mean|you know|by the way|thanks|thank you|hello|good morning|hang on),|(?:yes|no|now|right|good|great|perfect|fine|sure|sorry|then|all right|i mean|you know|hello everybody|good morning) (?=${STARTER})) *)+`,
  'iu',
);
/** "Until then", "let you know" and "that's right" need their end. */
const NEEDS_ITS_END =
  "(?:until|till|by|before|since|from|even|back|let|lets|letting|do|did|does|as|if|than|what|whatever|when|where|how|who|whether|is|are|was|were|be|all|the|to|and|or|but|not|just|every|about|for|of|with|turn|get it|got it|go|\\p{L}+['’](?:s|re|m|t))";
const ENDING = new RegExp(
  `(?:,|(?<!(?<![\\p{L}'’])${NEEDS_ITS_END})) (?:you know|i guess|i think|though|by the way|right|okay|please|then|i'm just saying)(?=[.?!]*$)`,
  'iu',
);

/** "It's Burke, isn't it?" asks nothing. */
const TAG = /, (?:(?:is|are|was|were|do|does|did|have|has|can|will|would|wo|ca)n['’]t (?:it|we|you|they|he|she|i)|right|okay)\?$/iu;

/** What is left says something, or it stays as it was. */
const without = (pattern: RegExp, text: string): string => {
  const rest = text.replace(pattern, '').trim();
  return /\p{L}{2}|\d/u.test(rest) ? rest : text;
};

const bare = (text: string) => withCapitals(without(ENDING, without(OPENING, text.replace(TAG, '.'))));

/** Words with a capital within their sentence. */
const CAPITAL = /(?<=[\p{L},] )\p{Lu}(?:\p{L}{2,}|\p{Lu}+)/gu;
const NO_NAME = new RegExp(`^(?:${MONTH}|${WEEKDAY}s?|okay|mrs?|ms|dr)$`, 'u');

/** "The price is final, and I'll tell the bank" does two things. */
const NEXT_PART = /,? (?:and|but|so) (?=(?:i|we|you|can|could|let)(?:['’]\p{L}+)? \p{L}+ \p{L}+ \p{L}+)/iu;

/** From there on a part is what counts of its sentence. */
const LEAST_OWN = 0.6;

function readParts({ words, end }: Pick<Sentence, 'words' | 'end'>): TalkReading {
  const whole = readTalk({ words, end });
  const [first = '', ...rest] = words.split(NEXT_PART);
  if (rest.length === 0 || end === '?') return whole;
  const all = [whole, ...[first, ...rest].map((part) => readTalk({ words: part, end }))];
  return all.reduce((one, other) => (other.promise > Math.max(one.promise, LEAST_OWN) ? other : one));
}

/** Nouns that tell nobody what is meant. */
const NOTHING =
  /^(?:home|place|hand|text|call|yes|heaven|sake|god|guys?|minute|idea|stuff|list|note|mind|share|lot|middle|side|way|thing)$/u;

/** So many words tell what a sentence is about of which nobody knows the things. */
const FEWEST_TELLING = 3;

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 25;

/** What of the sentences was understood. */
export async function statementsIn(sentences: readonly SpokenSentence[]): Promise<readonly Statement[]> {
  const clear = sentences.filter(isUnderstood);
  const texts = await withLaterFigures(clear.map(written));
  // People call each other by their names all the time, and talk about others.
  const others = new Set(texts.flatMap((text) => text.match(CAPITAL) ?? []).map((name) => name.toLowerCase()));
  const speakers = new Set(clear.flatMap(({ speaker }) => speaker.toLowerCase().split(' ')));
  const statements: Statement[] = [];
  for (const [place, said] of clear.entries()) {
    if (place % BATCH === BATCH - 1) await nextTurn();
    const whole = texts[place] ?? '';
    const text = bare(whole);
    const words = plainWords(text);
    const isQuestion = text.endsWith('?');
    const named = words.match(/\p{L}+/gu)?.filter((word) => others.has(word) && !speakers.has(word) && !NO_NAME.test(word)) ?? [];
    // Of transcripts from before, only the words are known.
    const telling = said.written === undefined && said.things.length === 0 ? tellingWords(withoutFigures(words)) : [];
    const known = telling.length >= FEWEST_TELLING ? telling : said.things;
    const things = known.filter(
      (thing) => words.includes(thing.toLowerCase()) && !NOTHING.test(thing) && !thing.split(' ').every((word) => speakers.has(word)),
    );
    const names = [...things, ...named.filter((name) => !things.some((thing) => thing.includes(name)))];
    statements.push({
      ...{ text, words, speaker: said.speaker, startMs: said.startMs, endMs: said.endMs },
      isQuestion,
      reading: readParts(TAG.test(whole) ? { words: plainWords(whole.replace(TAG, '.')), end: '.' } : said),
      things: names,
      points: pointerIn(
        words.toLowerCase(),
        names.map((name) => name.toLowerCase()),
      ),
      figures: figuresIn(words),
      stems: new Set(
        tellingWords(withoutFigures(words).replace(/n['’]t\b/gu, ''))
          .filter((word) => !speakers.has(word))
          .map(beginningOf),
      ),
    });
  }
  return statements;
}
