import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { learnNew } from '../../../tests/support/everyday/learn-new.ts';
import { languageReader } from '../../language/reader.ts';
import { writeWeights } from '../../language/regression.ts';
import { likelyNew } from './read-new.ts';

it.each([
  ['chimney sweep, 3 march, 8 in the morning', true],
  ['defrost the freezer, has to be done by sunday', true],
  ['The tent pegs are bent. Straighten them on Saturday', true],
  ['new laces, size 9, on my list please', true],
  ['The chimney sweep was here on Monday, all fine', false],
  ['When does the chimney sweep come?', false],
  ['The museum is closed on Mondays', false],
  ['Thanks, that was quick', false],
])('reads whether “%s” puts something on the list', async (text, isNew) => {
  const [words = []] = await languageReader.read([text]);
  expect(likelyNew(text, undefined, words) > 0.5).toBe(isNew);
});

it('has learned from all examples there are', async () => {
  const learnt = writeWeights(await learnNew());
  expect(readFileSync(join(import.meta.dirname, 'weights.json'), 'utf8') === learnt, 'run scripts/learn-wants-todo.mjs').toBe(true);
}, 60_000);
