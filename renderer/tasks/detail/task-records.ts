import type { JsonRecord } from '../../../common/loose-values.ts';
import type { TaskDetailRecord } from '../../../common/server/api/tasks.ts';

/** What the service tells of a task is read leniently: a malformed field must not keep a task from its page. */

/** What a page has read of a task besides its row in the list. */
export interface TaskHydration {
  /** The task's card, as chats show it. */
  readonly cardData?: JsonRecord;
  readonly detail?: TaskDetailRecord;
  readonly status: 'idle' | 'loading' | 'error';
}

export const numberOf = (value: unknown): number => (typeof value === 'number' ? value : 0);
