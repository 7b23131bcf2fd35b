import { expect, it } from 'vitest';
import { inFull } from './in-full.ts';

it.each([
  ['im from hull and i dont drink, shes my boss', "I'm from Hull and I don't drink, she's my boss"],
  ['i live in leith and my sister lives in hull', 'I live in Leith and my sister lives in Hull'],
  ['the regatta is the ELEVENTH not the 10th', 'the regatta is the 11th not the 10th'],
  ['we moved it to the twenty-first.', 'we moved it to the 21st.'],
  ['i live in fear of the first time, in trainers', 'I live in fear of the first time, in trainers'],
  ['Hull is nice, i.e. wet. I can’t complain', 'Hull is nice, i.e. wet. I can’t complain'],
])('reads “%s” as “%s”', (typed, full) => {
  expect(inFull(typed)).toBe(full);
});
