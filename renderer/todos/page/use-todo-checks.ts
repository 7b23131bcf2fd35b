import { useCallback, useState } from 'react';
import { useLatest } from '../../use-latest.ts';
import type { TodoGroups, TodoItem } from './todo-items.ts';

/** Whether each to-do is shown as done, by its id. */
export type TodoChecks = ReadonlyMap<string, boolean>;

export const serverTodoChecks = ({ flagged, inbox, finished }: TodoGroups): TodoChecks =>
  new Map([...flagged, ...inbox, ...finished].map(({ id, done = false }) => [id, done]));

export const sameChecks = (a: TodoChecks, b: TodoChecks): boolean => a.size === b.size && [...a].every(([id, done]) => b.get(id) === done);

export const isPromise = (value: unknown): value is PromiseLike<unknown> =>
  typeof value === 'object' && value !== null && typeof (value as Partial<PromiseLike<unknown>>).then === 'function';

/**
 * Ticks show as soon as they are clicked. What the server says counts again once a to-do is no longer busy, or at once
 * when the promise that `onToggle` answered is rejected.
 */
export function useTaskTodoChecks(
  groups: TodoGroups,
  busyIds: ReadonlySet<string>,
  onToggle?: (todo: TodoItem, checked: boolean) => unknown,
) {
  const [checkedById, setChecks] = useState(() => serverTodoChecks(groups));
  const [seen, setSeen] = useState({ groups, busyIds });
  if (seen.groups !== groups || seen.busyIds !== busyIds) {
    setSeen({ groups, busyIds });
    const clicked = [...busyIds].flatMap((id) => (checkedById.has(id) ? [[id, checkedById.get(id) === true] as const] : []));
    const next = new Map([...serverTodoChecks(groups), ...clicked]);
    if (!sameChecks(next, checkedById)) setChecks(next);
  }

  const latest = useLatest({ checkedById, onToggle });
  const toggle = useCallback(
    (todo: TodoItem, checked: boolean) => {
      const { checkedById, onToggle } = latest.current;
      const before = checkedById.get(todo.id) ?? todo.done === true;
      const answer = onToggle?.(todo, checked);
      setChecks((checks) => new Map(checks).set(todo.id, checked));
      if (!isPromise(answer)) return;
      // A newer click wins.
      const takeBack = () => setChecks((checks) => (checks.get(todo.id) === checked ? new Map(checks).set(todo.id, before) : checks));
      answer.then(undefined, takeBack);
    },
    [latest],
  );
  return { checkedById, toggle };
}
