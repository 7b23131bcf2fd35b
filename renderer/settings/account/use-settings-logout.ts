import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { captureRendererException } from '../../analytics/analytics.ts';
import { useAuthState } from '../../server/auth-state.tsx';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { confirmDiscard, countUnsavedEdits } from '../../workspace/unsaved-edits.ts';

/** Signs out after one question. When that fails, the user stays signed in and hears of it. */
export function useSettingsLogout() {
  const { t } = useTranslation();
  const { setAuthState } = useAuthState();
  const [error, setError] = useState<string | null>(null);
  const [loggingOut, setLoggingOut] = useState(false);

  const fail = (description?: string) => {
    setError(t('settings.status.logoutFailed'));
    notify.error(t('settings.status.logoutFailed'), { description });
  };

  const onLogout = async (): Promise<void> => {
    const logout = window.zelu?.auth?.logout;
    if (!logout) return fail();
    setError(null);
    const discarded = await countUnsavedEdits();
    if (discarded > 0 && !(await confirmDiscard())) return;
    let hasNewEdit = false;
    try {
      await confirm({
        tone: 'danger',
        title: t('settings.account.confirmLogOut.title'),
        description: t('settings.account.confirmLogOut.description'),
        confirmLabel: t('settings.account.logOut'),
        action: async () => {
          // Meanwhile, the user may have typed in another window.
          hasNewEdit = (await countUnsavedEdits()) > discarded;
          if (hasNewEdit) return;
          setLoggingOut(true);
          setAuthState(await logout());
        },
      });
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'settings-logout' });
      fail(t('settings.status.logoutRestartRequired'));
    } finally {
      setLoggingOut(false);
    }
    if (hasNewEdit) await onLogout();
  };

  return { clearError: () => setError(null), error, loggingOut, onLogout: () => void onLogout() };
}
