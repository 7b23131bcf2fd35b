import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { markOf } from '../../../service/assistant/new-todos/learn-new-todos.ts';
import { learn } from '../../../service/language/regression.ts';
import { ASKED_WORK } from '../../../service/routines/asked-work.ts';
import { featuresOf, STANDING, type Standing, type StandingWeights } from '../../../service/routines/standing-orders.ts';
import { ALL_SENTENCES } from './all-sentences.ts';
import { readRoutineWork } from './learn-routine-work.ts';
import { readLives } from './typed.ts';

/** Learns which messages want something told again and again, and what. Most of what people type all day wants nothing of that. */

const IS_ONE = { fewestTimes: 2, rounds: 15, decay: 0.002, batch: 50, step: 0.1 };
const KINDS = { fewestTimes: 2, rounds: 40, decay: 0.002, batch: 20, step: 0.1 };
/** So often each order counts: there are far fewer of them than of all else that people type. */
const TIMES = 4;

export const NONE = 'none';

export interface Message {
  readonly kind: string;
  readonly text: string;
}

export const readStandingOrders = (): Message[] =>
  readFileSync(join(import.meta.dirname, 'standing-orders.txt'), 'utf8')
    .trimEnd()
    .split('\n')
    .map((line) => {
      const [kind = '', text = ''] = line.split(' | ');
      return { kind, text };
    });

/** All else that people type. */
export const readOthers = (): Message[] =>
  [...readLives().flatMap(({ messages }) => messages.map(({ text }) => text)), ...ALL_SENTENCES.map(({ say }) => say)].map((text) => ({
    kind: NONE,
    text,
  }));

/** The same work, asked for in a few words. */
const SAME_WORK: Readonly<Record<string, Standing>> = { promises: 'tasks', preparation: 'open' };

function readWork(): Message[] {
  return readRoutineWork().flatMap(({ kind, text }) => {
    const jobs = ASKED_WORK[kind]?.join(' ') ?? '';
    const own = SAME_WORK[jobs] ?? STANDING.find((each) => each === jobs);
    return own ? { kind: own, text } : [];
  });
}

export function learnStandingOrders(orders = readStandingOrders(), others = readOthers()): StandingWeights {
  const all = [...orders, ...others].map(({ kind, text }) => ({ name: kind, features: featuresOf(text) }));
  const isOne = all.flatMap(({ name, features }) =>
    Array.from({ length: name === NONE ? 1 : TIMES }, () => ({ kind: Number(name !== NONE), features })),
  );
  const work = readWork().map(({ kind, text }) => ({ name: kind, features: featuresOf(text) }));
  const kinds = [...all, ...work].flatMap(({ name, features }) =>
    name === NONE ? [] : { kind: STANDING.indexOf(name as Standing), features },
  );
  return {
    isOne: { [markOf(orders.map(({ text }) => text))]: [0, 0], ...learn(isOne, 2, IS_ONE) },
    kinds: learn(kinds, STANDING.length, KINDS),
  };
}
