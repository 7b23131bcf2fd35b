import * as v from 'valibot';
import { expect, it } from 'vitest';
import { FloatingWindowHitRegion, firstPlaceOf, floatingWindowPosition, growthAt, isOnDisplay } from './geometry.ts';

it('places the window at the right, below the top', () => {
  expect(floatingWindowPosition({ workArea: { x: 0, y: 25, width: 1440, height: 875 } })).toEqual({ x: 1024, y: 121 });
});

const whole = { x: 0, y: 0, width: 400, height: 514 };
it.each([
  [true, 'none', []],
  [true, 'the whole window', [whole]],
  [true, 'a round one', [{ ...whole, cornerRadius: 21 }]],
  [false, 'nine', Array(9).fill(whole)],
  [false, 'one beyond the edge', [whole, { ...whole, x: 1 }]],
  [false, 'an empty one', [{ ...whole, height: 0 }]],
  [false, 'an endless one', [{ ...whole, width: Number.NaN }]],
  [false, 'no list', whole],
])('takes a region: %s, %s', (isValid, _, region) => {
  expect(v.is(FloatingWindowHitRegion, region)).toBe(isValid);
});

it('knows what can be seen', () => {
  const display = { bounds: { x: 0, y: 0, width: 1000, height: 800 } };
  const at = (x: number, y: number) => isOnDisplay({ x, y, width: 80, height: 42 }, display);
  expect([at(-79, 0), at(-80, 0), at(999, 799), at(1000, 0), at(0, 800)]).toEqual([true, false, true, false, false]);
});

it('knows the place of a new pill also for one that the page draws at the other corner', () => {
  const display = { workArea: { x: 0, y: 25, width: 1440, height: 875 } };
  expect(firstPlaceOf({ x: 40, y: 432, width: 80, height: 42 }, display)).toEqual({ x: 1264, y: -271 });
});

const down = { up: false, right: false };
it.each([
  ['the left edge of the pill', { x: 510, y: 100 }, { up: false, right: false }],
  ['the whole pill', { x: 390, y: 430 }, { up: true, right: true }],
  ['only a part of the pill', { x: 450, y: 400 }, { up: false, right: false }],
])('turns the pill when %s is past the middle', (_, place, growth) => {
  const display = { workArea: { x: 0, y: 30, width: 1000, height: 770 } };
  expect(growthAt({ ...place, width: 80, height: 42 }, display, down)).toEqual(growth);
});
