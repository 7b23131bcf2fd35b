import { expect, it } from 'vitest';
import { financeGhostBars, financePlotPoint, smoothPath, smoothPathFromCoords } from './chart-geometry.ts';

it.each([
  [smoothPathFromCoords([]), ''],
  [smoothPathFromCoords([[3, 4]]), 'M 3,4'],
  [
    smoothPathFromCoords([
      [0, 0],
      [6, 6],
    ]),
    'M 0,0 C 1,1 5,5 6,6',
  ],
  [smoothPath([-1, 2]), 'M 0,100 C 16.666666666666668,83.33333333333333 83.33333333333333,16.666666666666668 100,0'],
])('leads a curve through its points: %s', (path, expected) => expect(path).toBe(expected));

it('places a trend and the bars behind it', () => {
  expect([financePlotPoint(0.5, 0, 1), financePlotPoint(1, 3, 4), financePlotPoint(-2, 0, 2)]).toEqual([
    [271, 53],
    [542, 14],
    [0, 92],
  ]);
  expect(financeGhostBars([])).toEqual(Array(7).fill(0.5));
  expect(financeGhostBars([0.2, 0.8])).toEqual([0.2, 0.2, 0.2, 0.8, 0.8, 0.8, 0.8]);
});
