import { beforeEach, expect, it, vi } from 'vitest';
import type { SignInState } from '../../common/sign-in.ts';
import { AgentCredentialBroker, parseCredential } from './credentials.ts';

const NOW = 1_000_000;
const later = Math.floor(Date.now() / 1000) + 3600;
const DATA = { api_key: 'key', base_url: 'https://models.test/v1//', expires_at: later, refresh_after: later - 60 };
const CREDENTIAL = { apiKey: 'key', baseUrl: 'https://models.test/v1/', userId: 7, expiresAt: later, refreshAfter: later - 60 };

let user: number | undefined;
let answers: [status: number, body?: object][];
let requests: Request[];

const broker = () =>
  new AgentCredentialBroker({
    auth: {
      getState: () => ({ userinfo: user === undefined ? null : { id: user } }) as SignInState,
      getAccessToken: async () => 'first',
      refreshAccessToken: async () => 'second',
    },
    apiBaseUrl: 'https://api.test/',
    fetch: async (input, init) => {
      requests.push(new Request(input, init));
      const [status, body = {}] = answers.shift() ?? [500];
      return Response.json(body, { status });
    },
  });

const ask = (from = broker()) => from.request(new AbortController().signal);

beforeEach(() => {
  [user, answers, requests] = [7, [[200, { code: 0, data: DATA }]], []];
  vi.spyOn(console, 'debug').mockImplementation(() => {});
});

it('gets a credential for the user, with a new token where the first is refused', async () => {
  answers.unshift([401]);
  expect(await ask()).toEqual(CREDENTIAL);
  expect(requests.map(({ url, headers }) => [url, headers.get('authorization')])).toEqual([
    ['https://api.test/llm/desktop_credential', 'Bearer first'],
    ['https://api.test/llm/desktop_credential', 'Bearer second'],
  ]);
});

it.each<[string, () => unknown]>([
  ['nobody is signed in', () => (user = undefined)],
  ['both tokens are refused', () => (answers = [[401], [401]])],
])('gives none when %s', async (_, prepare) => {
  prepare();
  expect(await ask()).toBeUndefined();
});

it('gives none to somebody who has signed in meanwhile', async () => {
  const asked = ask();
  user = 8;
  expect(await asked).toBeUndefined();
});

it('gives up what is under way when it is reset, and goes on with new requests', async () => {
  const one = broker();
  const asked = ask(one);
  one.reset();
  await expect(asked).rejects.toThrow('agent_credential_cancelled');
  expect(await ask(one)).toEqual(CREDENTIAL);
});

it('fails where the server does', async () => {
  answers = [[503]];
  await expect(ask()).rejects.toThrow('agent_credential_unavailable');
});

it.each<[string, object, string | undefined]>([
  ['a path without an end', { base_url: 'http://localhost:1/v1' }, undefined],
  ['an open address', { base_url: 'http://models.test/' }, 'agent_credential_base_url_invalid'],
  ['a password in the address', { base_url: 'https://a:b@models.test/' }, 'agent_credential_base_url_invalid'],
  ['a query', { base_url: 'https://models.test/?a=1' }, 'agent_credential_base_url_invalid'],
  ['no key', { api_key: '' }, 'agent_credential_invalid'],
  ['an end in the past', { expires_at: NOW / 1000, refresh_after: 1 }, 'agent_credential_invalid'],
  ['a renewal after the end', { refresh_after: later + 1 }, 'agent_credential_invalid'],
])('reads an answer with %s', (_, changes, failure) => {
  const read = () => parseCredential({ code: 0, data: { ...DATA, ...changes } }, 7, NOW).baseUrl;
  if (failure) expect(read).toThrow(failure);
  else expect(read()).toBe('http://localhost:1/v1/');
});
