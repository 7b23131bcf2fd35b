import { setImmediate as nextTurn } from 'node:timers/promises';
import { count, tellingWords } from '../timeline/topics.ts';
import { needsContext } from './context.ts';
import type { Candidate } from './outcome-lines.ts';
import { passagesIn } from './passages.ts';
import { pointOf, tellsFigure } from './point-of-line.ts';
import { promises, quoteTalk } from './read-outcomes.ts';
import { lengthOf, type Statement } from './statements.ts';
import type { Worth, WorthReader } from './worth.ts';

/** What a recap tells of a long talk: the passages that are worth reading, each with what it is about. */

/** In a shorter talk nothing comes back often enough to tell what mattered. */
const FEWEST_STATEMENTS = 150;
export const isLong = (statements: readonly Statement[]): boolean => statements.length >= FEWEST_STATEMENTS;

/** What each statement is about, by its place, as the number of a title. A title may be empty. */
export interface Subjects {
  readonly of: readonly number[];
  readonly titles: readonly string[];
}

const NO_SUBJECTS: Subjects = { of: [], titles: [] };

interface LongTalk {
  /** What came of it. */
  readonly lines: readonly Candidate[];
  /** How it went, beside that. */
  readonly rest: readonly Candidate[];
}

/** There is one line for so many statements. */
const STATEMENTS_PER_LINE = 20;
const KINDS = ['decided', 'promised', 'open', 'named'] as const;
/** So many are read before somebody else gets a turn. */
const BATCH = 25;

/** "I'll ring them" */
const OF_SELF = /\bI(?:['’]ll| will| can|['’]m going to)\b/u;
/** What is worth less is said in passing. */
const LEAST_TAKEN_ON = 0.3;
const takesOn = (said: Statement, worth: Worth) => promises(said) && OF_SELF.test(said.text) && 1 - worth.nothing >= LEAST_TAKEN_ON;

/** Under which heading it belongs: who settles something and takes it on has to do it. */
function kindOf(from: readonly Statement[], worths: readonly Worth[]): (typeof KINDS)[number] {
  const sumOf = (kind: (typeof KINDS)[number]) => worths.reduce((sum, worth) => sum + worth[kind], 0);
  const kind = KINDS.reduce((best, other) => (sumOf(other) > sumOf(best) ? other : best));
  return kind !== 'open' && from.some((said, at) => takesOn(said, worths[at] as Worth)) ? 'promised' : kind;
}

/** Whoever names something so often names what the talk is about. */
const OFTEN = 3;

const namesOf = ({ things }: Statement) => things.map((thing) => thing.toLowerCase());

/** What they are about has to stand in front of statements that name nothing of which people talk again and again. */
function subjectOf(from: readonly Statement[], title: string, times: ReadonlyMap<string, number>): string {
  const isClear = from.flatMap(namesOf).some((name) => (times.get(name) ?? 0) >= OFTEN);
  const said = from.map(({ words }) => words.toLowerCase()).join(' ');
  return isClear || tellingWords(title).some((word) => said.includes(word.toLowerCase())) ? '' : title;
}

export async function readLong(
  statements: readonly Statement[],
  reader: WorthReader,
  { of, titles }: Subjects = NO_SUBJECTS,
): Promise<LongTalk> {
  const worth: number[] = [];
  for (const place of statements.keys()) {
    if (place % BATCH === 0) await nextTurn();
    worth.push(1 - reader.at(place).nothing);
  }
  const times = count(statements.flatMap(namesOf));
  const places = new Map(statements.map((said, place) => [said, place]));
  await nextTurn();
  const passages = passagesIn(statements, worth, of);
  await nextTurn();
  const lines = passages.map(({ from, value }) => {
    const own = from.map((said) => places.get(said) ?? 0);
    const [place = 0, lastPlace = place] = [own[0], own.at(-1)];
    const worths = own.map((at) => reader.at(at));
    const title = titles[of[place] ?? 0] ?? '';
    const kind = kindOf(from, worths);
    const text = quoteTalk(from, subjectOf(from, title, times));
    const told = from.map((said, at) => ({ said, worth: worth[own[at] ?? 0] ?? 0 }));
    return { kind, from, weight: value, place, lastPlace, text, point: pointOf(text, told, kind === 'open') };
  });
  const most = Math.round(statements.length / STATEMENTS_PER_LINE);
  const best = new Set(lines.toSorted((a, b) => b.weight - a.weight).slice(0, most));
  return { lines: lines.filter((line) => best.has(line)), rest: lines.filter((line) => !best.has(line)) };
}

/** So many subjects make a summary, and so many words tell what came of one. */
const MOST_SUBJECTS = 5;
const MOST_KEY_WORDS = 20;
/** Each statement has to be worth that much, and more for each of its words and where it only points at something. */
const COST_OF_STATEMENT = 0.15;
const COST_OF_WORD = 0.02;
const COST_OF_POINTING = 0.3;
/** On which day something is, or what it costs, is looked up most. */
const WORTH_OF_FIGURE = 0.3;

/** The statements in one of these lines that tell the most for their length. No outcome ends with a question. */
function keyOf(lines: readonly Pick<Candidate, 'from'>[], worthOf: (said: Statement) => number): readonly Statement[] | undefined {
  const parts = lines.flatMap(({ from }) =>
    from.flatMap((_, start) => from.slice(start).map((_, more) => from.slice(start, start + more + 1))),
  );
  const figures = new Set(lines.flatMap(({ from }) => from.filter(tellsFigure)));
  const weigh = (part: readonly Statement[]) =>
    part.reduce(
      (sum, said) => sum + worthOf(said) - COST_OF_STATEMENT - COST_OF_WORD * lengthOf(said),
      WORTH_OF_FIGURE * Number(part.some((said) => figures.has(said))) -
        COST_OF_POINTING * Number(part[0] !== undefined && needsContext(part[0])),
    );
  const short = parts
    .filter((part) => !part.at(-1)?.isQuestion && part.reduce((sum, said) => sum + lengthOf(said), 0) <= MOST_KEY_WORDS)
    .map((part) => ({ part, weight: weigh(part) }));
  return short.toSorted((one, other) => other.weight - one.weight)[0]?.part;
}

/** What came of the subjects of which the most is told. */
export function summaryOf(
  lines: readonly Pick<Candidate, 'from' | 'place' | 'weight'>[],
  statements: readonly Statement[],
  reader: Pick<WorthReader, 'at'>,
  subjects: Subjects,
): string[] {
  const places = new Map(statements.map((said, place) => [said, place]));
  const worthOf = (said: Statement) => 1 - reader.at(places.get(said) ?? 0).nothing;
  const all = subjects.titles.map((title, subject) => {
    const own = lines.filter(({ place }) => subjects.of[place] === subject);
    return { title, key: keyOf(own, worthOf), weight: own.reduce((sum, { weight }) => sum + weight, 0) };
  });
  const most = new Set(all.toSorted((a, b) => b.weight - a.weight).slice(0, MOST_SUBJECTS));
  return all.flatMap((subject) => (subject.key && most.has(subject) ? quoteTalk(subject.key, subject.title) : []));
}
