import { plainWords } from '../../../common/plain-words.ts';
import { withCapitals } from '../../../common/spoken-words.ts';
import { beginningOf, count, tellingWords } from '../../timeline/topics.ts';
import { isTelling, place } from '../what-is-meant.ts';
import learnt from './explained-by.json' with { type: 'json' };
import { likely, rangeOf } from './likely.ts';
import { isOther, type ReadSentence, type ReadSentences, type Said } from './read-sentences.ts';
import { saidFigures } from './said-figures.ts';
import { written } from './spoken-sentences.ts';
import { takenBackIn } from './taken-back.ts';
import type { TakenOn } from './taken-on.ts';

/** Which sentence tells what "I'll ring them at eight" was about, learned from talks with a colleague's notes. */

/** So many sentences back people still talk about the same thing. */
const NEAR = 30;
/** So many sentences back somebody has said what there is to be done. */
const REACH = 10;

/** Nobody reads a longer one beside a task, and a shorter one explains nothing. */
const [FEWEST_WORDS, MOST_WORDS] = [3, 18];

/** What stands for something that was named before. */
export const POINTER = /(?<!\p{L})(?:him|her|them|it|that|those|these|one|there)(?!\p{L})/iu;
const PERSON = /^(?:him|her|them)$/iu;
/** What people only say to begin. */
const LEAD = /^(?:(?:so|and|but|well|okay|ok|oh|yeah|yes|no|right|because|or),? )+/iu;

const stemsOf = (words: string) => [...new Set(tellingWords(words).map(beginningOf))];

/** What speaks for reading a sentence beside a task that was taken on so many sentences later. */
function featuresOf<T extends Said>(
  { said, text, read, reading, clauses }: ReadSentence<T>,
  away: number,
  taken: TakenOn<T>,
  times: ReadonlyMap<string, number>,
): string[] {
  const stems = stemsOf(said.words);
  const shared = stemsOf(taken.task).filter((stem) => stems.includes(stem)).length;
  const recurring = stems.filter((stem) => (times.get(stem) ?? 0) > 1).length;
  const names = Math.min(2, place(text, read).filter((word, at) => at > 0 && /^\p{Lu}\p{Ll}/u.test(word.text)).length);
  const whose = isOther(taken.said, said) ? 'other speaker' : 'same speaker';
  const deed = said.end === '?' ? 'asks' : 'tells';
  return [
    ...[`away${away}`, whose, deed, `${whose} away${Math.min(4, away)}`, `${deed} away${Math.min(4, away)}`],
    ...[`names${names}`, `${PERSON.test(POINTER.exec(taken.task)?.[0] ?? '') ? 'person' : 'thing'} names${names}`],
    ...[`things${Math.min(4, read.filter(isTelling).length)}`, `recurring${Math.min(4, recurring)}`, `shared${Math.min(2, shared)}`],
    `words${rangeOf(said.words.split(' ').length, [5, 8, 11, 14])}`,
    POINTER.test(text) ? 'points' : 'stands alone',
    ...clauses.slice(0, 1).map(({ kind }) => `has ${kind}`),
    ...(['request', 'chat', 'promise', 'open', 'decision', 'fact'] as const).map(
      (kind) => `${kind}${rangeOf(reading[kind], [0.1, 0.3, 0.6])}`,
    ),
  ];
}

/** "But on a treatment that didn't happen…" */
const BROKEN_OFF = /(?:\.\.|…|[—–-])[.?!]*$/u;

const asWritten = (said: Said) => withCapitals(written(said).replace(LEAD, ''));
const saysWhat = (each: ReadSentence<Said>) => each.read.some(isTelling);
/** Neither "For the room?" nor "Not the one with the drone?" */
const asksWhat = (each: ReadSentence<Said>) =>
  each.said.end === '?' &&
  !BROKEN_OFF.test(written(each.said)) &&
  saysWhat(each) &&
  each.read.some(({ kind }) => kind === 'VERB' || kind === 'AUX');

/** "Find that out": that is a question, and no thing. */
export const findsOut = (task: string): boolean => /^find (?:it|that|this) out(?!\p{L})/iu.test(task);
/** Who says "You’ll have it tomorrow" answers somebody. */
const IS_GIVEN = /^get (?:it|them|that|those) to you(?!\p{L})/iu;
/** With them, people ask for one thing and promise another. */
const ANY_DEED = /^(?:do|get|take|make|have|put|go|bring|give)$/u;
/** So soon people say that they do what they were asked about. */
const ANSWERED = 3;

/**
 * The sentence that a task surely points at, though it may name nothing: the question that somebody is to find out about, or that
 * asked for the same deed, and the day or the sum that was named right before. `near` ends with the task's own sentence.
 */
export function meantBy<T extends Said>(task: string, near: readonly ReadSentence<T>[]): string | undefined {
  if (!POINTER.test(task)) return undefined;
  const own = near.at(-1);
  const before = near.slice(0, -1);
  const last = before.at(-1);
  if (!own || !last) return undefined;
  if (findsOut(task)) {
    const question = before.findLast(asksWhat);
    return question && asWritten(question.said);
  }
  if (IS_GIVEN.test(task)) {
    const wishes = before.slice(-REACH).filter((each) => isOther(own.said, each.said) && each.read.length > FEWEST_WORDS);
    const wish = wishes.slice(-ANSWERED).findLast(saysWhat) ?? wishes.at(-1);
    return wish && asWritten(wish.said);
  }
  // "It" is rather the thing of which they spoke before.
  const isFigure =
    /(?<!\p{L})that(?!\p{L})/iu.test(task) && isOther(own.said, last.said) !== true && !saysWhat(last) && last.clauses.length === 0;
  if (isFigure && saidFigures(written(last.said)).length > 0) return asWritten(last.said);
  const [verb = ''] = task.toLowerCase().split(' ', 1);
  if (ANY_DEED.test(verb)) return undefined;
  const isSameDeed = ({ said, read }: ReadSentence<T>) =>
    isOther(own.said, said) && read.some(({ kind, base }) => kind === 'VERB' && base.toLowerCase() === verb);
  const question = before.slice(-ANSWERED).findLast((each) => isSameDeed(each) && asksWhat(each));
  return question && asWritten(question.said);
}

