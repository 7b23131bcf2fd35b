/*
 * Builds statements from short talks, quotes them as one line and checks which words of that line
 * pointOf picks. The choice weighs the given worths against what statements and words cost to
 * read.
 */
import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import { pointOf } from './point-of-line.ts';
import { quoteTalk } from './read-outcomes.ts';
import { statementsIn } from './statements.ts';

/** Who says what, and how much it is worth. */
type Said = readonly [speaker: string, text: string, worth: number];

/**
 * The hat adds 0.05 but costs at least 0.15 as a statement, so the roofer's day stands better
 * without it.
 */
const ROOF: readonly Said[] = [
  ['Ben', 'The roof leaks again.', 0.1],
  ['Ida', 'Who repairs it this time?', 0.3],
  ['Ben', 'The roofer comes on the third of May.', 0.9],
  ['Ida', 'He had a funny hat.', 0.05],
];

// A choice may end with a question only where isOpen is true. The last case has two statements, no
// more than a point may hold, so there is nothing to pick.
it.each<[what: string, said: readonly Said[], isOpen: boolean, point: string | undefined]>([
  ['the one that tells the most', ROOF, false, 'The roofer comes on the third of May.'],
  [
    'two that belong together, with who says the second one',
    [...ROOF.slice(0, 3), ['Ida', 'I’ll be at home and let him in.', 0.9]],
    false,
    'The roofer comes on the third of May. Ida: I’ll be at home and let him in.',
  ],
  [
    'a question that stays open',
    [
      ['Ben', 'The roof leaks again.', 0.1],
      ['Ida', 'Who repairs the roof this time?', 0.9],
      ['Ben', 'The weather is bad.', 0.1],
    ],
    true,
    'Who repairs the roof this time?',
  ],
  ['nothing of what is short anyway', ROOF.slice(1, 3), false, undefined],
])('lets stand out %s', async (_, said, isOpen, point) => {
  const turns = said.map(([, words], at) => ({ words, startMs: at * 5000, endMs: at * 5000 + 4000 }));
  const speech = await readWhole(turns, languageReader);
  const statements = await statementsIn(
    speech.flatMap(({ sentences }, at) => sentences.map((each) => ({ ...each, speaker: said[at]?.[0] ?? '' }))),
  );
  const told = statements.map((each, at) => ({ said: each, worth: said[at]?.[2] ?? 0 }));
  // Statements are looked up in the quote one after another, so both must come from the same list
  // in the same order. The cut keeps what stands between two of them, such as "Ida: ".
  expect(pointOf(quoteTalk(statements), told, isOpen)).toBe(point);
});
