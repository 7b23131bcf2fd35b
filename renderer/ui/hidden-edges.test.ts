import { expect, it } from 'vitest';
import { hiddenEdges } from './hidden-edges.ts';

it.each([
  ['content that fits', 0, 100, 100, [false, false]],
  ['one pixel too much', 1, 100, 101, [false, false]],
  ['the start of a long list', 0, 100, 300, [false, true]],
  ['its middle', 50, 100, 300, [true, true]],
  ['its end', 200, 100, 300, [true, false]],
] as const)('tells which ends hide content: %s', (_, offset, visible, content, [start, end]) => {
  expect(hiddenEdges(offset, visible, content)).toEqual({ start, end });
});
