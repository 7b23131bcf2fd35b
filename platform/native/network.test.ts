import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { withDeadline } from '../deadline.ts';
import { createNetwork } from './network.ts';

const port = (server: Server) => (server.address() as AddressInfo).port;
const opened: string[] = [];
let target: Server;
let proxy: Server;

beforeAll(async () => {
  target = createServer(async (request, response) => {
    let body = '';
    for await (const chunk of request) body += chunk;
    response.end(JSON.stringify({ path: request.url, body, secret: request.headers['zelu-service-secret'] ?? null }));
  }).listen(0, '127.0.0.1');
  // Every tunnel ends at the one server there is.
  proxy = createServer().listen(0, '127.0.0.1');
  proxy.on('connect', ({ url }, client: Socket) => {
    opened.push(url ?? '');
    const server = connect(port(target), '127.0.0.1', () => {
      client.write('HTTP/1.1 200 OK\r\n\r\n');
      server.pipe(client).pipe(server);
    });
    server.on('error', () => client.destroy());
    client.on('error', () => server.destroy());
  });
  await Promise.all([once(target, 'listening'), once(proxy, 'listening')]);
  for (const name of ['HTTP_PROXY', 'HTTPS_PROXY', 'https_proxy', 'no_proxy', 'NO_PROXY']) vi.stubEnv(name, undefined);
  vi.stubEnv('http_proxy', `http://127.0.0.1:${port(proxy)}`);
});
afterAll(() => {
  vi.unstubAllEnvs();
  for (const server of [target, proxy]) server.closeAllConnections();
  target.close();
  proxy.close();
});

it('goes through the proxy of the system, but to this machine directly, and tells its secret to the local service alone', async () => {
  const { fetchWithSystemProxy } = createNetwork({ secret: 'word', addresses: [`http://127.0.0.1:${port(target)}/`] });
  const far = await fetchWithSystemProxy('http://servers.test/tasks', { method: 'POST', body: 'text' });
  expect(await far.json()).toEqual({ path: '/tasks', body: 'text', secret: null });
  expect(opened).toEqual(['servers.test:80']);

  const near = await fetchWithSystemProxy(new URL(`http://127.0.0.1:${port(target)}/near`));
  expect(await near.json()).toEqual({ path: '/near', body: '', secret: 'word' });
  expect(opened).toHaveLength(1);

  const stranger = createNetwork({ secret: 'word', addresses: ['http://127.0.0.1:4711/'] });
  const answer = await stranger.fetchWithSystemProxy(`http://127.0.0.1:${port(target)}/`);
  expect(await answer.json()).toMatchObject({ secret: null });
});

it.each(['its caller', 'a deadline'])('gives up a request that hangs when %s wants it, also after garbage was collected', async (who) => {
  const silent = createServer(() => {}).listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const cancel = new AbortController();
  const { fetchWithSystemProxy } = createNetwork({ secret: undefined, addresses: [] });
  const request = fetchWithSystemProxy(`http://127.0.0.1:${port(silent)}/`, {
    signal: who === 'a deadline' ? withDeadline(cancel.signal, 500) : cancel.signal,
  });
  await once(silent, 'request');
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
  if (who === 'its caller') cancel.abort();
  await expect(request).rejects.toThrow(/abort|too long/);
  silent.closeAllConnections();
  silent.close();
});
