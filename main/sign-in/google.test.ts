import { expect, it, vi } from 'vitest';
import {
  type AuthProxy,
  GoogleDesktopLoginError,
  GoogleDesktopLoginStatus,
  PollGoogleDesktopLoginResponse,
  StartGoogleDesktopLoginResponse,
} from '../../common/services/auth.ts';
import { GoogleOAuthCoordinator } from './google.ts';

const { GOOGLE_DESKTOP_LOGIN_ERROR_OK: OK, GOOGLE_DESKTOP_LOGIN_ERROR_UNAVAILABLE: UNAVAILABLE } = GoogleDesktopLoginError;
const STATUS = GoogleDesktopLoginStatus;
const PENDING = { status: STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_PENDING };
const COMPLETED = { status: STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_COMPLETED, idToken: 'token' };

const started = (fields: Partial<StartGoogleDesktopLoginResponse> = {}) =>
  StartGoogleDesktopLoginResponse.create({
    error: OK,
    attemptId: 'a',
    pollToken: 'p',
    authorizationUrl: 'https://accounts.test/',
    expiresInSeconds: 600,
    ...fields,
  });

function open({
  start = async () => started(),
  polls = [] as Partial<PollGoogleDesktopLoginResponse>[],
  openPage = async () => {},
  delay = async () => {},
  timeoutMs = undefined as number | undefined,
} = {}) {
  const auth = {
    startGoogleDesktopLogin: start,
    pollGoogleDesktopLogin: vi.fn(async () => PollGoogleDesktopLoginResponse.create({ error: OK, ...(polls.shift() ?? PENDING) })),
    cancelGoogleDesktopLogin: vi.fn(async () => ({})),
  };
  const coordinator = new GoogleOAuthCoordinator({ auth: auth as unknown as AuthProxy, openPage, delay, timeoutMs });
  return { auth, coordinator };
}

const soon = () => new Promise((resolve) => setTimeout(resolve));

it('polls until there is an identity, also through an outage', async () => {
  const { coordinator, auth } = open({ polls: [PENDING, { error: UNAVAILABLE }, { ...COMPLETED, googleGrantId: 'g' }] });
  expect(await coordinator.requestIdToken()).toEqual({ idToken: 'token', googleGrantId: 'g' });
  expect(auth.cancelGoogleDesktopLogin).not.toHaveBeenCalled();
});

it.each<[string, Parameters<typeof open>[0], string]>([
  [
    'the user denies it',
    { polls: [{ status: STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_FAILED, errorCode: 'authorization_denied' }] },
    'cancelled',
  ],
  ['the provider fails', { polls: [{ status: STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_FAILED }] }, 'provider'],
  ['the attempt expires', { polls: [{ status: STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_EXPIRED }] }, 'network'],
  ['the identity is blank', { polls: [{ ...COMPLETED, idToken: ' ' }] }, 'provider'],
  ['the page is not encrypted', { start: async () => started({ authorizationUrl: 'http://accounts.test/' }) }, 'provider'],
  ['the page names a user', { start: async () => started({ authorizationUrl: 'https://ada@accounts.test/' }) }, 'provider'],
  ['no browser opens', { openPage: async () => Promise.reject(new Error('none')) }, 'provider'],
  ['the time is over', { timeoutMs: 5, delay: soon as never }, 'network'],
])('ends when %s, with one cancel', async (_, options, code) => {
  const { coordinator, auth } = open(options);
  await expect(coordinator.requestIdToken()).rejects.toMatchObject({ name: 'GoogleOAuthError', code });
  expect(auth.cancelGoogleDesktopLogin).toHaveBeenCalledExactlyOnceWith({ attemptId: 'a', pollToken: 'p' });
});

it('cancels an attempt that the server makes after the user has given up', async () => {
  let answer: (value: StartGoogleDesktopLoginResponse) => void = () => {};
  const start = new Promise<StartGoogleDesktopLoginResponse>((resolve) => {
    answer = resolve;
  });
  const { coordinator, auth } = open({ start: () => start });
  const running = coordinator.requestIdToken();
  await expect(coordinator.requestIdToken()).rejects.toMatchObject({ message: 'Google sign-in is already in progress.' });
  coordinator.cancel();
  await expect(running).rejects.toMatchObject({ code: 'cancelled' });
  expect(auth.cancelGoogleDesktopLogin).not.toHaveBeenCalled();
  answer(started());
  await soon();
  expect(auth.cancelGoogleDesktopLogin).toHaveBeenCalledOnce();
});
