import { setImmediate as nextTurn } from 'node:timers/promises';
import { clausesOf, LONGEST_SENTENCE, withoutAside, withoutLead, withoutReason } from '../language/clauses.ts';
import { isAsking, isFollowUp, isQuestion } from '../language/language.ts';
import { isOnlyTime, readMoment, readRepeat, saysWhen, splitTime } from '../language/moments.ts';
import { begins, holds, saidWords, setOf } from '../language/phrases.ts';
import type { LanguageReader, ReadWord } from '../language/reader.ts';
import { withStart } from '../language/spans.ts';
import { readBetterTime, waitingFor } from './better-time.ts';
import { readComesAgain } from './comes-again.ts';
import { ownSentences } from './orders/beside-orders.ts';
import { type Aim, readAim } from './orders/read-aim.ts';
import { DAY_BEHIND, isDuty } from './orders/read-plans.ts';
import { isEndlessOrder, readTask, readWishes, type Wish } from './orders/read-wishes.ts';
import { splitOrders } from './orders/two-times.ts';
import { isPlan, isTitle, withDeedFirst } from './own-plans.ts';
import {
  ABOUT_MEETING,
  ABOUT_ZELU,
  BEGINNINGS,
  DONE,
  kindIn,
  OUTSIDE,
  POINTED,
  PUT_AT,
  RATHER,
  RELATIVE,
  SEEKING,
  SERVICE,
  SUMMARY,
  THINKING,
  WONDERING,
} from './request-words.ts';
import { isSmallTalk } from './small-talk.ts';
import { isLabel, isWorthNoting, namesSomething } from './worth-noting.ts';

/** Reads a request once: what is wanted, and of which kind. Each ability says which of these it takes. */

export type Want =
  | 'find'
  | 'list'
  | 'add'
  | 'change'
  | 'finish'
  | 'remove'
  | 'open'
  | 'sum up'
  /** Something in the world outside, which nobody here can do. */
  | 'do'
  /** The user tells something, which a later question may ask for. */
  | 'tell'
  | 'chat';

export type Kind = 'to-do' | 'meeting' | 'recap' | 'file' | 'note' | 'chat' | 'person';

export interface Wanted {
  readonly want: Want;
  /** Where the words name one. */
  readonly kind?: Kind | undefined;
  /** The sentence that asks, without what is only polite. */
  readonly sentence: string;
  /** Whether the message tells something worth finding. */
  readonly isNote: boolean;
  /** The user only tells what becomes of something. Where that is no to-do, nothing is asked for. */
  readonly isTold?: boolean;
  /** Whatever it sounds like, nothing is to be put on the list. */
  readonly isNothingNew?: boolean;
  /** The user has taken back what they asked for, and all stays as it is. */
  readonly isTakenBack?: boolean;
  /** What is asked for may be nothing that the user has: "Will it rain?" */
  readonly isBeyond?: boolean;
  /** What becomes of a to-do may have been misunderstood. */
  readonly isUnsure?: boolean;
  /** What the user may want to have on the list, though nothing says so. */
  readonly perhaps?: readonly Wish[];
  /** What is to be put on the list. */
  readonly wishes?: readonly Wish[];
  /** What is to be changed, finished or removed. */
  readonly aim?: Aim;
}

const ENDS =
  /(?:, (?:can|could) you (?:please )?help(?: me| us)?(?: with (?:it|that|this))?|,? (?:please|bitte|thanks|thank you|thx|zelu|for me|again|now|right now|at last|will you|would you|ok(?:ay)?))*[\s.!?…]*$/iu;

/** The pattern doesn't bear a long row of blanks or dots, and nobody is polite at the end of a pasted text. */
const ends = (sentence: string) => (sentence.length > LONGEST_SENTENCE ? sentence : sentence.replace(ENDS, ''));

/** What one sentence wants, or a part of it. */
export type Clause = Pick<Wanted, 'want' | 'sentence' | 'isTold' | 'wishes'>;

/** "No, at 6": a time alone corrects the one before. */
function timeAlone(sentence: string): string | undefined {
  const time = sentence.replace(
    /^(?:(?:i (?:meant?|said)|i (?:wanted|meant) to say|do (?:it|that|this)|rather|better|make (?:it|that)|instead|for)\s+)+|\s+(?:instead|then|please|already|(?:is|would be|works|suits me) (?:much )?better)\b/giu,
    '',
  );
  // "Make it ten"
  return time.length < LONGEST_TIME ? [time, `at ${time}`].find((text) => isOnlyTime(text) && !readRepeat(text)) : undefined;
}
const LONGEST_TIME = 60;

const TELLS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['VERB', 'AUX', 'SCONJ']);

