import { expect, test } from 'vitest';
import { GLASS_FLEX_IDENTITY, LensMovementIntegrator, lensFlexTarget, lensSoftLimit } from './lens-flex.ts';

test.each([
  // A shape of 37 × 37 px that speeds up to the right or to the left
  [[37, 37, 1, 0, 2000, 0], { scaleX: 1.1, scaleY: 0.9, driftX: -1.85, driftY: 0 }],
  [[37, 37, 1, 0, 4000, 0], { scaleX: 1.1451855, scaleY: 0.8548145, driftX: -2.6859313, driftY: 0 }],
  [[37, 37, -1, 0, 2000, 0], { scaleX: 1.1, scaleY: 0.9, driftX: 1.85, driftY: 0 }],
  [[37, 37, 1, 0, Number.NaN, 0], GLASS_FLEX_IDENTITY],
  [[0, 37, 1, 0, 2000, 0], GLASS_FLEX_IDENTITY],
] as const)('Flexes a shape by its movement: %j', ([width, height, vx, vy, ax, ay], expected) => {
  const target = lensFlexTarget(width, height, vx, vy, ax, ay);
  for (const [field, value] of Object.entries(expected)) expect(target[field as keyof typeof target]).toBeCloseTo(value, 6);
});

test('Holds a value softly within a third beyond its bounds', () => {
  expect(lensSoftLimit(1e9, 0, 3)).toBeCloseTo(4);
  expect(lensSoftLimit(-1e9, 0, 3)).toBeCloseTo(-1);
  expect(lensSoftLimit(2, 0, 3)).toBe(2);
  expect(lensSoftLimit(9, 3, 3)).toBe(3);
});

test('Measures a movement afresh after a pause', () => {
  const movement = new LensMovementIntegrator();
  const still = { vx: 0, vy: 0, ax: 0, ay: 0 };
  expect(movement.sample(5, 0, 1)).toEqual(still);
  const moving = movement.sample(9, 0, 1.016);
  expect(moving.vx).toBeGreaterThan(0);
  expect(movement.sample(12, 0, 1.016)).toEqual(moving);
  expect(movement.sample(12, 0, 1.1)).toEqual(still);
});
