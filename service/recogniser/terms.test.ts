import { expect, it } from 'vitest';
import { likeness, soundOf, Terms } from './terms.ts';
import { textOf, tokensOf } from './tokens.ts';

const alike = (one: string, other: string) => likeness(soundOf(one), soundOf(other));

it.each([
  ['Brightwater', 'bride water', 0.8],
  ['Okafor', 'oh cover', 0.8],
  ['Müller', 'mueller', 1],
])('finds "%s" in "%s"', (term, heard, least) => {
  expect(alike(term, heard)).toBeGreaterThanOrEqual(least);
});

it('knows words that sound otherwise', () => {
  expect(alike('Brightwater', 'the garden')).toBeLessThan(0.5);
});

/** Where a word begins: the more likely a text's first token, the less it is behind. */
function logits(...behind: readonly [text: string, behind: number][]): Float32Array {
  const all = new Float32Array(32_768).fill(-100);
  for (const [text, less] of behind) all[tokensOf(text)[0] as number] = -less;
  return all;
}
const [the = 0] = tokensOf('the');
const textsOf = (terms: Terms, begins: Float32Array, words: readonly string[]) =>
  terms.candidates(terms.near(begins, the), words).map(({ tokens }) => textOf(tokens));

it('offers the terms that sound like what was written, the most alike first, unless they begin too unlikely', () => {
  const terms = new Terms(['Britewarder', 'Okafor', 'Brightwater', 'Fernbrook']);
  const begins = logits(['the', 0], ['Okafor', 40], ['Brightwater', 3], ['Britewarder', 3], ['Fernbrook', 3]);
  expect(textsOf(terms, begins, ['bright', 'water', 'calls'])).toEqual(['Brightwater', 'Britewarder']);
  expect(textsOf(terms, begins, ['the', 'garden'])).toEqual([]);
  expect(textsOf(terms, begins, ['oh', 'cover', 'calls'])).toEqual([]);
});
