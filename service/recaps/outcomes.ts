import { setImmediate as nextTurn } from 'node:timers/promises';
import { type Candidate, OutcomeReader, quote } from './read-outcomes.ts';
import type { Statement } from './statements.ts';
import { isOver, isTold } from './superseded.ts';

/** What came of a talk: what was decided, who promised what, what stayed open, and what dates and numbers were named. */

const KINDS = ['decided', 'promised', 'open', 'answered', 'named'] as const;
export type Outcome = (typeof KINDS)[number];

export interface OutcomeLine {
  readonly kind: Outcome;
  readonly text: string;
  /** How much it tells. */
  readonly weight: number;
  readonly from: readonly Statement[];
}

/** What is said to one open question stands in one line. */
function withJoined(lines: readonly Candidate[]): Candidate[] {
  const joined: Candidate[] = [];
  for (const line of lines) {
    const [question, ...rest] = line.from.slice(-2);
    const at = joined.findIndex(
      ({ kind, from }) => line.kind === 'open' && kind === 'open' && rest.length > 0 && from.includes(question as Statement),
    );
    const known = joined[at];
    if (known) {
      const from = [...known.from, ...rest];
      joined[at] = { ...known, text: quote(from, false), from };
    } else joined.push(line);
  }
  return joined;
}

/** Longer lists of them are looked at by nobody. */
const MOST_NUMBERS = 6;
/** So many are read, or compared with all others, before somebody else gets a turn. */
const BATCH = 25;
const COMPARED = 10;

/** The lines, kind by kind, in the order in which they were said, at most so many of each, and fewer numbers. */
export async function outcomesIn(statements: readonly Statement[], most: number): Promise<readonly OutcomeLine[]> {
  const reader = new OutcomeReader(statements);
  const candidates: Candidate[] = [];
  for (const place of statements.keys()) {
    if (place % BATCH === 0) await nextTurn();
    const found = reader.at(place);
    if (found) candidates.push(found);
  }
  const standing = new Set(candidates);
  for (const [at, one] of candidates.entries()) {
    if (at % COMPARED === 0) await nextTurn();
    if (isOver(one, candidates, statements) || isTold(one, standing, statements)) standing.delete(one);
  }
  return KINDS.flatMap((kind) => {
    const own = withJoined([...standing])
      .filter((line) => line.kind === kind)
      .toSorted((a, b) => b.weight - a.weight);
    return own.slice(0, kind === 'named' ? MOST_NUMBERS : most).toSorted((a, b) => a.place - b.place);
  });
}
