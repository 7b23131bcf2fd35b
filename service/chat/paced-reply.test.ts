import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type Draft, PacedReply } from './paced-reply.ts';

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

it('shows each step of a quick search before the first words, which come within half a second', async () => {
  const shown = new Set<string>();
  let words = 0;
  const start = Date.now();
  const publish = ({ text, tools }: Draft) => {
    if (text && !words) words = Date.now() - start;
    const last = tools.at(-1);
    if (!text && last?.status === 'calling') shown.add(last.id);
  };
  const reply = new PacedReply({ publish });
  const ids = ['a', 'b', 'c', 'd', 'e', 'f'];
  for (const id of ids) for (const status of ['calling', 'finish']) reply.show({ id, name: id, status });
  void reply.write('Found');
  const ended = reply.end().then(() => Date.now() - start);
  await vi.advanceTimersByTimeAsync(2000);
  expect([...shown]).toEqual(ids);
  expect(words).toBeLessThanOrEqual(500);
  expect(await ended).toBe(words);
});

it('lets nobody wait once it has stopped, whatever they still write', async () => {
  const publish = vi.fn();
  const reply = new PacedReply({ publish });
  const waiting = reply.write('never read');
  reply.stop();
  await Promise.all([waiting, reply.write('more'), reply.show({ id: 'a', name: 'a', status: 'calling' }), reply.end(), reply.stopped]);
  expect([publish.mock.calls, reply.failure]).toEqual([[], undefined]);
});
