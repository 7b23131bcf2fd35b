import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { hostname } from 'node:os';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerWebPictureIpc } from './web-pictures.ts';

/** What was asked: of a proxy with the whole address, of a server near by with its path. */
const asked: IncomingMessage[] = [];
const answers: Record<string, (response: ServerResponse) => void> = {
  '/a.svg': (response) => response.writeHead(200, { 'Content-Type': 'image/svg+xml', 'Set-Cookie': 'a=b' }).end('<svg/>'),
  '/moved': (response) => response.writeHead(302, { Location: 'http://pictures.example/a.svg' }).end(),
  '/near': (response) => response.writeHead(302, { Location: `http://127.0.0.1:${port()}/a.svg` }).end(),
  '/gone': (response) => response.writeHead(404).end('<svg/>'),
  '/endless': (response) => {
    const write = () => void (!response.destroyed && response.write(Buffer.alloc(2 ** 20), write));
    write();
  },
};
const server = createServer((request, response) => {
  asked.push(request);
  answers[new URL(request.url ?? '', 'http://near.example').pathname]?.(response);
});
const port = () => (server.address() as AddressInfo).port;

type Fetch = (url: unknown) => Promise<{ ok: boolean }>;
function createFetch(): Fetch {
  let fetchPicture!: Fetch;
  const handle = (_: string, handler: Fetch) => (fetchPicture = handler);
  registerWebPictureIpc({ handle } as never as RequestRegistry);
  return fetchPicture;
}

beforeAll(async () => {
  for (const name of ['http_proxy', 'https_proxy', 'no_proxy']) for (const each of [name, name.toUpperCase()]) vi.stubEnv(each, undefined);
  server.listen(0);
  await once(server, 'listening');
});
afterAll(() => {
  vi.unstubAllEnvs();
  server.closeAllConnections();
  server.close();
});

it('asks no server near by, whatever its address looks like', async () => {
  const fetchPicture = createFetch();
  const hosts = ['127.0.0.1', '0x7f.1', '0', '[::1]', '[::ffff:127.0.0.1]', 'localhost', 'localhost.', 'router.localhost', hostname()];
  for (const host of hosts) expect([host, await fetchPicture(`http://${host}:${port()}/a.svg`)]).toMatchObject([host, { ok: false }]);
  expect(asked).toEqual([]);
});

it('fetches a picture through the proxy of the system, and tells nothing of who asks', async () => {
  vi.stubEnv('http_proxy', `http://127.0.0.1:${port()}`);
  const fetchPicture = createFetch();
  const found = { ok: true, value: { data: Buffer.from('<svg/>'), contentType: 'image/svg+xml' } };
  expect(await fetchPicture('http://pictures.example/a.svg')).toEqual(found);
  expect(await fetchPicture('http://pictures.example/moved')).toEqual(found);
  expect(asked.map(({ url }) => url)).toEqual(['a.svg', 'moved', 'a.svg'].map((name) => `http://pictures.example/${name}`));
  const told = asked.flatMap(({ headers }) => Object.entries(headers).filter(([name]) => /cookie|referer/.test(name)));
  expect([told, JSON.stringify(asked.map(({ headers }) => headers)).match(/zelu/i)]).toEqual([[], null]);

  for (const name of ['near', 'gone', 'endless', 'file:///etc/hostname'])
    expect([name, await fetchPicture(new URL(name, 'http://pictures.example/').href)]).toMatchObject([name, { ok: false }]);
  expect(asked.map(({ url }) => url).filter((url) => url?.includes('127.0.0.1'))).toEqual([]);
});
