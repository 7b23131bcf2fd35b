import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { object } from 'valibot';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { SECRET_HEADER } from '../common/gateway.ts';
import { ApiServer } from './http.ts';
import { boolean, optionalBoolean, optionalInteger, optionalRecord, optionalText, requiredText } from './input.ts';

const Note = object({
  title: requiredText,
  text: optionalText,
  time: optionalInteger,
  pinned: optionalBoolean,
  rights: optionalRecord({ shared: boolean }),
});

const server = new ApiServer({
  secret: 'known',
  origin: 'http://app.test',
  authenticate: () => ({ account: 1, session: '' }),
  onFailure: () => {},
})
  .on('POST /note', Note, ({ body }) => body)
  .on('POST /large', object({}), () => 'taken', 3_000_000);

beforeAll(async () => {
  server.http.listen(0, '127.0.0.1');
  await once(server.http, 'listening');
});
afterAll(() => void server.http.close());

async function post(path: string, body: string) {
  const { port } = server.http.address() as AddressInfo;
  const response = await fetch(`http://127.0.0.1:${port}/${path}`, { method: 'POST', body, headers: { [SECRET_HEADER]: 'known' } });
  const { code, message, data } = (await response.json()) as Record<string, unknown>;
  return code === 0 ? data : `${code} ${message}`;
}

it.each<[string, unknown, unknown]>([
  ['what is named, without the rest', { title: ' a ', time: 5, other: 1 }, { title: 'a', time: 5 }],
  ['null for what may be absent', { title: 'a', text: null, pinned: null, rights: null }, { title: 'a', rights: null }],
  ['no record where one may be', { title: 'a', rights: 'all' }, { title: 'a' }],
  ['nothing', {}, '40001 "title" is missing'],
  ['only space', { title: ' ' }, '40001 "title" is missing'],
  ['a number for a text', { title: 5 }, '40001 "title" is no text'],
  ['a fraction', { title: 'a', time: 1.5 }, '40001 "time" is no integer'],
  ['a text for a number', { title: 'a', time: '5' }, '40001 "time" is no integer'],
  ['a wrong field within a record', { title: 'a', rights: { shared: 1 } }, '40001 "shared" is no boolean'],
])('takes or refuses the fields of a body: %s', async (_, body, answer) => {
  expect(await post('note', JSON.stringify(body))).toEqual(answer);
});

it('takes as much as the route allows', async () => {
  const body = JSON.stringify({ text: 'x'.repeat(2_000_000) });
  expect([await post('note', body), await post('large', body)]).toEqual(['40000 the request is too large', 'taken']);
  expect(await post('note', 'no record')).toBe('40000 the request is no JSON object');
});
