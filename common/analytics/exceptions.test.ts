import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { admitAnalyticsException } from './exceptions.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('reports a failure five times in half an hour, and then how often it was held back', () => {
  const admit = () => admitAnalyticsException(new Error('Full'), { error_origin: 'save' })?.suppressedCount ?? null;
  expect(Array.from({ length: 7 }, admit)).toEqual([0, 0, 0, 0, 0, null, null]);
  vi.advanceTimersByTime(30 * 60_000 - 1);
  expect(admit()).toBeNull();
  vi.advanceTimersByTime(1);
  expect([admit(), admit()]).toEqual([3, 0]);
});

it('tells failures apart by their origin, name and message', () => {
  const failures: [unknown, object?][] = [
    [new Error('a')],
    [new TypeError('a')],
    ['a'],
    [undefined],
    [null],
    [new Error('a'), { error_boundary: 'root' }],
    [new Error('a'), { error_origin: 'save', error_boundary: 'root' }],
  ];
  for (let time = 0; time < 5; time++) {
    for (const [error, context] of failures) expect(admitAnalyticsException(error, context as never)).not.toBeNull();
  }
  expect(admitAnalyticsException(new Error('a'), { error_origin: 'unknown' })).toBeNull();
});
