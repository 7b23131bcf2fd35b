import { statSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { createZeluServerSdk } from '../../../common/server/sdk.ts';
import {
  AuthPhase,
  type AuthState,
  GetAccessTokenError,
  GoogleDesktopLoginError,
  GoogleDesktopLoginStatus,
  LoginEmailError,
  LoginError,
  RefreshAccessTokenError,
} from '../../../common/services/auth.ts';
import { Outcome } from '../../../common/services/outcome.ts';
import { EditProfileError, RefreshProfileError, type UserProfileSnapshot } from '../../../common/services/user.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { createDesktopClientInfoProvider } from '../../../main/shell/client-info.ts';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { AuthManager } from '../../../main/sign-in/manager.ts';
import { createNetwork } from '../../../platform/native/network.ts';
import { answerProvider, readCode, signIn, startClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withDesktop: false, withService: true });

/** A client on a device of its own. The same name is the same device again. */
async function device(name = 'laptop') {
  const { client, shutdown } = await startClient(journey.service, join(journey.home.directory, name));
  journey.endsWith(shutdown);
  const states: AuthState[] = [];
  client.auth.authState({}, (event) => event.type === 'message' && states.push(event.value));
  return { client, shutdown, states, phases: () => states.map(({ phase }) => AuthPhase[phase]?.slice('AUTH_PHASE_'.length)) };
}

const accessToken = async ({ auth }: ZeluClient) => (await auth.getAccessToken({})).accessToken;
const sessions = async ({ user }: ZeluClient) => (await user.listDeviceSessions({})).sessions;

it('opens an account with a code, shows all its devices, and signs one of them out', async () => {
  const laptop = await device('laptop');
  const tower = await device('tower');
  expect(await signIn(laptop.client, journey.service, 'Ada@Example.com ')).toBe(true);
  expect(await signIn(tower.client, journey.service, 'ada@example.com')).toBe(false);
  expect(laptop.states.at(-1)).toEqual(tower.states.at(-1));
  expect(laptop.states.at(-1)).toMatchObject({ userId: 1, analyticsUserId: expect.stringMatching(/^au_[0-9a-f]{32}$/) });

  const [own, other] = (await sessions(laptop.client)).sort((a, b) => Number(b.isCurrent) - Number(a.isCurrent));
  expect([own?.isCurrent, other?.isCurrent, other?.deviceType, other?.loginMethod]).toEqual([true, false, 'desktop_app', 'email']);
  expect(await laptop.client.user.signOutDevice({ sessionId: own!.sessionId })).toMatchObject({ error: Outcome.OUTCOME_REJECTED });
  expect(await laptop.client.user.signOutDevice({ sessionId: other!.sessionId })).toMatchObject({ error: Outcome.OUTCOME_OK });

  const refresh = await tower.client.auth.refreshAccessToken({ accessToken: await accessToken(tower.client) });
  expect(refresh.error).toBe(RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_REJECTED);
  expect(tower.phases()).toEqual(['RESTORING', 'SIGNED_IN', 'SIGNED_OUT']);
  expect(await sessions(laptop.client)).toHaveLength(1);
});

it('keeps session and profile over a restart of everything', async () => {
  const first = await device();
  await signIn(first.client, journey.service);
  const snapshots: UserProfileSnapshot[] = [];
  first.client.user.subscribeProfile({}, (event) => event.type === 'message' && snapshots.push(event.value));
  const edit = await first.client.user.editProfile({ privacy: { contentReview: { enabled: true, copyLanguage: 'en' } } });
  expect(edit).toMatchObject({ error: EditProfileError.EDIT_PROFILE_ERROR_OK, outcomeUnknown: false, serverResult: { message: '' } });
  expect(snapshots).toMatchObject([
    { fromServer: false },
    { fromServer: true, profile: { privacy: { contentReview: { enabled: true } } } },
  ]);
  const file = join(
    journey.home.directory,
    'laptop',
    'SDKStorage',
    resolveServerRuntimeConfig(null, journey.service.env).storageScopeId,
    'credentials.json',
  );
  expect(statSync(file).mode & 0o777).toBe(0o600);

  first.shutdown();
  await journey.service.stop();
  await journey.restartService();
  const second = await device();
  expect((await second.client.auth.getAccessToken({})).error).toBe(GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT);
  await second.client.auth.restoreSession({});
  expect(await accessToken(second.client)).not.toBe('');
  expect(second.phases()).toEqual(['RESTORING', 'SIGNED_IN']);
  const { profile } = await second.client.user.refreshProfile({});
  expect(profile).toMatchObject({ email: 'ada@example.com', nickname: 'ada', privacy: { contentReview: { enabled: true } } });
});

it('opens nothing after five wrong codes, and uses the right one only once', async () => {
  const { client, phases } = await device();
  const email = 'ada@example.com';
  expect(await client.auth.sendEmailCode({ email })).toMatchObject({ error: 1, retryAfterSeconds: 60 });
  expect((await client.auth.sendEmailCode({ email })).retryAfterSeconds).toBeGreaterThan(50);
  const code = await readCode(journey.service, email);
  const wrong = code === '000000' ? '000001' : '000000';
  const login = async (code: string) => LoginEmailError[(await client.auth.loginEmail({ email, code, nickname: '' })).error];
  for (let each = 0; each < 5; each++) expect(await login(wrong)).toBe('LOGIN_EMAIL_ERROR_INCORRECT_CODE');
  expect(await login(code)).toBe('LOGIN_EMAIL_ERROR_INCORRECT_CODE');
  expect(phases()).toEqual(['RESTORING']);

  await signIn(client, journey.service, email);
  expect(await login(await readCode(journey.service, email))).toBe('LOGIN_EMAIL_ERROR_INCORRECT_CODE');
});

