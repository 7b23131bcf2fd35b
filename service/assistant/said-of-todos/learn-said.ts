import { languageReader } from '../../language/reader.ts';
import { type Example, learn, type Weights } from '../../language/regression.ts';
import { bestNamed, featuresOf, SAID_KINDS, type SaidKind } from './read-said.ts';

/** Learns from what people said what becomes of the to-dos that they name. */

export interface MarkedSaying {
  readonly text: string;
  readonly kind: SaidKind;
  /** The to-do that is meant, where there is one. */
  readonly content?: string | undefined;
}

/** What names no to-do teaches nothing, and what names another one better would teach what is wrong. */
export async function examplesIn(sayings: readonly MarkedSaying[], contents: readonly string[]): Promise<Example[]> {
  const read = await languageReader.read(sayings.map(({ text }) => text));
  return sayings.flatMap(({ text, kind, content }, at) => {
    const named = bestNamed(text, contents);
    if (!named || (kind !== 'nothing' && named.content !== content)) return [];
    return { kind: SAID_KINDS.indexOf(kind), features: featuresOf(text, named, read[at] ?? []) };
  });
}

const LEARNING = { fewestTimes: 3, rounds: 40, decay: 0.0005, batch: 200, step: 0.1 };

export const learnSaid = (examples: readonly Example[]): Weights => learn(examples, SAID_KINDS.length, LEARNING);
