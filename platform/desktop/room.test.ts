import { expect, it } from 'vitest';
import { placeWithRoom } from './room.ts';

it('moves a window as little as what needs room asks for', () => {
  const display = { workArea: { x: 0, y: 30, width: 1000, height: 770 } };
  const panel = { x: 40, y: 40, width: 320, height: 402, needsRoom: true };
  const place = (x: number, y: number) => placeWithRoom({ x, y }, [panel, { x: 0, y: 0, width: 400, height: 500 }], display);
  expect([place(300, 200), place(900, 700), place(-200, -100)]).toEqual([
    { x: 300, y: 200 },
    { x: 632, y: 350 },
    { x: -32, y: -2 },
  ]);
  expect(placeWithRoom({ x: -900, y: 0 }, [{ ...panel, needsRoom: false }], display)).toEqual({ x: -900, y: 0 });
});
