import { withCapitals } from '../../common/spoken-words.ts';
import { ANY_WEEKDAY } from '../language/date-words.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { isDateWord } from '../language/when.ts';
import type { SpokenSentence } from '../recaps/statements.ts';

/** Finds what a promise is about that names nothing itself: "Could you do the list?" before "You get it on Monday". */

/** So many sentences later, people talk about something else. */
const NEAR = 8;
/** So many words name a thing, and so many say what is to be done with it. */
const [FEWEST_WORDS, FEWEST_TELLING] = [3, 5];
const MOST_WORDS = 22;

/** "I'll make a list": of what, was said before. */
const VAGUE = /^(?:answer|list|draft|version|thing|stuff|look|call|minute|moment|time|word|day|bit|idea|message|date)s?$/iu;
/** What is promised then is the reply to a question. */
const REPLIES =
  /(?<!\p{L})(?:ask|find out|tell (?:you|them so)|let you know|(?:get|come) back to you|hear from me|(?:have|get) an answer)(?!\p{L})/iu;
const POINTS = /(?<!\p{L}|(?:after|before|like) )(?:it|that|this|him|her|them|those|these|one|some)(?!\p{L})/iu;
const ALL_POINTERS = new RegExp(POINTS, 'giu');
const BEGINS_POINTING = /^(?:it|that|this|he|she|they|those|these)(?!\p{L})/iu;
/** "I'll do the plan. You'll have it tomorrow." */
const TAKES_ON = /(?<!\p{L})(?:i|we)(?:['’]ll| will| can| could| have to| need to)(?!\p{L})/iu;
const BEGINNING = /^(?:(?:and|but|so|or|oh|okay|ok|well|yes|yeah|no|because|right|please|then),? )+/iu;

const DAY = new RegExp(`(?<!\\p{L})(?:${ANY_WEEKDAY}|tomorrow|tonight)(?!\\p{L})`, 'giu');
const CANNOT = /(?<!\p{L})i (?:can['’]?t|cannot|won['’]?t) (?:do|make|manage|come)(?!\p{L})/iu;

const lengthOf = ({ words }: SpokenSentence): number => words.split(' ').length;
const asQuote = (said: SpokenSentence): string => withCapitals(written(said).replace(BEGINNING, ''));

export interface Promised {
  /** The promise, with the sentence of the same speaker that it goes on from. */
  readonly said: readonly SpokenSentence[];
  /** What somebody has said before, where only that tells what it is about. */
  readonly about?: string | undefined;
  /** Whether nobody could tell later on what it is about. */
  readonly isUnclear?: boolean;
}

export class PromisedThings {
  readonly #sentences: readonly SpokenSentence[];
  readonly #speakers: string;

  constructor(sentences: readonly SpokenSentence[]) {
    this.#sentences = sentences;
    this.#speakers = [...new Set(sentences.map(({ speaker }) => speaker.toLowerCase()))].join(' ');
  }

  #thingsIn(said: SpokenSentence): string[] {
    const text = written(said);
    const isName = (thing: string) => /^\p{Lu}\p{Ll}/u.test(text.slice(Math.max(1, text.toLowerCase().indexOf(thing, 1))));
    return said.things.filter((thing) => !isDateWord(thing) && !this.#speakers.includes(thing) && !isName(thing));
  }

  #names(said: SpokenSentence): boolean {
    return this.#thingsIn(said).some((thing) => !VAGUE.test(thing));
  }

  /** "I'll take photos and send them" names what "I'll take it to the board" doesn't. */
  #isWhole(said: SpokenSentence): boolean {
    const text = written(said).toLowerCase();
    const reply = REPLIES.exec(text);
    const pointer = [...text.matchAll(ALL_POINTERS)].at(-1)?.index ?? text.length;
    const isTold = (thing: string) => (reply ? text.indexOf(thing) > reply.index : text.indexOf(thing) < pointer);
    return this.#thingsIn(said).some((thing) => !VAGUE.test(thing) && isTold(thing));
  }

  /** Where it `isJoined`, the sentence before belongs to it in any case. */
  read(promise: SpokenSentence, isJoined = false): Promised {
    const place = this.#sentences.findIndex(({ startMs }) => startMs === promise.startMs);
    const last = this.#sentences[place - 1];
    const text = written(promise);
    const isOpen = POINTS.test(text) || REPLIES.test(text) || this.#thingsIn(promise).some((thing) => VAGUE.test(thing));
    const goesOn = last?.speaker === promise.speaker && last.end !== '?' && TAKES_ON.test(last.words);
    if (!isOpen || this.#isWhole(promise)) return { said: goesOn && isJoined ? [last, promise] : [promise] };
    const said = goesOn ? [last, promise] : [promise];
    if (goesOn && this.#isWhole(last)) return { said };
    const about = this.#before(place - said.length + 1);
    return about ? { said, about } : { said, isUnclear: POINTS.test(text) || REPLIES.test(text) };
  }

  #before(place: number): string | undefined {
    const promise = this.#sentences[place];
    if (!promise) return undefined;
    const near = this.#sentences.slice(Math.max(0, place - NEAR), place);
    const isOther = ({ speaker }: SpokenSentence) => speaker !== promise.speaker;
    const isClear = (said: SpokenSentence, fewest: number) => this.#names(said) && lengthOf(said) >= fewest && lengthOf(said) <= MOST_WORDS;
    const tells = (said: SpokenSentence) => isClear(said, FEWEST_TELLING);
    const last = near.at(-1);
    // "There's a calculation for each house. I can send you that."
    const isOwn = last && !isOther(last) && lengthOf(last) >= FEWEST_TELLING && !BEGINS_POINTING.test(last.words);
    if (isOwn && this.#thingsIn(last).length > 0 && lengthOf(last) <= MOST_WORDS) return asQuote(last);
    if (promise.end === '?') {
      const own = near.findLast((said) => !isOther(said) && tells(said));
      return own && asQuote(own);
    }
    const isReply = REPLIES.test(promise.words);
    const asked = near.findLastIndex(
      (said) => isOther(said) && said.end === '?' && (POINTS.test(said.words) || isClear(said, FEWEST_WORDS)),
    );
    const named = near.findLastIndex((said) => isOther(said) && isClear(said, FEWEST_WORDS));
    const question = near[asked];
    // "Could you do that? You know the recipes."
    const isAnswer = question !== undefined && (isReply || named - asked <= 1);
    if (!isAnswer) return near[named] && asQuote(near[named]);
    if (this.#names(question)) return asQuote(question);
    const before = near[asked - 1];
    if (before && tells(before)) return `${asQuote(before)} ${written(question)}`;
    const earlier = near.slice(0, asked);
    const found =
      (isReply ? earlier.findLast((said) => isOther(said) && said.end === '?' && this.#names(said)) : undefined) ?? earlier.findLast(tells);
    return found && asQuote(found);
  }

  /** "Put me down for Tuesday" doesn't hold any more after "I can't do Tuesday". */
  isDropped(promise: SpokenSentence): boolean {
    const days = written(promise).toLowerCase().match(DAY) ?? [];
    const isLater = ({ startMs, speaker }: SpokenSentence) => speaker === promise.speaker && startMs > promise.startMs;
    const refused = days.length > 0 ? this.#sentences.filter((said) => isLater(said) && CANNOT.test(said.words)) : [];
    return refused.some(({ words }) => days.some((day) => words.toLowerCase().includes(day)));
  }
}
