import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ClientInfo } from '../../common/client-info.ts';
import type { StreamEvent } from '../../common/service.ts';
import {
  AuthPhase,
  type AuthProxy,
  AuthState,
  LoginEmailResponse,
  LoginGoogleResponse,
  RefreshAccessTokenError,
  type RestoreSessionRequest,
} from '../../common/services/auth.ts';
import type { SignInState } from '../../common/sign-in.ts';
import * as analytics from '../analytics/analytics.ts';
import { GoogleOAuthCoordinator } from './google.ts';
import { AuthManager } from './manager.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-auth-'));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(directory, { recursive: true });
});

const REFRESH = RefreshAccessTokenError;
const ADA = { id: 1, email: 'ada@example.com', nickname: 'Ada', avatar: null, language: 'en' };
const GRACE = { ...ADA, id: 2, email: 'grace@example.com', nickname: 'Grace' };
const userFile = () => join(directory, 'zelu-auth-user.json');
const credentialFile = () => join(directory, 'zelu-credentials.json');
const cache = (user: object) => writeFileSync(userFile(), JSON.stringify(user));
const cached = () => (existsSync(userFile()) ? JSON.parse(readFileSync(userFile(), 'utf8')).nickname : null);

/** Waits as long as a busy machine needs. */
const eventually = (check: () => void) => vi.waitFor(check, 10_000);

/** What the state shows, in a word. */
function view({ isLoading, isValidating, userinfo }: SignInState): string {
  const phase = isLoading ? 'loading' : isValidating ? 'validating' : userinfo ? 'signed in' : 'signed out';
  return userinfo ? `${phase}: ${userinfo.nickname}` : phase;
}

/** The native service and the API server in one: who is signed in, and whether anybody can be reached. */
class World {
  user: typeof ADA | null = null;
  /** Answers the profile; set it to hold answers back or to fail. */
  profile: () => unknown = () => this.user;
  edit: (change: object) => unknown = (change) => {
    this.user = { ...ADA, ...change };
    return this.user;
  };
  login: (code: string) => Promise<Partial<LoginEmailResponse>> = async () => {
    this.signIn(ADA);
    return { error: 1, isNewUser: true };
  };
  signOut: () => Promise<object> = async () => {
    this.user = null;
    this.report();
    return {};
  };
  /** Set it to hold back what the native service says of the session. */
  token: Promise<unknown> = Promise.resolve();
  readonly refresh = vi.fn(async (_: { accessToken: string }) => ({ error: 4, accessToken: '', message: '' }));
  readonly restored: RestoreSessionRequest[] = [];
  #emit: (event: StreamEvent<AuthState>) => void = () => {};

  signIn(user: typeof ADA): void {
    this.user = user;
    this.report();
  }

  report(): void {
    const phase = this.user ? AuthPhase.AUTH_PHASE_SIGNED_IN : AuthPhase.AUTH_PHASE_SIGNED_OUT;
    this.#emit({ type: 'message', value: AuthState.create({ phase, userId: this.user?.id }) });
  }

  start(): { manager: AuthManager; views: string[] } {
    const auth = {
      authState: (_: object, emit: (event: StreamEvent<AuthState>) => void) => {
        this.#emit = emit;
        return () => {};
      },
      restoreSession: async (request: RestoreSessionRequest) => {
        this.restored.push(request);
        return {};
      },
      getAccessToken: async () => {
        await this.token;
        return { error: this.user ? 1 : 2, accessToken: this.user ? `token-${this.user.id}` : '' };
      },
      refreshAccessToken: this.refresh,
      loginEmail: async ({ code }: { code: string }) => LoginEmailResponse.create(await this.login(code)),
      loginGoogle: async () => LoginGoogleResponse.create(await this.login('')),
      signOut: () => this.signOut(),
    };
    const fetch = async (url: string, { body }: RequestInit) => {
      const data = url.endsWith('/user/edit') ? await this.edit(JSON.parse(String(body))) : await this.profile();
      return data instanceof Response ? data : Response.json({ code: 0, message: '', data });
    };
    const manager = new AuthManager({
      userDataDirectory: directory,
      config: { apiBaseUrl: 'http://api.test/', agentApiBaseUrl: 'http://api.test/', authOrigin: 'http://api.test' },
      auth: auth as unknown as AuthProxy,
      fetch: fetch as unknown as typeof globalThis.fetch,
      clientInfo: () => ({}) as ClientInfo,
      openPage: async () => {},
      logger: { warn: () => {} },
    });
    const views: string[] = [];
    manager.subscribe((state) => views.push(view(state)));
    return { manager, views };
  }
}

