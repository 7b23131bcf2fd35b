import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createZeluServerSdk } from '../sdk.ts';
import type { EventStreamOptions } from './events.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const frame = (seq: number, event = 'message') => `event: ${event}\ndata: {"seq":${seq}}\n\n`;

/** Follows the events of a server that answers one connection after another; a text is a body that ends. */
function follow(answers: (string | Response | Error)[], options: EventStreamOptions = {}) {
  const told: unknown[] = [];
  const requests: { readonly at: number; readonly body: object }[] = [];
  const start = Date.now();
  const fetch = async (_url: string, { body, signal }: RequestInit) => {
    signal?.throwIfAborted();
    requests.push({ at: Date.now() - start, body: JSON.parse(String(body)) });
    const answer = answers.shift() ?? new Response(new ReadableStream());
    if (answer instanceof Error) throw answer;
    return answer instanceof Response ? answer : new Response(answer);
  };
  const { events } = createZeluServerSdk({ baseUrl: 'http://agent.test', fetch });
  const { stop } = events.stream({
    onEvent: ({ seq }) => told.push(seq),
    onPush: ({ seq }) => told.push(`push ${seq}`),
    onGap: ({ expectedSeq, actualSeq }) => told.push(`gap ${expectedSeq}-${actualSeq}`),
    onError: ({ message }) => told.push(message),
    ...options,
  });
  return { told, requests, stop };
}

/** A store that takes its time, as one on a disk does. */
function slowStore(seq?: number) {
  const wait = () => new Promise((resolve) => setTimeout(resolve, 10));
  return {
    get: () => wait().then(() => seq),
    set: async (next: number) => {
      await wait();
      seq = next;
    },
  };
}

it('goes on where it stopped: each event once, in order, and told of what is missing', async () => {
  const { told, requests, stop } = follow(
    [frame(40) + frame(41) + frame(42) + frame(43, 'push') + frame(46) + frame(47, 'other'), frame(46) + frame(47)],
    { cursorStore: slowStore(41), modules: ['todo'] },
  );
  await vi.advanceTimersByTimeAsync(3000);
  expect(told).toEqual([42, 'push 43', 'gap 44-46', 46, 47]);
  expect(requests.map(({ body }) => body)).toEqual([41, 46, 47].map((since) => ({ since, modules: ['todo'], replay_limit: 500 })));
  stop();
});

it('reads the cursor for a new connection only when the events of a broken one are handled', async () => {
  const text = new TextEncoder().encode(frame(1) + frame(2) + frame(3));
  let sent = false;
  const breaking = new ReadableStream({
    pull: (body) => {
      if (sent) body.error(new Error('line broken'));
      else body.enqueue(text);
      sent = true;
    },
  });
  const { told, requests, stop } = follow([new Response(breaking), frame(3) + frame(4)], {
    cursorStore: slowStore(),
    initialReconnectDelayMs: 1,
  });
  await vi.advanceTimersByTimeAsync(500);
  expect(told).toEqual(['line broken', 1, 2, 3, 4]);
  expect(requests[1]?.body).toMatchObject({ since: 3 });
  stop();
});

it('hands on every event where nothing keeps their numbers', async () => {
  const { told, requests, stop } = follow([frame(5) + frame(5) + frame(9)]);
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toEqual([5, 5, 9]);
  expect(requests[0]?.body).toEqual({ modules: [], replay_limit: 500 });
  stop();
});

it('waits longer after each failed connection, and anew after one that opened', async () => {
  const lost = () => new Error('lost');
  const onOpen = vi.fn();
  const answers = [lost(), new Response(null, { status: 502 }), lost(), lost(), lost(), lost(), lost(), '', lost()];
  const { told, requests, stop } = follow(answers, { onOpen });
  await vi.advanceTimersByTimeAsync(200_000);
  const waits = requests.slice(1).map(({ at }, index) => (at - (requests[index]?.at ?? 0)) / 1000);
  expect(waits).toEqual([1, 2, 4, 8, 16, 30, 30, 1, 2]);
  expect(told.slice(0, 3)).toEqual(['lost', 'SSE request failed with HTTP 502', 'lost']);
  expect(onOpen).toHaveBeenCalledTimes(2);
  stop();
});

it('reports an event that fails and goes on with the next', async () => {
  const onEvent = vi.fn(async ({ seq }: { seq: number }) => {
    if (seq === 1) throw 'no room';
  });
  const { told, requests, stop } = follow([`${frame(1)}data: {\n\ndata: {}\n\n${frame(2)}`], { onEvent, cursorStore: slowStore() });
  await vi.advanceTimersByTimeAsync(1500);
  expect(told).toEqual(['no room', expect.stringContaining('JSON'), 'An event has no number']);
  expect(onEvent).toHaveBeenCalledTimes(2);
  expect(requests[1]?.body).toMatchObject({ since: 2 });
  stop();
});

it.each<[when: string, answer: string | Response | Error, options: EventStreamOptions]>([
  ['it reads', new Response(new ReadableStream()), { timeoutMs: 500 }],
  ['it waits to connect again', '', {}],
])('ends without a word when stopped while %s', async (_, answer, options) => {
  const { told, requests, stop } = follow([answer], options);
  await vi.advanceTimersByTimeAsync(600);
  stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([told, requests.length, vi.getTimerCount()]).toEqual([[], 1, 0]);
});

it('connects only once where asked to', async () => {
  const { requests } = follow([''], { reconnect: false });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toHaveLength(1);
});
