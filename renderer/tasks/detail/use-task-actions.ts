import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import type { TaskRecord } from '../../../common/server/api/tasks.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { appliedWhenChanged, revalidateUntilApplied } from '../../server/revalidation.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { notifyTaskActionFailure } from '../task-action-failure.ts';
import { collectTaskActionInput, isTaskDismissAction, runTaskAction, taskActionVerb, viewedTaskId } from '../task-actions.ts';
import { committedTaskStatus, startTaskDecision, taskCta, trackTaskStatusChanged } from '../task-reports.ts';
import { useClaimableBusyIds } from './busy-ids.ts';
import { titleOfTask } from './detail-view.ts';
import type { FollowUpEntry, TaskControls, TaskDetailAction, TaskItem } from './task-item.ts';
import { isCommittedTaskResult, taskRowFingerprint } from './task-overlays.ts';
import type { TaskDetailViewModel } from './use-task-detail.ts';

/** What the user can do on the page of a task. It shows at once, while the service still works on it. */

export interface TaskActionsOptions extends Partial<Pick<WorkspacePageProps, 'onAskZelu' | 'onPrefillOutputChat'>> {
  readonly enabled: boolean;
  readonly list: TaskDetailViewModel;
  readonly onSendChatMessage?: SendMessage;
  readonly onLeaveDetail: () => void;
}

/** One press of a button. */
interface Press extends TaskDetailAction {
  readonly id: string;
  readonly verb: string | undefined;
  readonly statusBefore: string | undefined;
}

const SOURCE = 'task_detail';

