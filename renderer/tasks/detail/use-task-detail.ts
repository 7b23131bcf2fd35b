import { useMemo } from 'react';
import { recordOf } from '../../../common/loose-values.ts';
import type { TaskDetailRecord, TaskRecord } from '../../../common/server/api/tasks.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { type QueryResponse, useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { isZeluApiError } from '../../server/query-cache.ts';
import { taskCardRevalidation, taskDetailRevalidation, taskListRevalidation } from '../../server/revalidation-options.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { type WorkspaceOpenTarget, workspaceEntityTarget } from '../../workspace/navigation/targets.ts';
import { useOfflineNotice } from '../../workspace/page-state/offline-notice.ts';
import { taskAnalyticsStatus } from '../task-reports.ts';
import { taskListData } from '../whole-lists.ts';
import { mapTask, taskTitleIndex } from './map-task.ts';
import type { ReferenceTarget, TaskItem } from './task-item.ts';
import { useTaskCommittedUpdates, useTaskOptimisticDismissal } from './task-overlays.ts';
import type { TaskHydration } from './task-records.ts';
import { useReferenceTitles } from './use-reference-titles.ts';

/** One task as it is now, and what leads from it to other pages. */

export interface TaskDetailOptions {
  readonly enabled: boolean;
  readonly locale: string;
  readonly taskId: string;
  readonly onOpenRoute?: (target: WorkspaceOpenTarget) => void;
}

export type TaskDetailViewModel = ReturnType<typeof useTaskDetailViewModel>;

const TASK_LIST_REQUEST = { sort: 'recent' } as const;
const TASK_LIST_OPTIONS = { revalidate: taskListRevalidation, cacheSettings: { refreshInterval: 60_000 } };
/** Nothing of another task is ever shown. */
const OWN_DATA = { keepPreviousData: false };

export function useTaskDetailViewModel({ enabled, locale, taskId, onOpenRoute }: TaskDetailOptions) {
  const minute = useMinute();
  const list = useZeluQuery(taskListData, TASK_LIST_REQUEST, zeluQueryOptions({ enabled, ...TASK_LIST_OPTIONS }));
  const ownOptions = { enabled, cacheSettings: OWN_DATA };
  const detail = useZeluQuery(
    zeluServerSdk.tasks.detail,
    taskId,
    zeluQueryOptions({ ...ownOptions, revalidate: taskDetailRevalidation(taskId) }),
  );
  const card = useZeluQuery(
    zeluServerSdk.tasks.cardData,
    taskId,
    'detailed',
    zeluQueryOptions({ ...ownOptions, revalidate: taskCardRevalidation(taskId) }),
  );
  useOfflineNotice('task.notice.tasksOffline', 'task-tasks-offline', list);

  const { committedTaskList, commit } = useTaskCommittedUpdates(list.data);
  const { dismissedTaskIds, begin, clear } = useTaskOptimisticDismissal(list.data);
  const listed = committedTaskList?.find(({ id_str }) => id_str === taskId);
  const isCommitted = listed !== undefined && !list.data?.includes(listed);
  // A task that the list lacks may be new. Once the service refuses to tell of it, it is gone.
  const told = listed || !isZeluApiError(detail.error) ? detail.data : undefined;
  const record = useMemo(() => taskDetailWithAuthoritativeTask(told, listed, isCommitted), [told, listed, isCommitted]);
  const titles = useReferenceTitles(enabled, recordOf((record ?? listed)?.refer_ids));
  const rows = useMemo(() => {
    const tasks = taskListWithSelectedTask(committedTaskList, taskId, record) ?? [];
    return tasks.filter(({ id_str }) => !dismissedTaskIds.has(id_str));
  }, [committedTaskList, taskId, record, dismissedTaskIds]);

  const status = selectedTaskHydrationStatus(detail, card);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says how long ago things were, which is another text each minute
  const selectedTask = useMemo(() => {
    const row = rows.find(({ id_str }) => id_str === taskId);
    const hydration = { cardData: card.data, detail: record, status };
    return row && mapTask(row, locale, { ...titles, taskTitleById: taskTitleIndex(rows), hydration });
  }, [rows, taskId, locale, card.data, record, status, titles, minute]);

  return {
    selectedTaskId: taskId,
    selectedTask,
    selectedTaskChatId: positiveChatId(record?.chat_id),
    isDetailLoading: enabled && status === 'loading',
    isDetailLoaded: record !== undefined,
    /** All reads have ended, and none knows the task. */
    isGone: enabled && !selectedTask && !list.isLoading && !detail.isLoading && !dismissedTaskIds.has(taskId),
    committedTaskList,
    commitTaskUpdate: commit,
    dismissal: { begin, clear },
    refresh: { tasks: () => list.mutate(), detail: () => detail.mutate(), card: () => card.mutate() },
    ...linksFrom(taskId, rows, onOpenRoute),
  };
}

