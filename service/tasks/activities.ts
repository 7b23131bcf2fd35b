import type { TaskActivity } from '../../common/server/api/tasks.ts';
import { plain } from '../language/write-markdown.ts';
import { migrate, type Store } from '../store.ts';
import type { Task } from './tasks.ts';

const MIGRATIONS = [
  `CREATE TABLE task_activity (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    task INTEGER NOT NULL REFERENCES task ON DELETE CASCADE,
    status TEXT NOT NULL,
    text TEXT NOT NULL,
    at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX task_activity_by_task ON task_activity (task, id);
  INSERT INTO task_activity (account, task, status, text, at) SELECT account, id, status, '', updated_at FROM task`,
];

export interface Activity {
  /** That of the task since then. */
  readonly status: string;
  /** What was done, or nothing where the status says it all. */
  readonly text: string;
  readonly at: number;
}

/** What has happened to all tasks. */
export class TaskActivities {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'task activities', MIGRATIONS);
    this.#store = store;
  }

  /** Within the write that changes the task. */
  note({ id, account, status, updated_at }: Task, text: string): void {
    const write = this.#store.prepare('INSERT INTO task_activity (account, task, status, text, at) VALUES (?, ?, ?, ?, ?)');
    write.run(account, id, status, text, updated_at);
  }

  /** The last things that have happened, the newest first. */
  recent({ id }: Task, limit: number): Activity[] {
    const rows = this.#store.prepare<[number, number], Activity>(
      'SELECT status, text, at FROM task_activity WHERE task = ? ORDER BY id DESC LIMIT ?',
    );
    return rows.all(id, limit);
  }
}

/** As pages read it, which draw the text as Markdown. */
export const toActivityRecord = ({ status, text, at }: Activity): TaskActivity => ({
  kind: 'status',
  payload: { status, ...(text && { text: plain(text) }) },
  at,
});
