import { tellingWords } from '../timeline/topics.ts';
import type { Statement } from './statements.ts';

/** What is hardly more than small talk tells nobody how it went. */
export const MOST_CHAT = 0.6;

/** What has to be read before a sentence, so that somebody who was away understands it. */

const PERSON = /^(?:him|his|he|she|her|hers)$/u;
/** They stand for what was named before. */
const POINTER =
  /\b(?:it|its|them|they|their|theirs|him|his|he|she|her|hers|those|these|ones?|both|that(?! (?:the|an?|we|i|you|there)\b)|this(?! (?:is|week|month|year|morning|afternoon|evening|time|weekend|winter|summer|spring|autumn|fall)\b)|there(?!['’]s| (?:is|are|was|were)\b)|same|so$)\b/gu;
/** With fewer telling words, a sentence hardly says anything. */
const FEWEST_STEMS = 2;
/** So many sentences back people still know what is meant. */
const BACK = 8;
/** People are remembered for longer. */
const FAR_BACK = 60;
/** More context than this explains nothing. */
const MOST = 2;

const placeOf = (words: string, things: readonly string[]) =>
  Math.min(...things.map((thing) => words.indexOf(thing)).filter((place) => place >= 0));

export type Pointer = 'person' | 'thing';

/** What a sentence points at before it names anything. */
export function pointerIn(said: string, things: readonly string[]): Pointer | undefined {
  // "That flight" names it.
  const isBeside = (end: number) => things.some((name) => said.startsWith(name, end + 1));
  const pointer = [...said.matchAll(POINTER)].find(({ 0: word, index }) => !isBeside(index + word.length));
  if (!pointer || pointer.index > placeOf(said, things)) return undefined;
  // "We launch in March, and it costs nine euros."
  if (tellingWords(said.slice(0, pointer.index)).length >= FEWEST_STEMS) return undefined;
  return PERSON.test(pointer[0]) ? 'person' : 'thing';
}

/** Whether it names anything. "We leave on the fifth" names no thing, but says enough. */
export const saysWhat = ({ things, figures }: Statement): boolean =>
  things.length > 0 || figures.some(({ kind }) => kind === 'date' || kind === 'time');

/** Whether nobody could tell what it is about. */
const isVague = (statement: Statement): boolean => statement.points !== undefined || !saysWhat(statement);

/** Whether it points at something before it names anything, or hardly says anything. */
export const needsContext = (statement: Statement): boolean =>
  isVague(statement) || statement.stems.size + statement.figures.length < FEWEST_STEMS;

/** People whom "he" or "she" can be: by name, or by what they are to others. */
const SOMEBODY =
  /(?<=[\p{L},] )(?!(?:I|Mon|Tues|Wednes|Thurs|Fri|Satur|Sun|January|February|March|April|May|June|July|August|September|October|November|December)(?:day)?\b)\p{Lu}\p{L}+|\b(?:mother|father|mom|mum|dad|sister|brother|wife|husband|son|daughter|cousin|nephew|niece|aunt|uncle|grandma|grandpa|neighbor|neighbour|boss|friend|man|woman|guy|lady|boy|girl|kid|doctor|teacher|buyer|customer|client)(?:['’]s)?\b/u;

/** Nobody reads on in a longer line. */
const MOST_WORDS = 30;
const lengthOf = (statements: readonly (Statement | undefined)[]) =>
  statements.reduce((sum, said) => sum + (said?.words.split(' ').length ?? 0), 0);

/** "What?" and "Sorry?" explain nothing. */
const ASKS_MORE = /\S+ \S+ \S/u;

const UNANSWERED =
  /\b(?:i (?:(?:honestly|really|still) )?don['’]t know|(?:have|got) no idea|i['’]m not sure|that depends|let me (?:think|see))(?= yet| either|[.,!])/iu;

const isUnanswered = (said: Statement | undefined): boolean => said?.things.length === 0 && UNANSWERED.test(said.text);
/** "Who does the Tuesday night?" names no thing, but is clear. */
export const asksSomething = ({ isQuestion, things, stems }: Statement): boolean =>
  isQuestion && (things.length > 0 || stems.size >= FEWEST_STEMS);

/** How many sentences nearer it seems for what speaks for it. */
const WEIGHTS = {
  question: 2,
  answered: 1,
  request: 2,
  shared: 3,
  person: 3,
  unnamed: -1,
  recurs: 1,
  chat: -2,
  own: 2,
  settled: 1,
} as const;
/** So soon people answer. */
const ANSWER_SENTENCES = 3;

/** So many sentences later people still talk about the same thing. */
const RECURS = 15;

/** Chooses what to read first among the sentences before another one. */
export class Contexts {
  readonly #all: readonly Statement[];

  /** Those about something that people come back to: what is said once and never again is seldom what they talk about. */
  readonly #recurring = new Set<Statement>();

  constructor(all: readonly Statement[]) {
    this.#all = all;
    const latest = new Map<string, number>();
    for (const [place, statement] of all.entries()) {
      for (const stem of statement.stems) {
        const before = latest.get(stem) ?? -Infinity;
        if (place - before <= RECURS) for (const at of [before, place]) this.#recurring.add(all[at] as Statement);
        latest.set(stem, place);
      }
    }
  }

  /** The statements to read before that one, in their order: what its speaker has said just before, and the most telling one of those before that. */
  of(place: number): Statement[] {
    if (isUnanswered(this.#all[place])) return this.#leftOpen(place);
    const chosen: number[] = [];
    let at = place;
    while (chosen.length < MOST && this.#isUnclear(at, chosen)) {
      const from = Math.max(0, at - BACK);
      const weighed = this.#all.slice(from, at).map((_, index) => ({ place: from + index, weight: this.#weigh(at, from + index) }));
      const best = weighed.toSorted((a, b) => b.weight - a.weight)[0];
      if (!best || best.weight === -Infinity) break;
      if (chosen.length > 0 && lengthOf([best.place, ...chosen, place].map((each) => this.#all[each])) > MOST_WORDS) break;
      const isOwn = chosen.length === 0 && this.#goesOn(at);
      at = isOwn ? at - 1 : best.place;
      chosen.unshift(at);
    }
    return this.#withIntroduction(place, chosen).flatMap((index) => this.#all[index] ?? []);
  }

  /** The question that somebody can't answer: what others have said before it has nothing to do with that. */
  #leftOpen(place: number): Statement[] {
    const before = this.#all.slice(Math.max(0, place - ANSWER_SENTENCES), place);
    return before.filter((said) => asksSomething(said) && said.speaker !== this.#all[place]?.speaker).slice(-1);
  }

  /** Who "she" is was said long ago, where nobody was named since. */
  #withIntroduction(place: number, chosen: readonly number[]): readonly number[] {
    const isNamed = (at: number) => SOMEBODY.test(this.#all[at]?.text ?? '');
    const first = chosen[0] ?? place;
    if (this.#all[place]?.points !== 'person' || chosen.some(isNamed)) return chosen;
    for (let at = first - 1; at >= Math.max(0, first - FAR_BACK); at--) {
      if (isNamed(at)) return lengthOf([this.#all[at], ...chosen.map((each) => this.#all[each])]) > MOST_WORDS ? chosen : [at, ...chosen];
    }
    return chosen;
  }

  #isUnclear(place: number, chosen: readonly number[]): boolean {
    const statement = this.#all[place];
    if (!statement) return false;
    if (chosen.length === 0) return needsContext(statement);
    return isVague(statement) || (this.#goesOn(place + 1) && statement.words.toLowerCase().search(POINTER) >= 0);
  }

  /** Whether it goes on with something that the same speaker has just said. */
  #goesOn(place: number): boolean {
    const [before, statement] = [this.#all[place - 1], this.#all[place]];
    return before !== undefined && before.speaker === statement?.speaker && before.things.length > 0 && !before.isQuestion;
  }

  /** How much speaks for reading that one first, the farther ones having to say more. */
  #weigh(place: number, before: number): number {
    const [statement, other] = [this.#all[place], this.#all[before]];
    if (!statement || !other || (other.things.length === 0 && !(other.isQuestion && place - before <= 2 && ASKS_MORE.test(other.text))))
      return -Infinity;
    const { reading, isQuestion, stems, text, things, speaker } = other;
    const { points } = statement;
    // A joke or a greeting explains at most what is said right behind it.
    const isShared = [...statement.stems].some((stem) => stems.has(stem));
    if (!isQuestion && !isShared && reading.chat > MOST_CHAT && place - before > 1) return -Infinity;
    const isOther = speaker !== statement.speaker;
    const reasons: Record<keyof typeof WEIGHTS, boolean | number> = {
      question: isQuestion,
      answered: isQuestion && isOther && place - before <= ANSWER_SENTENCES,
      request: reading.request,
      shared: isShared,
      person: points === 'person' && SOMEBODY.test(text),
      unnamed: things.length === 0,
      recurs: this.#recurring.has(other),
      chat: reading.chat,
      own: !isOther,
      settled: Math.max(reading.decision, reading.fact),
    };
    return (Object.keys(WEIGHTS) as (keyof typeof WEIGHTS)[]).reduce(
      (sum, reason) => sum + WEIGHTS[reason] * Number(reasons[reason]),
      before - place,
    );
  }
}
