import { expect, it } from 'vitest';
import { stepBottomChase } from './live-edge.ts';

it.each([0, 1, 22, 700, 200_000])('glides %i px to the end in few frames, never past it', (distance) => {
  let [scrollTop, frames, done] = [0, 0, false];
  while (!done && frames < 100) {
    const next = stepBottomChase(scrollTop, distance);
    expect(next.scrollTop).toBeLessThanOrEqual(distance);
    expect(next.scrollTop > scrollTop || next.done).toBe(true);
    [scrollTop, done, frames] = [next.scrollTop, next.done, frames + 1];
  }
  expect([scrollTop, done]).toEqual([distance, true]);
  expect(frames).toBeLessThan(70);
});

it('comes back at once to an end that has moved up', () => {
  expect(stepBottomChase(300, 100)).toEqual({ scrollTop: 100, done: true });
});
