import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { runConvergingMutation } from './converging-mutation.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** What each read answers, and what it comes to: when each step was taken, in milliseconds. */
it.each<[string, ('new' | 'old' | undefined | Error)[], object]>([
  ['at once', ['new'], { steps: ['write 0', 'show 0', 'read 0'], isApplied: true }],
  ['late', ['old', undefined, 'new'], { steps: ['write 0', 'show 0', 'read 0', 'read 750', 'read 3250'], isApplied: true }],
  ['never', ['old', 'old', 'old', 'new'], { steps: ['write 0', 'show 0', 'read 0', 'read 750', 'read 3250'], isApplied: false }],
])('reads again until the server shows the write: %s', async (_, answers, expected) => {
  const start = Date.now();
  const steps: string[] = [];
  const step = (name: string) => steps.push(`${name} ${Date.now() - start}`);
  const run = runConvergingMutation({
    mutation: async () => step('write'),
    applyLocalProjection: () => step('show'),
    revalidate: async () => {
      step('read');
      const answer = answers.shift();
      if (answer instanceof Error) throw answer;
      return answer;
    },
    isApplied: (data) => data === 'new',
  });
  await vi.runAllTimersAsync();
  expect({ steps, isApplied: await run }).toMatchObject(expected);
});

it('shows nothing when the write fails', async () => {
  const others = { applyLocalProjection: vi.fn(), revalidate: vi.fn(), isApplied: () => true };
  await expect(runConvergingMutation({ mutation: () => Promise.reject(new Error('refused')), ...others })).rejects.toThrow('refused');
  expect([others.applyLocalProjection, others.revalidate].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
});
