/*
 * Checks the token budget of a request with texts whose estimated sizes lie within or beyond it.
 */
import { expect, it } from 'vitest';
import { tokensIn, whatFits } from './room.ts';

const same = (text: string) => text;

it('leaves out the least fitting first, and what is too long by itself', () => {
  const [long, short] = ['word '.repeat(3000), 'word '.repeat(700)];
  expect(whatFits([], [long, `first ${short}`, `second ${short}`, `third ${short}`], same).map((text) => text.slice(0, 5))).toEqual([
    'first',
    'secon',
  ]);
  // The fixed text takes 1,820 tokens with its frame and leaves 1,176 of 2,996: enough for one
  // part of about 1,072, not for two.
  expect(whatFits(['word '.repeat(1200)], [`first ${short}`, `second ${short}`], same)).toHaveLength(1);
  // Fixed text that is too long by itself leaves less than no room, so not even one letter fits.
  expect(whatFits([long], ['a'], same)).toEqual([]);
});

it('knows that signs of some languages take more room than letters', () => {
  const [english, japanese] = ['The launch moves to the second week of May.', '発売は五月の第二週に延期されます。'];
  expect(tokensIn(english)).toBeLessThan(english.length / 3 + 2);
  expect(tokensIn(japanese)).toBe(japanese.length);
});
