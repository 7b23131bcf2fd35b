/*
 * Loads the user's to-dos and turns them into groups and a status for the page.
 */
import { useCallback, useMemo } from 'react';
import type { Todo } from '../../../common/server/api/tasks.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { todoListRevalidation } from '../../server/revalidation-options.ts';
import { myTodosData } from '../../tasks/whole-lists.ts';
import { mapTodos } from './todo-items.ts';

export interface TodoListOptions {
  readonly enabled: boolean;
  /** Reads the list again, and answers it. */
  readonly refresh: () => Promise<readonly Todo[] | undefined>;
}

/** All to-dos of the user, in the groups of their page. */
export function useMyTodos(enabled: boolean, locale: string) {
  const { data, error, mutate } = useZeluQuery(myTodosData, zeluQueryOptions({ enabled, revalidate: todoListRevalidation }));
  // Must be memoised: useTaskTodoChecks takes a new groups object for a new answer and sets state
  // while rendering, so a fresh object each time would render without end.
  const groups = useMemo(() => mapTodos(data ?? [], locale), [data, locale]);
  const refresh = useCallback(() => mutate(), [mutate]);
  // Data goes before an error, so a failed rereading doesn't replace a list that is still there.
  const status = data ? 'ready' : error ? 'error' : 'loading';
  return { groups, status, refresh } as const;
}
