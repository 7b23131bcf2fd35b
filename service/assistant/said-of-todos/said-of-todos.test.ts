import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { learnFromAll } from '../../../tests/support/everyday/learn-said.ts';
import { languageReader } from '../../language/reader.ts';
import { writeWeights } from '../../language/regression.ts';
import { newTime } from './new-time.ts';
import { bestNamed, readSaid } from './read-said.ts';

/** To-dos of which no example tells. */
const TODOS = ['Water the tomatoes', 'Renew the passport', 'Oil the garden gate', 'Write to the landlord'];

it.each([
  ['the tomatoes got their water already', 'finish'],
  ['I can do the passport on Sunday', 'change'],
  ['Sunday I finally have time for the garden gate, put it there', 'change'],
  ['no need to water the tomatoes any more', 'remove'],
  ['The landlord has a new dog.', 'nothing'],
  ['Where is my passport?', 'nothing'],
])('reads what becomes of a to-do of which “%s” is said: %s', async (text, kind) => {
  const named = bestNamed(text, TODOS);
  const [words = []] = await languageReader.read([text]);
  expect(named && readSaid(text, named, words).kind).toBe(kind);
});

it.each([
  ['On Sunday I want to oil the gate, at four, can you move it there?', 'On Sunday at four'],
  ['the gate on saturday, not today', 'on saturday'],
  ['Could you on the 19th put the garden gate? The 21st is too late', 'on the 19th'],
  ['on Friday rather, the garden gate, at four', 'on Friday at four'],
  ["make it 3 for the garden gate, at half past two I'm still at work", 'at 3'],
  ['The garden gate is creaking', undefined],
])('finds the new time in “%s”', (text, time) => expect(newTime(text, 'Oil the garden gate')).toBe(time));

it('has learned from all examples there are', async () => {
  const learnt = writeWeights(await learnFromAll());
  expect(readFileSync(join(import.meta.dirname, 'weights.json'), 'utf8') === learnt, 'run scripts/learn-orders.mjs').toBe(true);
});
