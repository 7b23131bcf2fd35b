import { withCapitals } from '../../common/spoken-words.ts';
import { ANY_WEEKDAY, ORDINALS } from '../language/date-words.ts';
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
const POINTS = /(?<!\p{L}|(?:after|before|like|of) )(?:it|that|this|him|her|them|those|these|one|some)(?!\p{L})/iu;
/** "Then we stay with the twentieth. I'll tell them so." */
const SAYS_SO = /(?<!\p{L})so$/iu;
const BEGINS_POINTING = /^(?:it|that|this|he|she|they|those|these)(?!\p{L})/iu;
/** "I'll do the plan. You'll have it tomorrow." */
const TAKES_ON = /(?<!\p{L})(?:i|we)(?:['’]ll| will| can| could| have to| need to)(?!\p{L})/iu;
const BEGINNING = /^(?:(?:and|but|so|or|oh|okay|ok|well|yes|yeah|no|right|please|then),? )+/iu;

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
    return said.things.filter(
      (thing) => !isDateWord(thing) && !ORDINALS.includes(thing) && !this.#speakers.includes(thing) && !isName(thing),
    );
  }

  #names(said: SpokenSentence): boolean {
    return this.#thingsIn(said).some((thing) => !VAGUE.test(thing));
  }

  /** "I'll take photos and send them" names what "I'll take it to the board" doesn't. */
  #isWhole(said: SpokenSentence): boolean {
    const text = written(said).toLowerCase();
    const reply = REPLIES.exec(text);
    const pointer = POINTS.exec(text)?.index ?? text.length;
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

  /** The words of others, or of the same speaker, that tell what the promise at a place is about. */
  #before(place: number): string | undefined {
    const promise = this.#sentences[place];
    if (!promise) return undefined;
    const near = this.#sentences.slice(Math.max(0, place - NEAR), place);
    const last = near.at(-1);
    if (last && this.#leadsTo(last, promise)) return asQuote(last);
    const own = near.findLast((said) => said.speaker === promise.speaker && this.#tells(said));
    const found = promise.end === '?' ? [own] : this.#answered(near, promise);
    return found.flatMap((said) => (said ? asQuote(said) : [])).join(' ') || undefined;
  }

  #tells(said: SpokenSentence, fewest = FEWEST_TELLING): boolean {
    const length = lengthOf(said);
    return length >= fewest && length <= MOST_WORDS && this.#names(said) && !BEGINS_POINTING.test(said.words);
  }

  /** "There's a calculation for each house. I can send you that." */
  #leadsTo(last: SpokenSentence, { speaker, words }: SpokenSentence): boolean {
    const length = lengthOf(last);
    const isWhole = length >= FEWEST_TELLING && length <= MOST_WORDS && !BEGINS_POINTING.test(last.words);
    return last.speaker === speaker && isWhole && (this.#thingsIn(last).length > 0 || SAYS_SO.test(words));
  }

  /** What others have asked for or spoken of, to which a promise is the answer. */
  #answered(near: readonly SpokenSentence[], { speaker, words }: SpokenSentence): (SpokenSentence | undefined)[] {
    const isReply = REPLIES.test(words);
    const isAsked = (said: SpokenSentence) => said.speaker !== speaker && said.end === '?';
    const asked = near.findLastIndex((said) => isAsked(said) && (POINTS.test(said.words) || this.#tells(said, FEWEST_WORDS)));
    const named = near.findLastIndex((said) => said.speaker !== speaker && this.#tells(said, isReply ? FEWEST_TELLING : FEWEST_WORDS));
    const question = near[asked];
    // "Could you do that? You know the recipes."
    if (!question || (!isReply && named - asked > 1)) return [near[named]];
    if (this.#tells(question, 1)) return [question];
    const before = near[asked - 1];
    if (before && this.#tells(before)) return [before, question];
    const earlier = near.slice(0, asked);
    const other = isReply ? earlier.findLast((said) => isAsked(said) && this.#tells(said, FEWEST_WORDS)) : undefined;
    return [other ?? earlier.findLast((said) => this.#tells(said))];
  }

  /** "Put me down for Tuesday" doesn't hold any more after "I can't do Tuesday". */
  isDropped(promise: SpokenSentence): boolean {
    const days = written(promise).toLowerCase().match(DAY) ?? [];
    const isLater = ({ startMs, speaker }: SpokenSentence) => speaker === promise.speaker && startMs > promise.startMs;
    const refused = days.length > 0 ? this.#sentences.filter((said) => isLater(said) && CANNOT.test(said.words)) : [];
    return refused.some(({ words }) => days.some((day) => words.toLowerCase().includes(day)));
  }
}
