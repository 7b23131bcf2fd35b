import { expect, it, vi } from 'vitest';
import { startRuntimeSummary } from '../analytics/start.ts';
import { UpdateRestart } from './update-restart.ts';

vi.mock('../analytics/start.ts', () => ({ startRuntimeSummary: vi.fn() }));

function setUp() {
  const steps: string[] = [];
  const main = { closesForGood: false };
  const lifecycle = { isQuitting: false };
  const window = { isFocused: true };
  let stopAgent = () => {};
  const host = {
    desktop: { windows: [window] },
    main,
    lifecycle,
    listening: { supervisor: { abandonForQuit: () => steps.push('listening ends') } },
    localAgent: {
      suspend: () => new Promise<void>((resolve) => (stopAgent = resolve)),
      activate: () => steps.push('agent works'),
    },
  };
  const restart = new UpdateRestart(() => host as never);
  return { restart, steps, main, lifecycle, window, stopAgent: () => stopAgent() };
}

it.each([
  [true, []],
  [false, ['listening ends']],
])('is prepared once the agent rests; preserving listening is %s', async (preserveListening, expected) => {
  const { restart, steps, main, stopAgent } = setUp();
  const prepared = restart.prepare(preserveListening);
  expect([restart.isPending, restart.isPrepared, main.closesForGood]).toEqual([true, false, true]);
  stopAgent();
  await prepared;
  expect([restart.isPrepared, steps]).toEqual([true, expected]);
});

it.each([
  [true, true, false],
  [true, false, true],
  [false, false, false],
])('goes unnoticed when nobody asked for it (%s) and Zelu has the focus (%s): %s', (isUnasked, isFocused, expected) => {
  const { restart, window } = setUp();
  void restart.prepare(isUnasked);
  window.isFocused = isFocused;
  expect(restart.isUnnoticed).toBe(expected);
});

it('takes everything back, but not once Zelu quits anyway', async () => {
  const { restart, steps, main, lifecycle, stopAgent } = setUp();
  const prepared = restart.prepare(true);
  stopAgent();
  await prepared;
  lifecycle.isQuitting = true;
  restart.cancel();
  expect(restart.isPrepared).toBe(true);
  lifecycle.isQuitting = false;
  restart.cancel();
  restart.cancel();
  expect([restart.isPending, restart.isPrepared, main.closesForGood, steps]).toEqual([false, false, false, ['agent works']]);
  expect(startRuntimeSummary).toHaveBeenCalledOnce();
});
