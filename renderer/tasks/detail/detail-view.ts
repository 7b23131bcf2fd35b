import { i18n } from '../../../common/i18n/i18n.ts';
import { textOf } from '../../../common/loose-values.ts';
import { STATUS_META } from '../../content/cards/frame/card-status.ts';
import { formatDateWithClock } from '../../ui/dates.ts';
import type { TaskStatus } from '../task-status.ts';
import type { TaskDetailAction, TaskEmailDetail, TaskItem, TaskItemDetail } from './task-item.ts';

/** What the page of a task shows, whether or not the service has told more than the task's row in the list. */
export interface DetailView extends Omit<TaskItemDetail, 'agentOutputs' | 'extractedContext'> {
  readonly title: string;
  readonly extractedContext: string;
}

export const detailViewOf = (task: TaskItem): DetailView => (task.detail ? buildRichDetail(task, task.detail) : buildCardDetail(task));

function buildRichDetail(task: TaskItem, detail: TaskItemDetail): DetailView {
  const title = titleOfTask(task);
  return {
    ...detail,
    title,
    email: detail.email ?? emailOfPreview(task),
    summaryText: textOf(detail.summaryText) || undefined,
    extractedContext: textOf(detail.extractedContext) || title,
  };
}

function buildCardDetail(task: TaskItem): DetailView {
  const { headline, time, topic, status } = task;
  return {
    title: headline,
    meta: `${time} · ${topic}`,
    email: emailOfPreview(task),
    extractedContext: headline,
    followUps: [],
    activity: [
      { tone: status, title: i18n.t(STATUS_META[status].labelKey), time },
      { tone: 'sugg', title: i18n.t('task.detail.createdByZelu'), time: i18n.t('common.earlier') },
    ],
    references: [],
    sources: [],
    actions: [],
  };
}

export const titleOfTask = ({ detailTitle, headline }: TaskItem): string => detailTitle || headline;

const emailOfPreview = ({ preview }: TaskItem): TaskEmailDetail | undefined => (preview?.type === 'email' ? preview : undefined);

const LIFECYCLES: Readonly<Partial<Record<TaskStatus, 'cancel' | 'restore'>>> = {
  need: 'cancel',
  active: 'cancel',
  paused: 'cancel',
  failed: 'restore',
  cancelled: 'restore',
};

/** Whether the user can end the task or bring it back. */
export const lifecycleEntry = ({ status }: TaskItem): 'cancel' | 'restore' | undefined => LIFECYCLES[status];

/** How the user answers a task that waits for them or has failed. */
export function responseAction({ status }: TaskItem, actions: readonly TaskDetailAction[]): TaskDetailAction | undefined {
  if (status !== 'need' && status !== 'failed') return undefined;
  return actions.find(({ kind }) => kind === 'primary') ?? actions[0];
}

/** Numbers above are milliseconds. */
const LARGEST_SECONDS = 1e10;

/** When something on a task's card happened. What isn't a time is shown as it is. */
export function formatTaskCardTimestamp(value: number | string): string {
  const text = String(value).trim();
  if (typeof value === 'string' && !/^\d{10,13}$/.test(text)) return text;
  const number = Number(value);
  const date = new Date(number > LARGEST_SECONDS ? number : number * 1000);
  return Number.isNaN(date.getTime()) ? text : formatDateWithClock(date, i18n.language, { month: 'short', day: 'numeric' });
}
