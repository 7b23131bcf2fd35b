import { expect, it, vi } from 'vitest';
import { HttpClient, type HttpClientOptions, type TokenProvider } from './http-client.ts';

const json = (body: unknown, status = 200, headers = {}) =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json', ...headers } });
const ok = (data: unknown) => json({ code: 0, message: '', data });
const refused = () => json({ code: 20001, message: 'sign in again', data: null }, 401);

/** A client whose requests get the given answers, one after another. */
function clientWith(answers: (Response | Error)[], options: Partial<HttpClientOptions> = {}) {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => {
    const answer = answers.shift();
    if (!answer || answer instanceof Error) throw answer;
    return answer;
  });
  const client = new HttpClient({ baseUrl: 'http://agent.test/', fetch, ...options });
  const sent = (index = 0) => {
    const [url, { headers, ...init }] = fetch.mock.calls[index] as [string, RequestInit];
    return { url, ...init, headers: Object.fromEntries(new Headers(headers)) };
  };
  return { client, fetch, sent };
}

const tokens = (fresh: string | null = 'new') => ({
  getAccessToken: vi.fn(() => 'old'),
  refreshAccessToken: vi.fn(async (_refused?: string) => fresh),
  onAuthFailure: vi.fn(),
});

it('sends JSON with token and client information, and lets the caller replace headers', async () => {
  const { client, sent } = clientWith([ok([1]), ok(null)], {
    tokenProvider: tokens(),
    clientInfo: () => ({ device_name: 'Zoës 桌面' }),
  });
  expect(await client.post('agent/x')).toEqual([1]);
  expect(sent()).toMatchObject({
    url: 'http://agent.test/agent/x',
    method: 'POST',
    body: '{}',
    headers: {
      accept: 'application/json',
      'content-type': 'application/json',
      authorization: 'Bearer old',
      'zelu-client-info': '{"device_name":"Zo\\u00ebs \\u684c\\u9762"}',
    },
  });
  await client.get('/agent/y?a=0', { a: null, b: [1, null, 2], c: true, d: [] }, { headers: { Authorization: 'Basic x' } });
  expect(sent(1)).toMatchObject({
    url: 'http://agent.test/agent/y?a=0&b=1&b=2&c=true',
    headers: { authorization: 'Basic x', 'content-type': 'application/json' },
  });
});

it('leaves the content type of a form to the transport', async () => {
  const { client, sent } = clientWith([ok(null)]);
  await client.postMultipart('/upload', new FormData());
  expect(sent().headers).not.toHaveProperty('content-type');
});

it.each<[string, Response, object]>([
  [
    'a refusal at status 200',
    json({ code: 7, message: 'no', data: { why: 1 } }),
    { code: 7, message: 'no', status: 200, data: { why: 1 } },
  ],
  [
    'an error status, with the whole body',
    json({ code: 3, message: 'no' }, 400),
    { code: 3, status: 400, data: { code: 3, message: 'no' } },
  ],
  ['a success code behind an error status', json({ code: 0, message: '' }, 500), { code: 0, status: 500 }],
  ['a failure that is no JSON', new Response('bad gateway', { status: 502 }), { code: -1, status: 502, data: 'bad gateway' }],
  [
    'a 401 that can not be read',
    new Response('{', { status: 401, headers: { 'Content-Type': 'application/json' } }),
    { code: 10004, status: 401 },
  ],
  ['the time to wait', json({ code: 9, message: 'slow down' }, 429, { 'Retry-After': '12' }), { code: 9, retryAfter: '12' }],
])('fails with %s', async (_, answer, expected) => {
  await expect(clientWith([answer]).client.post('/x')).rejects.toMatchObject({ name: 'ZeluApiError', ...expected });
});

it('hands on the failure of the transport, and a body of another form', async () => {
  const lost = new TypeError('no connection');
  const { client } = clientWith([lost, json({ items: [] })]);
  await expect(client.post('/x')).rejects.toBe(lost);
  expect(await client.post('/x')).toEqual({ items: [] });
});

it('refreshes a refused token once, naming it, and repeats the request', async () => {
  const tokenProvider = tokens();
  const { client, sent, fetch } = clientWith([refused(), ok('there')], { tokenProvider });
  expect(await client.post('/agent/x', { a: 1 })).toBe('there');
  expect(tokenProvider.refreshAccessToken.mock.calls).toEqual([['old']]);
  expect(sent(1)).toMatchObject({ body: '{"a":1}', headers: { authorization: 'Bearer new' } });
  expect(fetch).toHaveBeenCalledTimes(2);
});

it.each<[string, string, TokenProvider & { onAuthFailure: ReturnType<typeof vi.fn> }, number, number]>([
  ['there is no new token', '/agent/x', tokens(null), 1, 0],
  ['the new one is refused too', '/agent/x', tokens(), 2, 1],
  ['nobody was signed in when it was sent', '/agent/x', { ...tokens(), getAccessToken: () => null }, 1, 0],
  ['the request is itself a sign-in', '/user/login_email', tokens(), 1, 0],
  ['the request is itself a refresh', '/auth/refresh', tokens(), 1, 0],
])('fails when %s', async (_, path, tokenProvider, requests, reports) => {
  const { client, fetch } = clientWith([refused(), refused()], { tokenProvider });
  await expect(client.post(path)).rejects.toMatchObject({ code: 20001, status: 401 });
  expect(fetch).toHaveBeenCalledTimes(requests);
  expect(tokenProvider.onAuthFailure).toHaveBeenCalledTimes(reports);
});

it('hands back a raw answer with its body unread, refused or not', async () => {
  const tokenProvider = tokens();
  const { client, sent } = clientWith([json({ code: 10004, message: 'expired' }), refused(), json({ code: 5, message: 'no' }, 500)], {
    tokenProvider,
  });
  const response = await client.stream('/agent-s/events');
  expect([response.status, response.bodyUsed, await response.json()]).toEqual([
    401,
    false,
    { code: 20001, message: 'sign in again', data: null },
  ]);
  expect(sent().headers).toMatchObject({ accept: 'text/event-stream', 'cache-control': 'no-cache' });
  expect(tokenProvider.refreshAccessToken).toHaveBeenCalledOnce();
  expect(await (await client.getRaw('/agent/x')).json()).toEqual({ code: 5, message: 'no' });
});

it('answers a file as a blob, and JSON in its place as a failure', async () => {
  const { client } = clientWith([new Response(Uint8Array.of(1, 2)), json({ code: 4, message: 'gone' }), ok(null)]);
  expect((await client.postBinary('/file')).size).toBe(2);
  await expect(client.postBinary('/file')).rejects.toMatchObject({ code: 4, message: 'gone' });
  await expect(client.postBinary('/file')).rejects.toMatchObject({ code: -1, message: 'Expected a binary response' });
});

it('spans both requests and the refresh with one time-out', async () => {
  vi.useFakeTimers();
  const signals: (AbortSignal | null | undefined)[] = [];
  const client = new HttpClient({
    baseUrl: 'http://agent.test',
    tokenProvider: tokens(),
    fetch: async (_, { signal }) => {
      signals.push(signal);
      await vi.advanceTimersByTimeAsync(60);
      signal?.throwIfAborted();
      return refused();
    },
  });
  await expect(client.post('/x', {}, { timeoutMs: 100 })).rejects.toMatchObject({ name: 'AbortError' });
  expect(signals[0]).toBe(signals[1]);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