/** What leads from the task to other pages, with what is reported of it. */
function linksFrom(taskId: string, tasks: readonly TaskRecord[], onOpenRoute: TaskDetailOptions['onOpenRoute']) {
  const analyticsStatusForTask = (id: string) => taskAnalyticsStatus(tasks.find(({ id_str }) => id_str === id)?.status);
  const reportOpened = (id: string, source: string) => {
    const status = analyticsStatusForTask(id);
    trackEvent(ANALYTICS_EVENTS.TASK_DETAIL_OPENED, { task_id: id, ...(status && { status }), source });
  };
  const openFrom = (source: string) => (id: string) => {
    reportOpened(id, source);
    onOpenRoute?.({ routeId: 'task', taskId: id });
  };
  return {
    analyticsStatusForTask,
    openTask: ({ id }: Pick<TaskItem, 'id'>) => openFrom('task_list')(id),
    openTaskById: openFrom('follow_up'),
    openReference({ kind, id }: ReferenceTarget) {
      if (!onOpenRoute) return;
      const taskStatus = analyticsStatusForTask(taskId);
      const sourceType = analyticsSourceType(kind);
      if (taskStatus && sourceType) {
        trackEvent(ANALYTICS_EVENTS.TASK_SOURCE_OPENED, { task_id: taskId, source_type: sourceType, task_status: taskStatus });
      }
      onOpenRoute(workspaceEntityTarget(kind, id));
      if (kind === 'task') reportOpened(id, 'source_link');
    },
  };
}

type Read = Pick<QueryResponse<unknown>, 'data' | 'error' | 'isLoading'>;

/** What the page knows of the task besides its row. */
export function selectedTaskHydrationStatus(detail: Read, card: Read): TaskHydration['status'] {
  const missing = [detail, card].filter(({ data }) => data === undefined);
  if (missing.some(({ error }) => error)) return 'error';
  return missing.some(({ isLoading }) => isLoading) ? 'loading' : 'idle';
}

/** The list may lack a task that has just been made. Then its detail stands in for the row. */
export function taskListWithSelectedTask(
  tasks: readonly TaskRecord[] | undefined,
  taskId: string,
  detail: TaskDetailRecord | undefined,
): readonly TaskRecord[] | undefined {
  if (detail?.id_str !== taskId || tasks?.some(({ id_str }) => id_str === taskId)) return tasks;
  return [...(tasks ?? []), detail];
}

/** The row counts while it holds what an action has answered, and afterwards until the detail is as new. */
export function taskDetailWithAuthoritativeTask(
  detail: TaskDetailRecord | undefined,
  row: TaskRecord | undefined,
  isCommitted: boolean,
): TaskDetailRecord | undefined {
  if (!detail || !row) return detail;
  return isCommitted || row.updated_at > detail.updated_at ? { ...detail, ...row } : detail;
}

/** Null for what can't be the number of a chat. */
export const positiveChatId = (value: unknown): number | null => (Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : null);

export const analyticsSourceType = (kind: ReferenceTarget['kind']): string | undefined =>
  ['task', 'resource', 'topic'].includes(kind) ? kind : undefined;
