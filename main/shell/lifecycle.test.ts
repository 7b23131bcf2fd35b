import { afterEach, expect, it, vi } from 'vitest';
import { Lifecycle, type LifecycleOptions } from './lifecycle.ts';

afterEach(() => vi.restoreAllMocks());

function setUp(mayQuit: LifecycleOptions['mayQuit'] = async () => true) {
  const steps: string[] = [];
  const step = (name: string) => () => void steps.push(name);
  const lifecycle = new Lifecycle({ mayQuit, closeWindows: async () => step('windows')(), exit: step('exit') });
  return { lifecycle, steps, step };
}

it('releases everything once and in order, however often quitting is asked for', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { lifecycle, steps, step } = setUp();
  lifecycle.onEnd(step('runtime'));
  lifecycle.onQuit(step('first'));
  lifecycle.onQuit(() => {
    throw new Error('broken');
  });
  lifecycle.onQuit(async () => Promise.reject(new Error('broken later')));
  lifecycle.onQuit(step('second'));
  lifecycle.onFlush(async () => {
    step('flush begins')();
    await new Promise((resolve) => setTimeout(resolve, 20));
    step('flush ends')();
    throw new Error('server unreachable');
  });
  lifecycle.onFlush(step('other flush'));
  lifecycle.onEnd(step('log'));

  await Promise.all([lifecycle.quit(), lifecycle.quit(), lifecycle.quitNow()]);
  expect(steps).toEqual(['first', 'second', 'flush begins', 'other flush', 'flush ends', 'windows', 'runtime', 'log', 'exit']);
});

it('changes nothing when the user takes the quit back, and asks only once at a time', async () => {
  const mayQuit = vi.fn(async () => false);
  const { lifecycle, steps, step } = setUp(mayQuit);
  lifecycle.onQuit(step('first'));
  await Promise.all([lifecycle.quit(), lifecycle.quit()]);
  expect([steps, lifecycle.isQuitting, mayQuit.mock.calls.length]).toEqual([[], false, 1]);
  await lifecycle.quitNow();
  expect(steps).toEqual(['first', 'windows', 'exit']);
});

it('asks nobody for a quit of its own accord, and waits where somebody is being asked', async () => {
  let answer = (_: boolean) => {};
  const { lifecycle } = setUp((mayAsk) => (mayAsk ? new Promise((resolve) => (answer = resolve)) : Promise.resolve(true)));
  expect(await lifecycle.mayQuitUnasked()).toBe(true);
  const asked = lifecycle.mayQuit();
  expect(await lifecycle.mayQuitUnasked()).toBe(false);
  answer(false);
  expect(await asked).toBe(false);
});

it('releases at once what starts while the application quits', async () => {
  const { lifecycle, steps, step } = setUp();
  lifecycle.onFlush(() => lifecycle.onQuit(step('late')));
  await lifecycle.quitNow();
  expect(steps).toEqual(['late', 'windows', 'exit']);
});

it('quits also when a step never ends', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const { lifecycle, steps } = setUp();
  const waiting = new Promise<void>((resolve) => {
    lifecycle.onFlush(() => {
      setImmediate(resolve);
      return new Promise(() => {});
    });
  });
  const quit = lifecycle.quitNow();
  await waiting;
  await vi.advanceTimersByTimeAsync(20_000);
  await quit;
  vi.useRealTimers();
  expect(steps).toEqual(['windows', 'exit']);
});
