import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import { summaryOf } from './long-talks.ts';
import { statementsIn } from './statements.ts';

it.each<[what: string, said: readonly string[], summary: string]>([
  [
    'on which day it is, and no joke however long',
    ['The roofer has a very funny hat and a dog that steals everybody’s lunch.', 'The roofer comes on the third of May.'],
    'Roof – The roofer comes on the third of May.',
  ],
  [
    'no question of something else behind it',
    ['The roofer comes on the third of May.', 'Who wants another cup of tea?'],
    'Roof – The roofer comes on the third of May.',
  ],
])('tells in a summary %s', async (_, said, summary) => {
  const turns = said.map((words, at) => ({ words, startMs: at * 5000, endMs: at * 5000 + 4000 }));
  const speech = await readWhole(turns, languageReader);
  const from = await statementsIn(speech.flatMap(({ sentences }) => sentences.map((each) => ({ ...each, speaker: 'Ben' }))));
  const reader = { at: () => ({ nothing: 0.3, decided: 0.7, promised: 0, open: 0, named: 0 }) };
  expect(summaryOf([{ from, place: 0, weight: 1 }], from, reader, { of: from.map(() => 0), titles: ['Roof'] })).toEqual([summary]);
});
