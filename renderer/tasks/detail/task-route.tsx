/*
 * Connects the page of a task to its data and actions. TaskPage takes the task's id from the route
 * and mounts TaskDetailRoute, which reads the task through the view model, hands that same model
 * to the actions controller, and passes both results to TaskDetailPage. Along the way it reports
 * the page's title, that the page is shown, and that a decision was offered. When the model says
 * that the task is gone, a notice with a retry button takes the page's place.
 */
import { useContext, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import { fetchResourceScreenshotUrl } from '../../files/resource-pictures.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { useWorkspaceRoutePop } from '../../ui/workspace/workspace-back.tsx';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { useHomeDetailHandoff, useHomeDetailShown } from '../../workspace/home-handoff.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { decisionContentType, decisionSourceFromStatus, trackSheetDecisionShown } from '../task-reports.ts';
import { titleOfTask } from './detail-view.ts';
import { TaskDetailPage } from './task-detail-page.tsx';
import type { TaskItem } from './task-item.ts';
import styles from './task-route.module.css';
import { useTaskActionsController } from './use-task-actions.ts';
import { useTaskDetailViewModel } from './use-task-detail.ts';

/** The page of a task. Another task is another page. */
export function TaskPage({ detailTarget, ...page }: WorkspacePageProps) {
  // Read before the early return, as hooks may not be skipped. An absent handoff becomes
  // undefined, which the optional prop expects.
  const onSendChatMessage = useContext(ChatMessageHandoffContext) ?? undefined;
  if (detailTarget?.routeId !== 'task') return null;
  const { taskId } = detailTarget;
  // The key makes React mount the route afresh for another id, so hook state from one task can't
  // show up under the next.
  return <TaskDetailRoute key={taskId} taskId={taskId} onSendChatMessage={onSendChatMessage} {...page} />;
}

export interface TaskDetailRouteProps
  extends Partial<Pick<WorkspacePageProps, 'onOpenRoute' | 'onAskZelu' | 'onPrefillOutputChat'>>,
    Pick<Parameters<typeof useTaskActionsController>[0], 'onSendChatMessage'> {
  taskId: string;
}

/** Joins what a task is read from with what can be done with it. */
export function TaskDetailRoute({ taskId, onOpenRoute, ...chats }: TaskDetailRouteProps) {
  const { enabled, locale } = useServerRoute();
  const onLeaveDetail = useWorkspaceRoutePop();
  const list = useTaskDetailViewModel({ enabled, locale, taskId, onOpenRoute });
  const { selectedTask } = list;
  // Needs the model from above, so that actions work on the same list and detail that the page
  // shows.
  const tasks = useTaskActionsController({ ...chats, enabled, list, onLeaveDetail });
  const page = { routeId: 'task', taskId } as const;
  // Counts as shown only once the task is there and its detail has been loaded, not while a
  // skeleton is still up.
  useHomeDetailShown(useHomeDetailHandoff(page), selectedTask !== undefined && list.isDetailLoaded);
  useDecisionShown(selectedTask, list.analyticsStatusForTask(taskId));
  useWorkspaceContentTitle(page, selectedTask && titleOfTask(selectedTask));

  // Stands after all the hooks, so they run in the same order whether the task is gone or not. On
  // retry both reads start together, and allSettled lets one fail without stopping the other or
  // leaving an unhandled rejection.
  if (list.isGone) return <TaskGone onRetry={() => void Promise.allSettled([list.refresh.tasks(), list.refresh.detail()])} />;
  return (
    <TaskDetailPage
      task={selectedTask}
      tasks={tasks}
      detailLoading={list.isDetailLoading}
      loadResourceScreenshotUrl={fetchResourceScreenshotUrl}
    />
  );
}

function TaskGone({ onRetry }: { onRetry(): void }) {
  const { t } = useTranslation();
  return (
    <div className={styles.gone} role="status">
      {t('task.detail.unavailable')}
      <Button size="compact" onClick={onRetry}>
        {t('common.retry')}
      </Button>
    </div>
  );
}

/**
 * Reports that the user was shown a decision, once there is both a task and a status that yields a
 * source.
 */
function useDecisionShown(task: TaskItem | undefined, status: string | undefined): void {
  // The effect depends on the id and not on the task object, so a refreshed copy of the same task
  // isn't reported again. A changed source or content type is.
  const id = task?.id;
  const source = decisionSourceFromStatus(status);
  // Until the detail is there, the content type is worked out from an empty list of actions.
  const contentType = decisionContentType(task?.detail?.actions ?? []);
  useEffect(() => {
    if (id && source) trackSheetDecisionShown(id, source, contentType, 'task_detail');
  }, [id, source, contentType]);
}
