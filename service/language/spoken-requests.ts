import { setImmediate as nextTurn } from 'node:timers/promises';
import type { CaptureChannel } from '../../common/capture.ts';
import { piecesOf } from '../../common/plain-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { asCorrected } from './corrections.ts';
import { standing } from './later-words.ts';
import { splitTime } from './moments.ts';
import type { LanguageReader, ReadWord } from './reader.ts';
import { isUnderstood, type Sentence, written } from './spoken-sentences.ts';
import { readTalk, type TalkReading } from './talk/read-talk.ts';
import { isTask, saysOnlyWhen, type TaskClause, taskClausesIn } from './task-clauses.ts';
import { LEAD, LEAD_WORDS, type SaidBefore, withNames } from './what-is-meant.ts';
import { readWhen } from './when.ts';
import { asWritten, namesIn, withNames as withCapitalNames } from './written-words.ts';

/** What people promise each other and ask of each other, found in the sentences of recognised speech. */

export interface SpokenTask {
  /** What is to be done, in the words that were said, as they are written. */
  readonly task: string;
  /** A promise is its speaker's, and a request somebody else's. What "we need to" do is nobody's yet. */
  readonly kind: TaskClause['kind'];
}

type Reader = Pick<LanguageReader, 'read'>;
type Said = Sentence & { readonly source?: CaptureChannel; readonly speaker?: number | string | undefined };

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 50;

/** So many sentences before one can tell what it means. */
const REACH = 30;
/** Who takes something on does it soon after it was asked. */
const ANSWER_REACH = 4;

