import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { isStaleStreamError } from '../event-stream.ts';
import { createZeluServerSdk } from '../sdk.ts';
import type { ChatStreamOptions } from './chat.ts';

/** The runs that the server still answers. */
let open = 0;

/** Answers each run as its request wants it: the events of `say`, and then the end, silence or a broken line. */
const server = createServer(async (request, response) => {
  const { say, end, status = 200 } = JSON.parse(Buffer.concat(await request.toArray()).toString());
  open++;
  response.on('close', () => open--);
  response.writeHead(status, { 'Content-Type': 'text/event-stream' });
  for (const event of say) response.write(`event: any\ndata: ${event}\n\n`);
  ENDS[end as keyof typeof ENDS](response);
});
const ENDS = {
  whole: (response: ServerResponse) => response.end(),
  none: () => {},
  broken: (response: ServerResponse) => response.socket?.end(),
};

let baseUrl: string;
beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

/** Runs a chat and notes what its caller is told, in order. */
async function run(request: object, options: ChatStreamOptions = {}) {
  const told: unknown[] = [];
  const onError = vi.fn();
  const { chat } = createZeluServerSdk({ baseUrl });
  const failure = await chat
    .stream(
      request,
      { onEvent: ({ type }) => told.push(type), onFinish: ({ type }) => told.push(`finish ${type}`), onError },
      { onOpen: () => told.push('open'), onRawEvent: (text) => told.push(text.length), ...options },
    )
    .catch((failure: Error) => failure);
  expect(onError.mock.calls).toEqual(failure ? [[failure]] : []);
  return { told, failure };
}

const TEXT = '{"type":"TEXT"}';
const FINISHED = '{"type":"RUN_FINISHED"}';
const HEARD = ['open', 15, 'TEXT'];
const HEARD_ALL = [...HEARD, 23, 'RUN_FINISHED', 'finish RUN_FINISHED'];

it.each<[what: string, request: object, options: ChatStreamOptions, told: unknown[], message: string | undefined]>([
  ['a whole run', { say: [TEXT, FINISHED], end: 'whole' }, {}, HEARD_ALL, undefined],
  ['a run that ends early', { say: [TEXT], end: 'whole' }, {}, HEARD, undefined],
  ['silence after the end of the run', { say: [TEXT, FINISHED], end: 'none' }, { staleTimeoutMs: 100 }, HEARD_ALL, undefined],
  ['a broken line after the end of the run', { say: [TEXT, FINISHED], end: 'broken' }, {}, HEARD_ALL, 'terminated'],
  ['a malformed event', { say: [TEXT, '{', TEXT], end: 'none' }, {}, [...HEARD, 1], 'JSON'],
  ['a refusal', { say: [], end: 'whole', status: 500 }, {}, ['open'], 'SSE request failed with HTTP 500'],
])('tells of %s', async (_, request, options, expected, message) => {
  const { told, failure } = await run(request, options);
  expect(told).toEqual(expected);
  if (message) expect((failure as Error).message).toContain(message);
  else expect(failure).toBeUndefined();
});

it('gives up a run that goes silent, and leaves no connection open', async () => {
  const { failure } = await run({ say: [TEXT], end: 'none' }, { staleTimeoutMs: 100 });
  expect(isStaleStreamError(failure)).toBe(true);
  const controller = new AbortController();
  const aborted = run({ say: [TEXT], end: 'none' }, { signal: controller.signal, timeoutMs: 5000, onRawEvent: () => controller.abort() });
  expect((await aborted).failure).toMatchObject({ name: 'AbortError' });
  await expect.poll(() => open).toBe(0);
});
