// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { type ReactNode, useEffect } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SignInState } from '../../common/sign-in.ts';
import * as analytics from '../analytics/analytics.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { toastQueue } from '../ui/notices/toast-queue.ts';
import { AuthStateProvider, signedOutAuthState, useAuthState, useServerRoute, useSignedInDisplayName } from './auth-state.tsx';
import { useZeluQuery } from './query.ts';

const user = (id: number, nickname = ''): SignInState => ({
  ...signedOutAuthState,
  userinfo: { id, email: `${id}@zelu.example`, nickname, avatar: null, language: 'en' },
});

/** What the main process answers and pushes. */
let auth: { revalidate: () => Promise<SignInState>; getState: () => Promise<SignInState>; push: (state: SignInState) => void };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  auth = { revalidate: async () => user(1), getState: async () => user(1), push: () => {} };
  const onStateChanged = (listener: (state: SignInState) => void) => {
    auth.push = (state) => act(() => listener(state));
    return () => {};
  };
  vi.stubGlobal('zelu', {
    config: { apiBaseUrl: 'http://api.test/', agentApiBaseUrl: 'http://agent.test/' },
    auth: { revalidate: () => auth.revalidate(), getState: () => auth.getState(), onStateChanged },
  });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const wrapper = ({ children }: { children: ReactNode }) => <AuthStateProvider>{children}</AuthStateProvider>;
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

it('finds the session of the last run', async () => {
  const { result } = renderHook(() => ({ ...useAuthState(), name: useSignedInDisplayName(), route: useServerRoute() }), { wrapper });
  expect(result.current).toMatchObject({ ready: false, name: '', route: { enabled: false } });
  await pass();
  expect(result.current).toMatchObject({
    ready: true,
    restoredSession: true,
    name: '1@zelu.example',
    route: { enabled: true, agentBaseUrl: 'http://agent.test/', locale: 'en-US' },
  });
});

it('begins with the user that was known before, until the main process answers otherwise', async () => {
  auth.revalidate = auth.getState = async () => signedOutAuthState;
  const { result } = renderHook(useAuthState, {
    wrapper: ({ children }) => <AuthStateProvider initialAuthState={user(1)}>{children}</AuthStateProvider>,
  });
  expect(result.current).toMatchObject({ ready: true, restoredSession: true, authState: { userinfo: { id: 1 } } });
  await pass();
  expect(result.current).toMatchObject({ ready: true, restoredSession: false, authState: signedOutAuthState });
});

it('shows the user that is known while the servers leave the session unanswered', async () => {
  let answer = (_: SignInState) => {};
  auth.revalidate = () => new Promise((resolve) => (answer = resolve));
  auth.getState = async () => ({ ...user(1), isValidating: true });
  const { result } = renderHook(useAuthState, { wrapper });
  await pass();
  expect(result.current).toMatchObject({ ready: true, restoredSession: true, authState: { isValidating: true, userinfo: { id: 1 } } });
  answer(signedOutAuthState);
  await pass();
  expect(result.current).toMatchObject({ ready: true, restoredSession: false, authState: signedOutAuthState });
});

it('counts as signed out when the main process never answers', async () => {
  auth.revalidate = auth.getState = () => new Promise(() => {});
  const report = vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  const { result } = renderHook(useAuthState, { wrapper });
  await pass(15_999);
  expect(result.current.ready).toBe(false);
  await pass(1);
  expect(result.current).toMatchObject({ ready: true, authState: signedOutAuthState });
  expect(report).toHaveBeenCalledWith(new Error('Timed out waiting for auth getState.'), { error_origin: 'auth-state-fallback' });
});

it('reports as the user of the last run until it is certain that nobody is signed in', async () => {
  const forget = vi.spyOn(analytics, 'forgetEarlierUser').mockImplementation(() => {});
  let answer = (_: SignInState) => {};
  auth.revalidate = () => new Promise((resolve) => (answer = resolve));
  auth.getState = async () => signedOutAuthState;
  renderHook(useAuthState, { wrapper });
  auth.push(signedOutAuthState);
  await pass();
  expect(forget).not.toHaveBeenCalled();
  answer(signedOutAuthState);
  await pass();
  expect(forget).toHaveBeenCalledOnce();
});

it('knows the user before the pages that come with them report anything', async () => {
  const analyticsUserId = `au_${'a'.repeat(32)}`;
  const { userinfo } = user(1);
  auth.revalidate = async () => ({ ...signedOutAuthState, userinfo: userinfo && { ...userinfo, analyticsUserId } });
  const known: boolean[] = [];
  renderHook(
    () => {
      const id = useAuthState().authState?.userinfo?.analyticsUserId;
      useEffect(() => {
        if (id) known.push(analytics.isAnalyticsUserIdentified(id));
      }, [id]);
    },
    { wrapper },
  );
  await pass();
  expect(known).toEqual([true]);
});

it('lets a pushed state win over an answer that was asked for before it', async () => {
  let answer = (_: SignInState) => {};
  auth.revalidate = () => new Promise((resolve) => (answer = resolve));
  const { result } = renderHook(useAuthState, { wrapper });
  await pass();
  auth.push(signedOutAuthState);
  answer(user(1));
  await pass();
  expect(result.current).toMatchObject({ ready: true, authState: signedOutAuthState, restoredSession: false });
  auth.push(user(1));
  expect(result.current.restoredSession).toBe(false);
});

it('never shows anything of another account, and reads anew for the next user', async () => {
  let account = 1;
  const read = vi.fn(async () => `of ${account}`);
  const drawn: string[] = [];
  renderHook(
    () => {
      const { data } = useZeluQuery(read);
      drawn.push(`${useAuthState().authState?.userinfo?.id}: ${data}`);
    },
    { wrapper },
  );
  await pass();
  expect(drawn.at(-1)).toBe('1: of 1');
  drawn.length = 0;
  account = 2;
  notify.info('Saved');
  const question = confirm({ title: 'Delete it?' });
  auth.push(user(2));
  await pass();
  expect([await question, toastQueue.getSnapshot()]).toEqual([false, []]);
  expect(drawn).not.toContain('2: of 1');
  expect(drawn.at(-1)).toBe('2: of 2');
  auth.push(signedOutAuthState);
  await pass(10_000);
  expect(drawn.at(-1)).toBe('undefined: undefined');
  expect(read).toHaveBeenCalledTimes(2);
  auth.push(user(2));
  await pass();
  expect(drawn.at(-1)).toBe('2: of 2');
});
