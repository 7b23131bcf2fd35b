/*
 * Tests how long notices last, in which order they stand and when their callbacks and listeners
 * run, by calling notify and reading the shared queue without rendering. Fake time moves the
 * countdowns on. The queue lives as long as the module, so a test must not leave notices or a
 * pause behind for the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type NotifyOptions, notify } from './notify.ts';
import { toastQueue } from './toast-queue.ts';

const titles = () => toastQueue.getSnapshot().map(({ content }) => content.title);

beforeEach(() => {
  // Countdown measures with performance.now() and waits with setTimeout, so both must be faked
  // together. Microtasks stay real, which the listener test relies on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
});
afterEach(() => {
  notify.dismiss();
  toastQueue.resumeAll();
  vi.useRealTimers();
});

const action = { label: 'Retry', onClick: () => {} };

// The 48 emojis have a length of 96 but count as 48 characters, which is not above the limit,
// hence 4000.
it.each<[string, string, NotifyOptions, number]>([
  ['an ordinary notice', 'Saved', {}, 4000],
  ['a title of 48 characters', '🙂'.repeat(48), {}, 4000],
  ['a title of 49 characters', 'a'.repeat(49), {}, 8000],
  ['a description of 97 characters', 'Saved', { description: 'a'.repeat(97) }, 8000],
  ['a notice with a button', 'Saved', { action }, 8000],
  ['a given duration', 'Saved', { action, duration: 5000 }, 5000],
])('closes %s in time', (_, title, options, timeout) => {
  const onDismiss = vi.fn();
  notify.success(title, { ...options, onDismiss });
  vi.advanceTimersByTime(timeout - 1);
  expect([titles().length, onDismiss.mock.calls.length]).toEqual([1, 0]);
  vi.advanceTimersByTime(1);
  expect([titles().length, onDismiss.mock.calls.length]).toEqual([0, 1]);
});

it('turns a loading notice, which never ends, into its result at the same place', () => {
  const onDismiss = vi.fn();
  notify.loading('Sending', { id: 'send', onDismiss });
  // Without a countdown this notice stays in front for the whole minute.
  notify.info('Other', { duration: 0 });
  vi.advanceTimersByTime(60_000);
  notify.success('Sent', { id: 'send' });
  expect(titles()).toEqual(['Other', 'Sent']);
  expect(onDismiss).not.toHaveBeenCalled();
});

it('counts only the notice in front down, and none while paused', () => {
  notify.info('First');
  vi.advanceTimersByTime(3000);
  notify.info('Second');
  vi.advanceTimersByTime(3999);
  expect(titles()).toEqual(['Second', 'First']);
  vi.advanceTimersByTime(1);
  expect(titles()).toEqual(['First']);
  toastQueue.pauseAll();
  vi.advanceTimersByTime(60_000);
  toastQueue.resumeAll();
  // First ran for 3000 ms before Second came in front, so 1000 of its 4000 ms are left.
  vi.advanceTimersByTime(999);
  expect(titles()).toEqual(['First']);
  vi.advanceTimersByTime(1);
  expect(titles()).toEqual([]);
});

it('goes on counting when a content with the same duration takes the place', () => {
  notify.info('Offline', { id: 'network' });
  vi.advanceTimersByTime(3000);
  notify.info('Still offline', { id: 'network' });
  // The countdown is kept because the timeout is equal: 3000 and 1000 ms use up its 4000.
  vi.advanceTimersByTime(1000);
  expect(titles()).toEqual([]);
});

it('tells its listeners once of all changes in one turn', async () => {
  const seen: unknown[] = [];
  const stop = toastQueue.subscribe(() => seen.push(titles()));
  notify.info('a');
  notify.dismiss(notify.info('b'));
  notify.info('c');
  // The queue's microtask was queued before this continuation, so the listener has run when the
  // test goes on. By then b has come and gone.
  await Promise.resolve();
  stop();
  expect(seen).toEqual([['c', 'a']]);
});

it('calls onDismiss after the change, and not when the queue is emptied or holds no such notice', () => {
  const onDismiss = vi.fn(() => expect(titles()).toEqual([]));
  const key = notify.info('Gone', { onDismiss });
  notify.dismiss(key);
  notify.dismiss(key);
  notify.info('Cleared', { onDismiss });
  notify.dismiss();
  expect(onDismiss).toHaveBeenCalledOnce();
});
