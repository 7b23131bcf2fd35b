import { expect, it } from 'vitest';
import { qrModules } from './qr-code.ts';

/** Phones read this as "Zelu". */
const CODE = [
  '#######...#...#######',
  '#.....#.###...#.....#',
  '#.###.#....##.#.###.#',
  '#.###.#..####.#.###.#',
  '#.###.#.##.##.#.###.#',
  '#.....#..###..#.....#',
  '#######.#.#.#.#######',
  '.....................',
  '#.#.#.#..##.#...#..#.',
  '##.##..#.#.#.#.#...##',
  '#...#####.##.###.####',
  '#..#...#.#.###.##..##',
  '...#.####.##.###.....',
  '........#.#...#...#..',
  '#######.....#...#.###',
  '#.....#...#...#....#.',
  '#.###.#.#.#.#.#.##.##',
  '#.###.#..#.#.#.#...#.',
  '#.###.#.#.##.###.##.#',
  '#.....#...####.###.#.',
  '#######.#.##.###..###',
];

it('draws what phones read', () => {
  expect(qrModules('Zelu').map((row) => row.map((isDark) => (isDark ? '#' : '.')).join(''))).toEqual(CODE);
});

it.each([
  [14, 21],
  [15, 25],
  [106, 41],
])('has room for %i bytes in %i modules', (length, size) => {
  expect(qrModules('x'.repeat(length))).toHaveLength(size);
});

it('refuses a text that no code holds', () => expect(() => qrModules('ü'.repeat(54))).toThrow(RangeError));