const offline = () => {
  throw new TypeError('fetch failed');
};

/** A promise that the test settles. */
function gate<T>() {
  let open: (value: T) => void = () => {};
  const passed = new Promise<T>((resolve) => {
    open = resolve;
  });
  return { passed, open };
}

it('shows the known user at once and keeps it without a network, in one report for the whole outage', async () => {
  const events = vi.spyOn(analytics, 'captureMainEvent');
  const exceptions = vi.spyOn(analytics, 'captureMainException');
  cache(ADA);
  const world = new World();
  world.profile = offline;
  const { manager, views } = world.start();
  await eventually(() => expect(views).toEqual(['validating: Ada']));
  world.signIn(ADA);
  for (let each = 0; each < 3; each++) await manager.revalidate();
  world.profile = () => ({ ...ADA, nickname: 'Countess' });
  await manager.revalidate();
  expect(views).toEqual(['validating: Ada', 'signed in: Ada', 'signed in: Countess']);
  expect(events.mock.calls.map(([name]) => name)).toEqual(['auth_connectivity_lost', 'auth_connectivity_restored']);
  expect(exceptions).not.toHaveBeenCalled();
  expect(cached()).toBe('Countess');
});

it('asks again for a profile that was never read, and only then', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const world = new World();
  const profile = vi.fn(offline);
  world.profile = profile;
  const { views } = world.start();
  world.signIn(ADA);
  for (const [delay, requests] of [
    [0, 1],
    [1000, 2],
    [2000, 3],
    [4000, 4],
    [5000, 5],
    [5000, 6],
  ] as const) {
    await vi.advanceTimersByTimeAsync(delay);
    await eventually(() => expect(profile).toHaveBeenCalledTimes(requests));
    await vi.advanceTimersByTimeAsync(0);
  }
  world.profile = () => ADA;
  await vi.advanceTimersByTimeAsync(5000);
  await eventually(() => expect(views).toEqual(['validating', 'signed in: Ada']));
});

it('ends a session that the native service has ended, with its cached user', async () => {
  cache(ADA);
  const world = new World();
  world.user = ADA;
  const { manager, views } = world.start();
  await manager.revalidate();
  world.user = null;
  world.report();
  await eventually(() => expect(views.at(-1)).toBe('signed out'));
  expect(cached()).toBeNull();
});

it('never shows the user of other servers on this session', async () => {
  cache(ADA);
  const world = new World();
  const { views } = world.start();
  await eventually(() => expect(views).toEqual(['validating: Ada']));
  world.signIn(GRACE);
  await eventually(() => expect(views).toEqual(['validating: Ada', 'validating', 'signed in: Grace']));
  expect(cached()).toBe('Grace');
});

it('reads the profile also when the session has changed while it was looked at', async () => {
  cache(ADA);
  const world = new World();
  const token = gate();
  world.token = token.passed;
  const { manager, views } = world.start();
  const revalidation = manager.revalidate();
  await eventually(() => expect(views).toEqual(['validating: Ada']));
  world.signIn(GRACE);
  await eventually(() => expect(views.at(-1)).toBe('validating'));
  token.open(undefined);
  await revalidation;
  await eventually(() => expect(views.at(-1)).toBe('signed in: Grace'));
});

