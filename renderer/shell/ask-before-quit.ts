import { useEffect } from 'react';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';

/** Who closes the window may want to quit at the same time, and agrees to both at once. */
const question = new SingleFlight<boolean>();

/** Asks before Zelu ends on a running session. Answers true once that has stopped. */
export const mayStopListening = (): Promise<boolean> =>
  question.run(async () => {
    try {
      return await confirm({
        tone: 'danger',
        title: i18n.t('listening.closeWindow.title'),
        description: i18n.t('listening.closeWindow.description'),
        confirmLabel: i18n.t('listening.closeWindow.confirm'),
        cancelLabel: i18n.t('common.cancel'),
        action: () => window.zelu?.listening?.stop(),
      });
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'listening-close-guard' });
      notify.error(i18n.t('listening.closeWindow.stopFailed'));
      return false;
    }
  });

async function askBeforeClosing(): Promise<void> {
  if (await mayStopListening()) void window.zelu?.window?.confirmClose();
}

/** The main process holds the window open until the user agrees. */
export function useCloseGuardWorkflow(): void {
  useEffect(() => window.zelu?.window?.onCloseRequested(() => void askBeforeClosing()), []);
}
