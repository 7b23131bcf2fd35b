import { expect, it } from 'vitest';
import { moveRegion, regionBetween, resizeRegion, scaleRegion } from './region.ts';

const screen = { x: 0, y: 0, width: 100, height: 80 };
const region = { x: 10, y: 20, width: 30, height: 40 };

it.each([
  ['drawn backwards and beyond the screen', regionBetween({ x: 50, y: 60 }, { x: -5, y: 90 }, screen), [0, 60, 50, 20]],
  ['moved', moveRegion(region, { x: 5, y: -5 }, screen), [15, 15, 30, 40]],
  ['moved against the edge', moveRegion(region, { x: 500, y: 500 }, screen), [70, 40, 30, 40]],
  ['with its corner dragged', resizeRegion(region, 'se', { x: 5, y: 5 }, screen), [10, 20, 35, 45]],
  ['with its left edge dragged past the right one', resizeRegion(region, 'w', { x: 40, y: 9 }, screen), [40, 20, 10, 40]],
  ['in a finer picture', scaleRegion({ x: 1, y: 1, width: 1, height: 3 }, 1.5), [2, 2, 1, 4]],
])('a region %s', (_, { x, y, width, height }, expected) => expect([x, y, width, height]).toEqual(expected));
