import { likelyKinds, type Weights } from '../regression.ts';

/** Into which of the ranges that begin there a number falls. */
export const rangeOf = (value: number, begins: readonly number[]): number => begins.filter((begin) => value >= begin).length;

/** How likely something is the second of two kinds, by what speaks for each. */
export const likely = (features: readonly string[], weights: Weights): number => likelyKinds(features, weights, 2)[1] ?? 0;
