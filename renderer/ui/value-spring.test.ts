import { expect, it } from 'vitest';
import { ValueSpring } from './value-spring.ts';

function moved(spring: ValueSpring, steps: number, seconds: number): ValueSpring {
  spring.target = 1;
  for (let step = 0; step < steps; step++) spring.advance(seconds / steps);
  return spring;
}

it.each([
  ['soonest', [0.3, 1], 0.986399],
  ['past its target', [0.444, 0.56], 1.10933],
  ['slowly', [0.3, 1.5], 0.893782],
] as const)('moves %s, in one step as in many', (_, parameters, value) => {
  for (const steps of [1, 6]) expect(moved(new ValueSpring(...parameters), steps, 0.3).value).toBeCloseTo(value, 6);
  const [before, after] = [0.3, 0.30001].map((time) => new ValueSpring(...parameters).valueAt(1, 3, time));
  expect(new ValueSpring(...parameters).velocityAt(1, 3, 0.3)).toBeCloseTo((after! - before!) / 0.00001, 2);
});

it('comes to rest exactly on its target', () => {
  const spring = new ValueSpring();
  expect(moved(spring, 40, 40 / 60).settled).toBe(false);
  expect(moved(spring, 15, 15 / 60)).toMatchObject({ settled: true, value: 1 });
  for (const nothing of [0, -1, Number.NaN]) spring.advance(nothing);
  expect(spring.value).toBe(1);
});

it('gets a push when it is sent elsewhere with one', () => {
  const spring = new ValueSpring();
  spring.retarget(1, 0.27, 0.625, 0);
  expect(spring.velocity).toBe(0);
  spring.snap(0);
  spring.retarget(1, 0.27, 0.625, 0.032);
  expect([spring.value, spring.velocity]).toEqual([0, expect.closeTo(17.3293, 4)]);
});
