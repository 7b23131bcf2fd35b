import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SignInState } from '../../common/sign-in.ts';
import { FakeWindow } from '../../tests/support/fake-desktop.ts';
import { createPushTokenStore, type PushState } from './push-token-store.ts';
import { apnsSandboxFromProfile, registerMacosPush, remotePushDeepLink } from './remote-push.ts';

let state: PushState;
let steps: string[];
/** What the native component does next; a step that is named here fails. */
let failing: Set<string>;
let tokens: number;
let signedIn: SignInState;
let tell: () => void;
let event: (event: string) => void;
let opened: unknown[];
let window: FakeWindow;

const step = (name: string) => {
  steps.push(name);
  if (failing.has(name)) throw new Error(`${name} failed`);
};
const settle = () => vi.advanceTimersByTimeAsync(0);
const as = (id: number | null, isValidating = false) =>
  ({ userinfo: id === null ? null : { id }, isValidating, isLoading: false }) as SignInState;
async function signIn(next: SignInState): Promise<void> {
  signedIn = next;
  tell();
  await settle();
}

function start(): () => void {
  const native = (name: string, answer?: () => string) => (done: (failure: Error | null, token: string) => void) => {
    try {
      step(name);
      done(null, answer?.() ?? '');
    } catch (failure) {
      done(failure as Error, '');
    }
  };
  return registerMacosPush({
    native: {
      start: (callback) => {
        event = callback;
      },
      configure: () => {},
      setApnsToken: () => {},
      fetchToken: native('fetch', () => `token ${tokens}`),
      deleteToken: native('delete', () => String(++tokens)),
      setForegroundPresentation: (present) => steps.push(`present ${present}`),
    },
    auth: {
      getState: () => signedIn,
      subscribe(listener) {
        tell = () => listener(signedIn);
        return () => {};
      },
      getAgentServerSdk: () =>
        ({ push: { register: async ({ token }: { token: string }) => step(`register ${token} for ${signedIn.userinfo?.id}`) } }) as never,
    },
    store: { read: () => state, write: (next) => (state = next) },
    registerForApns: async () => {
      step('apns');
      return 'device';
    },
    apnsSandbox: false,
    deviceId: 'device',
    appVersion: '2.0.0',
    window,
    openNotification: (userInfo) => opened.push(userInfo),
  });
}

beforeEach(() => {
  vi.useFakeTimers();
  state = { accountId: null, resetPending: false };
  steps = [];
  failing = new Set();
  tokens = 1;
  signedIn = as(null);
  opened = [];
  window = new FakeWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
});
afterEach(() => vi.useRealTimers());

it.each<[string, PushState, SignInState, string[]]>([
  ['a first user', { accountId: null, resetPending: false }, as(7), ['apns', 'fetch', 'register token 1 for 7']],
  ['the same user', { accountId: 7, resetPending: false }, as(7), ['apns', 'fetch', 'register token 1 for 7']],
  ['another user', { accountId: 7, resetPending: false }, as(8), ['apns', 'delete', 'fetch', 'register token 2 for 8']],
  [
    'a deletion that a crash has cut off',
    { accountId: 7, resetPending: true },
    as(7),
    ['apns', 'delete', 'fetch', 'register token 2 for 7'],
  ],
  ['a session that is being checked', { accountId: 7, resetPending: false }, as(null, true), []],
  ['nobody, who may have signed out elsewhere', { accountId: 7, resetPending: false }, as(null), []],
])('starts with %s', async (_, stored, signIn, expected) => {
  state = stored;
  signedIn = signIn;
  start();
  await settle();
  expect(steps.slice(1)).toEqual(expected);
  if (signIn.userinfo) expect(state).toEqual({ accountId: signIn.userinfo.id, resetPending: false });
});

it('takes the token away from who signs out', async () => {
  signedIn = as(7);
  start();
  await settle();
  failing.add('delete');
  await signIn(as(null));
  expect(state).toEqual({ accountId: 7, resetPending: true });
  failing.clear();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(state).toEqual({ accountId: null, resetPending: false });
});

it('tries again after 30 s, 2 min and then every 10 min, until it is disposed', async () => {
  signedIn = as(7);
  failing.add('fetch');
  const dispose = start();
  const attempts = () => steps.filter((name) => name === 'fetch').length;
  const counts = [];
  for (const seconds of [0, 29, 1, 119, 1, 599, 1, 599, 1]) {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    counts.push(attempts());
  }
  expect(counts).toEqual([1, 1, 2, 2, 3, 3, 4, 4, 5]);
  dispose();
  await vi.advanceTimersByTimeAsync(3_600_000);
  event('{"type":"token"}');
  await settle();
  expect(attempts()).toBe(5);
});

it('follows the component and the focus', async () => {
  signedIn = as(7);
  start();
  await settle();
  steps = [];
  for (const text of ['nonsense', '{"type":"open","userInfo":{"notif_id":"1"}}', '{"type":"token"}']) event(text);
  window.isFocused = true;
  window.emit('focus');
  await settle();
  expect([opened, steps]).toEqual([[{ notif_id: '1' }], ['present false', 'fetch', 'register token 1 for 7']]);
});

it('keeps its state in one file, and reads a damaged one as none', () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-push-'));
  const file = join(directory, 'zelu-push-state.json');
  const store = createPushTokenStore(directory);
  store.write({ accountId: 7, resetPending: true });
  expect([readFileSync(file, 'utf8'), store.read()]).toEqual(['{"accountId":7,"resetPending":true}', { accountId: 7, resetPending: true }]);
  for (const text of ['{', 'null', '{"accountId":"7","resetPending":1}']) {
    writeFileSync(file, text);
    expect(store.read()).toEqual({ accountId: null, resetPending: false });
  }
  rmSync(directory, { recursive: true });
});

it('tells links into the application and profiles for development', () => {
  const links = [{ deep_link: 'zelu://task/1' }, { deep_link: 'https://zelu.example' }, {}, null, 'zelu://'];
  expect(links.map(remotePushDeepLink)).toEqual(['zelu://task/1', undefined, undefined, undefined, undefined]);
  const profile = (environment: string) => `<key>com.apple.developer.aps-environment</key>\n  <string>${environment}</string>`;
  expect([profile('development'), profile('production'), '', null].map(apnsSandboxFromProfile)).toEqual([true, false, false, false]);
});