it.each<[string, object, boolean]>([
  ['of this server', { authOrigin: 'http://api.test' }, true],
  ['of another server', { authOrigin: 'http://other.test' }, false],
  ['without a token', { authOrigin: 'http://api.test', refreshToken: '' }, false],
])('hands over an older credential %s, then deletes it', async (_, fields, isValid) => {
  writeFileSync(credentialFile(), JSON.stringify({ refreshToken: 'r', refreshTokenExpiresAt: 1, sessionId: 's', ...fields }));
  const world = new World();
  world.start();
  await eventually(() => expect(world.restored).toEqual([isValid ? { imported: { refreshToken: 'r', sessionId: 's', userId: 0 } } : {}]));
  expect(existsSync(credentialFile())).toBe(isValid);
  world.signIn(ADA);
  await eventually(() => expect(existsSync(credentialFile())).toBe(false));
});

it('signs in, and a second request joins the running one', async () => {
  const world = new World();
  const { manager, views } = world.start();
  const answers = await Promise.all([manager.loginEmail('ada@example.com', '1'), manager.loginApple()]);
  expect(answers[0]).toMatchObject({ ok: true, isNewUser: true, state: { userinfo: { id: 1 } } });
  expect(answers[1]).toBe(answers[0]);
  expect(views).toEqual(['loading', 'validating', 'signed in: Ada']);
});

it('survives the end of the launch restore and a look at the session while it waits, and returns where it was after a wrong code', async () => {
  const world = new World();
  const answer = gate<Partial<LoginEmailResponse>>();
  world.login = () => answer.passed;
  const { manager, views } = world.start();
  const login = manager.loginEmail('ada@example.com', 'wrong');
  world.report();
  expect(view(await manager.revalidate())).toBe('loading');
  answer.open({ error: 3 });
  expect(await login).toEqual({ ok: false, reason: 'gateway', message: 'The server refused the request.', errorCode: 10005 });
  expect(views).toEqual(['loading', 'signed out']);
});

it('lets the user in as soon as the profile of a new session can be read', async () => {
  const world = new World();
  world.profile = offline;
  const { manager, views } = world.start();
  expect(await manager.loginEmail('ada@example.com', '1')).toMatchObject({ ok: false, reason: 'network' });
  expect(views).toEqual(['loading', 'validating']);
  world.profile = () => ADA;
  await eventually(() => expect(views.at(-1)).toBe('signed in: Ada'));
});

it('signs out for good, also during a sign-in', async () => {
  const world = new World();
  const answer = gate<Partial<LoginEmailResponse>>();
  world.login = () => answer.passed;
  const { manager, views } = world.start();
  const login = manager.loginEmail('ada@example.com', '1');
  expect(view(await manager.logout())).toBe('signed out');
  world.signIn(ADA);
  world.user = null;
  answer.open({ error: 1 });
  expect(await login).toMatchObject({ ok: false, reason: 'superseded' });
  expect(views.at(-1)).toBe('signed out');
});

it('signs nobody in after a cancel that came while the server was answering', async () => {
  const world = new World();
  const { manager, views } = world.start();
  vi.spyOn(GoogleOAuthCoordinator.prototype, 'requestIdToken').mockResolvedValue({ idToken: 'token' });
  world.login = async () => {
    manager.cancelGoogleLogin();
    world.signIn(ADA);
    return { error: 1 };
  };
  expect(await manager.loginGoogle()).toEqual({ ok: false, reason: 'cancelled', message: 'Google sign-in was cancelled.' });
  await manager.revalidate();
  expect([views, world.user]).toEqual([['loading', 'signed out'], null]);
});

it('stays signed in when the native service can not sign out', async () => {
  const world = new World();
  world.user = ADA;
  const { manager } = world.start();
  await manager.revalidate();
  world.signOut = () => Promise.reject(new Error('refused'));
  await expect(manager.logout()).rejects.toThrow('refused');
  expect([view(manager.getState()), cached()]).toEqual(['signed in: Ada', 'Ada']);
});

