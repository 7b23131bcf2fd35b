import { expect, it, vi } from 'vitest';
import * as analytics from './analytics/analytics.ts';
import { subscribeAfterGuardedSnapshot, subscribeBeforeInitialSnapshot } from './pushed-values.ts';

const report = vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** A value of the main process that is pushed and answered by hand. */
function owner() {
  const log: string[] = [];
  let push = (_: string) => {};
  let answer = { resolve: (_: string) => {}, reject: (_: Error) => {} };
  const source = {
    getSnapshot() {
      log.push('ask');
      return new Promise<string>((resolve, reject) => {
        answer = { resolve, reject };
      });
    },
    subscribe(listener: typeof push) {
      log.push('listen');
      push = listener;
      return () => void log.push('leave');
    },
  };
  const accept = (value: string) => void log.push(value);
  return {
    log,
    source,
    accept,
    push: (value: string) => push(value),
    resolve: (value: string) => answer.resolve(value),
    fail: () => answer.reject(new Error('no')),
  };
}

it('listens before it asks, and takes every push for newer than the answer', async () => {
  const { log, source, accept, push, resolve } = owner();
  let isCurrent = false;
  const dispose = subscribeBeforeInitialSnapshot({ ...source, onValue: accept, onError: () => {}, isCurrent: () => isCurrent });
  push('for another');
  isCurrent = true;
  resolve('old');
  await settled();
  push('new');
  dispose();
  push('late');
  expect(log).toEqual(['listen', 'ask', 'new', 'leave']);
});

it('tells neither value nor failure after it was left', async () => {
  for (const settle of ['resolve', 'fail'] as const) {
    const { source, accept, log, ...value } = owner();
    subscribeBeforeInitialSnapshot({ ...source, onValue: accept, onError: () => accept('failed') })();
    value[settle]('old');
    await settled();
    expect(log).toEqual(['listen', 'ask', 'leave']);
  }
});

it('asks before it listens, and reports a failure that nobody waits for any more', async () => {
  const { log, source, accept, push, fail } = owner();
  const dispose = subscribeAfterGuardedSnapshot({ ...source, applySnapshot: accept, errorOrigin: 'mute' });
  push('new');
  dispose();
  fail();
  await settled();
  expect(log).toEqual(['ask', 'listen', 'new', 'leave']);
  expect(report).toHaveBeenCalledWith(expect.anything(), { error_origin: 'mute' });
});
