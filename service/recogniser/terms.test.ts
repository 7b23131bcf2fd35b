import tokenizer from 'llama-tokenizer-js';
import { expect, it } from 'vitest';
import { likeness, soundOf, Terms } from './terms.ts';

const alike = (one: string, other: string) => likeness(soundOf(one), soundOf(other));

it.each([
  ['Brightwater', 'bride water', 0.8],
  ['Okafor', 'o cover', 0.7],
  ['Müller', 'mueller', 1],
])('finds "%s" in "%s"', (term, heard, least) => {
  expect(alike(term, heard)).toBeGreaterThanOrEqual(least);
});

it('knows words that sound otherwise', () => {
  expect(alike('Brightwater', 'the garden')).toBeLessThan(0.5);
});

/** Where a word begins: the more likely a text's first token, the less it is behind. */
function begins(...behind: readonly [text: string, behind: number][]): Float32Array {
  const logits = new Float32Array(32_768).fill(-100);
  for (const [text, less] of behind) logits[tokenizer.encode(text, false, true)[0] as number] = -less;
  return logits;
}
const [the = 0] = tokenizer.encode('the', false, true);
const textsOf = (terms: Terms, logits: Float32Array, words: readonly string[]) =>
  terms.candidates(terms.near(logits, the), words).map(({ tokens }) => tokenizer.decode([...tokens], false, true));

it('offers the terms that begin likely enough or sound like what was written, the most promising first', () => {
  const terms = new Terms(['Brightwater', 'Okafor', 'Fernbrook']);
  const logits = begins(['the', 0], ['Brightwater', 9], ['Okafor', 40], ['Fernbrook', 8]);
  expect(textsOf(terms, logits, ['bride', 'water', 'calls'])).toEqual(['Brightwater', 'Fernbrook']);
  expect(textsOf(terms, logits, ['the', 'garden'])).toEqual(['Fernbrook']);
});
