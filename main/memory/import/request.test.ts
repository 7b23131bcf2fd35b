import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { createMemoryImportRequest } from './request.ts';

type Answer = (response: ServerResponse) => void;

/** What the server answers to each request in turn, and the tokens that came. */
let answers: Answer[] = [];
let tokens: (string | undefined)[] = [];
const server = createServer((request, response) => {
  tokens.push(request.headers.authorization);
  answers.shift()?.(response);
});
beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)));
beforeEach(() => {
  tokens = [];
});
afterAll(() => server.closeAllConnections());

const json =
  (body: object, status = 200): Answer =>
  (response) =>
    response.writeHead(status, { Location: '/elsewhere' }).end(JSON.stringify(body));
const done = json({ code: 0, data: { state: 'waiting' } });
const refused = json({ code: 10004 });

function ask(signal = new AbortController().signal, token: string | null = 'old') {
  const auth = { getAccessToken: async () => token, refreshAccessToken: async () => 'new' };
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  return createMemoryImportRequest(address, auth, () => undefined, fetch)('status', {}, signal);
}

it.each<[string, Answer[], object, number]>([
  ['data', [done], { state: 'waiting' }, 1],
  ['data after a refused token', [refused, done], { state: 'waiting' }, 2],
  ['data after the other refusal of a token', [json({}, 401), done], { state: 'waiting' }, 2],
  ['a token that is refused again', [refused, json({}, 401)], { status: 401, message: 'Zelu could not authenticate the import.' }, 2],
  ['a forbidden step', [json({}, 403)], { status: 401 }, 1],
  ['a refused step', [json({}, 422)], { status: 400 }, 1],
  ['a failure', [json({ code: 50000, data: {} })], { status: 502 }, 1],
  ['no record', [json({ code: 0, data: [] })], { status: 502 }, 1],
  ['a redirection', [json({}, 307)], { name: 'MemoryImportConnectionError' }, 1],
  ['a broken connection', [(response) => response.destroy()], { name: 'MemoryImportConnectionError' }, 1],
])('makes of %s what an import needs', async (_, given, outcome, count) => {
  answers = [...given];
  expect(await ask().catch((failure) => failure)).toMatchObject(outcome);
  expect(tokens).toEqual(['Bearer old', 'Bearer new'].slice(0, count));
});

it('asks nobody without a token, and tells a user who is signed in from one who is not', async () => {
  await expect(ask(undefined, null)).rejects.toMatchObject({ status: 401, message: 'Sign in to Zelu to import memory.' });
  await expect(ask(undefined, '')).rejects.toMatchObject({ name: 'MemoryImportConnectionError' });
  expect(tokens).toEqual([]);
});

it('takes no half answer for an empty one when it is cancelled', async () => {
  const controller = new AbortController();
  answers = [
    (response) => {
      response.writeHead(200).write('{"code":0,');
      setImmediate(() => controller.abort(new Error('Given up')));
    },
  ];
  await expect(ask(controller.signal)).rejects.toThrow('Given up');
});
