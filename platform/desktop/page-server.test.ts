import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { PageServer } from './page-server.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-pages-'));
const server = new PageServer(directory);
let port: number;

beforeAll(async () => {
  mkdirSync(join(directory, 'pages'));
  writeFileSync(join(directory, 'pages', 'index.html'), 'the page');
  mkdirSync(join(directory, 'pdf'));
  writeFileSync(join(directory, 'pdf', 'index.html'), 'the page of PDF files');
  writeFileSync(join(directory, 'secret.txt'), 'a secret');
  port = await server.listen();
});
afterAll(() => {
  server.close();
  rmSync(directory, { recursive: true });
});

/** Sends a request as it stands, which no HTTP client would do with all of these addresses. */
async function get(address: string, ...headers: string[]): Promise<{ status: number; body: string | undefined }> {
  const socket = connect(port, '127.0.0.1');
  socket.write([`GET ${address} HTTP/1.1`, 'Connection: close', ...headers, '', ''].join('\r\n'));
  const answer = await text(socket);
  return { status: Number(answer.split(' ')[1] ?? 0), body: answer.split('\r\n\r\n')[1] };
}

const HOST = 'Host: app.zelu.localhost';

it.each([
  ['its page', '/', [HOST], 200],
  ['its page to a page of its own', '/', [HOST, 'Origin: http://app.zelu.localhost'], 200],
  ['nothing to another page', '/', [HOST, 'Origin: http://evil.example'], 403],
  ['nothing under another name', '/', ['Host: 127.0.0.1'], 403],
  ['nothing outside its folder', '/../secret.txt', [HOST], 404],
  ['nothing outside its folder, however that is written', '/%2e%2e%2fsecret.txt', [HOST], 404],
  ['nothing at an address that can not be read', '//[', [HOST], 0],
])('gives %s', async (_, address, headers, status) => {
  expect((await get(address, ...headers)).status).toBe(status);
});

it('closes a file that its page no longer waits for', async () => {
  const file = join(directory, 'pages', 'film');
  writeFileSync(file, Buffer.alloc(2 ** 24));
  const socket = connect(port, '127.0.0.1');
  socket.write(`GET /film HTTP/1.1\r\n${HOST}\r\n\r\n`);
  await once(socket, 'data');
  const open = () => readdirSync('/proc/self/fd').filter((name) => linkOf(`/proc/self/fd/${name}`) === file);
  expect(open()).toHaveLength(1);
  socket.destroy();
  await expect.poll(open).toEqual([]);
});

function linkOf(path: string): string | undefined {
  try {
    return readlinkSync(path);
  } catch {
    return undefined; // It was closed meanwhile.
  }
}

it('gives previews only under a name of their own, and nothing where there is none', async () => {
  server.servePreview = async ({ method, url }) =>
    url.endsWith('/deck?a=b') ? { headers: { 'X-Frame': method }, content: url } : undefined;
  const preview = 'Host: zelu-preview.localhost';
  expect(await get('/deck?a=b', preview)).toMatchObject({
    status: 200,
    body: expect.stringContaining('http://zelu-preview.localhost/deck?a=b'),
  });
  expect((await get('/index.html', preview)).status).toBe(0);
  expect((await get('/deck?a=b', HOST)).status).toBe(404);
});

it('gives the page that draws PDF files under a name of its own', async () => {
  expect(await get('/', 'Host: zelu-pdf.localhost', 'Origin: null')).toEqual({ status: 200, body: 'the page of PDF files' });
  expect((await get('/%2e%2e%2fsecret.txt', 'Host: zelu-pdf.localhost')).status).toBe(404);
});

it('hands large bytes out once, and only for their own address', async () => {
  const { token } = server.bytes.offer(new TextEncoder().encode('large'));
  expect((await get('/~bytes/guess', HOST)).status).toBe(404);
  expect((await get(`/~bytes/${token}`, HOST)).body).toBe('large');
  expect((await get(`/~bytes/${token}`, HOST)).status).toBe(404);
});
