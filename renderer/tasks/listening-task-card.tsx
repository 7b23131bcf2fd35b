import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { JsonRecord } from '../../common/loose-values.ts';
import { formatRelativeTime } from '../ui/relative-time.ts';
import { useTaskCardDataQuery } from './dynamic-task-card.tsx';
import { taskCardFiles, taskCardHeadline, taskCardStatus, taskCardTimestamp, taskCardTopic } from './task-card-readers.ts';
import { mapBackendStatus, type TaskStatus } from './task-status.ts';
import { TaskWorkCard, type TaskWorkCardProps, TaskWorkCardSkeleton, type WorkCardTask } from './task-work-card.tsx';

/** A task that came out of a listening. */
export interface ListeningTaskItem extends WorkCardTask {
  readonly status: TaskStatus;
  /** Its title; may be empty. */
  readonly topic: string;
  readonly topicId?: string;
}

export function mapListeningTaskItem(taskId: string, card: JsonRecord, locale: string): ListeningTaskItem {
  const { id: topicId, label: topic } = taskCardTopic(card);
  const attachments = taskCardFiles(card);
  return {
    id: taskId,
    status: mapBackendStatus(taskCardStatus(card)),
    topic,
    ...(topicId && { topicId }),
    time: formatRelativeTime(Number(taskCardTimestamp(card)), locale, Date.now(), { fallback: 'justNow' }),
    headline: taskCardHeadline(card) || taskId,
    ...(attachments.length > 0 && { attachments }),
  };
}

/** Null for a task that can't be shown, nothing while it isn't known yet. */
export function useListeningTaskItem(taskId: string, gates: TaskGates): ListeningTaskItem | null | undefined {
  const { i18n } = useTranslation();
  const { data, queryError } = useTaskCardDataQuery(taskId, gates);
  return useMemo(() => {
    if (data) return mapListeningTaskItem(taskId, data, i18n.language);
    return data === null || queryError ? null : undefined;
  }, [data, queryError, taskId, i18n.language]);
}

type TaskGates = Parameters<typeof useTaskCardDataQuery>[1];
type HandedOn = Pick<
  TaskWorkCardProps<ListeningTaskItem>,
  'onAction' | 'onOpenReference' | 'actionBusy' | 'showSuggestionActions' | 'interactive'
>;

export interface ListeningTaskCardProps extends TaskGates, HandedOn {
  taskId: string;
  onOpen?: (taskId: string) => void;
}

/** A task by its id, as it is now. */
export function ListeningTaskCard({ taskId, dwelled, visible, onOpen, ...card }: ListeningTaskCardProps) {
  const task = useListeningTaskItem(taskId, { dwelled, visible });
  if (task === null) return null;
  return task ? <TaskWorkCard {...card} task={task} onOpen={onOpen && (() => onOpen(taskId))} /> : <TaskWorkCardSkeleton />;
}
