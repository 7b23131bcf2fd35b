import { expect, it } from 'vitest';
import { toShape } from './shape.ts';

/** Draws a shape as text. */
function draw(...[parts, scale]: Parameters<typeof toShape>): string[] {
  const rows = Array.from({ length: 8 }, () => Array<string>(12).fill('.'));
  for (const [x, y, width, height] of toShape(parts, scale)) for (let row = y; row < y + height; row++) rows[row]?.fill('#', x, x + width);
  return rows.map((row) => row.join(''));
}

it('makes round corners of rows, also on a finer screen', () => {
  const part = { x: 1, y: 1, width: 10, height: 6, cornerRadius: 9 };
  const round = [
    '............',
    '..########..',
    '.##########.',
    '.##########.',
    '.##########.',
    '.##########.',
    '..########..',
    '............',
  ];
  expect(draw([part], 1)).toEqual(round);
  expect(draw([{ x: 0.5, y: 0.5, width: 5, height: 3, cornerRadius: 1.5 }], 2)).toEqual(round);
  expect(toShape([{ x: 0, y: 0, width: 4, height: 3 }], 1)).toEqual([[0, 0, 4, 3]]);
});
