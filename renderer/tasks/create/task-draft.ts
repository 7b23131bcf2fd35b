import type { TodoDraft } from '../../todos/todo-draft.ts';

export type TaskCreateMode = 'task' | 'todo';

export interface TaskTopic {
  readonly id: string;
  readonly title: string;
}

/** A to-do, or a task for Zelu, as the user writes it in the dialog. */
export interface TaskDraft extends TodoDraft {
  readonly mode: TaskCreateMode;
  readonly topic?: TaskTopic | undefined;
}

export interface TaskSubmission extends TaskDraft {
  readonly attachmentResourceIdStrs: readonly string[];
}

/** Keeps only what belongs to the kind of thing that was written. */
export function taskSubmission(draft: TaskDraft, attachmentResourceIdStrs: readonly string[]): TaskSubmission {
  const { text, recurrence, flagged, topic } = draft;
  const isTodo = draft.mode === 'todo';
  return {
    ...draft,
    text: text.trim(),
    recurrence: isTodo ? recurrence : undefined,
    flagged: isTodo && flagged,
    topic: isTodo ? undefined : topic,
    attachmentResourceIdStrs,
  };
}
