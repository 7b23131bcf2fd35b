import { textOf, withoutAbsent } from '../../../common/loose-values.ts';
import type { Todo } from '../../../common/server/api/tasks.ts';
import { dateFormatter, isMoment, toMilliseconds } from '../../ui/dates.ts';
import { waitingTaskOf } from '../waiting-task.ts';

/** The to-dos as their page lists them. */

/** What doesn't apply is absent. */
export interface TodoItem {
  readonly id: string;
  readonly title: string;
  readonly flagged?: boolean;
  readonly done?: boolean;
  readonly overdue?: boolean;
  readonly deadlineAt?: number;
  /** The deadline as it is to be read. */
  readonly date?: string;
  readonly repeat?: string;
  /** The task that waits for the user, where the to-do is its question. */
  readonly taskId?: string;
}

export interface TodoGroups {
  readonly flagged: readonly TodoItem[];
  readonly inbox: readonly TodoItem[];
  readonly finished: readonly TodoItem[];
}

const deadlineOf = ({ deadline_at }: Todo) => toMilliseconds(deadline_at ?? Number.POSITIVE_INFINITY);

/** The nearest deadline first; among equal ones, what was changed last. */
export function compareTodos(a: Todo, b: Todo): number {
  const [one, other] = [deadlineOf(a), deadlineOf(b)];
  return one === other ? b.updated_at - a.updated_at : one - other;
}

/** Month and day. */
export const formatTodoDeadline = (deadline: number | null, locale: string): string | undefined =>
  deadline && isMoment(deadline) ? dateFormatter(locale, { month: 'short', day: 'numeric' }).format(toMilliseconds(deadline)) : undefined;

/** Nothing for a to-do that doesn't say what is to be done. */
export function mapTodo(todo: Todo, locale: string): TodoItem | undefined {
  // One to-do that lacks something must not keep the others from their page.
  const [id, title] = [textOf(todo.id_str), textOf(todo.content)];
  if (!id || !title) return undefined;
  const deadlineAt = todo.deadline_at ?? null;
  return withoutAbsent<TodoItem>({
    id,
    title,
    flagged: todo.flagged || undefined,
    done: todo.completed || undefined,
    overdue: todo.overdue || undefined,
    deadlineAt: deadlineAt ?? undefined,
    date: formatTodoDeadline(deadlineAt, locale),
    repeat: textOf(todo.recurrence) || undefined,
    taskId: waitingTaskOf(todo),
  });
}

export function mapTodos(todos: readonly Todo[], locale: string): TodoGroups {
  const items = [...todos].sort(compareTodos).flatMap((todo) => mapTodo(todo, locale) ?? []);
  return {
    flagged: items.filter(({ flagged, done }) => flagged && !done),
    inbox: items.filter(({ flagged, done }) => !flagged && !done),
    finished: items.filter(({ done }) => done),
  };
}
