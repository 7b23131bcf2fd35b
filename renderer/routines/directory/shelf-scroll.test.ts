import { expect, it } from 'vitest';
import { scrollTarget, shelfInSight } from './shelf-scroll.ts';

const SHELVES = [
  { id: 'first', position: 200 },
  { id: 'second', position: 500 },
  { id: 'third', position: 1100 },
];

it.each([
  [0, 1000, 'first'],
  [498, 1000, 'first'],
  [499, 1000, 'second'],
  [998, 1000, 'second'],
  [999, 1000, 'third'],
  [0, 0, 'first'],
])('scrolled %i of %i px, the user looks at the %s shelf', (offset, end, shelf) => {
  expect(shelfInSight(SHELVES, { offset, end })).toBe(shelf);
});

it.each([
  [500, 0, 500],
  [1100, 0, 1000],
  [-4, 10, 0],
  [500.4, 500, undefined],
  [1100, 1000, undefined],
  [undefined, 0, undefined],
])('for a shelf at %s px and from %i px, scrolls to %s', (position, offset, target) => {
  expect(scrollTarget(position, { offset, end: 1000 })).toBe(target);
});
