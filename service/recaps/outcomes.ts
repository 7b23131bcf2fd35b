import { setImmediate as nextTurn } from 'node:timers/promises';
import { plainWords } from '../../common/plain-words.ts';
import { withCapitals } from '../../common/spoken-words.ts';
import { beginningOf, count, tellingWords } from '../timeline/topics.ts';
import { type Candidate, OutcomeReader, promises, quote } from './read-outcomes.ts';
import type { Statement } from './statements.ts';
import { isOver, isTold, unwantedAmong } from './superseded.ts';
import { type Excerpt, type Worth, WorthReader } from './worth.ts';

/** What came of a talk: what was decided, who promised what, what stayed open, and what dates and numbers were named. */

export const OUTCOMES = ['decided', 'promised', 'open', 'answered', 'named'] as const;
export type Outcome = (typeof OUTCOMES)[number];

export interface OutcomeLine {
  readonly kind: Outcome;
  readonly text: string;
  /** How much it tells. */
  readonly weight: number;
  readonly from: readonly Statement[];
}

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

/** In a shorter talk nothing comes back often enough to tell what mattered. */
export const FEWEST_STATEMENTS = 150;
/** A recap has one line for so many statements. */
const STATEMENTS_PER_LINE = 13;
/** Nobody reads on in a longer one. */
const MOST_WORDS = 35;
const LEAST_WORTH = 0.56;
const LEARNT_KINDS = ['decided', 'promised', 'open', 'named'] as const;

type Weighed = Candidate & { readonly worth: number };

/** Learned from parts of talks: below this, more than half of the lines of a short talk tell nothing of worth. */
const LEAST_WORTH_IN_SHORT = 0.25;
/** Among fewer, nothing around a statement says what it is worth. */
const FEWEST_AROUND = 12;

/** Whether a line of a shorter talk may tell something. */
export const mayTell = (excerpt: Excerpt, statements: readonly Statement[], reader: WorthReader): boolean =>
  statements.length < FEWEST_AROUND || 1 - reader.read(excerpt).nothing >= LEAST_WORTH_IN_SHORT;

/** What a single sentence says so surely needs no more, and neither does a decision with its day or time. */
const SURE = 0.7;
const READINGS = { decided: 'decision', promised: 'promise', open: 'open', answered: 'fact', named: 'fact' } as const;

const isSure = ({ kind, from }: Candidate) =>
  (from.length === 1 && from.every(({ reading }) => reading[READINGS[kind]] >= SURE)) ||
  (kind === 'decided' && from.some(({ figures }) => figures.some((figure) => figure.kind === 'date' || figure.kind === 'time')));

const isShort = ({ from }: Excerpt) => from.reduce((sum, { words }) => sum + words.split(' ').length, 0) <= MOST_WORDS;

/** "I'll ring them" */
const OF_SELF = /\bI(?:['’]ll| will| can|['’]m going to)\b/u;
const takesOn = (said: Statement) => promises(said) && OF_SELF.test(said.text);

/** Under which heading it belongs: who settles something and takes it on has to do it. */
function kindOf({ from }: Excerpt, said: Statement, likely: Worth): (typeof LEARNT_KINDS)[number] {
  const kind = LEARNT_KINDS.reduce((best, other) => (likely[other] > likely[best] ? other : best));
  return kind !== 'open' && from.slice(from.indexOf(said)).some(takesOn) ? 'promised' : kind;
}

/** What else is worth telling, though nothing in its words says that it was settled, promised or left open. */
async function worthTelling(statements: readonly Statement[], reader: WorthReader): Promise<Weighed[]> {
  const found: Weighed[] = [];
  for (const [place, said] of statements.entries()) {
    if (place % BATCH === 0) await nextTurn();
    for (const excerpt of reader.around(place).filter(isShort)) {
      const likely = reader.read(excerpt);
      const worth = 1 - likely.nothing;
      if (worth < LEAST_WORTH) continue;
      const kind = kindOf(excerpt, said, likely);
      const text = quote(excerpt.from, kind === 'promised');
      found.push({ ...excerpt, kind, text, worth, weight: worth, lastPlace: statements.indexOf(excerpt.from.at(-1) as Statement, place) });
    }
  }
  return found;
}

/** What explains so many lines already is known to whoever reads them. */
const MOST_TIMES = 2;

/** The lines that tell the most, each mostly of statements that no other has. */
async function mostWorth(lines: readonly Weighed[], most: number, isOver: (line: Candidate) => boolean): Promise<Candidate[]> {
  const chosen: Candidate[] = [];
  const told = new Map<Statement, number>();
  for (const [at, line] of lines.toSorted((a, b) => b.worth - a.worth).entries()) {
    if (chosen.length >= most) break;
    if (at % COMPARED === 0) await nextTurn();
    const times = line.from.map((said) => told.get(said) ?? 0);
    const isTold = times.filter(Boolean).length * 2 >= times.length || Math.max(...times) >= MOST_TIMES;
    if (isTold || isOver(line)) continue;
    for (const said of line.from) told.set(said, (told.get(said) ?? 0) + 1);
    chosen.push(line);
  }
  return chosen;
}

/** What was settled and what else is worth telling, as much of it as somebody reads who was away. */
async function withWorth(
  settled: readonly Candidate[],
  statements: readonly Statement[],
  reader: WorthReader,
  isOver: (line: Candidate) => boolean,
): Promise<Candidate[]> {
  const weighed = settled.map((line) => ({ ...line, worth: 1 - reader.read(line).nothing })).filter(({ worth }) => worth >= LEAST_WORTH);
  const others = await worthTelling(statements, reader);
  return mostWorth([...weighed, ...others], Math.round(statements.length / STATEMENTS_PER_LINE), isOver);
}

/** The lines, kind by kind, in the order in which they were said, at most so many of each, and fewer numbers. */
export async function outcomesIn(
  statements: readonly Statement[],
  most: number,
  tasks: SaidTasks = new Map(),
  worth = new WorthReader(statements),
): Promise<readonly OutcomeLine[]> {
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
  const lines =
    statements.length < FEWEST_STATEMENTS
      ? settled.filter((line) => isSure(line) || mayTell(line, statements, worth))
      : await withWorth(settled, statements, worth, (line) => isOver(line, candidates, statements, unwanted));
  return OUTCOMES.flatMap((kind) => {
    const own = lines.filter((line) => line.kind === kind).toSorted((a, b) => b.weight - a.weight);
    return own.slice(0, kind === 'named' ? MOST_NUMBERS : most).toSorted((a, b) => a.place - b.place);
  });
}
