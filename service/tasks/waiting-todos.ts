import type { ServiceContext } from '../context.ts';
import { migrate } from '../store.ts';
import { questionOf } from './describe-task.ts';
import type { Task } from './tasks.ts';

/** Where such a to-do comes from. */
const SOURCE = 'task';

/** Those that were waiting before their questions became to-dos. */
const MIGRATIONS = [
  `INSERT INTO todo (account, content, type, flagged, recurrence, created_at, updated_at, source, source_ref)
   SELECT account, 'I found nothing about “' || subject || '”. Which other words should I look for?', 'complete', 0, '', updated_at, updated_at,
     '${SOURCE}', CAST(id AS TEXT)
   FROM task WHERE status = 'needs_you'`,
];

/**
 * Has the question of a task that waits for the user stand among their to-dos. It is ticked when the task goes on. Who
 * ticks it themselves only puts it aside: the task still waits.
 */
export function keepWaitingTodos({ store, tasks, todos }: Pick<ServiceContext, 'store' | 'tasks' | 'todos'>): void {
  migrate(store, 'waiting todos', MIGRATIONS);
  const find = ({ account, id }: Task) => todos.findBySource(account, SOURCE, String(id));
  tasks.writeAlso((task) => {
    const known = find(task);
    if (task.status !== 'needs_you') {
      if (known && !known.completed) todos.update(task.account, known.id_str, { completed: 1 });
      return;
    }
    const content = questionOf(task);
    if (known) todos.update(task.account, known.id_str, { content, completed: 0 });
    else todos.create(task.account, { content, source: SOURCE, source_ref: String(task.id) });
  });
  tasks.clearAlso((task) => {
    const known = find(task);
    if (known) todos.delete(task.account, known.id_str);
  });
}
