/*
 * Runs short made-up talks through the real sentence reader and compares the quoted passages with
 * what a reader should get. Worths are given by hand, so the outcome hangs on the costs and limits
 * in passagesIn and not on a model of worth.
 */
import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import { passagesIn } from './passages.ts';
import { quoteTalk } from './read-outcomes.ts';
import { statementsIn } from './statements.ts';

/** What somebody says, and how much it is worth. */
type Said = readonly [speaker: string, text: string, worth: number];

async function passagesOf(said: readonly Said[], subjects?: readonly number[]): Promise<string[]> {
  const turns = said.map(([, words], at) => ({ words, startMs: at * 5000, endMs: at * 5000 + 4000 }));
  const speech = await readWhole(turns, languageReader);
  // Speakers and worths are both found by place, so a turn has to stay a single sentence, or the
  // worths after it would move to the wrong statements.
  const sentences = speech.flatMap(({ sentences }, at) => sentences.map((each) => ({ ...each, speaker: said[at]?.[0] ?? '' })));
  const worth = said.map((each) => each[2]);
  // Without subjects, passagesIn takes an empty list, where any two places count as one subject.
  return passagesIn(await statementsIn(sentences), worth, subjects).map(({ from }) => quoteTalk(from));
}

// The first question is worth 0.05, under the least of 0.1, and stays only because somebody else's
// answer of 0.9 follows. The joke at 0.01 is too little even for what stands between. In the last
// case, one passage would cost 0.5 and two cost 1, so only the subjects keep them apart.
it.each<[what: string, said: readonly Said[], passages: readonly string[], subjects?: readonly number[]]>([
  [
    'a question with its answer, and who gives it',
    [
      ['Ben', 'When does the roofer come?', 0.05],
      ['Ida', 'He comes on the third of May.', 0.9],
    ],
    ['When does the roofer come? Ida: He comes on the third of May.'],
  ],
  [
    'no joke between, and nothing that was broken off',
    [
      ['Ben', 'The roof costs nine thousand.', 0.9],
      ['Ida', 'My hat is cheaper.', 0.01],
      ['Ida', 'If we pay it in two —', 0.6],
      ['Ida', 'We pay half of it in June.', 0.9],
    ],
    ['Ben: The roof costs nine thousand. Ida: We pay half of it in June.'],
  ],
  [
    'no question that only says again what was said',
    [
      ['Ben', 'The roof costs nine thousand.', 0.9],
      ['Ida', 'Nine thousand?', 0.4],
      ['Ben', 'We pay half of it in June.', 0.9],
    ],
    ['The roof costs nine thousand. We pay half of it in June.'],
  ],
  [
    'each subject by itself',
    [
      ['Ben', 'The roofer comes on the third of May.', 0.9],
      ['Ida', 'The choir sings in the old chapel.', 0.9],
    ],
    ['The roofer comes on the third of May.', 'The choir sings in the old chapel.'],
    [0, 1],
  ],
])('tells %s', async (_, said, passages, subjects) => {
  expect(await passagesOf(said, subjects)).toEqual(passages);
});
