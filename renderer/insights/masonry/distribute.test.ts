import { expect, it } from 'vitest';
import { distributeInsightMasonryItems, estimatedInsightHeight, masonryColumnCount } from './distribute.ts';

it.each([
  [0, undefined],
  [200, 1],
  [495, 1],
  [496, 2],
  [751, 2],
  [752, 3],
  [2000, 3],
])('makes of %s pixels %s columns', (width, columns) => expect(masonryColumnCount(width)).toBe(columns));

it('puts a card where the page is shortest, once each column has one', () => {
  const heights = [900, 200, 200, 100, 50, 10];
  expect(distributeInsightMasonryItems(heights, 3, (height) => height, 16)).toEqual([[900], [200, 100], [200, 50, 10]]);
  expect(distributeInsightMasonryItems([1], 3, () => 1, 16)).toEqual([[1], [], []]);
});

it('guesses a height from the texts', () => {
  const card = { title: 'a'.repeat(40), body: 'b'.repeat(300) };
  expect(estimatedInsightHeight({ ...card, thumbnailUrl: 'https://a.example/1.png' })).toBe(390);
  expect(estimatedInsightHeight({ title: '', body: '' })).toBe(102);
});
