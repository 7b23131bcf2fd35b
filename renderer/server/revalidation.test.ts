import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { appliedWhenChanged, revalidateUntilApplied } from './revalidation.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const NEVER = new Promise<never>(() => {});

it.each<[string, (number | Error | Promise<never> | undefined)[], boolean, number]>([
  ['at once', [2], true, 0],
  ['at the third try, behind a failure', [new Error('lost'), 1, 2], true, 3250],
  ['behind a read that hangs', [NEVER, 2], true, 10_750],
  ['never', [1, 1, 1, 2], false, 3250],
])('looks for a written change: %s', async (_, answers, applied, time) => {
  const start = Date.now();
  const read = async () => {
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const result = revalidateUntilApplied(read, (data) => data === 2);
  await vi.runAllTimersAsync();
  expect([await result, Date.now() - start]).toEqual([applied, time]);
});

it('recognises any change, and takes the first data where there was none', () => {
  expect(appliedWhenChanged(String, undefined)(1)).toBe(true);
  expect([1, 2].map(appliedWhenChanged<number>(String, 1))).toEqual([false, true]);
});