/** All that was said before a task and may explain it, as people write it, the latest first. */
export async function explanationsOf<T extends Said>(taken: TakenOn<T>, all: ReadSentences<T>) {
  const { place } = taken.from;
  const near = (await all.between(place - NEAR, place)).toReversed();
  const times = count(near.flatMap(({ said }) => stemsOf(said.words)));
  const there = all.calledNear(place);
  return near.slice(0, REACH).flatMap((each, at) => {
    const text = asWritten(each.said);
    const words = text.split(' ').length;
    const saysWhat = each.read.some((word) => isTelling(word) && !there.has(word.text));
    // What else somebody promises is another task, and so is what they drop.
    const isOtherTask = each.clauses.some(({ kind }) => kind === 'promise') || takenBackIn(text) !== undefined;
    if (!saysWhat || isOtherTask || BROKEN_OFF.test(text) || words < FEWEST_WORDS || words > MOST_WORDS) return [];
    return { said: each.said, text, features: featuresOf(each, at + 1, taken, times) };
  });
}

/** With a lower share, it is about something else too often. Whoever reads "Ring Theo" can do without a wrong one, but not with "Ask Theo". */
const LEAST = { asking: 0.45, pointing: 0.5, naming: 0.6 };

/** "Ask Mr Dolan", but not "ask the school for chairs" */
const ASKS = /^ask (?!.* (?:for|to|about)(?!\p{L}))/iu;
const TELLS = /^(?:tell|let(?=.* know(?!\p{L})))(?!\p{L})/iu;
/** So many sentences before, somebody asked what nobody there could answer, or settled what others have to know. */
const [ASKED, SETTLED] = [5, 3];
const settles = ({ said, reading, read }: ReadSentence<Said>) =>
  said.end !== '?' && read.length >= FEWEST_WORDS && (reading.decision > LEAST.pointing || saidFigures(written(said)).length > 0);

/** So many more words have to stand before a task. */
const FEWEST_NEW = 2;

/** "Make a lemon cake" */
const MAKES_SOMETHING = /^\p{L}+ (?:an?|some|one|two|three) /iu;

/** "I think they need their pipes in first, I'll check that with the agent" */
function explainsItself({ text, read }: ReadSentence<Said>, { from }: TakenOn<Said>, named: string): boolean {
  if (MAKES_SOMETHING.test(named)) return false;
  const known = stemsOf(plainWords(named));
  const isSomebody = PERSON.test(POINTER.exec(named)?.[0] ?? '');
  const names = place(text, read).some((word) => word.end <= from.start && (isSomebody ? word.kind === 'PROPN' : isTelling(word)));
  const lead = stemsOf(plainWords(text.slice(0, from.start))).filter((stem) => !known.includes(stem));
  return names && lead.length >= FEWEST_NEW;
}

const REASON = /(?<=^|[\s,])(?:because|so|or|otherwise|before|in case) .+/iu;

/** Why somebody does it, as they said in the same sentence: "I'll ring Lorna, because she has 18 pickers down for us". */
export function reasonOf({ text, read, clauses }: ReadSentence<Said>, { task, from }: TakenOn<Said>): string {
  const start = from.start + task.length;
  const reason = clauses.length === 1 ? REASON.exec(text.slice(start))?.[0] : undefined;
  const says = place(text, read).some((word) => word.start >= start && (isTelling(word) || word.kind === 'VERB'));
  return reason && says && reason.split(' ').length <= MOST_WORDS ? reason : '';
}

/** The sentence that surely explains a task, or else the one that does it best. `named` is the task as people write it. */
export async function explanationOf<T extends Said>(taken: TakenOn<T>, named: string, all: ReadSentences<T>): Promise<string | undefined> {
  const near = await all.between(taken.from.place - ASKED, taken.from.place + 1);
  const [own, before] = [near.at(-1), near.slice(0, -1)];
  const question = ASKS.test(named) ? before.findLast(asksWhat) : undefined;
  const sure = question ?? (own && explainsItself(own, taken, named) ? own : undefined);
  if (sure) return asWritten(sure.said);
  const news = TELLS.test(named) ? before.slice(-SETTLED).findLast(settles) : undefined;
  if (news) return asWritten(news.said);
  const choices = (await explanationsOf(taken, all)).map(({ text, features }) => ({ text, share: likely(features, learnt) }));
  const [best] = choices.toSorted((a, b) => b.share - a.share);
  const least = ASKS.test(named) || TELLS.test(named) ? LEAST.asking : POINTER.test(named) ? LEAST.pointing : LEAST.naming;
  return best && best.share >= least ? best.text : undefined;
}

/** "Ring them at eight (“She wants an X-ray this morning”)" */
export const withExplanation = (task: string, explanation: string): string => `${task} (“${explanation.replace(/\.$/u, '')}”)`;

/** The task alone, and what stands behind it to explain it. */
export function splitExplanation(task: string): readonly [task: string, explanation: string] {
  const start = task.search(/ \(“.*”\)$/u);
  return start < 0 ? [task, ''] : [task.slice(0, start), task.slice(start)];
}
