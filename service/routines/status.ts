import { setImmediate as nextTurn } from 'node:timers/promises';
import { isQuestion, sentencesOf, wordsIn, wordsOf } from '../language/language.ts';
import { holds } from '../language/phrases.ts';
import type { ReadWord } from '../language/reader.ts';
import { DAY_SECONDS, dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { isOrder } from '../memory/taken-back.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { openQuestions, understoodIn } from '../recaps/speech.ts';
import { OWNER } from '../todos/each-once.ts';
import type { Assignment, JobSources, Section } from './jobs.ts';
import { typedSince } from './kept-since.ts';
import { promisedIn } from './promised.ts';
import { isStanding } from './standing-orders.ts';

/** Writes how things stand for somebody who wasn't there: short, and without links, so that it can be sent on as it is. */

const MOST_LINES = 6;
const LAST_TODOS = 300;

/** Said of what is over: "Ahmed all done and signed", "the units landed". */
const DONE =
  holds(`done, finished, completed, sent, sorted, booked, signed, delivered, arrived, landed, came, installed, fixed, ready, approved, paid, handed over, handed in, went in,
  is in, is here, are here, has it, passed, ordered, sold, opened, launched, shipped, settled, confirmed, submitted`);
const NOT_YET = holds(
  'not, no, never, nobody, will, shall, should, must, need, needs, want, wants, todo, to-do, if, when, until, tomorrow, only, half, almost, nearly, later, late, can you, could you, tell me, give me',
);

/** Behind it stands what isn't done. */
const TODO = /(?<!\p{L})(?:to-?do|remind me)(?!\p{L}).*$/isu;

/** What people work on comes up in their meetings within so long. */
const HEARD_SECONDS = 14 * DAY_SECONDS;

function heardSince(account: number, since: number, { listenings, recaps, transcripts }: JobSources): string {
  const sessions = recaps.endedSince(account, since).flatMap(({ listening }) => listenings.find(account, { listeningId: listening }) ?? []);
  return sessions.flatMap(({ id }) => transcripts.of(account, id).map(({ words }) => words)).join(' ');
}

/** Nobody else wants to read of a birthday present, of which no meeting has heard, nor of “Done” alone. */
function isOfWork(text: string, heard: string): boolean {
  const words = wordsOf(text).filter((word) => !isDateWord(word) && !DONE.test(word));
  return words.length > 0 && (heard === '' || wordsIn(heard, words, false).length * 2 >= words.length);
}

/** "Write to Ben that the order has arrived" is no news, but "Call with Anna done" and "Paint came" are. */
function isWanted(text: string, read: readonly ReadWord[] = []): boolean {
  const [first, next] = read.filter(({ kind }) => kind !== 'INTJ');
  const isDeed = first?.kind === 'VERB' && first.isKnown && first.text.toLowerCase() === first.base.toLowerCase();
  return (isDeed || (first?.kind !== 'NOUN' && isOrder(text))) && next?.kind !== 'VERB' && next?.kind !== 'AUX';
}

/** What the user ticked, and told to be done. */
async function doneSince({ account, since, now }: Assignment, sources: JobSources): Promise<string[]> {
  const ticked = sources.todos
    .list(account, { limit: LAST_TODOS, offset: 0, order: 'created' })
    .filter(({ completed, updated_at }) => completed && updated_at >= since);
  const told = typedSince(account, since, sources)
    .toReversed()
    .filter(({ text }) => !isStanding(text))
    .flatMap(({ text }) => sentencesOf(text.replace(TODO, '')));
  const isDone = (text: string) => DONE.test(text) && !NOT_YET.test(text) && !text.includes('?') && !isQuestion(text);
  const over = told.filter(isDone);
  const read = await sources.reader.read(over);
  const news = over.filter((text, at) => !isWanted(text, read[at]));
  const done = [...ticked.map(({ content }) => content.replace(OWNER, '')), ...news];
  const heard = heardSince(account, now - HEARD_SECONDS, sources);
  return done.filter((text) => isOfWork(text, heard)).map(capitalized);
}

/** “How much?” tells nothing to who wasn't there. */
const isClear = (question: string): boolean => question.endsWith('?') && wordsOf(question).length >= FEWEST_TELLING;
const FEWEST_TELLING = 2;

const toSection = (lead: string, texts: readonly string[]): Section[] => {
  const lines = [...new Set(texts)].slice(-MOST_LINES).map((text) => ({ text }));
  return lines.length > 0 ? [{ lead, lines }] : [];
};

export async function statusOf(assignment: Assignment, sources: JobSources): Promise<Section[]> {
  const { account, recaps, now, timeZone } = assignment;
  const today = fromWall(dayOf(toWall(now, timeZone)), timeZone);
  const late: string[] = [];
  const open: string[] = [];
  for (const recap of recaps) {
    await nextTurn();
    const session = sources.listenings.find(account, { listeningId: recap.listening });
    if (!session) continue;
    const all = sources.transcripts.of(account, session.id);
    const clear = understoodIn(all);
    late.push(...(await promisedIn(session, clear, sources, { isDue: (due) => due !== undefined && due < today })));
    open.push(...(await openQuestions(clear, all)).filter((question) => isClear(question) && !isAnsweredLater(question, session, sources)));
  }
  return [...toSection('Done:', await doneSince(assignment, sources)), ...toSection('Late:', late), ...toSection('To be settled:', open)];
}
