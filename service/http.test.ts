import { once } from 'node:events';
import { type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { object } from 'valibot';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { SECRET_HEADER } from '../common/gateway.ts';
import { ERROR_UNAUTHORIZED } from '../common/server/errors.ts';
import { ProtocolAnswer, type SendEvent } from './answers.ts';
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
  .onProgram('POST /tools', ({ body }) => new ProtocolAnswer(201, body, { Allow: 'POST' }))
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

it('answers every program on this computer where it may ask, but no web page', async () => {
  const body = new URLSearchParams({ code: 'a b' });
  const answer = await fetch(`${address}/tools`, { method: 'POST', body });
  expect([answer.status, answer.headers.get('allow'), await answer.json()]).toEqual([201, 'POST', { code: 'a b' }]);

  const statusFor = async (headers: OutgoingHttpHeaders, path = '/tools') => {
    const asked = request(address + path, { method: 'POST', headers }).end();
    const [{ statusCode }] = (await once(asked, 'response')) as [IncomingMessage];
    return statusCode;
  };
  const refused = [{ origin: 'http://app.zelu.localhost' }, { origin: 'null' }, { host: 'attacker.example' }];
  expect(await Promise.all(refused.map((headers) => statusFor(headers)))).toEqual([403, 403, 403]);
  expect(await statusFor({}, '/files/add')).toBe(403);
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
