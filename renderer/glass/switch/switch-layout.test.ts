import { expect, test } from 'vitest';
import { capsulePaddingLayout, rubberBand, uiSwitchFrame } from './switch-layout.ts';

const [WIDE, HIGH] = [40 / 63, 20 / 28];

test.each([
  // padding, pixels in a point, knob ratio → width and height of the knob, its middle when off and on
  [1, 1, 1, 37 / 63, [37, 24, 20.5, 42.5]],
  [1, WIDE, HIGH, 0.5, [31.5, 24, 18, 45]],
  [1.5, WIDE, HIGH, 0.5, [31.5, 22, 19.125, 43.875]],
  [1.6, WIDE, HIGH, 0.5, [31.5, 21.6, 19.35, 43.65]],
  [Number.NaN, 1, 1, 37 / 63, [37, 24, 20.5, 42.5]],
  [-3, 1, 1, 37 / 63, [37, 28, 18.5, 44.5]],
  // The knob can't travel, or is as thin as it gets.
  [100, 1, 1, 37 / 63, [37, 2, 31.5, 31.5]],
  [100, 1, 1, 0.05, [3.15, 1, 15.075, 47.925]],
  [0, 1, 1, 1, [59.85, 28, 29.925, 33.075]],
])('Lays out a knob with padding %d at %d × %d and ratio %d', (padding, unitX, unitY, ratio, expected) => {
  const { restWidth, restHeight, endpointOff, endpointOn } = capsulePaddingLayout(padding, unitX, unitY, ratio);
  for (const [index, value] of [restWidth, restHeight, endpointOff, endpointOn].entries())
    expect(value).toBeCloseTo(expected[index] ?? 0, 6);
});

test.each([
  [42.5, 42.5],
  [52.5, 46.2717],
  [10.5, 16.7283],
  [1e9, 54.5],
])('Holds a knob that is dragged to %d near its ends', (value, expected) => {
  expect(rubberBand(value, 20.5, 42.5)).toBeCloseTo(expected, 3);
});

test('The canvas reaches beyond the track, and holds the caption', () => {
  const { canvas, rootWidth } = uiSwitchFrame(40, 20);
  expect(rootWidth).toBe(40);
  expect(canvas).toEqual({ x: -17, y: -10, width: 74, height: 49 });

  const leading = uiSwitchFrame(63, 28, { width: 50, height: 16, gap: 6, side: 'leading' });
  expect(leading).toMatchObject({ rootWidth: 119, hitLeft: 56, origin: { x: 82, y: 14 }, content: { x: 26, y: 20 } });
  const trailing = uiSwitchFrame(63, 28, { width: 50, height: 16, gap: 6, side: 'trailing' });
  expect(trailing).toMatchObject({ rootWidth: 119, hitLeft: 0, origin: { x: 26, y: 14 }, content: { x: 95, y: 20 } });
});
