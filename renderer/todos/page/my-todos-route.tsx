/*
 * Puts the page together from its hooks: the query gives the groups and a status, and the status
 * picks placeholder, error or list. The same refresh goes to the row actions and to the editor, so
 * both wait for the list that is shown here. The dialog is rendered in each status and is open as
 * long as there is a draft.
 */
import { useCallback, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useServerRoute } from '../../server/auth-state.tsx';
import { TaskCreateDialog } from '../../tasks/create/task-create-dialog.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { useScrollingByKeys } from '../../workspace/page-focus.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { TaskTodoList, useTaskTodoListView } from './task-todo-list.tsx';
import type { TodoItem } from './todo-items.ts';
import styles from './todo-list.module.css';
import { useMyTodoEditor } from './use-my-todo-editor.ts';
import { useMyTodos } from './use-my-todos.ts';
import { useTodoActionsController } from './use-todo-actions.ts';

/** The page "My to-dos". */
export function MyTodosRoute({ onOpenRoute }: WorkspacePageProps) {
  const { t } = useTranslation();
  const { enabled, locale } = useServerRoute();
  const { groups, status, refresh } = useMyTodos(enabled, locale);
  // Kept here because the list is mounted only while the status is ready. Closed and reversed
  // groups outlast a change of status that way.
  const view = useTaskTodoListView();
  const actions = useTodoActionsController({ enabled, groups, refresh });
  const { openTodoEditor, initialDraft, submit, close } = useMyTodoEditor({ enabled, refresh });
  // A to-do that is a task's question leads to that task instead of the editor. The callback is
  // memoised because the rows get it as onEdit and are themselves memoised on their props.
  const open = useCallback(
    (todo: TodoItem) => (todo.taskId ? onOpenRoute({ routeId: 'task', taskId: todo.taskId }) : openTodoEditor(todo)),
    [onOpenRoute, openTodoEditor],
  );
  // Sits on the outer div, which is there in each status, so the ref doesn't depend on the list
  // being loaded.
  const scroller = useRef<HTMLDivElement>(null);
  useScrollingByKeys(scroller, status);
  return (
    <div ref={scroller} className={styles.page} tabIndex={-1}>
      <div className={styles.column}>
        {status === 'loading' && (
          <div role="status" aria-busy aria-label={t('common.loading')} className={styles.loading}>
            <SkeletonLine width="70%" height={17} />
          </div>
        )}
        {status === 'error' && (
          <div role="alert" className={styles.error}>
            {t('task.notice.todosOffline.title')}
            <Button size="compact" onClick={() => void refresh().catch(() => {})}>
              {t('common.retry')}
            </Button>
          </div>
        )}
        {status === 'ready' && (
          <TaskTodoList groups={groups} view={view} controls={{ ...actions, onEdit: open }} emptyLabel={t('task.empty.noTodos')} />
        )}
      </div>
      <TaskCreateDialog
        mode="todo"
        editing
        open={initialDraft !== undefined}
        initialDraft={initialDraft}
        onSubmit={submit}
        onClose={close}
      />
    </div>
  );
}