export function useTaskActionsController(options: TaskActionsOptions): TaskControls {
  const { t } = useTranslation();
  const tasks = useClaimableBusyIds();
  const followUps = useClaimableBusyIds();
  const removeRecord = useWorkspaceRecordRemoval();
  // Each step of an action goes by what is known then.
  const latest = useLatest(options);
  const refreshAll = async () => {
    const { refresh } = latest.current.list;
    await Promise.allSettled([refresh.tasks(), refresh.detail(), refresh.card()]);
  };

  /** The task's row as it is now, and how to recognise that it has changed. */
  const rowOf = (id: string) => {
    const { committedTaskList } = latest.current.list;
    const fingerprint = (list: readonly TaskRecord[]) => taskRowFingerprint(list, id);
    return { before: fingerprint(committedTaskList ?? []), isApplied: appliedWhenChanged(fingerprint, committedTaskList) };
  };

  const reportStatus = ({ id, verb, statusBefore }: Press, answer: unknown) => {
    const cta = verb && taskCta(verb);
    const toStatus = committedTaskStatus(answer);
    if (!cta || !toStatus || toStatus === statusBefore) return;
    trackTaskStatusChanged({ taskId: id, fromStatus: statusBefore ?? 'unknown', toStatus, triggerSource: `cta_${cta}`, source: SOURCE });
  };

  /** The task goes at once, and comes back when the action doesn't happen. */
  const dismiss = async (press: Press) => {
    const { id, action, form, statusBefore } = press;
    const { before, isApplied } = rowOf(id);
    const { list, onLeaveDetail } = latest.current;
    const { dismissal, refresh } = list;
    dismissal.begin(id, before);
    if (id === list.selectedTaskId) onLeaveDetail();
    try {
      const input = await collectTaskActionInput(id, action, form);
      const answer = input && (await runTaskAction(id, action, input.form));
      if (!answer) return dismissal.clear(id);
      reportStatus(press, answer);
      if (statusBefore === 'suggested') trackEvent(ANALYTICS_EVENTS.TASK_SUGGESTION_DISMISSED, { task_id: id, source: SOURCE });
      void revalidateUntilApplied(refresh.tasks, isApplied).then((isShown) => {
        if (isShown) dismissal.clear(id);
        return Promise.allSettled([refresh.detail(), refresh.card()]);
      });
    } catch (failure) {
      dismissal.clear(id);
      notifyTaskActionFailure(failure);
      void refreshAll();
    }
  };

  /** The task stays, and shows what the action has answered. */
  const commit = async (press: Press) => {
    const { id, action, verb, statusBefore: fromStatus } = press;
    let decision: ReturnType<typeof startTaskDecision>;
    try {
      const input = await collectTaskActionInput(id, action, press.form);
      if (!input) return;
      const { form } = input;
      const { before, isApplied } = rowOf(id);
      decision = verb ? startTaskDecision({ taskId: id, verb, fromStatus, form, surface: SOURCE }) : undefined;
      const answer = await runTaskAction(id, action, form);
      if (!answer) return;
      decision?.settle('success');
      reportStatus(press, answer);
      const { commitTaskUpdate, refresh } = latest.current.list;
      if (isCommittedTaskResult(answer)) commitTaskUpdate(answer, before);
      await revalidateUntilApplied(refresh.tasks, isApplied);
      // The action has succeeded, whether or not the page can be read again.
      await Promise.allSettled([refresh.detail(), refresh.card()]);
    } catch (failure) {
      decision?.settle('error');
      notifyTaskActionFailure(failure);
      void refreshAll();
    }
  };

  const onAction = ({ id }: TaskItem, { action, kind, ...rest }: TaskDetailAction) => {
    const { enabled, list } = latest.current;
    if (!enabled || !action) return;
    const viewed = viewedTaskId(action);
    if (viewed) return list.openTask({ id: viewed });
    if (tasks.isBusy(id)) return;
    const verb = taskActionVerb(action);
    const cta = verb && taskCta(verb);
    const status = list.analyticsStatusForTask(id);
    const variant = kind === 'primary' ? 'primary' : 'secondary';
    if (cta && status) trackEvent(ANALYTICS_EVENTS.TASK_CTA_CLICKED, { task_id: id, cta, variant, status, source: SOURCE });
    tasks.setBusy(id, true);
    const run = isTaskDismissAction(action) ? dismiss : commit;
    void run({ ...rest, id, action, kind, verb, statusBefore: status }).finally(() => tasks.setBusy(id, false));
  };

  const deleteTask = async (id: string, before: string) => {
    const { list, onLeaveDetail } = latest.current;
    const { dismissal, refresh } = list;
    const status = list.analyticsStatusForTask(id) ?? null;
    dismissal.begin(id, before);
    if (id === list.selectedTaskId) onLeaveDetail();
    try {
      const { deleted } = await zeluServerSdk.tasks.deleteTask(id);
      if (deleted !== true) throw new Error('Task delete was not accepted');
      const source = 'task_detail_more';
      trackEvent(ANALYTICS_EVENTS.TASK_DELETED, { object_type: 'zelu_task', task_id: id, status, source });
      removeRecord({ routeId: 'task', taskId: id });
      await revalidateUntilApplied(refresh.tasks, (tasks) => taskRowFingerprint(tasks, id) === '');
    } catch (failure) {
      dismissal.clear(id);
      throw failure;
    }
  };

  const onDelete = ({ id }: TaskItem) => {
    if (!latest.current.enabled || tasks.isBusy(id)) return;
    const { before } = rowOf(id);
    tasks.setBusy(id, true);
    const question = confirm({
      title: t('task.prompt.deleteTask.title'),
      description: t('task.prompt.deleteTask.detail'),
      confirmLabel: t('common.delete'),
      cancelLabel: t('common.cancel'),
      tone: 'danger',
      action: () => deleteTask(id, before),
    });
    void question
      .catch(() => {
        notify.error(t('task.notice.deleteTaskFailed.title'), { description: t('task.notice.deleteTaskFailed.detail') });
        void refreshAll();
      })
      .finally(() => tasks.setBusy(id, false));
  };

  const reportAsked = (id: string, source: string) => {
    const status = latest.current.list.analyticsStatusForTask(id);
    if (status) trackEvent(ANALYTICS_EVENTS.TASK_ASK_ZELU, { task_id: id, status, source });
  };

  const adopt = async (parentId: string, followUpId: string) => {
    const { list } = latest.current;
    try {
      const { task } = await zeluServerSdk.tasks.followUp(parentId, followUpId);
      const newId = task?.id_str?.trim();
      if (!newId) throw new Error('Task follow-up response omitted task.id_str');
      const ids = { parent_task_id: parentId, new_task_id: newId, followup_id: followUpId };
      trackEvent(ANALYTICS_EVENTS.TASK_FOLLOWUP_ADOPTED, { ...ids, source: SOURCE });
      list.openTaskById(newId);
    } catch {
      notify.error(t('task.notice.followUpFailed.title'), { description: t('task.notice.followUpFailed.detail') });
      void list.refresh.detail().catch(() => {});
    }
  };

  const onFollowUp = (item: TaskItem, { id, status, createdTaskId, action }: FollowUpEntry) => {
    const { enabled, list, onSendChatMessage } = latest.current;
    if (status === 'created') {
      if (createdTaskId) list.openTaskById(createdTaskId);
      return;
    }
    if (!enabled || followUps.isBusy(id)) return;
    followUps.setBusy(id, true);
    const link = parseDeepLink(action);
    const run = async () => {
      if (link?.kind !== 'message' || !onSendChatMessage) return adopt(item.id, id);
      const { text, hiddenText } = link;
      onSendChatMessage(text, { hiddenText, refer: { quoted_text: titleOfTask(item), task_ids: [item.id] } });
      reportAsked(item.id, 'follow_up');
    };
    void run().finally(() => followUps.setBusy(id, false));
  };

  const onEditTask = (item: TaskItem) => {
    const { enabled, list, onAskZelu, onPrefillOutputChat } = latest.current;
    if (!enabled) return;
    if (onPrefillOutputChat) {
      onPrefillOutputChat('', { referenceTitle: titleOfTask(item), refer: { task_ids: [item.id], quoted_text: titleOfTask(item) } });
    } else if (onAskZelu) {
      const chatId = item.id === list.selectedTaskId ? list.selectedTaskChatId : null;
      const chat = { chatType: 'task_chat' } as const;
      onAskZelu('', chatId === null ? { sessionRequest: { ...chat, taskId: item.id } } : { session: { ...chat, chatId } });
    } else return;
    reportAsked(item.id, SOURCE);
  };

  // A follow-up that turns out to have been made is free, though its own answer may be lost.
  const made = options.list.selectedTask?.detail?.followUps;
  const { setBusy } = followUps;
  useEffect(() => {
    for (const { id, status } of made ?? []) if (status === 'created') setBusy(id, false);
  }, [made, setBusy]);

  return useSteadyRecord<TaskControls>({
    busyTaskIds: tasks.ids,
    busyFollowUpIds: followUps.ids,
    onAction,
    onDelete,
    onFollowUp,
    onEditTask,
    onOpenReference: options.list.openReference,
  });
}