/** "Don't forget the milk" is to be done, but "Don't forget the shop closes at six" is to be remembered. */
function readKept(line: string, read: readonly ReadWord[]): Clause | undefined {
  const thing = /^don['’]t forget (?<thing>(?!(?:to|that|about|it|this|me|us|we|i|you|there)\b)\p{L}.*)$/iu.exec(line)?.groups?.thing;
  const task = thing && readTask(thing);
  if (!task || /[\d,:]/.test(task.thing)) return undefined;
  const isTold = read.some(({ text, kind }, at) => at > 2 && TELLS.has(kind) && !"'’".includes(text.charAt(0)));
  return isTold ? undefined : { want: 'add', sentence: line, wishes: [{ ...task, isReminder: true }] };
}

/** "Order flowers" can be read as a thing, but "Order to Friday" is one. */
const BEHIND_THINGS = setOf('to until till with from for of');

/** "Rubbish to 8", "the invoice to Monday" */
function isShifted(line: string, read: readonly ReadWord[]): boolean {
  if (SERVICE.test(line) && !BEHIND_THINGS.has(saidWords(line)[1] ?? '')) return false;
  const { time = '' } = /^(?!.*\bfrom\b)[^,\d]+ (?:to|until|till) (?<time>[^,]+)$/i.exec(line)?.groups ?? {};
  return (
    [time, `at ${time}`].some((each) => time !== '' && isOnlyTime(each)) && !read.some(({ kind }) => kind === 'VERB' || kind === 'AUX')
  );
}

const PUTTING = begins('make/do/better/rather, i mean/meant/said/wanted');
const MAKING = begins('make');
const DOING = begins('make, do');
const NOT_MADE = setOf('it that this them sure me us');
const ASKING = holds('you/please');
const OWN_WISH = holds('i would like/love/want to');

/** An order that a clause gives. */
function readOrder(clause: string, read: readonly ReadWord[], isWhole: boolean): Clause | undefined {
  const tidy = ends(withoutReason(ends(withoutLead(clause))));
  // "moving the invoice", after "would you mind"
  const [gerund = ''] = tidy.split(' ', 1);
  const base = clause !== tidy && gerund.endsWith('ing') && read.find(({ text }) => text.toLowerCase() === gerund.toLowerCase())?.base;
  const line = base ? tidy.replace(gerund, base) : tidy;
  const time = timeAlone(line);
  const isPut = PUTTING.test(line);
  // "Until tomorrow" may also be a goodbye.
  if (time && (isPut || !isQuestion(clause)) && !isFollowUp(clause)) return { want: 'change', sentence: time, isTold: !isPut };
  if (SUMMARY.test(line) || ABOUT_MEETING.test(line)) return { want: 'sum up', sentence: line };
  const kept = isWhole ? readKept(line, read) : undefined;
  if (kept) return kept;
  const want = BEGINNINGS.find(([, words]) => words.test(line.toLowerCase()))?.[0];
  if (!want && isWhole && isShifted(line, read)) return { want: 'change', sentence: line, isTold: true };
  if (!want && isWhole && (!isQuestion(line) || clause !== line) && RATHER.test(line) && !SERVICE.test(line) && saysWhen(line)) {
    return { want: 'change', sentence: line, isTold: true };
  }
  const made =
    (isWhole ? MAKING : DOING).test(line) && !NOT_MADE.has(saidWords(line)[1] ?? '') && !isQuestion(clause) ? splitTime(line) : undefined;
  // "…, so make the invoice Saturday"
  if (made?.time && made.rest.includes(' ')) return { want: 'change', sentence: waitingFor(made.rest, made.time), isTold: true };
  if (PUT_AT.test(line)) return { want: 'change', sentence: line };
  const plan = withDeedFirst(want === 'change' ? line : withStart(line), read);
  if (isWhole && withoutReason(clause).startsWith(line) && !isAsking(clause) && isPlan(plan, want, read)) {
    return { want: 'add', sentence: line, wishes: [{ ...readTask(plan), isReminder: true, isPlan: true }] };
  }
  if (want) return { want, sentence: line };
  // "I would like to invite Anna" is the user's own plan.
  const isAsked = ASKING.test(clause.slice(0, clause.length - line.length)) && !isQuestion(line);
  const verb = line.split(' ', 1)[0];
  const isVerb = read.some(({ text, kind }) => text === verb && kind === 'VERB') && !OWN_WISH.test(clause);
  const isOrdered = isWhole && clause.startsWith(line) && !isTitle(line);
  const isOutside = OUTSIDE.test(line)
    ? isAsked || isVerb || isOrdered
    : isOrdered &&
      !DONE.test(line) &&
      isVerb &&
      !THINKING.test(line) &&
      !SEEKING.test(line) &&
      verb?.toLowerCase() === read.find(({ text }) => text === verb)?.base;
  return isOutside ? { want: 'do', sentence: line } : undefined;
}

const TO_ZELU = holds('you/me');
const FOR_ANSWERS = holds('know/remember/remind/tell/told/say/said/find/found/look/show/give/note/noted/when/where/who/which');

/** "Can you hear me?" asks for nothing that was told. */
const isAboutZelu = (sentence: string, read: readonly ReadWord[]): boolean =>
  ABOUT_ZELU.test(sentence) || (TO_ZELU.test(sentence) && !FOR_ANSWERS.test(sentence) && !namesSomething(sentence, read));

const DOES: ReadonlySet<Want | undefined> = new Set<Want | undefined>(['add', 'change', 'finish', 'remove']);

/** An order that stands before what is told: only what it says itself counts. */
function readBesideTold(sentence: string, read: readonly ReadWord[]): Clause | undefined {
  const own = withoutAside(sentence, read);
  if (own === sentence || timeAlone(own)) return undefined;
  const order = readOrder(own, read, true);
  return DOES.has(order?.want) && (order?.want !== 'change' || saysWhen(own)) ? order : undefined;
}

/** "Bins out tonight at nine" is to be done, though "Appointments tomorrow" are looked for. */
function isDated(line: string, isPolite: boolean): boolean {
  const { hasDay, hasClock } = readMoment(line, 0, 'UTC') ?? {};
  const isExact =
    readRepeat(line)?.recurrence !== undefined || (hasDay === true && (hasClock === true || isPolite || DAY_BEHIND.test(line)));
  return isExact && !kindIn(line);
}

const UNDONE = begins('did not, have not');
const TO_SOMEBODY = begins('you/sorry, oh sorry');
const PLEASE = holds('please');

/** What one sentence wants. */
function readSentence(sentence: string, read: readonly ReadWord[], isAlone: boolean): Clause {
  if (sentence.length > LONGEST_SENTENCE) return { want: isQuestion(sentence) ? 'find' : 'tell', sentence };
  const [, ...later] = [...clausesOf(sentence), ...sentence.split(POINTED).slice(1)];
  const line = ends(withoutLead(sentence));
  const better = readBetterTime(line) ?? readBetterTime(ends(sentence));
  const changed = better ?? readComesAgain(line);
  if (changed) return { want: 'change', sentence: changed, isTold: true };
  const order = readBesideTold(sentence, read) ?? readOrder(sentence, read, true);
  if (order) return order;
  const asked = later.map((clause) => ends(withoutLead(clause))).find((clause) => isQuestion(clause) && !RELATIVE.test(clause));
  const ordered = later.map((clause) => readOrder(clause, read, false)).find(Boolean);
  // "Didn't get to the invoice, put it on Friday" only sounds like a question.
  if (ordered?.want === 'change' && saysWhen(ordered.sentence)) return ordered;
  if (!asked && isAboutZelu(line, read)) return { want: 'chat', sentence };
  // "Didn't finish the cake" lacks its subject, and asks as little as "I didn't".
  const isUndone =
    UNDONE.test(line) && !isAsking(sentence) && read.some(({ text, kind }) => text === saidWords(line)[2] && kind === 'VERB');
  const asks = (text: string) => isQuestion(text) && !isUndone;
  if (isFollowUp(sentence) || asks(line) || SEEKING.test(line)) return { want: 'find', sentence: line };
  if (ordered) return ordered;
  if (asked) return { want: 'find', sentence: namesSomething(asked, read) || isAboutZelu(line, read) ? asked : line };
  if (asks(sentence) || WONDERING.test(line)) return { want: 'find', sentence: line };
  // What else was done or put off is read by what the to-dos are called.
  if (DONE.test(sentence) && !isDuty(line)) return { want: 'finish', sentence, isTold: true };
  // "You can park behind the school" tells something.
  const told = TO_SOMEBODY.test(sentence) ? sentence : line;
  const isPolite = PLEASE.test(sentence);
  if ((isAlone || isPolite) && isLabel(told, read)) return { want: isDated(sentence, isPolite) ? 'tell' : 'find', sentence };
  return { want: isWorthNoting(told, read) ? 'tell' : 'chat', sentence };
}

/** "Tick off the library books, no, wait, one is still here": what was asked for is taken back, and the rest counts. */
const TAKEN_BACK =
  /[,.!…–-]+ (?:(?:ah|oh|um|uh|hm+),? )*(?:no(?=[,.!…]| (?:wait|sorry|not|don|actually|make|do|leave|keep|the|that|it)\b)|wait|hang on|hold on|scratch that),? (?:no,? |wait,? |sorry,? |don['’]t,? )*/i;

async function readRest(meant: string, reader: Pick<LanguageReader, 'read'>): Promise<Wanted | undefined> {
  const back = meant.length > LONGEST_SENTENCE ? null : TAKEN_BACK.exec(meant);
  if (!back?.index || !DOES.has((await readWanted(meant.slice(0, back.index), reader)).want)) return undefined;
  const rest = await readWanted(meant.slice(back.index + back[0].length), reader);
  return DOES.has(rest.want) && !rest.isTold ? rest : { want: 'chat', sentence: meant, isNote: false, isTakenBack: true };
}

/** "Remind me again in an hour": that is for what was shown, and nothing new. */
const AGAIN = /^(?:please )?remind me (?:(?:of|about) (?:it|this|that) )?(?:again|once more) (?<time>.+)$/i;

/** What a message wants, given as it is meant: without slips. */
export async function readWanted(meant: string, reader: Pick<LanguageReader, 'read'>): Promise<Wanted> {
  const wanted = await readMessage(meant, reader);
  const isAimed = wanted.want === 'change' || wanted.want === 'finish' || wanted.want === 'remove';
  return isAimed && !wanted.aim ? { ...wanted, aim: readAim(wanted.sentence, meant, wanted.want === 'change') } : wanted;
}

/** What is said before one time takes the place of another. */
function beforeInstead(text: string): string | undefined {
  const { index, groups } = /\binstead(?: of (?<time>[^,]+?))?(?:,|[\s.!?]*$)/i.exec(text) ?? {};
  return isOnlyTime(groups?.time ?? '') ? text.slice(0, index ?? 0) : undefined;
}

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 20;

async function readMessage(meant: string, reader: Pick<LanguageReader, 'read'>): Promise<Wanted> {
  const rest = await readRest(meant, reader);
  if (rest) return rest;
  // "Help! No coffee comes out of the machine"
  const trouble = /^help[\s,.:!]+(?=\S.* )/i.exec(meant)?.[0];
  if (trouble) return { want: 'find', sentence: meant.slice(trouble.length), isNote: false };
  const again = timeAlone(AGAIN.exec(ends(meant))?.groups?.time ?? '');
  if (again) return { want: 'change', sentence: again, isNote: false };
  const two = meant.length > LONGEST_SENTENCE ? undefined : await splitOrders(meant, reader);
  if (two) {
    const [one, other] = await Promise.all(two.map((order) => readMessage(order, reader)));
    const both = [one, other].flatMap((each) => each?.wishes ?? []);
    if (both.length === 2 && one?.want === 'add' && other?.want === 'add') return { ...one, sentence: meant, wishes: both };
  }
  const { wishes } = readWishes(meant);
  const instead = wishes.length === 1 && beforeInstead(meant);
  const [wish] = instead ? [...readWishes(instead).wishes, ...wishes].filter(({ time }) => time) : [];
  // "Remind me of the tickets at one instead of tomorrow" is about those on the list.
  if (wish) return { want: 'change', kind: 'to-do', sentence: `${wish.thing} ${wish.time}`, isNote: false, wishes: [wish] };
  if (wishes.length > 0) return { want: 'add', kind: 'to-do', sentence: meant, isNote: false, wishes };
  if (isEndlessOrder(meant)) return { want: 'add', kind: 'to-do', sentence: meant, isNote: false };
  const sentences = ownSentences(meant);
  // A longer text was pasted, and is read for what it says.
  const read = meant.length > LONGEST_SENTENCE ? [] : await reader.read(sentences);
  const clauses: Clause[] = [];
  for (const [at, sentence] of sentences.entries()) {
    if (at % BATCH === BATCH - 1) await nextTurn();
    clauses.push(isSmallTalk(sentence) ? { want: 'chat', sentence } : readSentence(sentence, read[at] ?? [], sentences.length === 1));
  }
  const asked = clauses.filter(({ want }) => want !== 'tell' && want !== 'chat');
  // "I want to invite Anna. Where could we go?" asks for an answer.
  const first = asked.find(({ want }) => want !== 'do') ?? asked[0];
  const tells = clauses.some(({ want }) => want === 'tell');
  if (first) {
    const isNote = first.isTold
      ? !isQuestion(meant) && !timeAlone(ends(meant)) && isWorthNoting(meant, read.flat())
      : tells && meant.length > LONGEST_SENTENCE;
    return { ...first, kind: kindIn(first.sentence), isNote };
  }
  // A list tells something as a whole.
  const isNote = tells || meant.trim().includes('\n');
  return { want: isNote ? 'tell' : 'chat', sentence: meant, isNote };
}
