import { expect, it } from 'vitest';
import { BUDGET, HIRING, spoken, TRAVEL } from '../../tests/support/meeting.ts';
import { allTalks, type Talk } from '../../tests/support/talk/noted-talks.ts';
import { languageReader as reader } from '../language/reader.ts';
import { newSubjects } from './subjects.ts';

/** The sentences of a talk, each with its turn. */
async function sentencesOf(texts: readonly string[]) {
  const speech = await spoken(texts, reader);
  return speech.flatMap(({ sentences }, turn) => sentences.map((sentence, at) => ({ ...sentence, isFirst: at === 0, turn: turn + 1 })));
}

const textsOf = ({ turns }: Talk) => turns.map(({ text }) => text);

/** A subject may be found so many turns sooner or later. */
const NEAR = 4;

/** They are enough to judge by. */
const everyThird = allTalks().filter((_, at) => at % 3 === 0);

it('finds most of what people talk about, and not much else', async () => {
  const talks = await Promise.all(
    everyThird.map(async ([name, talk]) => {
      const sentences = await sentencesOf(textsOf(talk));
      const found = newSubjects(sentences, true).map((place) => sentences[place]?.turn ?? 0);
      const noted = talk.notes.chapters.map(({ from }) => from);
      const near = noted.filter((turn) => found.some((other) => Math.abs(turn - other) <= NEAR));
      return { name, noted: noted.length, near: near.length, found: found.length };
    }),
  );
  expect(talks.filter(({ noted, near }) => near < noted / 4)).toEqual([]);
  const sum = (kind: 'noted' | 'near' | 'found') => talks.reduce((all, talk) => all + talk[kind], 0);
  expect(sum('near') / sum('noted')).toBeGreaterThanOrEqual(0.7);
  expect(sum('found') / sum('noted')).toBeLessThanOrEqual(1.4);
});

it('finds the same whether all comes at once or sentence by sentence', async () => {
  const [, talk] = allTalks()[0] ?? expect.unreachable();
  const sentences = await sentencesOf(textsOf(talk));
  const found: number[] = [];
  for (const since of sentences.keys()) {
    found.push(...newSubjects(sentences.slice(0, since + 1), false, { since, last: found.at(-1) ?? 0 }));
  }
  const atOnce = newSubjects(sentences, false);
  expect(found).toEqual(atOnce);
  // The end of the talk can only add some.
  expect(newSubjects(sentences, true).slice(0, atOnce.length)).toEqual(atOnce);
});

it('cuts where subjects are short but dense, and never within one', async () => {
  expect(newSubjects(await sentencesOf([...BUDGET, ...HIRING, ...TRAVEL]), true)).toEqual([BUDGET.length, BUDGET.length + HIRING.length]);
  expect(newSubjects(await sentencesOf(BUDGET), true)).toEqual([]);
});
