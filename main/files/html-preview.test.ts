import { expect, it, vi } from 'vitest';
import type { ServePreview } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { createSignedPreviewUrl, registerHtmlPreviewProtocol, resourceIdFromSignedUrl } from './html-preview.ts';

const key = new Uint8Array(32).fill(7);
const ID = 'a1b2c3d4e5';
const address = createSignedPreviewUrl(ID, key);

it('takes back an address that it has made, and no other', () => {
  expect(address).toMatch(/^http:\/\/zelu-preview\.localhost\/a1b2c3d4e5\?signature=[\w-]{43}$/);
  expect(resourceIdFromSignedUrl(address, key)).toBe(ID);
  const others = {
    'another file': address.replace(ID, 'a1b2c3d4e6'),
    'another run': createSignedPreviewUrl(ID, new Uint8Array(32)),
    'a signature that lacks a sign': address.slice(0, -1),
    'a longer signature': `${address}a`,
    'no signature': address.replace(/\?.*/, ''),
    'a second parameter': `${address}&a=b`,
    'the parameter twice': `${address}&${address.split('?')[1]}`,
    'another name of the parameter': address.replace('signature', 'sign'),
    'another host': address.replace('zelu-preview', 'app.zelu'),
    'a port': address.replace('localhost', 'localhost:81'),
    'a user': address.replace('//', '//user@'),
    'a folder': address.replace(ID, `${ID}/`),
    'no address': 'no address',
  };
  const taken = Object.entries(others).filter(([, other]) => resourceIdFromSignedUrl(other, key) !== undefined);
  expect(taken).toEqual([]);
});

function setUp({ isConnected = true, token = 'token' as string | null } = {}) {
  const asked = new Map<string, (payload: unknown) => Promise<{ ok: boolean; url: string }>>();
  let serve: ServePreview = vi.fn();
  const downloadResource = vi.fn(({ resourceId }, listener) => {
    const data = Buffer.from(`\uFEFF<p>${resourceId}`);
    listener({ type: 'message', value: { data, error: 0, errorMessage: '', contentType: 'text/plain', done: true } });
    return () => {};
  });
  registerHtmlPreviewProtocol(
    { handle: (request: string, handler: never) => asked.set(request, handler) } as unknown as RequestRegistry,
    { getAccessToken: async () => token },
    isConnected ? ({ resource: { downloadResource } } as never) : undefined,
    { servePreviews: (given) => (serve = given) },
  );
  const load = (url: string, method = 'GET') => serve({ url, method, signal: new AbortController().signal });
  const ask = async (resourceId: unknown) => (await asked.get('resource.previewHtml')?.({ resourceId })) as { url: string };
  const askForPdf = async (name: string) => (await asked.get('resource.previewPdf')?.({ resourceId: ID, name })) as { url: string };
  return { ask, askForPdf, load, downloadResource };
}

it('hands out the address of a file, and the file at that address as HTML', async () => {
  const { ask, load, downloadResource } = setUp();
  const { url } = await ask(` ${ID} `);
  const document = await load(url);
  expect(document?.headers).toMatchObject({ 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' });
  expect(document?.content).toMatch(/^<script>.*<\/script><p>a1b2c3d4e5$/s);
  expect([await load(url, 'POST'), await load(address)]).toEqual([undefined, undefined]);
  expect(downloadResource).toHaveBeenCalledTimes(1);
});

it('hands out a PDF under its name, whatever it holds', async () => {
  const { askForPdf, load } = setUp();
  const { url } = await askForPdf('Offer/May? 50%.pdf');
  expect(url).toMatch(/\/Offer%2FMay%3F%2050%25\.pdf\?signature=/);
  const document = await load(url);
  expect(document?.headers).toMatchObject({ 'Content-Type': 'application/pdf', 'X-Content-Type-Options': 'nosniff' });
  expect(Buffer.from(document?.content ?? '').toString()).toContain(ID);
  expect(await load(url.replace(ID, 'a1b2c3d4e6'))).toBeUndefined();
});

it.each([
  ['preview-failed', 'a-b2c3d4e5', {}],
  ['preview-failed', `${ID}f`, {}],
  ['preview-failed', 1234567890, { isConnected: false }],
  ['not-configured', ID, { isConnected: false, token: null }],
  ['signed-out', ID, { token: null }],
])('answers "%s" for %s with %o', async (reason, id, circumstances) => {
  expect(await setUp(circumstances).ask(id)).toMatchObject({ ok: false, reason });
});
