/** A regression over all kinds at once: learns from examples what each of their features speaks for. */

/** For each feature, what it speaks for, in the order of the kinds and in hundredths. */
export type Weights = Readonly<Record<string, readonly number[]>>;

export interface Example {
  /** The place of its kind. */
  readonly kind: number;
  readonly features: readonly string[];
}

export interface Learning {
  /** What stands in fewer examples explains just these. */
  readonly fewestTimes: number;
  readonly rounds: number;
  /** How far a weight is drawn back to 0 in each round, for each example. */
  readonly decay: number;
}

const STEP = 0.5;

const add = (all: Float64Array, at: number, value = 0) => {
  all[at] = (all[at] ?? 0) + value;
};

/** Its steps get smaller where they were large before. */
export function learn(examples: readonly Example[], size: number, { fewestTimes, rounds, decay }: Learning): Weights {
  const times = new Map<string, number>();
  for (const { features } of examples) for (const feature of features) times.set(feature, (times.get(feature) ?? 0) + 1);
  const known = ['', ...[...times].flatMap(([feature, count]) => (count < fewestTimes ? [] : feature)).toSorted()];
  const places = new Map(known.map((feature, place) => [feature, place * size]));
  const rows = examples.map(({ kind, features }) => ({
    kind,
    places: Int32Array.from(['', ...features].flatMap((feature) => places.get(feature) ?? [])),
  }));
  const weights = new Float64Array(known.length * size);
  const squares = new Float64Array(known.length * size).fill(1e-6);
  for (let round = 0; round < rounds; round++) {
    const slopes = weights.map((weight, at) => (at < size ? 0 : weight * decay * rows.length));
    for (const row of rows) {
      const sums = new Float64Array(size);
      for (const place of row.places) for (let kind = 0; kind < size; kind++) add(sums, kind, weights[place + kind]);
      const likely = shares(sums);
      for (let kind = 0; kind < size; kind++) {
        const slope = (likely[kind] ?? 0) - Number(kind === row.kind);
        for (const place of row.places) add(slopes, place + kind, slope);
      }
    }
    for (const [at, slope] of slopes.entries()) {
      add(squares, at, slope ** 2);
      add(weights, at, (-STEP * slope) / Math.sqrt(squares[at] ?? 1));
    }
  }
  return Object.fromEntries(
    known.map((feature, place) => [
      feature,
      [...weights.slice(place * size, (place + 1) * size)].map((weight) => Math.round(weight * 100)),
    ]),
  );
}

/** How likely each kind is, together 1, from what speaks for it. */
export function shares(sums: ArrayLike<number>): number[] {
  const all = Array.from(sums);
  const most = Math.max(...all);
  const powers = all.map((sum) => Math.exp(sum - most));
  const total = powers.reduce((sum, power) => sum + power, 0);
  return powers.map((power) => power / total);
}

/** A line for each feature, so that a change can be read. */
export const writeWeights = (weights: Weights): string =>
  `{\n${Object.entries(weights)
    .map(([feature, speaksFor]) => `  ${JSON.stringify(feature)}: [${speaksFor.join(', ')}]`)
    .join(',\n')}\n}\n`;