it('stays signed in while the service is away', async () => {
  const first = await device();
  await signIn(first.client, journey.service);
  await journey.service.stop();
  const refresh = await first.client.user.refreshProfile({});
  expect(refresh.error).toBe(RefreshProfileError.REFRESH_PROFILE_ERROR_UNAVAILABLE);
  first.shutdown();

  const second = await device();
  await second.client.auth.restoreSession({});
  await until(() => second.phases().length === 2);
  expect(second.phases()).toEqual(['RESTORING', 'SIGNED_IN']);
  const { error } = await second.client.auth.refreshAccessToken({ accessToken: await accessToken(second.client) });
  expect(error).toBe(RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_UNAVAILABLE);

  await journey.restartService();
  expect((await second.client.user.refreshProfile({})).error).toBe(RefreshProfileError.REFRESH_PROFILE_ERROR_OK);
});

it('does nothing to the next account that was asked for by the user before', async () => {
  const { client } = await device();
  await signIn(client, journey.service, 'ada@example.com');
  const { fetchWithSystemProxy } = createNetwork(journey.service);
  let whileUnderWay = async () => {
    await client.auth.signOut({});
    await signIn(client, journey.service, 'grace@example.com');
  };
  const { tasks } = createZeluServerSdk({
    baseUrl: journey.service.agent,
    fetch: async (url, init) => {
      const happen = whileUnderWay;
      whileUnderWay = async () => {};
      await happen();
      return fetchWithSystemProxy(url, init);
    },
    tokenProvider: {
      getAccessToken: () => accessToken(client),
      refreshAccessToken: async (refused = '') => (await client.auth.refreshAccessToken({ accessToken: refused })).accessToken,
    },
  });
  await expect(tasks.createTodo({ content: 'Ada’s own' })).rejects.toMatchObject({ status: 401 });
  expect(await tasks.listTodos()).toEqual([]);
});

describe('Google', () => {
  const { GOOGLE_DESKTOP_LOGIN_STATUS_COMPLETED: COMPLETED, GOOGLE_DESKTOP_LOGIN_STATUS_FAILED: FAILED } = GoogleDesktopLoginStatus;
  const { GOOGLE_DESKTOP_LOGIN_STATUS_PENDING: PENDING } = GoogleDesktopLoginStatus;

  it('signs in whom the user names in the browser', async () => {
    const { client } = await device();
    const { authorizationUrl, ...attempt } = await client.auth.startGoogleDesktopLogin({});
    expect((await client.auth.pollGoogleDesktopLogin(attempt)).status).toBe(PENDING);
    await answerProvider(journey.service, authorizationUrl, 'Allow');
    const { status, idToken = '', googleGrantId } = await client.auth.pollGoogleDesktopLogin(attempt);
    expect([status, idToken]).toEqual([COMPLETED, expect.stringContaining('.')]);
    expect((await client.auth.pollGoogleDesktopLogin(attempt)).idToken).toBeUndefined();

    const apple = await client.auth.loginApple({ idToken });
    expect(apple.error).toBe(LoginError.LOGIN_ERROR_REJECTED);
    expect(await client.auth.loginGoogle({ idToken, googleGrantId })).toMatchObject({ error: 1, isNewUser: true });
    expect((await client.auth.loginGoogle({ idToken, googleGrantId })).error).toBe(LoginError.LOGIN_ERROR_REJECTED);
    const { profile } = await client.user.refreshProfile({});
    expect(profile).toMatchObject({ email: 'grace@example.com', nickname: 'Grace Hopper', hasGoogle: true, hasApple: false });
  });

  it('tells that the user has denied it, and that the service is away', async () => {
    const { client } = await device();
    const { authorizationUrl, ...attempt } = await client.auth.startGoogleDesktopLogin({});
    await answerProvider(journey.service, authorizationUrl, 'Deny');
    expect(await client.auth.pollGoogleDesktopLogin(attempt)).toMatchObject({ status: FAILED, errorCode: 'authorization_denied' });
    await journey.service.stop();
    const { error } = await client.auth.pollGoogleDesktopLogin(attempt);
    expect(error).toBe(GoogleDesktopLoginError.GOOGLE_DESKTOP_LOGIN_ERROR_UNAVAILABLE);
  });
});

it.each([
  ['Google', 'accounts.zelu.localhost'],
  ['Apple', 'apple.zelu.localhost'],
] as const)('%s signs in through the browser, or hears that the user does not want to', async (name, site) => {
  const { client } = await device();
  const pages: string[] = [];
  let button: 'Allow' | 'Deny' = 'Deny';
  const manager = new AuthManager({
    userDataDirectory: join(journey.home.directory, 'laptop'),
    config: resolveServerRuntimeConfig(null, journey.service.env),
    auth: client.auth,
    fetch: createNetwork(journey.service).fetchWithSystemProxy,
    clientInfo: createDesktopClientInfoProvider('laptop'),
    openPage: async (url) => {
      pages.push(new URL(url).host);
      await answerProvider(journey.service, url, button);
    },
  });
  const login = () => manager[`login${name}`]();
  expect(await login()).toEqual({ ok: false, reason: 'cancelled', message: `${name} sign-in was cancelled.` });
  button = 'Allow';
  expect(await login()).toMatchObject({ ok: true, isNewUser: true, state: { userinfo: { email: 'grace@example.com' } } });
  expect(pages).toEqual([site, site]);
  expect((await sessions(client)).map(({ loginMethod }) => loginMethod)).toEqual([name.toLowerCase()]);
});
