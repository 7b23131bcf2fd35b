/*
 * Links a row of the list to the edit dialog. Opening a to-do turns it into a draft and remembers
 * its id; submitting writes the draft and then rereads the list, looking for that id, until the
 * change shows.
 */
import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { revalidateUntilApplied } from '../../server/revalidation.ts';
import type { TodoDraft } from '../todo-draft.ts';
import { useTodoEdit } from '../todo-edit.ts';
import type { TodoItem } from './todo-items.ts';
import type { TodoListOptions } from './use-my-todos.ts';

/** A to-do of the list in the dialog, which closes once the list shows what was changed. */
export function useMyTodoEditor({ enabled, refresh }: TodoListOptions) {
  const { t } = useTranslation();
  const [editedId, setEditedId] = useState('');
  const { initialDraft, onEditTodo, onSubmit, onClose } = useTodoEdit(
    t('task.notice.updateTodoFailed.title'),
    t('task.notice.updateTodoFailed.detail'),
  );

  const openTodoEditor = useCallback(
    ({ id, title, flagged = false, deadlineAt, date, repeat }: TodoItem) => {
      setEditedId(id);
      onEditTodo({ id, content: title, flagged, deadlineAt, deadlineLabel: date, recurrence: repeat });
    },
    [onEditTodo],
  );

  const submit = async (next: TodoDraft): Promise<boolean> => {
    if (!enabled) return false;
    if (!(await onSubmit(next))) {
      // After a failed write the list is read once more, to show what the server holds. If that
      // fails as well, the answer is still false.
      await refresh().catch(() => {});
      return false;
    }
    // The comparison below is strict and a to-do without a deadline has null, so an absent
    // deadline must become null to match.
    const { text, flagged, deadlineAt = null } = next;
    await revalidateUntilApplied(refresh, (todos) => {
      const todo = todos.find(({ id_str }) => id_str === editedId);
      // A to-do that is gone counts as done, since waiting for it would be pointless.
      return !todo || (todo.content === text.trim() && todo.flagged === flagged && todo.deadline_at === deadlineAt);
    });
    return true;
  };
  return { initialDraft, openTodoEditor, submit, close: onClose };
}
