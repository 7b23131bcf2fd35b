import { useEffect, useEffectEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { captureRendererException } from '../analytics/analytics.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';

/** Asks before the window closes on a running session. The main process holds the window open until then. */
export function useCloseGuardWorkflow(): void {
  const { t } = useTranslation();
  const isAsking = useRef(false);

  const ask = useEffectEvent(async () => {
    if (isAsking.current) return;
    isAsking.current = true;
    try {
      const isConfirmed = await confirm({
        tone: 'danger',
        title: t('listening.closeWindow.title'),
        description: t('listening.closeWindow.description'),
        confirmLabel: t('listening.closeWindow.confirm'),
        cancelLabel: t('common.cancel'),
        action: () => window.zelu?.listening?.stop(),
      });
      if (isConfirmed) void window.zelu?.window?.confirmClose();
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'listening-close-guard' });
      notify.error(t('listening.closeWindow.stopFailed'));
    } finally {
      isAsking.current = false;
    }
  });

  useEffect(() => window.zelu?.window?.onCloseRequested(() => void ask()), []);
}
