import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { OpenedSession } from '../../common/server/api/auth.ts';
import { AuthPhase, GetAccessTokenError, RefreshAccessTokenError } from '../../common/services/auth.ts';
import { ApiClient } from './api-client.ts';
import { CredentialFile } from './credentials.ts';
import { Session } from './session.ts';

const { AUTH_PHASE_SIGNED_IN: SIGNED_IN, AUTH_PHASE_SIGNED_OUT: SIGNED_OUT, AUTH_PHASE_RESTORING: RESTORING } = AuthPhase;
const REFRESH = RefreshAccessTokenError;

let directory: string;
let file: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-session-'));
  file = join(directory, 'storage', 'credentials.json');
});
afterEach(() => rmSync(directory, { recursive: true }));

const opened = (name: string): OpenedSession => ({
  access_token: `${name}-0`,
  refresh_token: `${name}-refresh`,
  session_id: name,
  user_id: 7,
  analytics_user_id: `au_${'0'.repeat(32)}`,
  is_new_user: false,
});

type Answer = { readonly status?: number; readonly code?: number; readonly data?: unknown } | Error;

/** A session whose server answers as the test says; what isn't said succeeds. */
function open() {
  let count = 0;
  const answers: Record<string, () => Answer | Promise<Answer>> = {
    'auth/refresh': () => ({ data: { ...opened('a'), access_token: `a-${++count}` } }),
    'auth/logout': () => ({}),
  };
  const requests: string[] = [];
  const fetch = async (url: string, { body }: RequestInit) => {
    const path = new URL(url).pathname.slice(1);
    requests.push(`${path} ${JSON.parse(String(body)).refresh_token ?? ''}`.trim());
    const answer = await (answers[path] as () => Promise<Answer>)();
    if (answer instanceof Error) throw answer;
    const { status = 200, code = 0, data = null } = answer;
    return Response.json({ code, message: code ? 'refused' : '', data }, { status });
  };
  const api = new ApiClient({ fetch: fetch as typeof globalThis.fetch, clientInfo: () => ({}), onFailure: () => {} });
  api.setServer('http://api.test/');
  const session = new Session(api, new CredentialFile(file));
  const phases: number[] = [];
  session.onChange(({ phase }) => phases.push(phase));
  return { session, answers, requests, phases, signIn: (name = 'a') => session.signIn(async () => opened(name)) };
}

const imported = { refreshToken: 'old-refresh', sessionId: 'old', userId: 3 };
const stored = () => JSON.parse(readFileSync(file, 'utf8')) as object;
const offline = () => new TypeError('fetch failed');

/** A promise that the test settles. */
function gate<T>() {
  let open: (value: T) => void = () => {};
  const passed = new Promise<T>((resolve) => {
    open = resolve;
  });
  return { passed, open };
}

it('shares one refresh among all who name the refused token, and answers later ones without the server', async () => {
  const { session, signIn, requests } = open();
  await signIn();
  const answers = await Promise.all(['a-0', 'a-0', ''].map((token) => session.refresh(token)));
  expect(answers.map(({ accessToken }) => accessToken)).toEqual(['a-1', 'a-1', 'a-1']);
  expect((await session.refresh('a-0')).accessToken).toBe('a-1');
  expect(requests).toEqual(['auth/refresh a-refresh']);
  expect(stored()).toMatchObject({ accessToken: 'a-1' });
});

it('gives no token of the present session for one of an earlier session', async () => {
  const { session, signIn } = open();
  await signIn('a');
  await session.signOut();
  await signIn('b');
  expect(await session.refresh('a-0')).toMatchObject({ error: REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT, accessToken: '' });
  expect((await session.refresh('b-0')).accessToken).not.toBe('');
});

it('answers nothing before the launch restore, and waits for its refresh then', async () => {
  await open().signIn();
  const { session, answers, phases } = open();
  expect((await session.accessToken()).error).toBe(GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT);
  const answer = gate<Answer>();
  answers['auth/refresh'] = () => answer.passed;
  void session.restore(imported);
  const token = session.accessToken();
  await vi.waitFor(() => expect(session.id).toBe('a'));
  expect(session.state.phase).toBe(RESTORING);
  answer.open({ data: { ...opened('a'), access_token: 'fresh' } });
  expect((await token).accessToken).toBe('fresh');
  expect(phases).toEqual([SIGNED_IN]);
});

