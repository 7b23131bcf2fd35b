import { afterEach, expect, it, vi } from 'vitest';
import {
  confirm,
  dismissActiveAlert,
  dismissAllAlerts,
  getActiveAlert,
  isZeluAlertActionTimeoutError,
  promptText,
  runActionWithTimeout,
  subscribeAlert,
} from './alert-queue.ts';

afterEach(dismissAllAlerts);

it('shows the oldest question, and removes only the one that is meant', () => {
  void confirm({ title: 'First' });
  void promptText({ title: 'Second' });
  const first = getActiveAlert();
  dismissActiveAlert(first!.id + 1);
  expect(getActiveAlert()).toBe(first);
  dismissActiveAlert(first!.id);
  expect(getActiveAlert()?.title).toBe('Second');
});

it('answers all waiting questions in order when it is emptied, and tells its listeners once', async () => {
  const answers: unknown[] = [];
  for (const ask of [confirm, promptText, confirm]) void ask({ title: 'Sure?' }).then((answer) => answers.push(answer));
  const listener = vi.fn();
  const stop = subscribeAlert(listener);
  dismissAllAlerts();
  stop();
  await Promise.resolve();
  expect([answers, listener.mock.calls.length, getActiveAlert()]).toEqual([[false, null, false], 1, null]);
});

it('waits for an action without end, or gives up after the time-out while the action runs on', async () => {
  vi.useFakeTimers();
  const action = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, 1000)));
  const outcomes = Promise.allSettled([
    runActionWithTimeout(action),
    runActionWithTimeout(action, 0),
    runActionWithTimeout(action, 999, 'Too slow'),
    runActionWithTimeout(action, 1001),
    runActionWithTimeout(() => {
      throw new Error('At once');
    }, 10),
  ]);
  await vi.advanceTimersByTimeAsync(1001);
  vi.useRealTimers();
  expect((await outcomes).map((each) => (each.status === 'rejected' ? each.reason.message : each.status))).toEqual([
    'fulfilled',
    'fulfilled',
    'Too slow',
    'fulfilled',
    'At once',
  ]);
  expect([new Error('x'), null, { name: 'ZeluAlertActionTimeoutError' }].map(isZeluAlertActionTimeoutError)).toEqual([false, false, true]);
});
