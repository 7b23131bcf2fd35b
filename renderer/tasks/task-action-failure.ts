import { i18n } from '../../common/i18n/i18n.ts';
import { isZeluAlertActionTimeoutError } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';

/** Whether nobody knows yet if the task has changed: the answer just took too long. */
export const isTaskActionTimeoutError = (failure: unknown): boolean =>
  isZeluAlertActionTimeoutError(failure) || ['AbortError', 'TimeoutError'].includes((failure as Error | undefined)?.name ?? '');

export function notifyTaskActionFailure(failure: unknown): void {
  const notice = isTaskActionTimeoutError(failure) ? 'task.notice.updateTaskTimedOut' : 'task.notice.updateTaskFailed';
  notify.error(i18n.t(`${notice}.title`), { description: i18n.t(`${notice}.detail`) });
}
