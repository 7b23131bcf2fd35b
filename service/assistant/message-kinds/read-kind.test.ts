import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { examplesOfLives, learnFromLives, learnKinds } from '../../../tests/support/everyday/learn-kinds.ts';
import { languageReader } from '../../language/reader.ts';
import { likelyKinds, writeWeights } from '../../language/regression.ts';
import { MESSAGE_KINDS, readKind } from './read-kind.ts';

const TODOS = ['Varnish the oars', 'Return the drill'];

it.each([
  ['chimney sweep, 3 march, 8 in the morning', 'new'],
  ['The tent pegs are bent. Straighten them on Saturday', 'new'],
  ['new laces, size 9, on my list please', 'new'],
  ['the oars are varnished', 'finish'],
  ['won’t get to the oars today, saturday then', 'change'],
  ['forget the drill, they gave it to us', 'remove'],
  ['for the oars, make that varnish the oars and the rudder', 'reword'],
  ['turn the hallway lights off', 'cannot'],
  ['is it going to be windy on saturday', 'cannot'],
  ['When does the chimney sweep come?', 'ask'],
  ['Thanks, that was quick', 'tell'],
])('reads what “%s” wants', async (text, kind) => {
  const [words = []] = await languageReader.read([text]);
  expect(readKind(text, TODOS, words).kind).toBe(kind);
});

/** Of the messages of people whom it hasn't learned from. */
const LEAST_RIGHT = 0.84;

it('reads what people want who are new to it', async () => {
  const lives = await examplesOfLives();
  const isNew = (at: number) => at % 5 === 1;
  const weights = learnFromLives(lives.filter((_, at) => !isNew(at)));
  const unknown = lives.filter((_, at) => isNew(at)).flatMap(({ examples }) => examples);
  const isRight = unknown.map(({ features, kind }) => {
    const likely = likelyKinds(features, weights, MESSAGE_KINDS.length);
    return likely.indexOf(Math.max(...likely)) === kind;
  });
  expect(isRight.filter(Boolean).length / isRight.length).toBeGreaterThan(LEAST_RIGHT);
}, 120_000);

it('has learned from all examples there are', async () => {
  const learnt = writeWeights(await learnKinds());
  expect(readFileSync(join(import.meta.dirname, 'weights.json'), 'utf8') === learnt, 'run scripts/learn-orders.mjs').toBe(true);
}, 120_000);