it('takes back only the edit that failed, and drops a profile that was asked for before one', async () => {
  const world = new World();
  world.user = ADA;
  const { manager } = world.start();
  await manager.revalidate();

  const old = gate<typeof ADA>();
  world.profile = () => old.passed;
  const revalidation = manager.revalidate();
  const landed = manager.edit({ nickname: 'Countess' });
  const edit = world.edit;
  const failed = manager.edit({ nickname: 'Never' });
  world.edit = (change) => ((change as typeof ADA).nickname === 'Never' ? offline() : edit(change));
  expect(await landed).toMatchObject({ ok: true, user: { nickname: 'Countess' } });
  expect(await failed).toMatchObject({ ok: false, reason: 'network' });
  old.open(ADA);
  await revalidation;
  expect([view(manager.getState()), cached()]).toEqual(['signed in: Countess', 'Countess']);
});

it('gives an edit that still waits to nobody who signs in meanwhile', async () => {
  const world = new World();
  world.user = ADA;
  const { manager } = world.start();
  await manager.revalidate();
  const slow = gate<typeof ADA>();
  world.edit = vi.fn(() => slow.passed);
  const edits = [manager.edit({ nickname: 'Countess' }), manager.edit({ language: 'de' })];
  await eventually(() => expect(world.edit).toHaveBeenCalled());
  await manager.logout();
  world.signIn(GRACE);
  await eventually(() => expect(view(manager.getState())).toBe('signed in: Grace'));
  slow.open(ADA);
  const superseded = { ok: false, reason: 'superseded' };
  expect(await Promise.all(edits)).toMatchObject([superseded, superseded]);
  expect(world.edit).toHaveBeenCalledTimes(1);
  expect(view(manager.getState())).toBe('signed in: Grace');
});

it('shows the user as signed in after an edit that failed during the start', async () => {
  cache(ADA);
  const world = new World();
  const { manager, views } = world.start();
  await eventually(() => expect(views).toEqual(['validating: Ada']));
  const answer = gate();
  world.edit = () => answer.passed.then(offline);
  const edit = manager.edit({ nickname: 'Never' });
  world.signIn(ADA);
  await manager.revalidate();
  answer.open(undefined);
  expect(await edit).toMatchObject({ ok: false, reason: 'network' });
  expect(view(manager.getState())).toBe('signed in: Ada');
});

it('names the refused token, else the last one that it gave out', async () => {
  const world = new World();
  world.user = ADA;
  const { manager } = world.start();
  await manager.refreshAccessToken();
  expect(await manager.getAccessToken()).toBe('token-1');
  await manager.refreshAccessToken('refused');
  await manager.refreshAccessToken();
  expect(world.refresh.mock.calls.map(([{ accessToken }]) => accessToken)).toEqual(['token-1', 'refused', 'token-1']);
});

const REFUSED = { code: 20001, message: 'sign in first', data: null };

it.each([
  ['nothing when nobody is signed in', REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT, 'gateway', 0],
  ['nothing when the session has ended', REFRESH.REFRESH_ACCESS_TOKEN_ERROR_REJECTED, 'gateway', 0],
  ['a failure while the server is away', REFRESH.REFRESH_ACCESS_TOKEN_ERROR_UNAVAILABLE, 'network', 0],
  ['a failure while the disk is full', REFRESH.REFRESH_ACCESS_TOKEN_ERROR_PERSIST_FAILED, 'network', 1],
])('gives %s in place of a refused token', async (_, error, reason, reported) => {
  const exceptions = vi.spyOn(analytics, 'captureMainException');
  const world = new World();
  world.user = ADA;
  world.refresh.mockResolvedValue({ error, accessToken: '', message: '' });
  world.edit = () => Response.json(REFUSED, { status: 401 });
  const { manager } = world.start();
  await manager.revalidate();
  expect(await manager.edit({ nickname: 'Countess' })).toMatchObject({ ok: false, reason });
  expect(exceptions).toHaveBeenCalledTimes(reported);
  const refresh = manager.refreshAccessToken('refused');
  if (reason === 'network') await expect(refresh).rejects.toThrow('The access token could not be renewed');
  else expect(await refresh).toBeNull();
});
