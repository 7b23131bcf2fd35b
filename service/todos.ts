import type { EventCase } from '../common/agent-events.ts';
import type { Todo } from '../common/server/api/tasks.ts';
import type { Broker } from './broker.ts';
import type { ServiceContext } from './context.ts';
import { ApiFailure } from './http.ts';
import { type Body, optionalField, requiredText } from './input.ts';
import { migrate, type Store } from './store.ts';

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
  return { ...row, id_str: String(id), flagged: flagged === 1, completed: isDone, overdue };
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
    const insert = this.#store.prepare<[object], Row>(
      `INSERT INTO todo (account, content, type, flagged, deadline_at, recurrence, created_at, updated_at)
       VALUES (:account, :content, :type, :flagged, :deadline_at, :recurrence, :time, :time) RETURNING *`,
    );
    return this.#changed('created', insert.get({ ...fields, account, time: now() }));
  }

  update(account: number, id: string, change: Change): Todo {
    const old = this.#store.prepare<[string, number], Row>('SELECT * FROM todo WHERE id = ? AND account = ?').get(id, account);
    if (!old) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
    const write = this.#store.prepare<[object], Row>(
      `UPDATE todo SET content = :content, flagged = :flagged, completed = :completed, deadline_at = :deadline_at,
       recurrence = :recurrence, updated_at = :updated_at WHERE id = :id RETURNING *`,
    );
    const row = { ...old, ...change, updated_at: now() };
    const $case = row.completed === old.completed ? 'updated' : row.completed ? 'completed' : 'uncompleted';
    return this.#changed($case, write.get(row));
  }

  delete(account: number, id: string): void {
    const { changes } = this.#store.prepare('DELETE FROM todo WHERE id = ? AND account = ?').run(id, account);
    if (changes === 0) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
    this.#broker.emit(account, 'todo', 'deleted', id);
  }

  #changed($case: EventCase<'todo'>, row: Row | undefined): Todo {
    if (!row) throw new Error('The to-do was not written');
    const { id, account, type, content, deadline_at } = row;
    const fields = {
      type,
      content,
      completed: row.completed === 1,
      flagged: row.flagged === 1,
      deadlineAt: deadline_at ?? 0,
      stage: 'formal',
    };
    this.#broker.emit(account, 'todo', $case, String(id), { fields });
    return toTodo(row);
  }
}

const flag = (value: boolean | undefined) => (value === undefined ? undefined : Number(value));

/** Only what the request names; `undefined` must not overwrite anything. */
function toChange(body: Body): Change {
  const change: Change = {
    content: 'content' in body ? requiredText(body, 'content') : undefined,
    flagged: flag(optionalField(body, 'flagged', 'boolean')),
    completed: flag(optionalField(body, 'completed', 'boolean')),
    deadline_at: body.clear_deadline === true ? null : optionalField(body, 'deadline_at', 'integer'),
    recurrence: body.clear_recurrence === true ? '' : optionalField(body, 'recurrence', 'text'),
  };
  return Object.fromEntries(Object.entries(change).filter(([, value]) => value !== undefined));
}

const MAX_PAGE = 500;

export function todos({ store, broker, agent, accountOf }: ServiceContext): void {
  const todos = new Todos(store, broker);
  agent
    .on('POST /agent/todo-list', ({ accessToken, body }) => {
      const limit = Math.min(MAX_PAGE, Math.max(0, optionalField(body, 'limit', 'integer') ?? 100));
      return { todo_list: todos.list(accountOf(accessToken), limit, Math.max(0, optionalField(body, 'offset', 'integer') ?? 0)) };
    })
    .on('POST /agent/todo-create', ({ accessToken, body }) =>
      todos.create(accountOf(accessToken), {
        content: requiredText(body, 'content'),
        type: optionalField(body, 'todo_type', 'text') ?? 'complete',
        flagged: Number(optionalField(body, 'flagged', 'boolean') ?? false),
        deadline_at: optionalField(body, 'deadline_at', 'integer') ?? null,
        recurrence: optionalField(body, 'recurrence', 'text') ?? '',
      }),
    )
    .on('POST /agent/todo-update', ({ accessToken, body }) =>
      todos.update(accountOf(accessToken), requiredText(body, 'id_str'), toChange(body)),
    )
    .on('POST /agent/todo-delete', ({ accessToken, body }) => todos.delete(accountOf(accessToken), requiredText(body, 'id_str')));
}
