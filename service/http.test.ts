import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { object } from 'valibot';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { SECRET_HEADER } from '../common/gateway.ts';
import { ERROR_UNAUTHORIZED } from '../common/server/errors.ts';
import type { SendEvent } from './answers.ts';
import { ApiFailure, ApiServer } from './http.ts';
import { file, requiredText } from './input.ts';

const stop = vi.fn();
let send: SendEvent = () => {};
let end = () => {};
let address = '';
const authenticate = vi.fn(() => ({ account: 1, session: 's' }));

const server = new ApiServer({
  secret: 'secret',
  origin: 'http://app.zelu.localhost',
  authenticate,
  onFailure: () => {},
})
  .on('POST /files/add', object({ file, title: requiredText }), async ({ body }) => ({ title: body.title, text: await body.file.text() }))
  .on('GET /files/list', () => ['a'])
  .on('GET /files/:id', ({ params }) => ({ bytes: Buffer.from(`contents of ${params.id}`), type: 'text/plain' }))
  .on('POST /events', () => ({
    follow: (sendEvent: SendEvent, endStream: () => void) => {
      send = sendEvent;
      end = endStream;
      return stop;
    },
  }));

beforeAll(async () => {
  await once(server.http.listen(0, '127.0.0.1'), 'listening');
  address = `http://127.0.0.1:${(server.http.address() as AddressInfo).port}`;
});
afterAll(() => server.http.close());

const ask = (path: string, init: RequestInit = {}) => fetch(address + path, { ...init, headers: { [SECRET_HEADER]: 'secret' } });

it('reads a form with a file', async () => {
  const body = new FormData();
  body.set('title', 'Notes');
  body.set('file', new File(['ö\n'], 'notes.txt'));
  expect(await (await ask('/files/add', { method: 'POST', body })).json()).toMatchObject({ data: { title: 'Notes', text: 'ö\n' } });
  body.set('file', 'only a text');
  expect(await (await ask('/files/add', { method: 'POST', body })).json()).toMatchObject({ message: '"file" is no file' });
});

it('refuses what comes from somebody who signs out while they send it', async () => {
  const body = new FormData();
  body.set('title', 'Notes');
  body.set('file', new File([], 'notes.txt'));
  authenticate.mockReturnValueOnce({ account: 1, session: 's' }).mockImplementationOnce(() => {
    throw new ApiFailure(ERROR_UNAUTHORIZED, 'sign in first', { status: 401 });
  });
  expect((await ask('/files/add', { method: 'POST', body })).status).toBe(401);
});

it('takes an id out of the path, where no route has that very name', async () => {
  const answer = await ask('/files/ab12');
  expect([answer.headers.get('content-type'), answer.headers.get('x-content-type-options')]).toEqual(['text/plain', 'nosniff']);
  expect(await answer.text()).toBe('contents of ab12');
  expect(await (await ask('/files/list')).json()).toMatchObject({ data: ['a'] });
  expect((await ask('/files/a%2Fb')).status).toBe(501);
});

it('keeps an answer open for events until either side ends it', async () => {
  const answer = await ask('/events', { method: 'POST' });
  send({ a: 1 });
  send('\n', 'push');
  end();
  send('too late');
  expect(await answer.text()).toBe('data: {"a":1}\n\nevent: push\ndata: "\\n"\n\n');
  await vi.waitFor(() => expect(stop).toHaveBeenCalledTimes(1));

  const second = await ask('/events', { method: 'POST' });
  await second.body?.cancel();
  await vi.waitFor(() => expect(stop).toHaveBeenCalledTimes(2));
});
