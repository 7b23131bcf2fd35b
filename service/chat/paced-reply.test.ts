import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PacedReply } from './paced-reply.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('hands out whole characters, and long texts faster', async () => {
  const texts: string[] = [];
  const reply = new PacedReply({ publish: ({ text }) => texts.push(text), pace: () => 1 });
  void reply.write('a😀b');
  await vi.advanceTimersByTimeAsync(200);
  expect(texts).toEqual(['a', 'a😀', 'a😀b']);

  let count = 0;
  const long = new PacedReply({ publish: () => void count++ });
  void long.write('x'.repeat(20_000));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(count).toBeLessThan(200);
  await long.end();
});

it('lets nobody wait once it has stopped, whatever they still write', async () => {
  const publish = vi.fn();
  const reply = new PacedReply({ publish });
  const waiting = reply.write('never read');
  reply.stop();
  await Promise.all([waiting, reply.write('more'), reply.show({ id: 'a', name: 'a', status: 'calling' }), reply.end(), reply.stopped]);
  expect([publish.mock.calls, reply.failure]).toEqual([[], undefined]);
});
