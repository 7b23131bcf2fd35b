import { expect, it } from 'vitest';
import { displayId, fromBounds, limitedHints, readScale, toBounds, toDisplay } from './geometry.ts';

const FRAME = [1, 1, 20, 5];
const SHADOW = [24, 24, 20, 30];

it.each([
  ['decorated by the window manager', FRAME, [], 1],
  ['with a shadow of its own', [], SHADOW, 1],
  ['on a display of twice the density', [2, 2, 40, 10], [], 2],
])('gets back the bounds it asked for: a window %s', (_, frame, shadow, scale) => {
  const bounds = { x: 100, y: 80, width: 900, height: 641 };
  expect(toBounds(fromBounds(bounds, frame, shadow, scale), frame, shadow, scale)).toEqual(bounds);
});

it('changes only the limits in the size hints', () => {
  const chromium = [516, 10, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 10];
  const limits = { minimum: { width: 680, height: 600 }, maximum: { width: 0, height: 0 }, isResizable: true };
  const size = { width: 800, height: 600 };
  const limited = limitedHints(chromium, limits, size, [], 2);
  expect(limited.slice(0, 9)).toEqual([516 | 16, 10, 10, 0, 0, 1360, 1200, 0, 0]);
  const fixed = limitedHints(limited, { ...limits, isResizable: false }, size, [], 1);
  expect(fixed.slice(0, 9)).toEqual([516 | 16 | 32, 10, 10, 0, 0, 800, 600, 800, 600]);
  for (const unsaid of [[], Array(18).fill(0)])
    expect(limitedHints(unsaid, limits, size, [], 1).filter(Boolean)).toEqual([516 | 16, 680, 600, 10]);
  expect(limitedHints(fixed, { ...limits, minimum: { width: 0, height: 0 } }, size, [], 1)).toEqual(chromium);
});

it.each([
  ['Xft.antialias:\t1\nXft.dpi:\t192\n', 2],
  ['Xft.dpi: 120', 1.25],
  ['Xft.dpi: 0', 1],
  ['', 1],
])('reads the scale from %j', (resources, scale) => expect(readScale(resources)).toBe(scale));

it('gives each display its own share of the one work area, and an id of its name alone', () => {
  const workArea = { x: 0, y: 30, width: 3360, height: 1050 };
  const left = toDisplay('HDMI-1', { x: 0, y: 0, width: 1440, height: 900 }, workArea, 1);
  const right = toDisplay('DP-1', { x: 1440, y: 0, width: 1920, height: 1080 }, workArea, 1);
  expect([left.workArea, right.workArea]).toEqual([
    { x: 0, y: 30, width: 1440, height: 870 },
    { x: 1440, y: 30, width: 1920, height: 1050 },
  ]);
  expect(left.id).toBe(displayId('HDMI-1'));
  expect(left.id).not.toBe(right.id);
  expect(toDisplay('DP-1', { x: 5000, y: 0, width: 100, height: 100 }, workArea, 1).workArea).toEqual({
    x: 5000,
    y: 0,
    width: 100,
    height: 100,
  });
});
