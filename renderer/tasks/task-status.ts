import { cleanText } from '../../common/loose-values.ts';
import type { CardStatus } from '../content/cards/frame/card-status.ts';

/** How a task stands. The assistant writes the same status in several ways. */
export type TaskStatusKind = 'need' | 'sugg' | 'active' | 'done' | 'cancelled' | 'scheduled' | 'failed' | 'paused';

const KINDS: Readonly<Record<string, TaskStatusKind>> = {
  needs_you: 'need',
  need: 'need',
  suggested: 'sugg',
  suggestion: 'sugg',
  sugg: 'sugg',
  in_progress: 'active',
  active: 'active',
  done: 'done',
  cancelled: 'cancelled',
  scheduled: 'scheduled',
  failed: 'failed',
  paused: 'paused',
};

/** Nothing for a word that isn't known yet. */
export function taskStatusKind(value: unknown): TaskStatusKind | undefined {
  const word = cleanText(value).toLowerCase();
  return Object.hasOwn(KINDS, word) ? KINDS[word] : undefined;
}

/** A task's status as lists show it. */
export type TaskStatus = Exclude<TaskStatusKind, 'scheduled'> | 'unknown';

/** A scheduled task is listed like one under way. */
export function mapBackendStatus(status: unknown): TaskStatus {
  const kind = taskStatusKind(status) ?? 'unknown';
  return kind === 'scheduled' ? 'active' : kind;
}

const CARD_STATUS: Readonly<Record<TaskStatusKind, CardStatus>> = {
  need: 'needYou',
  sugg: 'suggested',
  active: 'inProgress',
  done: 'done',
  cancelled: 'cancelled',
  scheduled: 'scheduled',
  failed: 'failed',
  paused: 'paused',
};

/** A task's status as the header of its card shows it. */
export const cardStatusOfTask = (status: unknown): CardStatus => CARD_STATUS[taskStatusKind(status) ?? 'active'];
