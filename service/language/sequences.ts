import { descend, type Learning, mixed, toWeights, type Weights } from './regression.ts';

/** Learns which part each word of a text plays, where that depends on those before it: the best of all sequences, not of each word. */

/** A text whose words are read one after the other. */
export interface Steps {
  readonly length: number;
  /** What is known before the first word. */
  readonly start: string;
  /** What is known behind a word that plays a part; nothing where it can't play it. */
  next(at: number, known: string, part: number): string | undefined;
  /** Whether a text may end so. */
  isWhole(known: string): boolean;
  /** What speaks for the part of a word, by what is known before it. */
  featuresAt(at: number, known: string): readonly string[];
}

export interface Sequence {
  readonly parts: readonly number[];
  /** How likely it is among all others. */
  readonly likely: number;
}

interface Arc {
  readonly part: number;
  readonly to: number;
}
interface Node {
  readonly places: Int32Array;
  readonly arcs: readonly Arc[];
}
/** All ways through a text: for each word, a node for each thing that can be known before it. */
interface Ways {
  readonly nodes: readonly (readonly Node[])[];
  /** Which of the last nodes may end the text. */
  readonly ends: readonly boolean[];
}

function waysThrough(steps: Steps, size: number, placesOf: (features: readonly string[]) => Int32Array): Ways {
  let known = [steps.start];
  const nodes: Node[][] = [];
  for (let at = 0; at < steps.length; at++) {
    const next: string[] = [];
    nodes.push(
      known.map((before) => {
        const arcs: Arc[] = [];
        for (let part = 0; part < size; part++) {
          const after = steps.next(at, before, part);
          if (after === undefined) continue;
          if (!next.includes(after)) next.push(after);
          arcs.push({ part, to: next.indexOf(after) });
        }
        return { arcs, places: placesOf(steps.featuresAt(at, before)) };
      }),
    );
    known = next;
  }
  return { nodes, ends: known.map((each) => steps.isWhole(each)) };
}

const sumOf = (weights: ArrayLike<number>, places: Int32Array, part: number): number => {
  let sum = 0;
  for (const place of places) sum += weights[place + part] ?? 0;
  return sum;
};

/** The logarithm of a sum, of which only logarithms are known. */
function added(one: number, other: number): number {
  const most = Math.max(one, other);
  return most === Number.NEGATIVE_INFINITY ? most : most + Math.log1p(Math.exp(Math.min(one, other) - most));
}

/** How much speaks for each arc, and for all ways from each node to the end. */
function judge({ nodes, ends }: Ways, weights: ArrayLike<number>) {
  const scores = nodes.map((row) => row.map(({ arcs, places }) => arcs.map(({ part }) => sumOf(weights, places, part))));
  const ahead: number[][] = [ends.map((isEnd) => (isEnd ? 0 : Number.NEGATIVE_INFINITY))];
  for (let at = nodes.length - 1; at >= 0; at--) {
    const after = ahead[0] ?? [];
    ahead.unshift(
      (nodes[at] ?? []).map(({ arcs }, node) =>
        arcs.reduce(
          (sum, { to }, arc) => added(sum, (scores[at]?.[node]?.[arc] ?? 0) + (after[to] ?? Number.NEGATIVE_INFINITY)),
          Number.NEGATIVE_INFINITY,
        ),
      ),
    );
  }
  return { scores, ahead };
}

/** Learns from texts whose parts are known. */
export function learnSequences(
  examples: readonly { readonly steps: Steps; readonly parts: readonly number[] }[],
  size: number,
  { fewestTimes, rounds, decay, batch: most, step }: Learning,
): Weights {
  const times = new Map<string, number>();
  for (const { steps, parts } of examples) {
    let known = steps.start;
    for (const [at, part] of parts.entries()) {
      for (const feature of steps.featuresAt(at, known)) times.set(feature, (times.get(feature) ?? 0) + 1);
      known = steps.next(at, known, part) ?? known;
    }
  }
  const names = [...times].flatMap(([feature, count]) => (count < fewestTimes ? [] : feature)).toSorted();
  const places = new Map(names.map((feature, place) => [feature, place * size]));
  const placesOf = (features: readonly string[]) => Int32Array.from(features.flatMap((feature) => places.get(feature) ?? []));
  const rows = mixed(examples).map(({ steps, parts }) => ({ parts, ways: waysThrough(steps, size, placesOf) }));
  const weights = new Float64Array(names.length * size);
  const squares = new Float64Array(weights.length).fill(1e-6);
  for (let round = 0; round < rounds; round++) {
    for (let start = 0; start < rows.length; start += most) {
      const batch = rows.slice(start, start + most);
      const slopes = weights.map((weight) => weight * decay * batch.length);
      for (const { parts, ways } of batch) {
        const { scores, ahead } = judge(ways, weights);
        let likely = [1];
        let right = 0;
        for (const [at, row] of ways.nodes.entries()) {
          const next = new Array<number>((ahead[at + 1] ?? []).length).fill(0);
          let rightNext = right;
          for (const [node, { arcs, places: own }] of row.entries()) {
            const share = likely[node] ?? 0;
            for (const [arc, { part, to }] of arcs.entries()) {
              const score = (scores[at]?.[node]?.[arc] ?? 0) + (ahead[at + 1]?.[to] ?? 0) - (ahead[at]?.[node] ?? 0);
              const taken = share > 0 ? share * Math.exp(score) : 0;
              next[to] = (next[to] ?? 0) + taken;
              const isRight = node === right && part === parts[at];
              if (isRight) rightNext = to;
              const slope = taken - Number(isRight);
              if (Math.abs(slope) > 1e-4) for (const place of own) slopes[place + part] = (slopes[place + part] ?? 0) + slope;
            }
          }
          likely = next;
          right = rightNext;
        }
      }
      descend(weights, slopes, squares, step);
    }
  }
  return toWeights(names, weights, size);
}

/** The most likely sequences, best first. */
export function readSequences(steps: Steps, weights: Weights, size: number, most: number): Sequence[] {
  const known: number[] = [];
  const ways = waysThrough(steps, size, (features) =>
    Int32Array.from(
      features.flatMap((feature) => {
        if (!Object.hasOwn(weights, feature)) return [];
        known.push(...(weights[feature] ?? []).map((weight) => weight / 100));
        return known.length - size;
      }),
    ),
  );
  const { scores, ahead } = judge(ways, known);
  const all = ahead[0]?.[0] ?? 0;
  let best: { parts: readonly number[]; node: number; score: number }[] = [{ parts: [], node: 0, score: 0 }];
  for (const [at, row] of ways.nodes.entries()) {
    best = best
      .flatMap(({ parts, node, score }) =>
        (row[node]?.arcs ?? []).map(({ part, to }, arc) => ({
          parts: [...parts, part],
          node: to,
          score: score + (scores[at]?.[node]?.[arc] ?? 0),
        })),
      )
      .map((each) => ({ ...each, whole: each.score + (ahead[at + 1]?.[each.node] ?? 0) }))
      .toSorted((one, other) => other.whole - one.whole)
      .slice(0, most);
  }
  return best.filter(({ node }) => ways.ends[node]).map(({ parts, score }) => ({ parts, likely: Math.exp(score - all) }));
}
