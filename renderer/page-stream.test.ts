import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { StreamPush } from '../common/bridge-result.ts';
import { PageStream } from './page-stream.ts';

const hub = vi.hoisted(() => ({ reconnect: () => {} }));
vi.mock('./server/event-hub.ts', () => ({
  getZeluEventHub: () => ({
    onReconnected(listener: () => void) {
      hub.reconnect = listener;
      return () => {
        hub.reconnect = () => {};
      };
    },
  }),
}));

const lost = vi.fn();
const batches = vi.fn();
const unsubscribe = vi.fn(async () => {});
const ids: string[] = [];
let push: (event: StreamPush<string>) => void;
let answer: () => Promise<never>;

const stream = () =>
  new PageStream<string>({
    listen(listener) {
      push = listener;
      return () => {};
    },
    subscribe(id) {
      ids.push(id);
      return answer();
    },
    unsubscribe,
    onBatch: batches,
    onLost: lost,
  });

const send = (batch: string, subscriptionId = ids.at(-1) ?? '') => push({ subscriptionId, type: 'batch', batch });
const fail = () => push({ subscriptionId: ids.at(-1) ?? '', type: 'failed', message: 'gone' });

beforeEach(() => {
  vi.useFakeTimers();
  ids.length = 0;
  answer = async () => ({ ok: true }) as never;
});
afterEach(() => {
  vi.clearAllMocks();
  vi.useRealTimers();
});

it('opens a lost stream again at once, then after longer and longer, and at once when the line is back', async () => {
  const chat = stream();
  chat.open();
  send('a');
  send('b');
  send('c', 'other');
  answer = async () => ({ ok: false, reason: 'unavailable', message: 'no service' }) as never;
  fail();
  await vi.advanceTimersByTimeAsync(0);
  expect(ids).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(999);
  expect(ids).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(ids).toHaveLength(3);
  answer = async () => ({ ok: true }) as never;
  hub.reconnect();
  hub.reconnect();
  expect(ids).toHaveLength(4);
  expect(new Set(ids).size).toBe(4);
  send('d');
  expect(batches.mock.calls).toEqual([
    ['a', true],
    ['b', false],
    ['d', true],
  ]);
  expect(lost.mock.calls).toEqual([['gone'], ['no service'], ['no service']]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ids).toHaveLength(4);
  chat.close();
});

it('doesn’t spin with a stream that ends as soon as it begins, and forgives one that has lasted', async () => {
  const chat = stream();
  chat.open();
  for (let round = 0; round < 5; round++) {
    send('a');
    fail();
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(ids.length).toBeLessThan(5);
  await vi.advanceTimersByTimeAsync(60_000);
  const opened = ids.length;
  fail();
  await vi.advanceTimersByTimeAsync(0);
  expect(ids).toHaveLength(opened + 1);
  chat.close();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ids).toHaveLength(opened + 1);
  expect(unsubscribe).toHaveBeenLastCalledWith(ids.at(-1));
});
