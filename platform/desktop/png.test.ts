import { join } from 'node:path';
import { expect, it } from 'vitest';
import { readPng, shrink, toArgb } from './png.ts';

const icon = (name: string) => readPng(join(import.meta.dirname, '..', '..', 'resources', 'icons', name));

it.each([256, 64, 16])('reads the icon in its colours, %d pixels wide', (width) => {
  const small = shrink(icon('icon.png'), width);
  const pixels = toArgb(small);
  const at = (x: number, y: number) => pixels[Math.floor(y * width) * width + Math.floor(x * width)];
  expect([small.width, small.height, pixels.length]).toEqual([width, width, width * width]);
  // Transparent corners; then the petrol above, left of and below the white letter.
  expect([at(0, 0), at(0.99, 0.99), at(0.5, 0.12), at(0.12, 0.5), at(0.5, 0.88)]).toEqual([0, 0, 0xff06717a, 0xff06717a, 0xff06717a]);
});
