import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { askAboutLife, type Question } from '../../tests/support/life/ask-about-life.ts';

const QUESTIONS = join(import.meta.dirname, '../../tests/support/life/questions.json');

/** Of forty questions, and of twelve about what nobody has told. */
const LEAST_ANSWERED = 3;
const LEAST_LEFT_OPEN = 8;

it('answers questions that use other words than their answers, and claims nothing that nobody has told', async () => {
  const questions: Question[] = JSON.parse(readFileSync(process.env.ZELU_TEST_QUESTIONS ?? QUESTIONS, 'utf8'));
  const asked = await askAboutLife(questions);
  const untold = new Set(questions.filter((question) => question.untold).map(({ ask }) => ask));
  const [open, told] = [asked.filter(({ ask }) => untold.has(ask)), asked.filter(({ ask }) => !untold.has(ask))];
  const rightOf = (some: typeof asked) => some.filter(({ isRight }) => isRight).length;
  const wrong = asked.filter(({ isRight }) => !isRight).map(({ ask, answer }) => `${ask}\n  ${answer.replaceAll('\n', '\n  ')}`);
  console.log([`${rightOf(told)} of ${told.length} are right, and ${rightOf(open)} of ${open.length} left open.`, ...wrong].join('\n\n'));
  expect(rightOf(told)).toBeGreaterThanOrEqual(LEAST_ANSWERED);
  expect(rightOf(open)).toBeGreaterThanOrEqual(LEAST_LEFT_OPEN);
}, 300_000);
