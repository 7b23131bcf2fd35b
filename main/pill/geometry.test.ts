import * as v from 'valibot';
import { expect, it } from 'vitest';
import { FloatingWindowHitRegion, floatingWindowPosition, isOnDisplay, placeWithRoom } from './geometry.ts';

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
  const displays = [{ bounds: { x: 0, y: 0, width: 1000, height: 800 } }];
  const at = (x: number, y: number) => isOnDisplay({ x, y, width: 80, height: 42 }, displays);
  expect([at(-79, 0), at(-80, 0), at(999, 799), at(1000, 0), at(0, 800)]).toEqual([true, false, true, false, false]);
});

it('finds room for what the display would cut off, beside its panels', () => {
  const displays = [{ bounds: { x: 0, y: 0, width: 1000, height: 800 }, workArea: { x: 0, y: 30, width: 1000, height: 770 } }];
  const panel = { x: 40, y: 40, width: 320, height: 402 };
  const place = (x: number, y: number) => placeWithRoom({ x, y }, [panel], displays);
  expect([place(300, 200), place(900, 700), place(-200, -100), place(1500, 0)]).toEqual([
    { x: 300, y: 200 },
    { x: 640, y: 358 },
    { x: -20, y: -10 },
    { x: 1500, y: 0 },
  ]);
});
