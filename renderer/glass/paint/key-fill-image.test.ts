import { expect, test } from 'vitest';
import { bufferCapacity } from './glass-optics-gpu.ts';
import { keyFillSize } from './key-fill-image.ts';

test.each([
  [200, 44, 2, [496, 184]],
  [200, 44, 4, [744, 276]],
  [200, 44, 0.5, [248, 92]],
  [200, 44, Number.NaN, [248, 92]],
  [1000, 1000, 2, [1000, 1000]],
])('A surface of %d × %d pixels has a picture for a scale of %d', (width, height, deviceScale, expected) => {
  expect(keyFillSize({ width, height }, deviceScale).pixels).toEqual(expected);
});

test.each([
  ['grows in steps', [496, 184, 300, 150, 128], [512, 256]],
  ['serves smaller ones as it is', [296, 156, 512, 256, 128], [512, 256]],
  ['fits what is huge', [1490, 600, 512, 1024, 128], [1490, 600]],
] as const)('The buffer for all surfaces %s', (_what, [width, height, lastWidth, lastHeight, step], expected) => {
  expect(bufferCapacity(width, height, lastWidth, lastHeight, step)).toEqual(expected);
});
