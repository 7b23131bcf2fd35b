import { i18n } from '../../../common/i18n/i18n.ts';
import { notifyTaskActionFailure } from '../../tasks/task-action-failure.ts';
import { collectTaskActionInput, resolveTaskActionTarget, runTaskAction, TASK_ACTION_REQUEST_OPTIONS } from '../../tasks/task-actions.ts';
import { confirm, runAlertAction } from '../../ui/dialogs/alert-queue.ts';

/** Actions that can't simply be undone. */
const DANGEROUS_VERBS = ['cancel', 'dismiss', 'done', 'failed'];

export const isDangerousVerb = (verb: string): boolean => DANGEROUS_VERBS.includes(verb);

const labelOf = (verb: string) => verb.replace(/[-_]+/g, ' ').trim() || verb;

export const taskActionText = (id: string, verb: string): string =>
  i18n.t('task.prompt.runLinkedAction.detail', { action: labelOf(verb), id });

/** Carries out a task action from a link. Links can come from anywhere, so the user first sees what this one does. */
export async function runTaskActionFromLink(idStr: string, action: string): Promise<void> {
  const target = resolveTaskActionTarget(idStr, action);
  if (!target) return;
  const { id, action: verb } = target;
  try {
    const isWanted = await confirm({
      title: i18n.t('task.prompt.runLinkedAction.title'),
      description: taskActionText(id, verb),
      confirmLabel: i18n.t('task.prompt.runLinkedAction.confirm'),
      cancelLabel: i18n.t('common.cancel'),
      tone: isDangerousVerb(verb) ? 'danger' : 'default',
    });
    const input = isWanted && (await collectTaskActionInput(id, verb));
    if (!input) return;
    await runAlertAction({
      title: i18n.t('task.alert.updateTask.title'),
      timeoutMs: TASK_ACTION_REQUEST_OPTIONS.timeoutMs,
      timeoutMessage: i18n.t('task.notice.updateTaskTimedOut.detail'),
      action: () => runTaskAction(id, verb, input.form),
    });
  } catch (failure) {
    notifyTaskActionFailure(failure);
  }
}
