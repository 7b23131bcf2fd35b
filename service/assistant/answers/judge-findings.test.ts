/*
 * Checks that what the user told later takes the place of what they told before, even where the
 * older text shares more words with the question.
 */
import { expect, it } from 'vitest';
import { wordsOf } from '../../language/language.ts';
import type { Finding } from '../searches/searches.ts';
import { judge } from './judge-findings.ts';

function answer(question: string, ...told: string[]): string[] {
  const own = wordsOf(question);
  const weights = new Map(own.map((word) => [word, 1]));
  const sought = { question, look: undefined, weights, own, isTelling: true, needed: [], thing: undefined, owners: [] };
  // The position serves as the time, so later arguments are newer. Without isTold, neither text
  // could replace the other.
  const findings = told.map((text, at): Finding => ({ text, source: 'You', createdAt: at, record: `message/${at}`, isTold: true }));
  return judge(findings, sought).findings.map(({ text }) => text);
}

it.each([
  ['Where is the spare key?', 'The spare key is behind the barrel', 'Put the spare key under the doormat, the barrel leaks'],
  ['Which room do we meet in?', 'We meet in room 4', 'We meet in room 6 now'],
  ['When is Ida’s recital in the town hall?', 'Ida’s recital in the town hall is on the 9th', 'The recital has moved to the 12th'],
])('answers “%s” not with “%s” but with “%s”', (question, old, now) => {
  // The old text has to be gone, not merely ranked second.
  expect(answer(question, old, now)).toEqual([now]);
});
