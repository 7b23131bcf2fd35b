import { splitTime } from '../moments.ts';
import { readWhen } from '../when.ts';
import { isOther, type ReadSentence, type ReadSentences, type Said } from './read-sentences.ts';
import { isUnderstood } from './spoken-sentences.ts';
import { isTask, saysOnlyWhen, type TaskClause } from './task-clauses.ts';

/** Finds out who takes on what: "Leave that to me" takes what somebody asked for before it, and "Can you …?" needs an answer. */

/** Who takes something on does it soon after it was asked. */
export const ANSWER_REACH = 4;

const YES =
  /^(?:(?:oh|um|uh|uhm|hmm|well|and|but),? )*(?:yes|yeah|yep|yup|sure|okay|ok|of course|certainly|absolutely|definitely|all right|alright|fine|no problem|not at all|of course not|please|will do|got it|happy to|gladly|i can|i will|i['’]ll|you['’]ll (?:have|get)|(?:i['’]m )?on it|consider it done|leave (?:it|that) (?:to|with) me|i (?:guess|suppose) so|go on,? then)(?!\p{L})/iu;
/** "Yes" also agrees to what asks for nothing. */
const TAKES_ON =
  /^(?:(?:oh|um|uh|well|and|but),? )*(?:(?:yes|yeah),? )?(?:yep|sure|okay|ok|of course|certainly|absolutely|fine|no problem|will do|got it|i can|i will|i['’]ll|on it)(?!\p{L})/iu;
const NO =
  /^(?:(?:oh|um|uh|well|and|but|sorry),? )*(?:no(?! problem|,? not at all)|nope|not(?! at all)|i can['’]t|i won['’]t|i don['’]t|never|sorry)(?!\p{L})/iu;

/** "You won't", "Dwight, no" */
const REFUSED =
  /^(?:(?:oh|um|uh|well|but|\p{Lu}\p{L}+),? )*(?:no(?:,? no)?$|no,? (?=don['’]t|you)|don['’]t(?! (?:worry|forget))|please don['’]t|you(?:['’]re not| (?:won['’]t|can['’]t|don['’]t (?:have|need) to|are not))|no need)/u;

const AGREED = /^(?:(?:oh|um|uh|well),? )*(?:yes|yeah|yep|sure|okay|ok|of course|definitely|absolutely|do|go ahead)(?!\p{L})/iu;
/** What one says to somebody who could do something. */
const WELCOME =
  /^(?:(?:oh|um|uh|well|yes|yeah),? )*(?:would you|could you|please|that(?:['’][ds]| would| is) (?:be )?(?:\p{L}+ )?(?:great|lovely|good|nice|perfect|brilliant|kind)|great|perfect|lovely|brilliant|wonderful|thanks|thank you|you['’]re an? |deal)/iu;

/** "I'll do it", "I can": it was said before what. */
const POINTING =
  /^(?:do (?:it|that|this|so)(?!\p{L}).*|(?:do|get|take|handle|manage|take care of|sort|sort out|see to|deal with|look after|have|try)(?: (?:it|that|this|them|him|her|one|both))?(?: (?:out|on|over))?)?(?: (?:after|before|on the way|when|as soon as|once|if) .*)?$/iu;
/** "I’ll do that", "I’ll ask": somebody told what, but not as something to do. */
const DOES_IT = /^(?:do|sort|handle|ask|call|ring)(?!\p{L})/iu;
/** "I’m doing it right now" */
const DOING =
  /\bi(?:['’]m| am) (?:already )?(?:doing|writing|sending|on) (?:it|that|this)(?: (?:right )?now| already)|\b(?:it['’]s|already) (?:done|sent|coming)\b/iu;
/** "I’ll put the address in the chat. There you go." */
const DONE = /^(?:there (?:you go|it is|we go|they are)|here you (?:go|are)|(?:all )?done|sent)(?!\p{L})/iu;
/** "Leave that to me", "the drains are mine" */
const TAKEN = 0.5;

/** "Count me in for the cooking" */
const JOINED = /\b(?:count|put) me (?:in|down) for (?<what>(?:(?!,| but ).)+)/iu;
/** "Let me see what I can do" */
const TRIES = /\bsee (?:what|if) (?:i|we) can(?!\p{L})/iu;
/** "Leave the lights to me" */
const LEFT = /\bleave (?<what>(?:the|your|our|his|her|their) .+) (?:to|with) me$/iu;

/** What one says of oneself, another says of them. */
const turned = (task: string) =>
  task.replace(/\b(?:me|my|you|your)\b/giu, (word) => ({ me: 'you', my: 'your', you: 'me', your: 'my' })[word.toLowerCase()] ?? word);

/** The sentence in which somebody takes on what was asked. */
function answerTo<T extends Said>(asked: T, later: readonly ReadSentence<T>[], isOffer = false): ReadSentence<T> | undefined {
  let others = 0;
  for (const reply of later) {
    const other = isOther(asked, reply.said);
    if (other === false) continue;
    if (NO.test(reply.text)) return undefined;
    if (YES.test(reply.text) || (isOffer && WELCOME.test(reply.text)) || (other && reply.reading.promise > TAKEN)) return reply;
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

/** Something that somebody has to do. */
export interface TakenOn<T> {
  readonly kind: TaskClause['kind'];
  /** In the words that were said. */
  readonly task: string;
  /** Where somebody took it on, or asked for it. */
  readonly said: T;
  /** When it became certain that somebody is to do it. */
  readonly settledMs: number;
  /** The sentence with its words, which tells what "it" is in them. */
  readonly from: { readonly place: number; readonly start: number };
  /** Who says "Put me down for …" wants it written down. */
  readonly isPledged?: boolean;
  /** Whether it was only offered, and nobody has said yes. */
  readonly isOffered?: boolean;
  /** "I'll do that": what was said before tells what. */
  readonly isPointing?: boolean;
}

export const withoutTime = (task: string) => (splitTime(task)?.rest ?? task).replace(/,/g, '').trim();
const isPointing = ({ task }: TaskClause) => POINTING.test(withoutTime(task));
const verbOf = ({ task }: TaskClause) => task.split(' ', 1)[0];

/** "I'll call him after lunch, he's asleep in the morning" */
const ownPart = ({ clauses, text }: ReadSentence<Said>) => {
  const own = clauses.find(({ kind }) => kind === 'promise');
  return own ? text.slice(0, own.start + own.task.length) : text;
};

const OWN = /\bi(?:['’]ll| will| can|['’]m on it)(?!\p{L})/iu;
const doesIt = ({ reading, text }: ReadSentence<Said>) => reading.promise > TAKEN || OWN.test(text);

/** What was left to whoever wants to, or asked, before somebody says "I'll do it", or only "I can call"; nothing where it wasn't said as a task. */
async function askedBefore<T extends Said>(place: number, all: ReadSentences<T>, verb: string): Promise<TakenOn<T>[] | undefined> {
  const [own] = await all.between(place, place + 1);
  const before = await all.between(place - ANSWER_REACH - 1, place);
  const asked = before.flatMap(({ said, clauses }, at) => {
    const isOwn = isOther(own?.said as T, said) === false;
    // "I could send it to the paper." "Would they?" "Yes, I’ll do that."
    const possible = isOwn ? clauses.filter(({ kind, isUnsure }) => kind === 'promise' && isUnsure) : clauses;
    return possible.map((clause) => ({ ...clause, isOwn, place: place - before.length + at }));
  });
  const last = asked.findLast(
    (clause) =>
      (clause.isOwn || clause.kind !== 'promise') && isTask(clause.task) && !POINTING.test(clause.task) && clause.task.startsWith(verb),
  );
  if (!own || !last) return undefined;
  // Who was asked directly has a request by now.
  if (last.kind === 'request' && !verb) return [];
  const { said, text } = own;
  return [{ kind: 'promise', task: withTime(last.isOwn ? last.task : turned(last.task), text), said, settledMs: said.startMs, from: last }];
}

/** What a sentence without a task of its own takes on. */
async function agreedIn<T extends Said>(place: number, { said, reading, text }: ReadSentence<T>, all: ReadSentences<T>) {
  if (said.end === '?' || TRIES.test(text)) return [];
  const left = LEFT.exec(text)?.groups?.what;
  const what = left ?? JOINED.exec(text)?.groups?.what;
  if (!what) return reading.promise < TAKEN ? [] : ((await askedBefore(place, all, '')) ?? []);
  const task = left ? `take care of ${left}` : /^(?:the )?\p{L}+ing\b/iu.test(what) ? `help with ${what}` : `bring ${what}`;
  return [{ kind: 'promise', task, said, settledMs: said.startMs, from: { place, start: 0 }, isPledged: true } as const];
}

/** Whether a promise holds after what others say to it, and since when. "I could ask him" stays an offer where nobody wants it. */
async function keptBy<T extends Said>(
  place: number,
  clause: TaskClause,
  said: T,
  all: ReadSentences<T>,
): Promise<Pick<TakenOn<T>, 'settledMs' | 'isOffered'> | undefined> {
  // "Somebody has to pick him up." "I'll come by with the car."
  const before = await all.between(place - 2, place);
  const isLeftToAnybody = (need: TaskClause) => need.isFree && !need.isOffer && !need.isAsked && verbOf(need) !== verbOf(clause);
  if (before.some((each) => isOther(said, each.said) && each.clauses.some(isLeftToAnybody))) return undefined;
  const later = await all.between(place + 1, place + 1 + ANSWER_REACH);
  if (later[0] && isOther(said, later[0].said) !== true && DONE.test(later[0].text)) return undefined;
  const reply = later.find((each) => isOther(said, each.said));
  if (reply && REFUSED.test(reply.text)) return undefined;
  if (!clause.isUnsure) return { settledMs: said.startMs };
  return reply && { settledMs: reply.said.startMs, isOffered: !WELCOME.test(reply.text) && !AGREED.test(reply.text) };
}

/** What somebody else is to do, or whoever wants to, once it is certain. */
function asked<T extends Said>(clause: TaskClause, said: T, answer: ReadSentence<T> | undefined, from: TakenOn<T>['from']): TakenOn<T>[] {
  const { kind, task, isAsked, isFree, isOffer, isUnsure } = clause;
  const plain = { kind, task, said, settledMs: said.startMs, from };
  const time = answer ? ownPart(answer) : '';
  if (kind === 'request') {
    const isCertain = isUnsure ? answer && TAKES_ON.test(answer.text) : answer || !isAsked;
    if (!isCertain) return [];
    return [{ ...plain, task: withTime(task, time), settledMs: (isAsked && answer?.said.startMs) || said.startMs }];
  }
  // "We need to call them." "I'll do it."
  if (!isFree) return answer?.clauses.some((other) => other.kind === 'promise' && isPointing(other)) ? [] : [plain];
  if (!answer) return isAsked ? [] : [plain];
  const settledMs = answer.said.startMs;
  if (isOffer) {
    const isWanted = WELCOME.test(answer.text) || AGREED.test(answer.text);
    return isWanted ? [{ ...plain, kind: 'promise', task: withTime(task, time), settledMs }] : [];
  }
  // "Somebody should call them." "I'll call Anna."
  if (answer.clauses.some((other) => verbOf(other) === verbOf(clause) && other.task.includes(' ') && isTask(other.task))) return [];
  if (doesIt(answer)) return [{ ...plain, kind: 'promise', said: answer.said, task: withTime(turned(task), time), settledMs }];
  return isAsked ? [] : [plain];
}

/** "You’ll have it by Friday" */
const GIVEN = /^have (?<what>it|them|that|those) (?<time>.+)$/iu;

/** Whether somebody has just said what there is to be done: "I’ll write it. You’ll have it by Friday." */
async function isTakenOn<T extends Said>(place: number, said: T, all: ReadSentences<T>): Promise<boolean> {
  const before = await all.between(place - ANSWER_REACH, place);
  return before.some(({ clauses, said: other }) => clauses.some(({ kind }) => (kind === 'promise') === !isOther(said, other)));
}

/** What is to be done by what somebody says in one sentence. */
export async function takenOnIn<T extends Said>(place: number, all: ReadSentences<T>): Promise<TakenOn<T>[]> {
  const [own] = await all.between(place, place + 1);
  if (!own || !isUnderstood(own.said)) return [];
  const { said, clauses } = own;
  if (clauses.length === 0) return agreedIn(place, own, all);
  const found: TakenOn<T>[] = [];
  for (const clause of clauses) {
    const { kind, task, start } = clause;
    const from = { place, start };
    const bare = withoutTime(task);
    if (kind === 'promise' && (isPointing(clause) || !bare.includes(' '))) {
      const before = await askedBefore(place, all, isPointing(clause) ? '' : bare);
      found.push(...(before ?? []));
      const given = !before?.length && GIVEN.exec(task)?.groups;
      if (given && !(await isTakenOn(place, said, all))) {
        found.push({ kind, task: `get ${given.what} to you ${given.time}`, said, settledMs: said.startMs, from });
      } else if (!before && DOES_IT.test(bare)) {
        found.push({ kind, task, said, settledMs: said.startMs, from, isPointing: true });
      }
    } else if (!isTask(task) || !task.includes(' ') || /^(?:do|try|manage|have) (?:it|that|this)$/iu.test(bare)) {
      // It leaves nothing to do.
    } else if (kind === 'promise') {
      const kept = await keptBy(place, clause, said, all);
      if (kept) found.push({ kind, task, said, from, ...kept });
    } else {
      const later = await all.between(place + 1, place + 1 + ANSWER_REACH);
      const isBeingDone = later.slice(0, 2).some((reply) => isOther(said, reply.said) && DOING.test(reply.text));
      if (!isBeingDone) found.push(...asked(clause, said, answerTo(said, later, clause.isOffer), from));
    }
  }
  return found;
}
