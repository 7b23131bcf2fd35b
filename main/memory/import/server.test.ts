import { request as send } from 'node:http';
import { afterEach, expect, it, vi } from 'vitest';
import type { JsonRecord } from '../../../common/loose-values.ts';
import { MemoryImportApiError } from './request.ts';
import { type ImportSessionHandle, LocalMemoryImportServer } from './server.ts';

const MAX_BODY_BYTES = 1024 * 1024;

/** Answers as the agent server does, for whichever import is asked about. */
const relayed = vi.fn(async (step: string, { batch_id }: JsonRecord): Promise<JsonRecord> => {
  if (step === 'submit') return { status: 'accepted', batch_id, state: 'processing' };
  return { batch_id, instructions: 'Go to {next_url}, only {next_url}.' };
});
const server = new LocalMemoryImportServer(relayed);

afterEach(() => {
  server.stop();
  relayed.mockClear();
  vi.useRealTimers();
});

interface Request {
  readonly method?: string;
  /** The whole target, or the step of the session. */
  readonly path?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: unknown;
}

/** With headers that `fetch` would set by itself. */
function ask({ port, token }: ImportSessionHandle, { method, path = 'start', headers, body }: Request = {}) {
  const target = path.startsWith('/') ? path : `/import/${path}?token=${token}`;
  const type = body === undefined ? {} : { 'Content-Type': 'application/json' };
  return new Promise<{ status?: number; text: string; headers: object }>((resolve, reject) => {
    const options = { host: '127.0.0.1', port, path: target, method: method ?? (body === undefined ? 'GET' : 'POST') };
    const outgoing = send({ ...options, headers: { ...type, ...headers } }, async (response) => {
      const chunks = await response.setEncoding('utf8').toArray();
      resolve({ status: response.statusCode, text: chunks.join(''), headers: response.headers });
    });
    outgoing.once('error', reject);
    outgoing.end(typeof body === 'string' ? body : JSON.stringify(body));
  });
}

const items = (...entries: unknown[]) => ({ path: 'manifest', body: { items: entries } });
const memories = (count: number) => items({ kind: 'memory', count });

it.each<[string, number, (session: ImportSessionHandle) => Request]>([
  ['another name of this computer', 403, ({ port }) => ({ headers: { Host: `localhost:${port}` } })],
  ['a web page, even with the token', 403, () => ({ headers: { Origin: 'http://127.0.0.1' } })],
  ['an unknown step, before it looks at the token', 404, () => ({ path: '/import/other?token=x' })],
  ['an address elsewhere', 404, ({ token }) => ({ path: `//elsewhere.test/import/start?token=${token}` })],
  ['an unknown token, before it looks at the method', 401, () => ({ path: '/import/start?token=x', method: 'POST' })],
  ['the wrong method', 405, () => ({ method: 'POST' })],
  ['a body that is no JSON by its type', 415, () => ({ ...memories(1), headers: { 'Content-Type': 'text/plain' } })],
  ['a body that is no JSON', 400, () => ({ path: 'manifest', body: '{' })],
  ['a list in place of an object', 400, () => ({ path: 'manifest', body: [] })],
  ['a body that is too large by one byte', 413, () => ({ path: 'submit', body: bodyOf(MAX_BODY_BYTES + 1) })],
  ['too many items', 400, () => items(...Array(51).fill({ kind: 'memory', count: 1 }))],
  ['an unknown kind', 400, () => items({ kind: 'files', count: 1 })],
  ['a count that is too high', 400, () => memories(100_001)],
  ['half a memory', 400, () => memories(2.5)],
  ['a negative count', 400, () => memories(-1)],
  ['a submission without content', 400, () => ({ path: 'submit', body: { complete: true } })],
])('refuses %s', async (_, status, request) => {
  const session = await server.createSession('codex');
  const answer = await ask(session, request(session));
  expect(answer).toMatchObject({ status, headers: { 'cache-control': 'no-store', connection: 'close' } });
  expect(JSON.parse(answer.text)).toEqual({ error: expect.any(String) });
  if (status === 405) expect(answer.headers).toMatchObject({ allow: 'GET' });
  expect(relayed).not.toHaveBeenCalled();
  expect(session.state).toBe('open');
});

/** A submission of so many bytes. */
const bodyOf = (bytes: number) => `{"content":"${'a'.repeat(bytes - '{"content":""}'.length)}"}`;

