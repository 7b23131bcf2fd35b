import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';

/** Deletes a file once the user has agreed, and says so if that fails. */
export async function askToDelete(title: string, confirmLabel: string, action: () => Promise<void>): Promise<void> {
  try {
    await confirm({ tone: 'danger', title, confirmLabel, cancelLabel: i18n.t('common.cancel'), action });
  } catch (failure) {
    captureRendererException(failure, { error_origin: 'file-delete' });
    notify.error(i18n.t('memory.files.action.failed'), { description: fileActionErrorMessage(failure) });
  }
}
