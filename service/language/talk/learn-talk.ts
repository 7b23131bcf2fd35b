import { plainWords } from '../../../common/plain-words.ts';
import { learn } from '../regression.ts';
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
const LEARNING = { fewestTimes: 2, rounds: 300, decay: 0.0005, batch: Infinity, step: 0.5 };

export const learnTalk = (examples: readonly TalkExample[]): TalkWeights =>
  learn(
    examples.map(({ kind, text }) => ({ kind: TALK_KINDS.indexOf(kind), features: featuresIn(text) })),
    TALK_KINDS.length,
    LEARNING,
  );

/** Of the examples, how many the weights read as they are marked. */
export const countRight = (weights: TalkWeights, examples: readonly TalkExample[]): number =>
  examples.filter(({ kind, text }) => {
    const reading = readWith(weights, featuresIn(text));
    return TALK_KINDS.every((other) => reading[other] <= reading[kind]);
  }).length;