it('leads an agent through the three steps, and takes what it hands over once', async () => {
  const session = await server.createSession('claude_code');
  const { batchId, token, port } = session;
  const next = (step: string) => `http://127.0.0.1:${port}/import/${step}?token=${token}`;
  const start = await ask(session);
  expect(start).toMatchObject({ status: 200, text: `Go to ${next('manifest')}, only ${next('manifest')}.` });
  const type = { 'Content-Type': 'Application/JSON; charset=utf-8' };
  expect((await ask(session, { ...items(), headers: type })).text).toContain(next('submit'));

  relayed.mockResolvedValueOnce({ status: 'rejected', reason: 'too_long', max_chars: 5 });
  const submission = { path: 'submit', body: bodyOf(MAX_BODY_BYTES) };
  expect(JSON.parse((await ask(session, submission)).text)).toEqual({ status: 'rejected', reason: 'too_long', max_chars: 5 });
  expect(JSON.parse((await ask(session, submission)).text)).toEqual({ status: 'accepted', batch_id: batchId, state: 'processing' });
  expect(session.state).toBe('submitted');
  expect((await ask(session)).status).toBe(409);
  const from = { agent: 'claude_code', entry: 'memory' };
  expect(relayed.mock.calls.map(([step, body]) => [step, body])).toMatchObject([
    ['start', { batch_id: batchId, ...from }],
    ['manifest', { batch_id: batchId, items: [] }],
    ['submit', { method: 'agent', ...from }],
    ['submit', { method: 'agent', ...from }],
  ]);
});

it.each<[string, () => Promise<JsonRecord>, number, string]>([
  ['a refusal', () => Promise.reject(new MemoryImportApiError(400, 'No.')), 400, 'No.'],
  ['no connection', () => Promise.reject(new Error()), 502, 'Could not reach the Zelu server. Retry this step.'],
  ['an answer about another import', async () => ({ batch_id: 'other', instructions: '' }), 502, 'invalid import response'],
])('tells the agent of %s, and lets it try again', async (_, answer, status, message) => {
  const session = await server.createSession('codex');
  relayed.mockImplementationOnce(answer);
  const refused = await ask(session);
  expect([refused.status, refused.text]).toEqual([status, expect.stringContaining(message)]);
  expect((await ask(session)).status).toBe(200);
});

it('takes one step at a time, and none that the user has given up meanwhile', async () => {
  const session = await server.createSession('codex');
  let answer = (_: JsonRecord) => {};
  relayed.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const first = ask(session);
  await vi.waitFor(() => expect(session.state).toBe('receiving'));
  expect((await ask(session)).text).toContain('An import step is already in progress.');
  answer({ batch_id: session.batchId, instructions: '' });
  expect((await first).status).toBe(200);

  // The first half of a body, which ends only after the user has given up.
  const { port, token } = session;
  const headers = { 'Content-Type': 'application/json' };
  const late = send({ host: '127.0.0.1', port, path: `/import/submit?token=${token}`, method: 'POST', headers });
  const status = new Promise((resolve) => late.once('response', ({ statusCode }) => resolve(statusCode)));
  late.write('{"content":');
  await vi.waitFor(() => expect(session.state).toBe('receiving'));
  session.discard();
  late.end('"a"}');
  expect(await status).toBe(401);
  expect(relayed).toHaveBeenCalledOnce();
});

it('forgets after half an hour what nobody has started, and closes when nothing is left', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const [forgotten, started] = [await server.createSession('codex'), await server.createSession('claude_code')];
  started.keepAlive();
  vi.advanceTimersByTime(30 * 60 * 1000);
  vi.useRealTimers();
  expect([forgotten.state, started.state]).toEqual(['closed', 'open']);
  relayed.mockResolvedValueOnce({ state: 'waiting' });
  expect(await server.getStatus()).toMatchObject({ port: started.port, sessions: [{ batchId: started.batchId, state: 'waiting' }] });
  started.discard();
  await expect(ask(started)).rejects.toThrow();
  expect(await server.getStatus()).toEqual({ sessions: [] });
});

it('answers no address any more once it was stopped', async () => {
  const old = await server.createSession('codex');
  const opening = server.createSession('codex');
  server.stop();
  await expect(opening).rejects.toThrow();
  await expect(ask(old)).rejects.toThrow();
  expect((await ask(await server.createSession('codex'))).status).toBe(200);
});
