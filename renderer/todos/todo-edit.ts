import { useCallback, useMemo, useState } from 'react';
import type { TodoUpdateRequest } from '../../common/server/api/tasks.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import type { TodoEditRequest } from '../content/cards/card-context.ts';
import { notify } from '../ui/notices/notify.ts';
import { useTodoCardCache } from './todo-card-cache.ts';
import { asTodoRecurrence, type TodoDraft } from './todo-draft.ts';
import { type TodoWriteHandlers, writeTodo } from './todo-writes.ts';

/** A to-do that the user is editing in the dialog. */
export interface TodoEdit {
  readonly id: string;
  /** False for a repetition that the dialog can't show. It outlives an edit that chooses none. */
  readonly recurrenceFaithful: boolean;
  readonly draft: TodoDraft;
}

export function todoEditFor({ id, content, flagged, deadlineAt, deadlineLabel, recurrence = '' }: TodoEditRequest): TodoEdit {
  const choice = asTodoRecurrence(recurrence);
  return {
    id,
    recurrenceFaithful: choice !== undefined || recurrence.trim() === '',
    draft: { text: content, deadlineAt, deadlineLabel, recurrence: choice, flagged },
  };
}

export function todoUpdateRequestFor({ id, recurrenceFaithful }: TodoEdit, next: TodoDraft): TodoUpdateRequest {
  const { text, flagged, deadlineAt, recurrence } = next;
  return {
    id_str: id,
    content: text.trim(),
    flagged,
    ...(deadlineAt === undefined ? { clear_deadline: true } : { deadline_at: deadlineAt }),
    ...(recurrence ? { recurrence } : recurrenceFaithful && { clear_recurrence: true }),
  };
}

/** What a page hands to its `TaskCreateDialog`, and to its cards as `onEditTodo`. `also` hears of what is written, besides the cards. */
export function useTodoEdit(errorTitle: string, errorDescription: string, also?: TodoWriteHandlers) {
  const commit = useTodoCardCache();
  const [edit, setEdit] = useState<TodoEdit>();
  const onEditTodo = useCallback((request: TodoEditRequest) => setEdit(todoEditFor(request)), []);
  const onClose = useCallback(() => setEdit(undefined), []);
  const onSubmit = useCallback(
    async (next: TodoDraft) => {
      if (!edit) return false;
      return writeTodo(edit.id, () => zeluServerSdk.tasks.updateTodo(todoUpdateRequestFor(edit, next)), {
        onCommitted(...written) {
          void commit(...written);
          also?.onCommitted(...written);
        },
        onError(failure) {
          notify.error(errorTitle, { id: 'todo-edit', description: errorDescription });
          also?.onError(failure);
        },
      });
    },
    [edit, commit, errorTitle, errorDescription, also],
  );
  return useMemo(
    () => ({ open: edit !== undefined, initialDraft: edit?.draft, onEditTodo, onSubmit, onClose }),
    [edit, onEditTodo, onSubmit, onClose],
  );
}