it.each<[string, Answer, number, boolean]>([
  ['no network keeps it', offline(), SIGNED_IN, true],
  ['a broken server keeps it', { status: 502, code: -1 }, SIGNED_IN, true],
  ['the server refuses it', { status: 401, code: 10004 }, SIGNED_OUT, false],
])('restores a stored session: %s', async (_, answer, phase, isKept) => {
  await open().signIn();
  const { session, answers, phases } = open();
  answers['auth/refresh'] = () => answer;
  await session.restore();
  expect([phases, existsSync(file)]).toEqual([[phase], isKept]);
});

it.each([
  ['was deleted', 10011, 7],
  ['is still there', 10004, 0],
])('says with the end of the session whether the account %s', async (_, code, deletedAccount) => {
  const { session, answers, signIn } = open();
  await signIn();
  answers['auth/refresh'] = () => ({ status: 401, code });
  await session.refresh('a-0');
  expect(session.state).toMatchObject({ phase: SIGNED_OUT, userId: 0, deletedAccount });
});

it('imports credentials only where none are stored, and reports them when they are on disk', async () => {
  const first = open();
  first.answers['auth/refresh'] = offline;
  writeFileSync(join(directory, 'storage'), 'in the way');
  await first.session.restore(imported);
  expect([first.phases, (await first.session.accessToken()).error]).toEqual([[], GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_UNAVAILABLE]);

  rmSync(join(directory, 'storage'));
  const second = open();
  await second.session.restore(imported);
  expect([second.phases, second.requests]).toEqual([[SIGNED_IN], ['auth/refresh old-refresh']]);
  expect(stored()).toMatchObject({ refreshToken: 'old-refresh', accessToken: 'a-1' });
  expect(statSync(file).mode & 0o777).toBe(0o600);

  const third = open();
  await third.session.restore({ ...imported, refreshToken: 'other' });
  expect(third.requests).toEqual(['auth/refresh old-refresh']);
});

it('lets a sign-out win over a sign-in and a refresh under way', async () => {
  const { session, answers, phases, requests, signIn } = open();
  await signIn();
  const refreshAnswer = gate<Answer>();
  answers['auth/refresh'] = () => refreshAnswer.passed;
  const login = gate<OpenedSession>();
  const refresh = session.refresh('a-0');
  const entered = session.signIn(() => login.passed);

  await session.signOut();
  expect(phases).toEqual([SIGNED_IN, SIGNED_OUT]);
  refreshAnswer.open({ data: opened('a') });
  login.open(opened('b'));
  expect((await refresh).error).toBe(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT);
  expect(await entered).toMatchObject({ kind: 'superseded' });
  expect([phases.length, existsSync(file)]).toEqual([2, false]);
  await vi.waitFor(() => expect(requests.slice(1).sort()).toEqual(['auth/logout a-refresh', 'auth/logout b-refresh']));
});

it('stays signed in when the credentials can not be removed', async () => {
  const { session, signIn, phases } = open();
  await signIn();
  rmSync(file);
  mkdirSync(join(file, 'in the way'), { recursive: true });
  await expect(session.signOut()).rejects.toThrow();
  expect([phases, (await session.accessToken()).accessToken]).toEqual([[SIGNED_IN], 'a-0']);
  rmSync(file, { recursive: true });
  await session.signOut();
  expect(phases).toEqual([SIGNED_IN, SIGNED_OUT]);
});

it('leaves no session that could not be stored', async () => {
  const { session, signIn, phases, requests } = open();
  writeFileSync(join(directory, 'storage'), 'in the way');
  expect(await signIn()).toMatchObject({ kind: 'not-stored' });
  expect([session.id, phases, requests]).toEqual(['', [], ['auth/logout a-refresh']]);

  rmSync(join(directory, 'storage'));
  await signIn();
  rmSync(join(directory, 'storage'), { recursive: true });
  writeFileSync(join(directory, 'storage'), 'in the way');
  expect((await session.refresh('a-0')).error).toBe(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_PERSIST_FAILED);
  expect((await session.accessToken()).accessToken).toBe('a-0');
});

it('goes on with a fresh token that a full disk does not take', async () => {
  const { session, signIn } = open();
  await signIn();
  vi.spyOn(CredentialFile.prototype, 'write').mockRejectedValueOnce(new Error('ENOSPC'));
  expect(await session.refresh('a-0')).toMatchObject({ error: REFRESH.REFRESH_ACCESS_TOKEN_ERROR_OK, accessToken: 'a-1' });
  expect((await session.accessToken()).accessToken).toBe('a-1');
});
