import { expect, it } from 'vitest';
import { ALL_SENTENCES } from '../../tests/support/everyday/all-sentences.ts';
import { languageReader } from '../language/reader.ts';
import { asMeant } from '../language/typing.ts';
import { CHANGES } from './abilities.ts';
import { readWanted } from './wanted.ts';

it('gives nothing that people say in a week to two abilities that change something', async () => {
  const taken = await Promise.all(
    ALL_SENTENCES.map(async ({ say }) => {
      const text = await asMeant(say, languageReader);
      const wanted = await readWanted(text, languageReader);
      return { say, count: CHANGES.filter((order) => order.takes(wanted, text)).length };
    }),
  );
  expect(taken.filter(({ count }) => count > 1)).toEqual([]);
  expect(taken.filter(({ count }) => count === 1).length).toBeGreaterThan(100);
}, 60_000);