const YES =
  /^(?:(?:oh|um|uh|uhm|hmm|well|and|but),? )*(?:yes|yeah|yep|yup|sure|okay|ok|of course|certainly|absolutely|definitely|all right|alright|fine|no problem|will do|got it|happy to|gladly|i can|i will|i['’]ll|you['’]ll (?:have|get)|(?:i['’]m )?on it|consider it done|leave (?:it|that) (?:to|with) me|i (?:guess|suppose) so|go on,? then)(?!\p{L})/iu;
/** "Yes" also agrees to what asks for nothing. */
const TAKES_ON =
  /^(?:(?:oh|um|uh|well|and|but),? )*(?:(?:yes|yeah),? )?(?:yep|sure|okay|ok|of course|certainly|absolutely|fine|no problem|will do|got it|i can|i will|i['’]ll|on it)(?!\p{L})/iu;
const NO = /^(?:(?:oh|um|uh|well|and|but|sorry),? )*(?:no(?! problem)|nope|not|i can['’]t|i won['’]t|i don['’]t|never|sorry)(?!\p{L})/iu;

/** "You won't", "Dwight, no" */
const REFUSED =
  /^(?:(?:oh|um|uh|well|but|\p{Lu}\p{L}+),? )*(?:no(?:,? no)?$|no,? (?=don['’]t|you)|don['’]t(?! (?:worry|forget))|please don['’]t|you (?:won['’]t|don['’]t (?:have|need) to|['’]re not|are not)|no need)/u;

const AGREED = /^(?:(?:oh|um|uh|well),? )*(?:yes|yeah|yep|sure|okay|ok|of course|definitely|absolutely|do|go ahead)(?!\p{L})/iu;
/** What one says to somebody who could do something. */
const WELCOME =
  /^(?:(?:oh|um|uh|well|yes|yeah),? )*(?:would you|could you|please|that['’](?:d|s) (?:be )?(?:\p{L}+ )?(?:great|lovely|good|nice|perfect|brilliant|kind)|great|perfect|lovely|brilliant|wonderful|thanks|thank you|you['’]re an? |deal)/iu;

/** "I'll do it", "I can": it was said before what. */
const POINTING =
  /^(?:(?:do|get|take|handle|manage|take care of|sort|sort out|see to|deal with|look after|have|try)(?: (?:it|that|this|them|him|her|one|both))?(?: (?:out|on|over))?)?$/iu;
/** "Leave that to me", "the drains are mine" */
const TAKEN = 0.5;

/** "Count me in for the cooking" */
const JOINED = /\b(?:(?:count|put) me (?:in|down) for|i(?:['’]m| am) good for|i(?:['’]m| am) on) (?<what>.+)$/iu;

/** What one says of oneself, another says of them. */
const turned = (task: string) =>
  task.replace(/\b(?:me|my|you|your)\b/giu, (word) => ({ me: 'you', my: 'your', you: 'me', your: 'my' })[word.toLowerCase()] ?? word);

/** Plain words, with a comma where the speaker paused, and names as they are written. */
function withPauses(said: Sentence, names: ReadonlyMap<string, string>): string {
  const pieces = piecesOf(asCorrected(written(said)));
  const words = pieces.map(({ written: text, words: own }) => own.join(' ') + (/[,;:–—][”"’']?$/u.test(text) ? ',' : ''));
  return withCapitalNames(words.join(' ').replace(/,$/, ''), names);
}

/** How names are written there, also where they only begin sentences: "Jonah could paint it". */
function namesOf(sentences: readonly Sentence[]): ReadonlyMap<string, string> {
  const texts = sentences.map(written);
  const small = new Set(texts.flatMap((text) => text.match(/(?<![\p{L}'’])\p{Ll}+/gu) ?? []));
  const first = texts.flatMap((text) => /^\p{Lu}\p{Ll}+(?!\p{L})/u.exec(text)?.[0] ?? []);
  const names = first.filter((word) => isFirstName(word) && !small.has(word.toLowerCase()));
  return new Map([...names.map((name): [string, string] => [name.toLowerCase(), name]), ...namesIn(texts)]);
}

interface ReadSentence<T> extends SaidBefore {
  readonly said: T;
  readonly reading: TalkReading;
  readonly clauses: readonly TaskClause[];
}

/** Reads sentences with those around them, each once. */
class Talk<T extends Said> {
  readonly #sentences: readonly T[];
  readonly #reader: Reader;
  readonly #read = new Map<number, Promise<ReadSentence<T>>>();
  readonly #names = new Map<number, ReadonlyMap<string, string>>();

  constructor(sentences: readonly T[], reader: Reader) {
    this.#sentences = sentences;
    this.#reader = reader;
  }

  at(place: number): Promise<ReadSentence<T>> | undefined {
    const said = this.#sentences[place];
    if (!said) return undefined;
    const known = this.#read.get(place) ?? this.#readOne(said, place);
    this.#read.set(place, known);
    return known;
  }

  /** How names are written around there. */
  namesNear(place: number): ReadonlyMap<string, string> {
    const part = Math.floor(place / BATCH);
    const known = this.#names.get(part) ?? namesOf(this.#sentences.slice(Math.max(0, part - 1) * BATCH, (part + 2) * BATCH));
    this.#names.set(part, known);
    return known;
  }

  /** The latest last. */
  async between(first: number, end: number): Promise<ReadSentence<T>[]> {
    const all = await Promise.all(
      Array.from({ length: Math.max(0, end - Math.max(0, first)) }, (_, at) => this.at(Math.max(0, first) + at)),
    );
    return all.flatMap((each) => each ?? []);
  }

  async #readOne(said: T, place: number): Promise<ReadSentence<T>> {
    const text = withPauses(said, this.namesNear(place));
    const [read = []] = await this.#reader.read([text]);
    const reading = readTalk(said);
    const clauses = isUnderstood(said) ? taskClausesIn(text, read, said.end) : [];
    return { said, text, read, reading, clauses, isOwn: true };
  }
}

const isOther = (one: Said, other: Said): boolean | undefined =>
  one.speaker && other.speaker ? one.speaker !== other.speaker : one.source !== other.source ? true : undefined;

/** The sentence in which somebody takes on what was asked. */
function answerTo<T extends Said>(asked: T, later: readonly ReadSentence<T>[]): ReadSentence<T> | undefined {
  let others = 0;
  for (const reply of later) {
    const other = isOther(asked, reply.said);
    if (other === false) continue;
    if (NO.test(reply.text)) return undefined;
    if (YES.test(reply.text) || (other && reply.reading.promise > TAKEN)) return reply;
    if (other && reply.said.end !== '?' && ++others > 1) return undefined;
  }
  return undefined;
}

/** When somebody wants to do it: "sure, i will find one by sunday". */
const timeIn = (text: string) => {
  const time = splitTime(text)?.time.replace(/,/g, '');
  return time && text.replace(/,/g, '').includes(time) && saysOnlyWhen(time) ? time : '';
};
const withTime = (task: string, answer: string) => {
  const time = readWhen(task, 0, '') ? '' : timeIn(answer);
  return time ? `${task} ${time}` : task;
};

interface Found<T> extends SpokenTask {
  readonly said: T;
  /** When it became certain that somebody is to do it. */
  readonly settledMs: number;
}

interface Meant<T> {
  readonly kind: TaskClause['kind'];
  readonly task: string;
  readonly said: T;
  readonly settledMs: number;
  /** Where its words were said, which is where it is known what "it" is. */
  readonly from: ReadSentence<T>;
  readonly fromPlace: number;
  readonly start: number;
}

/** "Please" is also said to what isn't to be done. */
const NO_VERBS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['PRON', 'DET', 'CCONJ', 'SCONJ', 'NUM', 'ADP', 'INTJ', 'PUNCT']);

const withoutTime = (task: string) => (splitTime(task)?.rest ?? task).replace(/,/g, '').trim();

/** "I'll call him after lunch, he's asleep in the morning" */
const ownPart = ({ clauses, text }: ReadSentence<Said>) => {
  const own = clauses.find(({ kind }) => kind === 'promise');
  return own ? text.slice(0, own.start + own.task.length) : text;
};
const OWN = /\bi(?:['’]ll| will| can|['’]m on it)(?!\p{L})/iu;
const verbOf = ({ task }: TaskClause) => task.split(' ', 1)[0];

async function meantIn<T extends Said>(place: number, talk: Talk<T>): Promise<Meant<T>[]> {
  const own = await talk.at(place);
  if (!own || !isUnderstood(own.said)) return [];
  const { said, clauses, reading, text } = own;
  const direct = { said, settledMs: said.startMs, from: own, fromPlace: place };

  /** What was asked for just before. */
  const takeAlong = async (verb = ''): Promise<Meant<T>[]> => {
    const before = await talk.between(place - ANSWER_REACH - 1, place);
    const earlier = before
      .flatMap((each, at) => each.clauses.map((clause) => ({ ...clause, from: each, fromPlace: place - before.length + at })))
      .findLast(
        ({ kind, task, from }) =>
          kind !== 'promise' && isTask(task) && !POINTING.test(task) && isOther(said, from.said) !== false && task.startsWith(verb),
      );
    // Who was asked directly has a request by now.
    if (!earlier || (earlier.kind === 'request' && !verb)) return [];
    return [{ ...direct, ...earlier, kind: 'promise', said, task: withTime(turned(earlier.task), text) }];
  };

  if (clauses.length === 0) {
    if (reading.promise < TAKEN || said.end === '?') return [];
    const what = JOINED.exec(text)?.groups?.what;
    if (!what) return takeAlong();
    const task = /^(?:the \p{L}+ing|\p{L}+ing)\b/iu.test(what) ? `help with ${what}` : `bring ${what}`;
    return [{ ...direct, kind: 'promise', task, start: 0 }];
  }
  const found: Meant<T>[] = [];
  for (const clause of clauses) {
    const { kind, task, isAsked, start } = clause;
    const bare = withoutTime(task);
    if (kind === 'promise' && (POINTING.test(bare) || !bare.includes(' '))) {
      found.push(...(await takeAlong(POINTING.test(bare) ? '' : bare)));
      continue;
    }
    if (!isTask(task) || !task.includes(' ') || /^(?:do|try|manage|have) (?:it|that|this)$/iu.test(bare)) continue;
    const later = await talk.between(place + 1, place + 1 + ANSWER_REACH);
    if (kind === 'promise') {
      // "Somebody has to pick him up." "I'll get him."
      const before = await talk.between(place - 2, place);
      const isAnswer = before.some(
        (each) =>
          isOther(said, each.said) &&
          each.clauses.some((need) => need.isFree && !need.isOffer && !need.isAsked && verbOf(need) !== verbOf(clause)),
      );
      if (isAnswer) continue;
      const reply = later.find((each) => isOther(said, each.said));
      const isWelcome = reply !== undefined && WELCOME.test(reply.text);
      if (clause.isUnsure ? isWelcome : !reply || !REFUSED.test(reply.text)) found.push({ ...direct, kind, task, start });
      continue;
    }
    const answer = answerTo(said, later);
    // "Have you got the tickets?" "Yes."
    const isTakenOn =
      answer &&
      (clause.isOffer ? WELCOME.test(answer.text) || AGREED.test(answer.text) : answer.reading.promise > TAKEN || OWN.test(answer.text));
    if (kind === 'need' && !clause.isFree) {
      if (!answer?.clauses.some((other) => other.kind === 'promise' && POINTING.test(withoutTime(other.task))))
        found.push({ ...direct, kind, task, start });
    } else if (kind === 'need' && answer?.clauses.some((other) => verbOf(other) === verbOf(clause) && other.task.includes(' '))) {
      // "Somebody should call them." "I'll call Anna."
    } else if (kind === 'need' && answer && isTakenOn) {
      const doer = clause.isOffer ? said : answer.said;
      const whole = withTime(clause.isOffer ? task : turned(task), ownPart(answer));
      found.push({ ...direct, kind: 'promise', said: doer, task: whole, settledMs: answer.said.startMs, start });
    } else if (kind === 'need' ? !isAsked : clause.isUnsure ? answer && TAKES_ON.test(answer.text) : answer || !isAsked) {
      const settledMs = answer && isAsked ? answer.said.startMs : said.startMs;
      found.push({ ...direct, kind, task: answer ? withTime(task, ownPart(answer)) : task, settledMs, start });
    }
  }
  return found;
}

async function toTask<T extends Said>(meant: Meant<T>, talk: Talk<T>, reader: Reader): Promise<Found<T>[]> {
  const { kind, said, settledMs, from, fromPlace, start } = meant;
  const before = await talk.between(fromPlace - REACH, fromPlace);
  const [read = [], readLead = []] = await reader.read([LEAD + meant.task, from.text.slice(0, start)]);
  const context = [...before, { ...from, text: from.text.slice(0, start), read: readLead }].map((each) => ({
    ...each,
    isOwn: isOther(said, (each as ReadSentence<T>).said ?? said) !== true,
  }));
  const words: readonly ReadWord[] = read.slice(LEAD_WORDS);
  if (NO_VERBS.has(words[0]?.kind ?? 'PUNCT')) return [];
  const task = withNames(meant.task, words, context);
  if (process.env.DBG) console.log(said.words, '|', meant.task, '=>', task);
  if (!task) return [];
  const texts = [from, ...before.toReversed()].map((each) => written(each.said));
  return [
    {
      kind,
      said,
      settledMs,
      task: withCapitalNames(asWritten(task.replace(/,/g, ''), [...texts, written(said)]), talk.namesNear(fromPlace)),
    },
  ];
}

/** All that is to be done in sentences that followed each other, as far as it was settled from that moment on. */
export async function tasksIn<T extends Said>(
  sentences: readonly T[],
  reader: Reader,
  fromMs = 0,
): Promise<(SpokenTask & { readonly said: T })[]> {
  const talk = new Talk(sentences, reader);
  const found: Found<T>[] = [];
  const first = sentences.findIndex(({ startMs }) => startMs >= fromMs);
  if (first < 0) return [];
  for (let place = Math.max(0, first - ANSWER_REACH); place < sentences.length; place++) {
    if (place % BATCH === BATCH - 1) await nextTurn();
    for (const meant of await meantIn(place, talk)) if (meant.settledMs >= fromMs) found.push(...(await toTask(meant, talk, reader)));
  }
  const tasks = standing(
    found.map(({ task, said }) => ({ task, startMs: said.startMs })),
    sentences,
  );
  return found.flatMap(({ kind, said }, at) => {
    const task = tasks[at];
    return task === undefined ? [] : [{ task, kind, said }];
  });
}
