import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, it } from 'vitest';
import { SECRET_HEADER } from '../../common/gateway.ts';
import { ServiceContext } from '../context.ts';
import { features } from '../features.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-pictures-'));
const context = new ServiceContext({ directory, secret: 'secret', origin: '' });
for (const feature of features) feature(context);
const { identity, api } = context;
const { account } = identity.accounts.enter({ email: 'ada@example.com' }, 'email');
const { session } = identity.sessions.open(account, 'email', {});
const listen = () => new Promise<void>((resolve) => api.http.listen(0, '127.0.0.1', resolve));
const portOf = () => (api.http.address() as AddressInfo).port;

afterAll(() => {
  api.http.close();
  context.close();
  rmSync(directory, { recursive: true });
});

async function ask(path: string, body?: FormData | object) {
  const headers = { [SECRET_HEADER]: 'secret', Authorization: `Bearer ${identity.sessions.accessToken(session, '')}` };
  const content = body instanceof FormData ? body : body && JSON.stringify(body);
  const response = await fetch(`http://127.0.0.1:${portOf()}${path}`, { method: body ? 'POST' : 'GET', headers, body: content });
  return (await response.json()) as { code: number; data: Record<string, string> };
}

function upload(content: Uint8Array<ArrayBuffer>) {
  const form = new FormData();
  form.append('file', new File([content], 'me.png', { type: 'image/png' }));
  return ask('/upload/image', form);
}

const photo = async () =>
  new Uint8Array(
    await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
      .png()
      .toBuffer(),
  );
const nameIn = (address = '') => address.split('/').at(-1) ?? '';

it("shows a user's photo wherever the service listens, and forgets the one before", async () => {
  await listen();
  const first = (await upload(await photo())).data.url;
  await ask('/user/edit', { avatar: first });
  const second = (await upload(await photo())).data.url;
  await ask('/user/edit', { avatar: second, nickname: 'Ada' });
  expect([first, second].map((url) => identity.pictures.find(nameIn(url)) !== undefined)).toEqual([false, true]);
  const port = portOf();
  await new Promise((resolve) => api.http.close(resolve));
  await listen();
  expect((await ask('/user/info')).data.avatar).toBe(second?.replace(String(port), String(portOf())));
});

it('takes nothing for a photo that is none', async () => {
  expect(await upload(new TextEncoder().encode('<svg/>'))).toMatchObject({ code: 40001 });
});
