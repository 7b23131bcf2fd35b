import { expect, it, test } from 'vitest';
import { closedSpline, createGlassGeometry, mergeGlassGeometry, sampleGlassDistance } from './geometry.ts';

const outlines = (path: string): number => path.split('M ').length - 1;

it('samples a shape and its gutter twice in a pixel, and a large one less often', () => {
  expect(createGlassGeometry(200, 44, 22, 1)).toMatchObject({ columns: 496, rows: 184, step: 0.5 });
  const { columns, rows, field } = createGlassGeometry(1000, 1000, 26, 1);
  expect(columns * rows).toBeLessThan(502_000);
  expect(field).toHaveLength(columns * rows * 4);
});

test.each([
  // [size, radius, smoothing], point: distance
  ['the middle of a side', [200, 44, 22, 1], [100, 3], -3],
  ['outside a side', [200, 44, 22, 1], [100, -10], 10],
  ['where a circular corner crosses its diagonal', [200, 200, 40, 0], [40 - 40 * Math.SQRT1_2, 40 - 40 * Math.SQRT1_2], 0],
  ['there in a gradual corner', [200, 200, 40, 1], [40 - 40 * Math.SQRT1_2, 40 - 40 * Math.SQRT1_2], 0],
  ['where a circular corner begins', [200, 200, 40, 0], [40, 0], 0],
  ['the end of a capsule', [200, 40, 99, 0], [0, 20], 0],
  ['a corner without a radius', [100, 60, 0, 1], [4, 3], -3],
  ['far beyond the samples', [200, 44, 22, 1], [100, -1000], 1000],
] as const)('knows the distance from the outline: %s', (_, [width, height, radius, smoothing], [x, y], distance) => {
  expect(sampleGlassDistance(createGlassGeometry(width, height, radius, smoothing), x, y)).toBeCloseTo(distance, 1);
});

it('bends a gradual corner earlier than a circular one', () => {
  const depthAt = (smoothing: number) => sampleGlassDistance(createGlassGeometry(200, 200, 40, smoothing), 44, 0.25);
  expect(depthAt(0)).toBeCloseTo(-0.25, 2);
  expect(depthAt(1)).toBeGreaterThan(-0.2);
});

it('knows the way out, within the samples and beyond', () => {
  const way = { x: 0, y: 0 };
  const geometry = createGlassGeometry(200, 44, 22, 1);
  sampleGlassDistance(geometry, 100, 40, way);
  expect(way).toEqual({ x: 0, y: 1 });
  sampleGlassDistance(geometry, -1024, -1024, way);
  expect(Math.hypot(way.x, way.y)).toBeCloseTo(1);
  expect(way.x).toBeCloseTo(-Math.SQRT1_2, 1);
});

it('draws the outline where the distance is 0, with few points on its straight sides', () => {
  const geometry = createGlassGeometry(600, 101.3, 26, 1);
  const points = [...geometry.path.matchAll(/(-?[\d.]+) (-?[\d.]+)(?= C| Z)/g)].map(
    ([, x, y]) => [Number(x) - 24, Number(y) - 24] as const,
  );
  expect(points.length).toBeGreaterThan(100);
  expect(points.length).toBeLessThan(800);
  for (const [x, y] of points) expect(Math.abs(sampleGlassDistance(geometry, x, y))).toBeLessThan(0.02);
  expect(Math.max(...points.map(([x]) => x))).toBeCloseTo(600, 2);
  expect(Math.min(...points.map(([, y]) => y))).toBeCloseTo(0, 2);
  expect(outlines(geometry.path)).toBe(1);
});

const dot = createGlassGeometry(44, 44, 22, 0);
const at = (x: number, scale = 1) => ({ geometry: dot, x, y: 0, scaleX: scale, scaleY: scale });

test.each([
  ['that are near', [at(0), at(54)], 12, 1],
  ['that are far', [at(0), at(74)], 12, 2],
  ['that are near, without a spacing', [at(0), at(54)], 0, 2],
  ['that grow towards each other', [at(0, 1.1), at(57)], 12, 1],
  ['that lie in each other', [at(0), at(20)], 0, 1],
  ['that are none', [], 12, 0],
])('melts shapes %s', (_, members, spacing, count) => {
  expect(outlines(mergeGlassGeometry(120, 44, members, spacing).path)).toBe(count);
});

it('leaves the hole in a ring of shapes open', () => {
  const ring = [0, 1, 2, 3, 4, 5].map((turn) => ({
    ...at(78 + 50 * Math.cos((turn * Math.PI) / 3)),
    y: 78 + 50 * Math.sin((turn * Math.PI) / 3),
  }));
  expect(outlines(mergeGlassGeometry(200, 200, ring, 12).path)).toBe(2);
});

it('rounds off a ring of points, and leaves out what has no inside', () => {
  const square = [[0, 0], [6, 0], [6, 6], [0, 6], [0, 0]]; // biome-ignore format: a ring reads best in one line
  expect(closedSpline(square, 0.5)).toMatch(/^M 0\.500 0\.500 C 1\.000 0\.000 2\.000 0\.000 2\.500 0\.500 C .* Z$/);
  expect(closedSpline(square.slice(2), 1)).toBe('');
});
