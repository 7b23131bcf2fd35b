import { shares, type Weights } from '../regression.ts';

/** Into which of the ranges that begin there a number falls. */
export const rangeOf = (value: number, begins: readonly number[]): number => begins.filter((begin) => value >= begin).length;

/** How likely something is the second of two kinds, by what speaks for each. */
export function likely(features: readonly string[], weights: Weights): number {
  const rows = ['', ...features].flatMap((feature) => (Object.hasOwn(weights, feature) ? [weights[feature] ?? []] : []));
  return shares([0, 1].map((kind) => rows.reduce((sum, row) => sum + (row[kind] ?? 0), 0) / 100))[1] ?? 0;
}
