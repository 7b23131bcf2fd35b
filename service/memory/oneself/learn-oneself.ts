import { sentencesOf } from '../../language/language.ts';
import { type Example, learn, type Weights } from '../../language/regression.ts';
import { fold } from '../../language/stem.ts';
import { inFull } from '../in-full.ts';
import { inSmallLetters, toldBy } from '../personal-facts.ts';
import { clausesTold, type ToldClause } from './clauses-told.ts';
import { featuresOf, ONESELF_KINDS, type OneselfKind } from './read-oneself.ts';

/** Learns from marked messages which word speaks for what. */

export interface MarkedMessage {
  readonly text: string;
  /** The words of it that tell something lasting of its writer. */
  readonly facts: readonly string[];
  /** What these are about. */
  readonly kind?: string;
}

export const clausesIn = (message: string): ToldClause[] => clausesTold(sentencesOf(inFull(message)).flatMap(inSmallLetters)).flat();

const SECTIONS: Readonly<Record<string, OneselfKind>> = {
  work: 'work',
  family: 'people',
  food: 'preferences',
  taste: 'preferences',
  answers: 'preferences',
};

const lettersOf = (text: string): string =>
  fold(text)
    .replaceAll(/['’]/g, '')
    .replaceAll(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
/** Somebody else would mark a few words more or less. */
const LEAST_SHARED = 1 / 3;

/** Whether a line tells what was marked. */
export function isMarked(line: string, facts: readonly string[]): boolean {
  const told = lettersOf(line);
  return facts.map(lettersOf).some((fact) => {
    const [short = '', long = ''] = [told, fact].toSorted((one, other) => one.length - other.length);
    return short !== '' && ` ${long} `.includes(` ${short} `) && short.length >= long.length * LEAST_SHARED;
  });
}

/** Clauses that stand under the name of their kind. */
export function readClauses(table: string): Example[] {
  let kind = 0;
  return table.split('\n').flatMap((line) => {
    const heading = /^# (\S+)$/.exec(line)?.[1];
    if (heading) kind = ONESELF_KINDS.indexOf(heading as OneselfKind);
    const clauses = heading || !line ? [] : clausesIn(line);
    return clauses.map((clause) => ({ kind, features: featuresOf(clause) }));
  });
}

export const examplesIn = (messages: readonly MarkedMessage[]): Example[] =>
  messages.flatMap(({ text, facts, kind = '' }) =>
    clausesIn(text).map((clause) => ({
      kind: isMarked(clause.text, facts) ? ONESELF_KINDS.indexOf(SECTIONS[kind] ?? 'basics') : 0,
      features: featuresOf(clause),
    })),
  );

/** Whoever only wants something done mostly says why, and seldom anything that lasts. The few who do teach nothing here. */
export const examplesInOrders = (orders: readonly string[]): Example[] =>
  examplesIn(
    [...new Set(orders)].filter((order) => sentencesOf(inFull(order)).flatMap(toldBy).length === 0).map((text) => ({ text, facts: [] })),
  );

/** Of all that somebody types in a year, hardly anything tells of them for good. `told` has the few clauses that do. */
export const examplesInLives = (messages: readonly string[], told: string): Example[] =>
  examplesIn(messages.map((text) => ({ text, facts: told.split('\n').filter((fact) => fact && fold(text).includes(fold(fact))) })));

/** What stands in one or two examples only explains just these. */
const LEARNING = { fewestTimes: 3, rounds: 60, decay: 0.0001, batch: Infinity, step: 0.3 };

export const learnOneself = (examples: readonly Example[]): Weights => learn(examples, ONESELF_KINDS.length, LEARNING);
