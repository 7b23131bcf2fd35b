import { expect, it } from 'vitest';
import { display } from '../../tests/support/fake-desktop.ts';
import { centerInWorkArea, defaultWorkspaceBounds, displayMatching, displayNearest, restoreWorkspaceBounds } from './window-geometry.ts';

const rectangle = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });
const laptop = display(1, rectangle(0, 25, 1440, 875));
const right = display(2, rectangle(1440, 0, 1920, 1080));
const both = { displays: [laptop, right], primaryDisplay: laptop };

it.each([
  ['a usual screen', laptop.workArea, rectangle(80, 43, 1280, 840)],
  ['a small screen', rectangle(0, 0, 1280, 720), rectangle(147, 36, 987, 648)],
  ['a tiny screen', rectangle(0, 0, 640, 480), rectangle(0, 0, 680, 600)],
])('opens a first workspace on %s', (_, workArea, bounds) => {
  expect(defaultWorkspaceBounds(display(1, workArea))).toEqual(bounds);
});

it.each([
  ['where it was', rectangle(100, 100, 900, 700), 1, rectangle(100, 100, 900, 700)],
  ['with its top bar in reach', rectangle(1300, 860, 1280, 840), 1, rectangle(160, 852, 1280, 840)],
  ['fitted to a screen that has shrunk', rectangle(0, 25, 2000, 1000), 1, rectangle(0, 25, 1296, 648)],
  ['in the middle of the primary screen when its own has gone', rectangle(5000, 0, 900, 700), 9, rectangle(270, 113, 900, 700)],
])('restores the workspace %s', (_, bounds, displayId, restored) => {
  expect(restoreWorkspaceBounds({ bounds, displayId }, both.displays, laptop)).toEqual(restored);
});

it('centres the sign-in size', () => {
  expect(centerInWorkArea({ width: 800, height: 600 }, laptop.workArea)).toEqual(rectangle(320, 163, 800, 600));
});

it('finds the display of a point and of a window', () => {
  expect(displayNearest({ x: 1500, y: 5000 }, both)).toBe(right);
  expect(displayNearest({ x: -10, y: 30 }, both)).toBe(laptop);
  expect(displayMatching(rectangle(1000, 100, 1000, 500), both)).toBe(right);
  expect(displayMatching(rectangle(4000, 100, 100, 100), both)).toBe(right);
});
