import type { Statement } from './statements.ts';

/** The lines of a recap that tell what came of a talk. */

export const OUTCOMES = ['decided', 'promised', 'open', 'answered', 'named'] as const;
export type Outcome = (typeof OUTCOMES)[number];

export interface OutcomeLine {
  readonly kind: Outcome;
  readonly text: string;
  /** The words of it for which it is told, where others only explain them. */
  readonly point?: string | undefined;
  /** How much it tells. */
  readonly weight: number;
  readonly from: readonly Statement[];
}

export interface Candidate extends OutcomeLine {
  /** That of the statement that it is made of. */
  readonly place: number;
  /** That of the last one in it. */
  readonly lastPlace: number;
}

/** Kind by kind, in the order in which they were said: at most so many of each that tell the most. */
export const inOrder = (lines: readonly Candidate[], most: number, mostNumbers = most): Candidate[] =>
  OUTCOMES.flatMap((kind) => {
    const own = lines.filter((line) => line.kind === kind).toSorted((a, b) => b.weight - a.weight);
    return own.slice(0, kind === 'named' ? mostNumbers : most).toSorted((a, b) => a.place - b.place);
  });
