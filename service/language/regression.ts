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
  /** So many examples are read before the weights are changed, by steps of that size: with thousands of them, small batches get there far sooner. */
  readonly batch: number;
  readonly step: number;
}

const add = (all: Float64Array, at: number, value = 0) => {
  all[at] = (all[at] ?? 0) + value;
};

/** The same order each time, in which neighbours seldom stay together. */
export function mixed<Each>(all: readonly Each[]): Each[] {
  const order = [...all];
  let random = 1;
  for (let at = order.length - 1; at > 0; at--) {
    random = (random * 48_271) % 2_147_483_647;
    const other = random % (at + 1);
    [order[at], order[other]] = [order[other] as Each, order[at] as Each];
  }
  return order;
}

/** Changes weights against their slopes, by steps that get smaller where they were large before. */
export function descend(weights: Float64Array, slopes: Float64Array, squares: Float64Array, step: number): void {
  for (let at = 0; at < weights.length; at++) {
    const slope = slopes[at] ?? 0;
    add(squares, at, slope ** 2);
    add(weights, at, (-step * slope) / Math.sqrt(squares[at] ?? 1));
  }
}

export const toWeights = (features: readonly string[], weights: Float64Array, size: number): Weights =>
  Object.fromEntries(
    features.map((feature, place) => [
      feature,
      [...weights.slice(place * size, (place + 1) * size)].map((weight) => Math.round(weight * 100)),
    ]),
  );

export function learn(examples: readonly Example[], size: number, { fewestTimes, rounds, decay, batch: most, step }: Learning): Weights {
  const times = new Map<string, number>();
  for (const { features } of examples) for (const feature of features) times.set(feature, (times.get(feature) ?? 0) + 1);
  const known = ['', ...[...times].flatMap(([feature, count]) => (count < fewestTimes ? [] : feature)).toSorted()];
  const places = new Map(known.map((feature, place) => [feature, place * size]));
  const rows = mixed(examples).map(({ kind, features }) => ({
    kind,
    places: Int32Array.from(['', ...features].flatMap((feature) => places.get(feature) ?? [])),
  }));
  const weights = new Float64Array(known.length * size);
  const squares = new Float64Array(known.length * size).fill(1e-6);
  const sums = new Float64Array(size);
  for (let round = 0; round < rounds; round++) {
    for (let start = 0; start < rows.length; start += most) {
      const batch = rows.slice(start, start + most);
      const slopes = weights.map((weight, at) => (at < size ? 0 : weight * decay * batch.length));
      for (const row of batch) {
        sums.fill(0);
        for (const place of row.places) for (let kind = 0; kind < size; kind++) add(sums, kind, weights[place + kind]);
        const likely = shares(sums);
        for (let kind = 0; kind < size; kind++) {
          const slope = (likely[kind] ?? 0) - Number(kind === row.kind);
          for (const place of row.places) add(slopes, place + kind, slope);
        }
      }
      descend(weights, slopes, squares, step);
    }
  }
  return toWeights(known, weights, size);
}

/** How likely each kind is, together 1, from what speaks for it. */
function shares(sums: ArrayLike<number>): number[] {
  const all = Array.from(sums);
  const most = Math.max(...all);
  const powers = all.map((sum) => Math.exp(sum - most));
  const total = powers.reduce((sum, power) => sum + power, 0);
  return powers.map((power) => power / total);
}

/** How likely each of so many kinds is, by what speaks for it. Under no name stands how frequent they are. */
export function likelyKinds(features: readonly string[], weights: Weights, size: number): number[] {
  const rows = ['', ...features].flatMap((feature) => (Object.hasOwn(weights, feature) ? [weights[feature] ?? []] : []));
  return shares(Array.from({ length: size }, (_, kind) => rows.reduce((sum, row) => sum + (row[kind] ?? 0), 0) / 100));
}

/** A line for each feature, so that a change can be read. */
export const writeWeights = (weights: Weights): string =>
  `{\n${Object.entries(weights)
    .map(([feature, speaksFor]) => `  ${JSON.stringify(feature)}: [${speaksFor.join(', ')}]`)
    .join(',\n')}\n}\n`;
