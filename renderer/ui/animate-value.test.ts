// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { animateValue, snapValue } from './animate-value.ts';

let reducedMotion: boolean;
let element: Element;
let values: number[];
const apply = (value: number) => values.push(value);

beforeEach(() => {
  // Each test starts with motion allowed, and the stub below reads this variable on every call, so
  // a test can change the preference halfway through.
  reducedMotion = false;
  window.matchMedia = (() => ({ matches: reducedMotion })) as never;
  element = document.createElement('div');
  values = [];
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('jumps to the first value of a channel, then moves on from what is on the screen', () => {
  animateValue(element, 'height', 10, 'expand', apply);
  expect(values).toEqual([10]);
  animateValue(element, 'height', 20, 'expand', apply);
  vi.advanceTimersByTime(100);
  const middle = values.at(-1) as number;
  // At 100 ms of the way from 10 to 20 the value is past halfway but not yet there, so these
  // bounds depend on the duration and easing of `expand`.
  expect(middle).toBeGreaterThan(15);
  expect(middle).toBeLessThan(20);
  animateValue(element, 'height', 0, 'expand', apply);
  vi.advanceTimersByTime(16);
  // One frame later the value is still near `middle`. A restart from 10 would be more than 5 away.
  expect(Math.abs((values.at(-1) as number) - middle)).toBeLessThan(3);
  vi.advanceTimersByTime(1000);
  expect(values.at(-1)).toBe(0);
  expect(vi.getTimerCount()).toBe(0);
});

it('applies the end at once for a user who wants no motion, also in the middle of one', () => {
  snapValue(element, 'height', 10, apply);
  animateValue(element, 'height', 20, 'expand', apply);
  reducedMotion = true;
  animateValue(element, 'height', 30, 'expand', apply);
  vi.advanceTimersByTime(1000);
  // 20 is missing because the third call cancels the frame that the second one had requested
  // before it could run.
  expect(values).toEqual([10, 30]);
});
