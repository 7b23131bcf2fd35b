import { plainWords } from '../../../common/plain-words.ts';
import { featuresOf, readWith, TALK_KINDS, type TalkKind, type TalkWeights } from './read-talk.ts';

/** Learns from examples which word speaks for what. */

export interface TalkExample {
  readonly kind: TalkKind;
  readonly text: string;
}

/** The examples of each kind stand under its name. */
export function readExamples(table: string): TalkExample[] {
  let kind: TalkKind | undefined;
  return table.split('\n').flatMap((line) => {
    const heading = /^# (\S+)$/.exec(line)?.[1];
    if (heading) kind = TALK_KINDS.find((each) => each === heading);
    return heading || !line || !kind ? [] : { kind, text: line };
  });
}

const featuresIn = (text: string): string[] => featuresOf(plainWords(text), text.endsWith('?'));

/** What stands in one example only explains just that. */
const FEWEST_TIMES = 2;
const ROUNDS = 300;
const STEP = 0.5;
/** How far a weight is drawn back to 0 in each round. */
const DECAY = 0.0005;

/** A regression over all kinds at once, whose steps get smaller where they were large before. */
export function learnTalk(examples: readonly TalkExample[]): TalkWeights {
  const read = examples.map(({ kind, text }) => ({ kind: TALK_KINDS.indexOf(kind), features: featuresIn(text) }));
  const times = new Map<string, number>();
  for (const feature of read.flatMap(({ features }) => features)) times.set(feature, (times.get(feature) ?? 0) + 1);
  const known = ['', ...[...times].flatMap(([feature, count]) => (count < FEWEST_TIMES ? [] : feature)).toSorted()];
  const places = new Map(known.map((feature, place) => [feature, place]));
  const rows = read.map(({ kind, features }) => ({ kind, places: ['', ...features].flatMap((feature) => places.get(feature) ?? []) }));
  const size = TALK_KINDS.length;
  const weights = new Float64Array(known.length * size);
  const squares = new Float64Array(known.length * size).fill(1e-6);
  for (let round = 0; round < ROUNDS; round++) {
    const slopes = weights.map((weight, at) => (at < size ? 0 : weight * DECAY * rows.length));
    for (const row of rows) {
      const sums = TALK_KINDS.map((_, kind) => row.places.reduce((sum, place) => sum + (weights[place * size + kind] ?? 0), 0));
      const most = Math.max(...sums);
      const powers = sums.map((sum) => Math.exp(sum - most));
      const total = powers.reduce((sum, power) => sum + power, 0);
      for (const [kind, power] of powers.entries()) {
        const slope = power / total - Number(kind === row.kind);
        for (const place of row.places) slopes[place * size + kind] = (slopes[place * size + kind] ?? 0) + slope;
      }
    }
    for (const [at, slope] of slopes.entries()) {
      squares[at] = (squares[at] ?? 0) + slope ** 2;
      weights[at] = (weights[at] ?? 0) - (STEP * slope) / Math.sqrt(squares[at] ?? 1);
    }
  }
  return Object.fromEntries(
    known.map((feature, place) => [
      feature,
      [...weights.slice(place * size, (place + 1) * size)].map((weight) => Math.round(weight * 100)),
    ]),
  );
}

/** Of the examples, how many the weights read as they are marked. */
export const countRight = (weights: TalkWeights, examples: readonly TalkExample[]): number =>
  examples.filter(({ kind, text }) => {
    const reading = readWith(weights, featuresIn(text));
    return TALK_KINDS.every((other) => reading[other] <= reading[kind]);
  }).length;

/** A line for each word, so that a change can be read. */
export const writeWeights = (weights: TalkWeights): string =>
  `{\n${Object.entries(weights)
    .map(([feature, speaksFor]) => `  ${JSON.stringify(feature)}: [${speaksFor.join(', ')}]`)
    .join(',\n')}\n}\n`;
