import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { captureRendererException } from '../../analytics/analytics.ts';
import type { CardContext } from '../../content/cards/card-context.ts';
import { formatChatCardTimestamp } from '../../content/chat-timestamps.ts';
import { useTodoCardCache } from '../../todos/todo-card-cache.ts';
import { useTodoEdit } from '../../todos/todo-edit.ts';
import { createTodoCardActions, type TodoWriteHandlers } from '../../todos/todo-writes.ts';
import { notify } from '../../ui/notices/notify.ts';

export interface RecapTodosOptions {
  /** Both should stay the same functions. */
  readonly onPromoted: (todoId: string) => void;
  /** The recap names to-dos as they were when it was read. */
  readonly onChanged: () => void;
}

/** What the user can do with the to-dos in a recap: `cardContext` is for their rows, `todoEdit` for a `TaskCreateDialog`. */
export function useRecapTodos({ onPromoted, onChanged }: RecapTodosOptions) {
  const { t, i18n } = useTranslation();
  const { language } = i18n;
  const commit = useTodoCardCache();
  const handlers = useMemo<TodoWriteHandlers>(
    () => ({
      onCommitted: onChanged,
      onError: (failure) => captureRendererException(failure, { error_origin: 'recap-todo-action' }),
    }),
    [onChanged],
  );
  const todoEdit = useTodoEdit(t('task.notice.updateTodoFailed.title'), t('task.notice.updateTodoFailed.detail'), handlers);
  const { onEditTodo } = todoEdit;
  const errorMessage = t('recap.todoActionFailed');
  const cardContext = useMemo<CardContext>(
    () => ({
      formatTimestamp: (value) => formatChatCardTimestamp(value, language),
      onEditTodo,
      ...createTodoCardActions({
        onPromoted,
        onCommitted(...written) {
          void commit(...written);
          handlers.onCommitted(...written);
        },
        onError(failure) {
          notify.error(errorMessage, { id: 'recap-todo-action' });
          handlers.onError(failure);
        },
      }),
    }),
    [language, onEditTodo, onPromoted, commit, handlers, errorMessage],
  );
  return { cardContext, todoEdit };
}
