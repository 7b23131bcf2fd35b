import type { TodoRecurrence } from '../../common/server/api/tasks.ts';

/** A to-do as the user writes it in the dialog. */
export interface TodoDraft {
  readonly text: string;
  /** Seconds. */
  readonly deadlineAt?: number | undefined;
  readonly deadlineLabel?: string | undefined;
  readonly recurrence?: TodoRecurrence | undefined;
  readonly flagged: boolean;
}

export const TODO_RECURRENCES = ['daily', 'weekly', 'monthly', 'yearly'] as const satisfies readonly TodoRecurrence[];

/** The choice that stands for just what the server has stored. */
export const asTodoRecurrence = (stored: string): TodoRecurrence | undefined => TODO_RECURRENCES.find((each) => each === stored.trim());
