import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import type { ResourceDownloadChunk } from '../../common/services/resource/resource.ts';
import { downloadMethods } from './downloads.ts';

let close = () => {};
afterEach(() => close());

/** Downloads a file from a server that answers like this. The first token that it gets is an old one. */
async function download(answer: RequestListener, resourceId = 'r') {
  const server = createServer(answer);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  close = () => {
    server.closeAllConnections();
    server.close();
  };
  const { port } = server.address() as AddressInfo;
  const session = { accessToken: () => ({ error: 0, accessToken: 'old' }), refresh: async () => ({ error: 0, accessToken: 'new' }) };
  const methods = downloadMethods({ fetch, session: session as never, agentServer: () => `http://127.0.0.1:${port}` });
  const chunks: ResourceDownloadChunk[] = [];
  const ended = vi.fn();
  const stop = methods.downloadResource?.({ resourceId }, (chunk) => chunks.push(chunk), undefined, ended);
  return { chunks, ended: () => vi.waitFor(() => expect(ended).toHaveBeenCalled()), stop };
}

it('brings a file in chunks, with a fresh token where the old one is refused', async () => {
  const content = Buffer.alloc(700_000, 'zelu');
  const { chunks, ended } = await download(({ headers, url }, response) => {
    if (headers.authorization !== 'Bearer new') return void response.writeHead(401).end();
    expect(url).toBe('/agent/resource/..%2Fr');
    response.writeHead(200, { 'Content-Type': 'text/plain', 'Content-Length': content.length }).end(content);
  }, '../r');
  await ended();
  expect(Buffer.concat(chunks.map(({ data }) => data)).equals(content)).toBe(true);
  expect(Math.max(...chunks.map(({ data }) => data.length))).toBeLessThanOrEqual(262_144);
  expect(chunks[0]).toMatchObject({ offset: 0, totalSize: 700_000, contentType: 'text/plain', done: false });
  expect(chunks.at(-1)).toMatchObject({ offset: 700_000, done: true, contentType: '' });
});

it.each<[string, RequestListener, object]>([
  ['a missing file', (_, response) => response.writeHead(404).end('{"message":"gone"}'), { error: 3, errorMessage: 'gone' }],
  ['a refusal', (_, response) => response.writeHead(403).end(), { error: 5, errorMessage: '' }],
  ['a failing server', (_, response) => response.writeHead(500).end(), { error: 4 }],
  ['half a file', (_, response) => response.writeHead(200, { 'Content-Length': 9 }).write('half', () => response.destroy()), { error: 4 }],
])('tells %s as the last chunk', async (_, answer, chunk) => {
  const { chunks, ended } = await download(answer);
  await ended();
  expect(chunks.at(-1)).toMatchObject({ ...chunk, done: false });
});

it('closes its connection when the reader has enough', async () => {
  const closed = vi.fn();
  const { chunks, stop } = await download((_, response) => void response.on('close', closed).writeHead(200).write('begun'));
  await vi.waitFor(() => expect(chunks).toHaveLength(1));
  stop?.();
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
  expect(chunks).toHaveLength(1);
});
