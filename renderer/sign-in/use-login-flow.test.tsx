// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import type { FormEvent } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SignInAnswer, SignInState } from '../../common/sign-in.ts';
import { useLoginFlow } from './use-login-flow.ts';

vi.mock('react-i18next', () => ({ useTranslation: () => ({ t: (key: string) => key }) }));

let authState: SignInState;
const setAuthState = vi.fn();
vi.mock('../server/auth-state.tsx', () => ({ useAuthState: () => ({ authState, setAuthState }) }));

const signedIn: SignInState = { isValidating: false, isLoading: false, userinfo: { id: 7 } as SignInState['userinfo'] };
const success: SignInAnswer = { ok: true, state: signedIn, isNewUser: false };
const refusal = (errorCode: number, message = ''): SignInAnswer => ({ ok: false, reason: 'gateway', message, errorCode });
const submit = { preventDefault() {} } as FormEvent;

const auth = {
  sendEmailCode: vi.fn(),
  loginEmail: vi.fn(),
  loginGoogle: vi.fn(),
  loginApple: vi.fn(),
  cancelGoogleLogin: vi.fn(),
  cancelAppleLogin: vi.fn(),
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  authState = { isValidating: false, isLoading: false, userinfo: null };
  vi.stubGlobal('zelu', { auth });
});
afterEach(() => vi.useRealTimers());

function start() {
  const onSignedIn = vi.fn();
  const { result, rerender } = renderHook(() => useLoginFlow({ onSignedIn }));
  return { flow: () => result.current, rerender, onSignedIn };
}

/** Brings the flow to the step where it waits for a code. */
async function startWithCode() {
  const started = start();
  auth.sendEmailCode.mockResolvedValue({ ok: true, cooldownSeconds: 0 });
  act(() => started.flow().emailPane.onEmailChange(' ann@example.com '));
  await act(async () => started.flow().emailPane.onSubmit(submit));
  return started;
}

it.each([
  [{ ok: true, cooldownSeconds: 0 }, 0],
  [{ ok: true }, 60],
  [refusal(10009, 'Try again in 45 seconds'), 45],
  [refusal(10009, 'Too many'), 60],
])('goes on to the code after the answer %o', async (answer, cooldown) => {
  const { flow } = start();
  auth.sendEmailCode.mockResolvedValue(answer);
  act(() => flow().emailPane.onEmailChange(' ann@example.com '));
  await act(async () => flow().emailPane.onSubmit(submit));
  expect(auth.sendEmailCode).toHaveBeenCalledWith({ email: 'ann@example.com' });
  expect([flow().step, flow().codePane.cooldown, flow().codePane.error]).toEqual(['code', cooldown, null]);
});

it('sends nothing to an address that can not be one', async () => {
  const { flow } = start();
  act(() => flow().emailPane.onEmailChange('ann@localhost'));
  await act(async () => flow().emailPane.onSubmit(submit));
  expect([flow().emailPane.emailError, auth.sendEmailCode.mock.calls]).toEqual(['auth.error.invalidEmail', []]);
});

it('checks a code once at a time, and empties it when it is wrong', async () => {
  const { flow } = await startWithCode();
  let answer: (value: SignInAnswer) => void = () => {};
  auth.loginEmail.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  act(() => flow().codePane.onCodeChange('123456'));
  await act(async () => {
    flow().codePane.onCodeComplete('123456');
    flow().codePane.onCodeComplete('123456');
  });
  expect(flow().codePane.checking).toBe(true);
  await act(async () => answer(refusal(10005)));
  expect(auth.loginEmail).toHaveBeenCalledTimes(1);
  expect([flow().step, flow().codePane.code, flow().codePane.error]).toEqual(['code', '', 'auth.error.incorrectOrExpiredCode']);
});

it('gives up a code check after 15 seconds, yet moves on when the user is signed in later', async () => {
  const { flow, rerender } = await startWithCode();
  auth.loginEmail.mockReturnValue(new Promise(() => {}));
  await act(async () => flow().codePane.onCodeComplete('123456'));
  await act(async () => vi.advanceTimersByTimeAsync(15_000));
  expect([flow().step, flow().codePane.error]).toEqual(['code', 'auth.error.generic']);
  authState = signedIn;
  rerender();
  expect([flow().step, flow().codePane.error]).toEqual(['landing', null]);
});

it('hands a completed sign-in over before it shows it', async () => {
  const { flow, onSignedIn } = start();
  auth.loginGoogle.mockResolvedValue(success);
  await act(async () => flow().emailPane.onProviderLogin('google'));
  expect(setAuthState).toHaveBeenCalledWith(signedIn);
  expect(onSignedIn.mock.invocationCallOrder[0]).toBeLessThan(setAuthState.mock.invocationCallOrder[0] as number);
});

it('starts over, and waits on when that is refused', async () => {
  const { flow } = start();
  let answer: (value: SignInAnswer) => void = () => {};
  auth.loginApple.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await act(async () => flow().emailPane.onProviderLogin('apple'));
  auth.cancelAppleLogin.mockRejectedValueOnce(new Error('busy')).mockResolvedValue(undefined);
  await act(async () => flow().providerPane.onStartOver());
  expect([flow().step, flow().providerPane.restarting]).toEqual(['provider', false]);
  await act(async () => flow().providerPane.onStartOver());
  expect(flow().providerPane.restarting).toBe(true);
  await act(async () => answer({ ok: false, reason: 'cancelled', message: '' }));
  expect([flow().step, flow().emailPane.providerError]).toEqual(['landing', null]);
});

it('names the provider that failed', async () => {
  const { flow } = start();
  auth.loginApple.mockRejectedValue(new Error('x'));
  await act(async () => flow().emailPane.onProviderLogin('apple'));
  expect([flow().step, flow().emailPane.providerError]).toEqual(['landing', 'auth.login.alert.appleFailed']);
});
