import { expect, it, vi } from 'vitest';
import { consumeSse, type EventStreamMessage, isStaleStreamError } from './event-stream.ts';

/** An answer whose body comes in these pieces. */
const answer = (...chunks: Uint8Array<ArrayBuffer>[]) =>
  new Response(
    new ReadableStream({
      start: (body) => {
        for (const chunk of chunks) body.enqueue(chunk);
        body.close();
      },
    }),
  );

async function read(response: Response): Promise<EventStreamMessage[]> {
  const messages: EventStreamMessage[] = [];
  await consumeSse(response, (message) => messages.push(message));
  return messages;
}

const data = (...texts: string[]) => texts.map((text) => ({ event: 'message', data: text, id: undefined }));

it.each<[what: string, body: string, messages: object[]]>([
  ['both separators', 'data: a\n\ndata: b\r\n\r\ndata: c\n\n', data('a', 'b', 'c')],
  ['separators that only look so', 'data: a\n\r\ndata: b\r\rdata: c\n\n', data('a\nb\r\rdata: c')],
  ['a frame that nothing ends', 'data: a\n\ndata: last', data('a', 'last')],
  ['white space at the end', 'data: a\n\n\n \r\n', data('a')],
  ['all fields', 'event: update\r\ndata: 1\r\ndata: 2\r\nretry: 9\r\nid: 7\r\n\r\n', [{ event: 'update', data: '1\n2', id: '7' }]],
  ['no field of an earlier frame', 'event: x\nid: 7\ndata: 1\n\nevent:\ndata: 2\n\n', [{ event: 'x', data: '1', id: '7' }, ...data('2')]],
  ['one space less', 'data:x\n\ndata: x\n\ndata:  x\n\ndata\n\n', data('x', 'x', ' x', '')],
  ['nothing without data', ': keep-alive\n\nevent: ping\n\nDATA: a\n\n', []],
  ['characters of several bytes', 'data: Zoë 桌面 🎧\n\n', data('Zoë 桌面 🎧')],
])('reads %s, wherever the body is cut', async (_, body, messages) => {
  const bytes = new TextEncoder().encode(body);
  expect(await read(answer(...Array.from(bytes, (byte) => Uint8Array.of(byte))))).toEqual(messages);
  for (let cut = 0; cut <= bytes.length; cut++) expect(await read(answer(bytes.slice(0, cut), bytes.slice(cut)))).toEqual(messages);
});

it('refuses what is no stream', async () => {
  await expect(read(new Response('data: a', { status: 503 }))).rejects.toThrow('SSE request failed with HTTP 503');
  await expect(read(new Response(null))).rejects.toThrow('SSE response does not expose a readable body');
});

it('gives up a silent stream, and none that speaks in time', async () => {
  vi.useFakeTimers();
  const cancel = vi.fn();
  let speak = () => {};
  const start = (body: ReadableStreamDefaultController) => {
    speak = () => body.enqueue(Uint8Array.of(10));
  };
  const reading = consumeSse(new Response(new ReadableStream({ start, cancel })), () => {}, { staleTimeoutMs: 10_000 });
  const failure = reading.catch((failure) => failure);
  for (let each = 0; each < 3; each++) {
    await vi.advanceTimersByTimeAsync(9000);
    speak();
  }
  await vi.advanceTimersByTimeAsync(9999);
  expect(cancel).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(isStaleStreamError(await failure)).toBe(true);
  expect(cancel).toHaveBeenCalledWith(await failure);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

it('closes the connection when its consumer fails or its reader is stopped', async () => {
  const cancel = vi.fn();
  const open = () => new Response(new ReadableStream({ start: (body) => body.enqueue(new TextEncoder().encode('data: a\n\n')), cancel }));
  const failure = new Error('full');
  const fail = () => {
    throw failure;
  };
  await expect(consumeSse(open(), fail)).rejects.toBe(failure);
  expect(cancel).toHaveBeenLastCalledWith(failure);
  const controller = new AbortController();
  await expect(consumeSse(open(), () => controller.abort(), { signal: controller.signal })).rejects.toThrow('aborted');
  expect(cancel).toHaveBeenCalledTimes(2);
});
