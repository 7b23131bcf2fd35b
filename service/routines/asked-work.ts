import { likelyKinds, type Weights } from '../language/regression.ts';
import { fold, stemOf } from '../language/stem.ts';
import learnt from './asked-work.json' with { type: 'json' };
import type { JobName } from './plan.ts';

/**
 * Reads which of Zelu's own jobs somebody asks for, however they say it: "who hasn't got back to me" wants the promises of others. It is
 * learned from what many people want to be told.
 */

/** In the order of the weights. The first asks for something else: to be reminded, or for news of a subject. */
export const ASKED_WORK: readonly (readonly JobName[])[] = [
  [],
  ['agenda'],
  ['agenda', 'todos'],
  ['todos'],
  ['preparation'],
  ['meetings'],
  ['questions'],
  ['promises'],
  ['own-promises'],
  ['promises-of-others'],
  ['decisions'],
  ['absences'],
  ['notes'],
];

/** Whoever is meant by them, they do the same in a sentence. */
const PERSONS: readonly (readonly [name: string, words: RegExp])[] = [
  ['I', /^i$/],
  ['ME', /^(?:me|us)$/],
  ['WE', /^we$/],
  ['MY', /^(?:my|our)$/],
  [
    'THEY',
    /^(?:who|whoever|they|he|she|people|(?:some|any|every)(?:one|body)|others?|team|colleagues|clients|suppliers|partners|boss|them|him|her)$/,
  ],
];

const tokensOf = (text: string): string[] =>
  fold(text.replace(/’/g, "'"))
    .replace(/n't\b/g, ' not')
    .replace(/'(?:ve|d|ll|re|m|s)\b/g, ' ')
    .match(/[\p{L}\p{N}]+/gu)
    ?.map((word) => PERSONS.find(([, words]) => words.test(word))?.[0] ?? stemOf(word)) ?? [];

const isPerson = (token: string) => PERSONS.some(([name]) => name === token);

/** What counts of a text, each thing once: its words, what stands together or close, who does something for whom, and the jobs it `names`. */
export function featuresOf(text: string, names: readonly JobName[]): string[] {
  const tokens = ['^', ...tokensOf(text), '$'];
  const persons = tokens.filter(isPerson).filter((token, at, all) => token !== all[at - 1]);
  return [
    ...new Set([
      ...tokens.flatMap((token, at) => [
        token,
        ...tokens.slice(at + 1, at + 2).map((next) => `${token} ${next}`),
        ...tokens.slice(at + 2, at + 4).map((later) => `${token} … ${later}`),
      ]),
      `persons: ${persons.slice(0, 3).join(' ')}`,
      `first: ${persons[0]}`,
      `last: ${persons.at(-1)}`,
      ...names.map((job) => `names ${job}`),
      `names: ${names.join(' ')}`,
    ]),
  ];
}

/** What nobody can tell for sure is asked about. */
const SURE = 0.6;
/** What is less likely than that has nothing to do with it. */
const NEAR = 0.35;
const MOST_NEAR = 2;

/** Nothing where the text asks for something else, or may do so. */
export function readAskedWork(text: string, names: readonly JobName[]): readonly JobName[] | undefined {
  const likely = likelyKinds(featuresOf(text, names), learnt as Weights, ASKED_WORK.length);
  const best = likely.findIndex((share) => share >= SURE);
  return best > 0 ? ASKED_WORK[best] : undefined;
}

/** The jobs that come nearest to what somebody wants who wants something else, the nearest first. */
export function readNearWork(text: string, names: readonly JobName[]): readonly (readonly JobName[])[] {
  const likely = likelyKinds(featuresOf(text, names), learnt as Weights, ASKED_WORK.length);
  return ASKED_WORK.map((jobs, kind) => ({ jobs, share: likely[kind] ?? 0 }))
    .filter(({ jobs, share }) => jobs.length > 0 && share >= NEAR && share > (likely[0] ?? 0))
    .toSorted((one, next) => next.share - one.share)
    .slice(0, MOST_NEAR)
    .map(({ jobs }) => jobs);
}
