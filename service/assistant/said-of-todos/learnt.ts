import type { Weights } from '../../language/regression.ts';
import all from './weights.json' with { type: 'json' };

/** What has been learned of how people speak of their to-dos: one reader finds which are meant, others what becomes of them. */

const READERS = ['meant', 'deed', 'time', 'wording'] as const;
export type Learnt = Readonly<Record<(typeof READERS)[number], Weights>>;

export const joinLearnt = (learnt: Learnt): Weights =>
  Object.fromEntries(READERS.flatMap((reader) => Object.entries(learnt[reader]).map(([feature, row]) => [`${reader} | ${feature}`, row])));

const partOf = (weights: Weights, reader: string): Weights =>
  Object.fromEntries(
    Object.entries(weights).flatMap(([feature, row]) =>
      feature.startsWith(`${reader} | `) ? [[feature.slice(reader.length + 3), row]] : [],
    ),
  );

export const LEARNT: Learnt = {
  meant: partOf(all, 'meant'),
  deed: partOf(all, 'deed'),
  time: partOf(all, 'time'),
  wording: partOf(all, 'wording'),
};
