/*
 * Checks that a place taken from a view is found again after one block has grown. The column is
 * faked with plain objects whose positions follow from a list of heights.
 */
import { expect, it } from 'vitest';
import { readingPlaceOf, shiftOf } from './reading-place.ts';

/** Blocks one below the other, in a view of 600 px. */
function drawColumn(heights: number[]) {
  const elements = heights.map((_, index) => ({
    isConnected: true,
    children: [],
    getClientRects: () => [0],
    // Reads the heights at each call, so changing the array later moves the blocks below.
    getBoundingClientRect() {
      const top = heights.slice(0, index).reduce((sum, height) => sum + height, 0);
      return { top, bottom: top + (heights[index] as number) };
    },
  }));
  return elements as unknown as Element[];
}
const view = { clientHeight: 600, getBoundingClientRect: () => ({ top: 0 }) } as unknown as Element;

it.each([
  ['above what is read, which is put back', 0, 100],
  ['in the upper half of the view, too', 1, 100],
  ['below it', 3, 0],
])('a card loads %s', (_, card, shift) => {
  // The tops are 0, 50, 200 and 500, and the middle at 300 falls in the third block. Growth above
  // moves it from 200 to 300; growth below leaves it.
  const heights = [50, 150, 300, 200];
  const turns = drawColumn(heights);
  const place = readingPlaceOf(view, turns);
  heights[card] = (heights[card] as number) + 100;
  expect(shiftOf(view, place)).toBe(shift);
});
