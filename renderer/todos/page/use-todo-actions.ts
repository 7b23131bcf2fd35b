/*
 * Connects the rows to the server. A tick goes from useTaskTodoChecks, which shows it at once,
 * through submitToggle to CheckWrites, which writes it and then waits for the list to agree. Its
 * snapshot comes back as the busy ids, and these tell useTaskTodoChecks how long the click
 * outweighs the list. A deletion asks first, then writes and waits for the list in the same way.
 */
import { useCallback, useMemo, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { revalidateUntilApplied } from '../../server/revalidation.ts';
import { useStore } from '../../store.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { useTodoCardCache } from '../todo-card-cache.ts';
import { writeTodo } from '../todo-writes.ts';
import { CheckWrites } from './check-writes.ts';
import type { TodoGroups, TodoItem } from './todo-items.ts';
import type { TodoListOptions } from './use-my-todos.ts';
import { useTaskTodoChecks } from './use-todo-checks.ts';

/**
 * The id depends on the kind of failure and not on the to-do, so several failed ticks share one.
 */
function notifyTodoFailure(notice: 'updateTodoFailed' | 'deleteTodoFailed'): void {
  notify.error(i18n.t(`task.notice.${notice}.title`), { id: `todo-${notice}`, description: i18n.t(`task.notice.${notice}.detail`) });
}

/** What the user can do with a to-do where it stands in the list: tick and delete it. */
export function useTodoActionsController({ enabled, groups, refresh }: TodoListOptions & { readonly groups: TodoGroups }) {
  const commit = useTodoCardCache();
  // CheckWrites is made once and a confirmation can stay open for long, so both read the current
  // values from here instead of those of an old render.
  const latest = useLatest({ enabled, refresh });

  // One instance for the life of the component. A new one would not know which writes are under
  // way and could send two for the same to-do at once.
  const [checks] = useState(
    () =>
      new CheckWrites({
        write: (id, completed) =>
          writeTodo(id, () => zeluServerSdk.tasks.updateTodo({ id_str: id, completed }), {
            onCommitted: commit,
            onError: () => notifyTodoFailure('updateTodoFailed'),
          }),
        async settle(id, completed, isAccepted) {
          const { refresh } = latest.current;
          // A refused tick needs one reading only, as there is no change to wait for. A failed
          // reading is swallowed so that settle still ends and the to-do stops being busy.
          if (!isAccepted) return refresh().catch(() => {});
          return revalidateUntilApplied(refresh, (todos) => {
            const todo = todos.find(({ id_str }) => id_str === id);
            // A to-do that has left the list can't show the change any more, so it ends the wait
            // too.
            return !todo || todo.completed === completed;
          });
        },
      }),
  );
  const busyIds = useStore(checks);

  // Answers nothing, so useTaskTodoChecks has no promise to take a click back by. A refused tick
  // goes back once the to-do is no longer busy.
  const submitToggle = useCallback(
    ({ id }: TodoItem, completed: boolean) => {
      if (!latest.current.enabled) return;
      if (completed) trackEvent(ANALYTICS_EVENTS.TASK_COMPLETED, { object_type: 'todo', todo_id: id, surface: 'task_list' });
      void checks.submit(id, completed);
    },
    [checks, latest],
  );
  const { checkedById, toggle: onToggle } = useTaskTodoChecks(groups, busyIds, submitToggle);

  const onDelete = useCallback(
    ({ id, title }: TodoItem) => {
      // Handed to the dialog as its action, so nothing is written before that calls it.
      const remove = async () => {
        const { refresh } = latest.current;
        const isDeleted = await writeTodo(id, () => zeluServerSdk.tasks.deleteTodo(id), {
          onCommitted: commit,
          onError: () => notifyTodoFailure('deleteTodoFailed'),
        });
        if (!isDeleted) return refresh().catch(() => {});
        trackEvent(ANALYTICS_EVENTS.TASK_DELETED, { object_type: 'todo', task_id: id, status: null, source: 'task_list_swipe' });
        // Holds for an empty list as well, as when the last to-do was deleted.
        return revalidateUntilApplied(refresh, (todos) => todos.every(({ id_str }) => id_str !== id));
      };
      void confirm({
        tone: 'danger',
        title: i18n.t('task.prompt.deleteTodo', { title }),
        confirmLabel: i18n.t('common.delete'),
        cancelLabel: i18n.t('common.cancel'),
        action: remove,
      });
    },
    [commit, latest],
  );
  return useMemo(() => ({ checkedById, busyIds, onToggle, onDelete }), [checkedById, busyIds, onToggle, onDelete]);
}
