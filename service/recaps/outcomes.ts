import { setImmediate as nextTurn } from 'node:timers/promises';
import { plainWords } from '../../common/plain-words.ts';
import { withCapitals } from '../../common/spoken-words.ts';
import { beginningOf, count, tellingWords } from '../timeline/topics.ts';
import { isLong, readLong } from './long-talks.ts';
import { type Candidate, inOrder, type OutcomeLine } from './outcome-lines.ts';
import { OutcomeReader, quote } from './read-outcomes.ts';
import type { Statement } from './statements.ts';
import { isOver, isTold, unwantedAmong } from './superseded.ts';
import { WorthReader } from './worth.ts';

/** What came of a talk: what was decided, who promised what, what stayed open, and what dates and numbers were named. */

/** "I'll call her. I'll do it tonight." */
const goesOn = (line: Candidate, known: Candidate) =>
  line.kind === 'promised' &&
  known.kind === 'promised' &&
  line.place === known.lastPlace + 1 &&
  line.from.at(-1)?.speaker === known.from.at(-1)?.speaker;

/** What is said to one open question stands in one line, and so does all that somebody takes on at once. */
function withJoined(lines: readonly Candidate[]): Candidate[] {
  const joined: Candidate[] = [];
  for (const line of lines) {
    const [question, ...answer] = line.from.slice(-2);
    const at = joined.findIndex(
      (known) =>
        goesOn(line, known) ||
        (line.kind === 'open' && known.kind === 'open' && answer.length > 0 && known.from.includes(question as Statement)),
    );
    const known = joined[at];
    if (known) {
      const from = [...known.from, ...line.from.slice(-1)];
      const weight = Math.max(known.weight, line.weight);
      joined[at] = { ...known, text: quote(from, line.kind === 'promised'), from, weight, lastPlace: line.lastPlace };
    } else joined.push(line);
  }
  return joined;
}

/** Longer lists of them are looked at by nobody. */
const MOST_NUMBERS = 8;
/** So many are read, or compared with all others, before somebody else gets a turn. */
const BATCH = 25;
const COMPARED = 10;

/** What somebody has to do, by the moment at which it was said. */
export type SaidTasks = ReadonlyMap<number, string>;

/** A promise that only points at its thing says what it is: "Gil: Plane the window down" needs no sentence before it. */
function withTask(line: Candidate, tasks: SaidTasks, times: ReadonlyMap<string, number>): Candidate {
  const last = line.from.at(-1);
  if (line.kind !== 'promised' || line.from.length === 1 || !last) return line;
  const task = tasks.get(last.startMs);
  // What is named once and never again is seldom what they talk about.
  const named = tellingWords(plainWords(task ?? ''))
    .map(beginningOf)
    .filter((stem) => !last.stems.has(stem));
  if (!task || named.some((stem) => (times.get(stem) ?? 0) < 2)) return line;
  const own = line.from.flatMap((said) => {
    const task = said.speaker === last.speaker && tasks.get(said.startMs);
    return task ? { ...said, text: `${withCapitals(task)}.` } : [];
  });
  return { ...line, text: quote(own, true) };
}

/** Learned from parts of talks: below this, two of three lines of a short talk tell nothing of worth. */
const LEAST_WORTH_IN_SHORT = 0.15;
/** Among fewer, nothing around a statement says what it is worth. */
export const FEWEST_AROUND = 12;

/** Whether a line of a shorter talk may tell something. */
export const mayTell = (
  from: readonly Statement[],
  statements: readonly Statement[],
  reader: WorthReader,
  least = LEAST_WORTH_IN_SHORT,
): boolean => statements.length < FEWEST_AROUND || from.some((said) => 1 - reader.at(statements.indexOf(said)).nothing >= least);

/** What a single sentence says so surely needs no more, and neither does a decision with its day or time. */
const SURE = 0.7;
const READINGS = { decided: 'decision', promised: 'promise', open: 'open', answered: 'fact', named: 'fact' } as const;

const isSure = ({ kind, from }: Candidate) =>
  (from.length === 1 && from.every(({ reading }) => reading[READINGS[kind]] >= SURE)) ||
  (kind === 'decided' && from.some(({ figures }) => figures.some((figure) => figure.kind === 'date' || figure.kind === 'time')));

/** What came of a short talk, sentence by sentence. */
async function linesOfShort(statements: readonly Statement[], tasks: SaidTasks, worth: WorthReader): Promise<Candidate[]> {
  const reader = new OutcomeReader(statements);
  const candidates: Candidate[] = [];
  for (const place of statements.keys()) {
    if (place % BATCH === 0) await nextTurn();
    const found = reader.at(place);
    if (found) candidates.push(found);
  }
  const standing = new Set(candidates);
  const unwanted = unwantedAmong(statements);
  for (const [at, one] of candidates.entries()) {
    if (at % COMPARED === 0) await nextTurn();
    if (isOver(one, candidates, statements, unwanted) || isTold(one, standing, statements)) standing.delete(one);
  }
  const times = count(statements.flatMap(({ stems }) => [...stems]));
  const settled = withJoined([...standing]).map((line) => withTask(line, tasks, times));
  return settled.filter((line) => isSure(line) || mayTell(line.from, statements, worth));
}

/** The lines, kind by kind, in the order in which they were said, at most so many of each, and fewer numbers. */
export async function outcomesIn(
  statements: readonly Statement[],
  most: number,
  tasks: SaidTasks = new Map(),
  worth = new WorthReader(statements),
): Promise<readonly OutcomeLine[]> {
  return isLong(statements) ? inOrder((await readLong(statements, worth)).lines, most) : sentencesTelling(statements, most, tasks, worth);
}

/** The same without whole passages: a line for each sentence that tells something, with what explains it. */
export async function sentencesTelling(
  statements: readonly Statement[],
  most: number,
  tasks: SaidTasks = new Map(),
  worth = new WorthReader(statements),
): Promise<readonly OutcomeLine[]> {
  return inOrder(await linesOfShort(statements, tasks, worth), most, MOST_NUMBERS);
}
