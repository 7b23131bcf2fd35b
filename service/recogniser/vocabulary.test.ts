import { expect, it } from 'vitest';
import { createSpelling, wordsOf } from './vocabulary.ts';

const spelling = (terms: readonly string[]) => (text: string) =>
  createSpelling(terms)(text.split(' '))
    .map(({ text }) => text)
    .join(' ');

it.each([
  ['Zorinth', ['zorinth']],
  ['  Bank  of Müller ', ['bank', 'of', 'muller']],
  ['Anne-Marie (Berlin)', ['anne', 'marie', 'berlin']],
  ["O'Brien, Inc.", ["o'brien", 'inc']],
  ['C++', ['c++']],
  ['<s>', ['s']],
  ['— !', []],
])('knows "%s" by its words', (term, words) => {
  expect(wordsOf(term)).toEqual(words);
});

it('gives terms their own spelling where all their words follow each other', () => {
  const spell = spelling(['Zorinth', 'Zorinth GmbH', 'Anne-Marie', 'iPhone', 'IPHONE']);
  expect(spell('ask anne marie about the zorinth gmbh contract with zorinth')).toBe(
    'ask Anne-Marie about the Zorinth GmbH contract with Zorinth',
  );
  expect(spell('anne has an iphone and zelu')).toBe('anne has an iPhone and Zelu');
  expect(spell('')).toBe('');
});

it('leaves the words alone that every sentence has', () => {
  const spell = spelling(['IT', 'Will', 'Will Smith']);
  expect(spell('we will send it to will smith')).toBe('we will send it to Will Smith');
});
