import { useLayoutEffect, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { signedOutAuthState, useAuthState } from '../../server/auth-state.tsx';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { ProfileControls } from '../controls.ts';

const TIMEOUT_MS = 30_000;

/** Answers true once the account is gone, and rejects when it could not be deleted. */
export const confirmAccountDeletion = ({ deleteAccount }: { readonly deleteAccount: () => Promise<void> }): Promise<boolean> =>
  confirm({
    tone: 'danger',
    layout: 'spacious',
    title: i18n.t('settings.account.deleteConfirm.title'),
    description: i18n.t('settings.account.deleteConfirm.body'),
    confirmLabel: i18n.t('settings.account.deleteConfirm.action'),
    action: deleteAccount,
  });

/** Deletes the account with all its data, then shows the sign-in. It touches no other account that signs in meanwhile. */
export function useAccountDeletion(): Required<Pick<ProfileControls, 'deletingAccount' | 'onDeleteAccount'>> {
  const { authState, setAuthState } = useAuthState();
  const signedIn = useRef<number>(undefined);
  const id = authState?.userinfo?.id;
  useLayoutEffect(() => {
    signedIn.current = id;
    return () => {
      signedIn.current = undefined;
    };
  }, [id]);
  const isBusy = useRef(false);
  const [deletingAccount, setDeletingAccount] = useState(false);

  const onDeleteAccount = async () => {
    const account = signedIn.current;
    if (isBusy.current || account === undefined) return;
    const isSame = () => signedIn.current === account;
    isBusy.current = true;
    setDeletingAccount(true);
    try {
      const { logout, setDeletingAccount: announce } = window.zelu?.auth ?? {};
      if (!logout) throw new Error('sign-out-unavailable');
      await confirmAccountDeletion({
        deleteAccount: async () => {
          await announce?.(true);
          try {
            if (!isSame()) throw new Error('account-changed');
            const { success } = await zeluServerSdk.user.deleteAccount({ timeoutMs: TIMEOUT_MS });
            if (success !== true) throw new Error('deletion-rejected');
            if (!isSame()) return;
            // The session went with the account, also when this device can't forget it yet.
            setAuthState(await logout().catch(() => signedOutAuthState));
          } finally {
            await announce?.(false);
          }
        },
      });
    } catch {
      if (isSame()) notify.error(i18n.t('common.error.server'));
    } finally {
      isBusy.current = false;
      setDeletingAccount(false);
    }
  };
  return { deletingAccount, onDeleteAccount: () => void onDeleteAccount() };
}
