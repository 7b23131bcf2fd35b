import { type InferOutput, object, optional, unknown } from 'valibot';
import type { EventCase } from '../common/agent-events.ts';
import type { Todo } from '../common/server/api/tasks.ts';
import type { Broker } from './broker.ts';
import type { ServiceContext } from './context.ts';
import { ApiFailure } from './http.ts';
import { optionalBoolean, optionalInteger, optionalText, requiredText } from './input.ts';
import { migrate, prepareWrite, type Store } from './store.ts';

const NOT_FOUND = 20003;

const MIGRATIONS = [
  `CREATE TABLE todo (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    content TEXT NOT NULL,
    type TEXT NOT NULL,
    flagged INTEGER NOT NULL,
    completed INTEGER NOT NULL DEFAULT 0,
    deadline_at INTEGER,
    recurrence TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX todo_by_deadline ON todo (account, deadline_at)`,
];

interface Row {
  readonly id: number;
  readonly account: number;
  readonly content: string;
  readonly type: string;
  readonly flagged: number;
  readonly completed: number;
  readonly deadline_at: number | null;
  readonly recurrence: string;
  readonly created_at: number;
  readonly updated_at: number;
}

type Change = Partial<Pick<Row, 'content' | 'flagged' | 'completed' | 'deadline_at' | 'recurrence'>>;

const now = () => Math.floor(Date.now() / 1000);

function toTodo({ id, account, flagged, completed, ...row }: Row): Todo {
  const isDone = completed === 1;
  const overdue = !isDone && row.deadline_at !== null && row.deadline_at < now();
  return { ...row, id_str: String(id), stage: 'formal', flagged: flagged === 1, completed: isDone, overdue };
}

/** The to-dos of all accounts. Every change emits its event before it is answered. */
export class Todos {
  readonly #store: Store;
  readonly #broker: Broker;

  constructor(store: Store, broker: Broker) {
    migrate(store, 'todos', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
  }

  /** The nearest deadline first, then what changed last. */
  list(account: number, limit: number, offset: number): Todo[] {
    const rows = this.#store.prepare<[number, number, number], Row>(
      'SELECT * FROM todo WHERE account = ? ORDER BY deadline_at IS NULL, deadline_at, updated_at DESC, id DESC LIMIT ? OFFSET ?',
    );
    return rows.all(account, limit, offset).map(toTodo);
  }

  create(account: number, fields: Pick<Row, 'content' | 'type' | 'flagged' | 'deadline_at' | 'recurrence'>): Todo {
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO todo (account, content, type, flagged, deadline_at, recurrence, created_at, updated_at)
       VALUES (:account, :content, :type, :flagged, :deadline_at, :recurrence, :time, :time) RETURNING *`,
    );
    return this.#broker.commit(() => this.#changed('created', insert({ ...fields, account, time: now() })));
  }

  update(account: number, id: string, change: Change): Todo {
    const old = this.#store.prepare<[string, number], Row>('SELECT * FROM todo WHERE id = ? AND account = ?').get(id, account);
    if (!old) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE todo SET content = :content, flagged = :flagged, completed = :completed, deadline_at = :deadline_at,
       recurrence = :recurrence, updated_at = :updated_at WHERE id = :id RETURNING *`,
    );
    const row = { ...old, ...change, updated_at: now() };
    const $case = row.completed === old.completed ? 'updated' : row.completed ? 'completed' : 'uncompleted';
    return this.#broker.commit(() => this.#changed($case, write(row)));
  }

  delete(account: number, id: string): void {
    this.#broker.commit(() => {
      const { changes } = this.#store.prepare('DELETE FROM todo WHERE id = ? AND account = ?').run(id, account);
      if (changes === 0) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
      this.#broker.emit(account, 'todo', 'deleted', id);
    });
  }

  #changed($case: EventCase<'todo'>, row: Row | undefined): Todo {
    if (!row) throw new Error('The to-do was not written');
    const { id, account, type, content, deadline_at } = row;
    this.#broker.emit(account, 'todo', $case, String(id), {
      fields: {
        type,
        content,
        completed: row.completed === 1,
        flagged: row.flagged === 1,
        deadlineAt: deadline_at ?? 0,
        stage: 'formal',
      },
    });
    return toTodo(row);
  }
}

const Section = object({ limit: optionalInteger, offset: optionalInteger });

const NewTodo = object({
  content: requiredText,
  todo_type: optionalText,
  flagged: optionalBoolean,
  deadline_at: optionalInteger,
  recurrence: optionalText,
});

const Edit = object({
  id_str: requiredText,
  content: optional(requiredText),
  flagged: optionalBoolean,
  completed: optionalBoolean,
  deadline_at: optionalInteger,
  clear_deadline: optional(unknown()),
  recurrence: optionalText,
  clear_recurrence: optional(unknown()),
});

const flag = (value: boolean | undefined) => (value === undefined ? undefined : Number(value));

/** Only what the request names; `undefined` must not overwrite anything. */
function toChange({
  content,
  flagged,
  completed,
  deadline_at,
  clear_deadline,
  recurrence,
  clear_recurrence,
}: InferOutput<typeof Edit>): Change {
  const change: Change = {
    content,
    flagged: flag(flagged),
    completed: flag(completed),
    deadline_at: clear_deadline === true ? null : deadline_at,
    recurrence: clear_recurrence === true ? '' : recurrence,
  };
  return Object.fromEntries(Object.entries(change).filter(([, value]) => value !== undefined));
}

const MAX_PAGE = 500;

export function todos({ store, broker, agent }: ServiceContext): void {
  const todos = new Todos(store, broker);
  agent
    .on('POST /agent/todo-list', Section, ({ account, body: { limit = 100, offset = 0 } }) => ({
      todo_list: todos.list(account, Math.min(MAX_PAGE, Math.max(0, limit)), Math.max(0, offset)),
    }))
    .on('POST /agent/todo-create', NewTodo, ({ account, body }) =>
      todos.create(account, {
        content: body.content,
        type: body.todo_type ?? 'complete',
        flagged: Number(body.flagged ?? false),
        deadline_at: body.deadline_at ?? null,
        recurrence: body.recurrence ?? '',
      }),
    )
    .on('POST /agent/todo-update', Edit, ({ account, body }) => todos.update(account, body.id_str, toChange(body)))
    .on('POST /agent/todo-delete', object({ id_str: requiredText }), ({ account, body }) => todos.delete(account, body.id_str));
}
