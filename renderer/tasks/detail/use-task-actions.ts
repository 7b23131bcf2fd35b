import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { revalidateUntilApplied } from '../../server/revalidation.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { TASK_ACTION_REQUEST_OPTIONS, viewedTaskId } from '../task-actions.ts';
import { useClaimableBusyIds } from './busy-ids.ts';
import { titleOfTask } from './detail-view.ts';
import { type ActionPlace, hideTask, type LatestPlace, pressTaskAction, refreshTask } from './press-action.ts';
import type { FollowUpEntry, TaskControls, TaskDetailAction, TaskItem } from './task-item.ts';
import { taskRowFingerprint } from './task-overlays.ts';
import type { TaskDetailViewModel } from './use-task-detail.ts';

export interface TaskActionsOptions extends ActionPlace, Partial<Pick<WorkspacePageProps, 'onAskZelu' | 'onPrefillOutputChat'>> {
  readonly enabled: boolean;
  readonly onSendChatMessage?: SendMessage;
}

/** What the user can do on the page of a task. */
export function useTaskActionsController(options: TaskActionsOptions): TaskControls {
  // Each step of an action goes by what is known then.
  const latest = useLatest(options);
  const tasks = useClaimableBusyIds();
  const onDelete = useTaskDeletion(latest);
  const runAlone = (id: string, run: () => Promise<void>) => {
    if (!latest.current.enabled || tasks.isBusy(id)) return;
    tasks.setBusy(id, true);
    void run().finally(() => tasks.setBusy(id, false));
  };
  return useSteadyRecord<TaskControls>({
    ...useFollowUps(options),
    busyTaskIds: tasks.ids,
    onAction({ id }: TaskItem, action: TaskDetailAction) {
      const viewed = viewedTaskId(action.action);
      if (viewed) options.list.openTask({ id: viewed });
      else if (action.action) runAlone(id, () => pressTaskAction(latest, id, action));
    },
    onDelete: ({ id }: TaskItem) => runAlone(id, () => onDelete(id)),
    onEditTask: (task: TaskItem) => askAboutTask(task, options),
    onOpenReference: options.list.openReference,
  });
}

// Deleting

function useTaskDeletion(place: LatestPlace): (id: string) => Promise<void> {
  const { t } = useTranslation();
  const removeRecord = useWorkspaceRecordRemoval();
  const deleteTask = async (id: string) => {
    const { list } = place.current;
    const status = list.analyticsStatusForTask(id) ?? null;
    const bringBack = hideTask(place, id);
    try {
      const { deleted } = await zeluServerSdk.tasks.deleteTask(id, TASK_ACTION_REQUEST_OPTIONS);
      if (deleted !== true) throw new Error('Task delete was not accepted');
      const source = 'task_detail_more';
      trackEvent(ANALYTICS_EVENTS.TASK_DELETED, { object_type: 'zelu_task', task_id: id, status, source });
      removeRecord({ routeId: 'task', taskId: id });
      await revalidateUntilApplied(list.refresh.tasks, (tasks) => taskRowFingerprint(tasks, id) === '');
    } catch (failure) {
      bringBack();
      throw failure;
    }
  };
  return async (id) => {
    try {
      await confirm({
        title: t('task.prompt.deleteTask.title'),
        description: t('task.prompt.deleteTask.detail'),
        confirmLabel: t('common.delete'),
        cancelLabel: t('common.cancel'),
        tone: 'danger',
        action: () => deleteTask(id),
      });
    } catch {
      notify.error(t('task.notice.deleteTaskFailed.title'), { description: t('task.notice.deleteTaskFailed.detail') });
      void refreshTask(place);
    }
  };
}

// What may follow

function useFollowUps({ enabled, list, onSendChatMessage }: TaskActionsOptions): Pick<TaskControls, 'busyFollowUpIds' | 'onFollowUp'> {
  const { ids, isBusy, setBusy } = useClaimableBusyIds();
  const followUps = list.selectedTask?.detail?.followUps;
  // One that turns out to have been made is free, though the answer to its request may be lost.
  useEffect(() => {
    for (const { id, status } of followUps ?? []) if (status === 'created') setBusy(id, false);
  }, [followUps, setBusy]);

  const follow = async (task: TaskItem, { id, action }: FollowUpEntry) => {
    const link = parseDeepLink(action);
    if (link?.kind !== 'message' || !onSendChatMessage) return adoptFollowUp(task.id, id, list);
    const { text, hiddenText } = link;
    onSendChatMessage(text, { hiddenText, refer: { quoted_text: titleOfTask(task), task_ids: [task.id] } });
    reportAsked(task.id, 'follow_up', list);
  };
  return {
    busyFollowUpIds: ids,
    onFollowUp(task, followUp) {
      const { id, status, createdTaskId } = followUp;
      if (status === 'created') {
        if (createdTaskId) list.openTaskById(createdTaskId);
      } else if (enabled && !isBusy(id)) {
        setBusy(id, true);
        void follow(task, followUp).finally(() => setBusy(id, false));
      }
    },
  };
}

/** Has the service make a task of it, and opens that. */
async function adoptFollowUp(parentId: string, followUpId: string, { refresh, openTaskById }: TaskDetailViewModel): Promise<void> {
  try {
    const { task } = await zeluServerSdk.tasks.followUp(parentId, followUpId);
    const newId = task?.id_str?.trim();
    if (!newId) throw new Error('Task follow-up response omitted task.id_str');
    const ids = { parent_task_id: parentId, new_task_id: newId, followup_id: followUpId };
    trackEvent(ANALYTICS_EVENTS.TASK_FOLLOWUP_ADOPTED, { ...ids, source: 'task_detail' });
    openTaskById(newId);
  } catch {
    notify.error(i18n.t('task.notice.followUpFailed.title'), { description: i18n.t('task.notice.followUpFailed.detail') });
    refresh.detail().catch(() => {});
  }
}

// Asking

/** In the chat that has made the task when the page was opened from there, else in the task's own chat beside the page. */
function askAboutTask(task: TaskItem, { enabled, list, onAskZelu, onPrefillOutputChat }: TaskActionsOptions): void {
  if (!enabled || !(onPrefillOutputChat ?? onAskZelu)) return;
  const { id } = task;
  const title = titleOfTask(task);
  const chatId = id === list.selectedTaskId ? list.selectedTaskChatId : null;
  if (onPrefillOutputChat) onPrefillOutputChat('', { referenceTitle: title, refer: { task_ids: [id], quoted_text: title } });
  else if (chatId === null) onAskZelu?.('', { sessionRequest: { chatType: 'task_chat', taskId: id } });
  else onAskZelu?.('', { session: { chatType: 'task_chat', chatId } });
  reportAsked(id, 'task_detail', list);
}

function reportAsked(id: string, source: string, { analyticsStatusForTask }: TaskDetailViewModel): void {
  const status = analyticsStatusForTask(id);
  if (status) trackEvent(ANALYTICS_EVENTS.TASK_ASK_ZELU, { task_id: id, status, source });
}
