import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { writeWeights } from '../regression.ts';
import { countRight, learnTalk, readExamples } from './learn-talk.ts';

const examplesIn = (path: string) => readExamples(readFileSync(join(import.meta.dirname, path), 'utf8'));

const learnt = learnTalk(examplesIn('examples.txt'));

it('knows what its examples say: otherwise, run scripts/learn-talk.mjs', () => {
  expect(readFileSync(join(import.meta.dirname, 'weights.json'), 'utf8') === writeWeights(learnt)).toBe(true);
});

it('reads four of five sentences of somebody whom it has never heard', () => {
  const others = examplesIn('../../../tests/support/talk/sentences.txt');
  expect(countRight(learnt, others) / others.length).toBeGreaterThan(0.8);
});
