// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { AuthStateProvider, signedOutAuthState, useAuthState } from '../../server/auth-state.tsx';
import { type ConfirmRequest, dismissActiveAlert, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { useAccountDeletion } from './use-account-deletion.ts';

const state = { isValidating: false, isLoading: false, userinfo: { id: 7, nickname: 'Mara', email: 'mara@zelu.example' } as never };
const logout = vi.fn(async () => signedOutAuthState);
const deleteAccount = vi.spyOn(zeluServerSdk.user, 'deleteAccount');

beforeAll(() => startI18n());
beforeEach(() => {
  vi.clearAllMocks();
  deleteAccount.mockResolvedValue({ success: true });
  vi.stubGlobal('zelu', { auth: { onStateChanged: () => {}, logout }, i18n: { setLanguage: async () => {} } });
});
afterEach(() => {
  cleanup();
  dismissActiveAlert();
  toastQueue.clear();
});

const render = () =>
  renderHook(() => ({ ...useAccountDeletion(), ...useAuthState() }), {
    wrapper: ({ children }: { children?: ReactNode }) => (
      <AuthStateProvider skipInitialRevalidate initialAuthState={state}>
        {children}
      </AuthStateProvider>
    ),
  });

/** Answers the question as the dialog does. */
async function agree() {
  const request = getActiveAlert() as ConfirmRequest;
  await act(async () => {
    try {
      await request.action?.(false);
      request.resolve(true);
    } catch (failure) {
      request.reject(failure);
    }
    dismissActiveAlert(request.id);
  });
}

it('asks once, however often it is pressed, and does nothing when the user cancels', async () => {
  const { result } = render();
  act(() => {
    result.current.onDeleteAccount();
    result.current.onDeleteAccount();
  });
  const { resolve, id } = getActiveAlert() as ConfirmRequest;
  expect(result.current.deletingAccount).toBe(true);
  await act(async () => {
    resolve(false);
    dismissActiveAlert(id);
  });
  expect([getActiveAlert(), result.current.deletingAccount, deleteAccount.mock.calls, toastQueue.getSnapshot()]).toEqual([
    null,
    false,
    [],
    [],
  ]);
});

it.each([
  ['signs out', async () => signedOutAuthState],
  ['shows the sign-in although signing out fails', () => Promise.reject(new Error('The file stays'))],
])('%s once the account is gone', async (_, answer) => {
  logout.mockImplementationOnce(answer);
  const { result } = render();
  act(() => result.current.onDeleteAccount());
  await agree();
  expect([result.current.authState, toastQueue.getSnapshot()]).toEqual([signedOutAuthState, []]);
});

it.each([
  ['refuses', async () => ({ success: false })],
  ['fails', () => Promise.reject(new Error('No network'))],
])('keeps the user signed in when the server %s', async (_, answer) => {
  deleteAccount.mockImplementationOnce(answer);
  const { result } = render();
  act(() => result.current.onDeleteAccount());
  await agree();
  expect([result.current.authState, logout.mock.calls, toastQueue.getSnapshot().length, result.current.deletingAccount]).toEqual([
    state,
    [],
    1,
    false,
  ]);
});

it.each(['before', 'during'])('touches no other account that signs in %s the request', async (moment) => {
  const { result } = render();
  const switchUser = () => act(() => result.current.setAuthState({ ...state, userinfo: { id: 8 } as never }));
  act(() => result.current.onDeleteAccount());
  const request = getActiveAlert() as ConfirmRequest;
  if (moment === 'before') switchUser();
  else
    deleteAccount.mockImplementationOnce(async () => {
      switchUser();
      return { success: true };
    });
  await Promise.resolve(request.action?.(false)).catch(request.reject);
  await act(async () => {});
  expect([deleteAccount.mock.calls.length, logout.mock.calls, toastQueue.getSnapshot()]).toEqual([moment === 'before' ? 0 : 1, [], []]);
});
