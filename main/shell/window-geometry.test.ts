import { expect, it } from 'vitest';
import { display } from '../../tests/support/fake-desktop.ts';
import {
  defaultWorkspaceBounds,
  displayMatching,
  displayNearest,
  entryBoundsAround,
  keepInWorkArea,
  minimumWindowSize,
  restoreWorkspaceBounds,
} from './window-geometry.ts';

const rectangle = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });
const laptop = display(1, rectangle(0, 25, 1440, 875));
const right = display(2, rectangle(1440, 0, 1920, 1080));
const doubled = display(3, rectangle(1440, 0, 960, 540));
const both = { displays: [laptop, right], primaryDisplay: laptop };

it.each([
  ['a usual screen', laptop.workArea, rectangle(80, 43, 1280, 840)],
  ['a small screen', rectangle(0, 0, 1280, 720), rectangle(147, 36, 987, 648)],
  ['a tiny screen', rectangle(0, 0, 640, 480), rectangle(0, 0, 640, 440)],
])('opens a first workspace on %s', (_, workArea, bounds) => {
  expect(defaultWorkspaceBounds(display(1, workArea))).toEqual(bounds);
});

it.each([
  ['where it was', rectangle(100, 100, 900, 700), 1, rectangle(100, 100, 900, 700)],
  ['with its top bar in reach', rectangle(1300, 860, 1280, 840), 1, rectangle(160, 852, 1280, 840)],
  ['fitted to a screen that has shrunk', rectangle(0, 25, 2000, 1000), 1, rectangle(0, 25, 1296, 648)],
  ['on what a larger scale has left of its screen', rectangle(1500, 700, 1900, 1000), 3, rectangle(1500, 0, 864, 500)],
  ['in the middle of the primary screen when its own has gone', rectangle(5000, 0, 900, 700), 9, rectangle(270, 113, 900, 700)],
])('restores the workspace %s', (_, bounds, displayId, restored) => {
  expect(restoreWorkspaceBounds({ bounds, displayId }, [...both.displays, doubled], laptop)).toEqual(restored);
});

it.each([
  ['a usual screen', laptop.workArea, laptop.workArea, rectangle(320, 163, 800, 600)],
  ['a small screen, where its title bar needs room, too', doubled.workArea, doubled.workArea, rectangle(1520, 0, 800, 500)],
  ['a window at the edge of the screen', rectangle(1000, 700, 900, 700), laptop.workArea, rectangle(640, 260, 800, 600)],
])('centres the sign-in on %s', (_, middle, workArea, bounds) => {
  expect(entryBoundsAround(middle, { width: 800, height: 600 }, workArea)).toEqual(bounds);
});

it('asks for no more than every display has', () => {
  expect([minimumWindowSize([laptop, right]), minimumWindowSize([right, doubled])]).toEqual([
    { width: 680, height: 600 },
    { width: 680, height: 500 },
  ]);
});

it.each([
  ['leaves a window alone that is still on the screen', rectangle(600, 25, 840, 875), rectangle(600, 25, 840, 875)],
  ['moves one that is cut off', rectangle(900, 400, 900, 700), rectangle(540, 160, 900, 700)],
  ['shrinks one that is too large', rectangle(1500, 60, 1800, 1000), rectangle(144, 60, 1296, 720)],
])('%s when the screen changes', (_, bounds, kept) => {
  expect(keepInWorkArea(bounds, laptop.workArea)).toEqual(kept);
});

it('finds the display of a point and of a window', () => {
  expect(displayNearest({ x: 1500, y: 5000 }, both)).toBe(right);
  expect(displayNearest({ x: -10, y: 30 }, both)).toBe(laptop);
  expect(displayMatching(rectangle(1000, 100, 1000, 500), both)).toBe(right);
  expect(displayMatching(rectangle(4000, 100, 100, 100), both)).toBe(right);
});
