import { type InferOutput, nullish, object, optional, picklist, unknown } from 'valibot';
import type { EventCase } from '../common/agent-events.ts';
import type { Todo, TodoStage } from '../common/server/api/tasks.ts';
import type { Broker } from './broker.ts';
import type { ServiceContext } from './context.ts';
import { ApiFailure, NOT_FOUND } from './http.ts';
import { optionalBoolean, optionalInteger, optionalText, requiredText } from './input.ts';
import { migrate, prepareWrite, type Store } from './store.ts';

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
  "ALTER TABLE todo ADD COLUMN stage TEXT NOT NULL DEFAULT 'formal'",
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
  readonly stage: TodoStage;
  readonly created_at: number;
  readonly updated_at: number;
}

type Change = Partial<Pick<Row, 'content' | 'flagged' | 'completed' | 'deadline_at' | 'recurrence' | 'stage'>>;

/** The nearest deadline first, then what changed last; or the newest first. */
const ORDERS = { deadline: 'deadline_at IS NULL, deadline_at, updated_at DESC, id DESC', created: 'id DESC' };

interface Section {
  readonly limit: number;
  readonly offset: number;
  readonly order?: keyof typeof ORDERS;
  readonly stage?: TodoStage;
}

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

  /** Those of one stage, or all. */
  list(account: number, { limit, offset, order = 'deadline', stage }: Section): Todo[] {
    const rows = this.#store.prepare<[object], Row>(
      `SELECT * FROM todo WHERE account = :account AND stage = ifnull(:stage, stage) ORDER BY ${ORDERS[order]} LIMIT :limit OFFSET :offset`,
    );
    return rows.all({ account, limit, offset, stage: stage ?? null }).map(toTodo);
  }

  find(account: number, id: string): Todo {
    return toTodo(this.#row(account, id));
  }

  create(account: number, fields: Pick<Row, 'content' | 'type' | 'flagged' | 'deadline_at' | 'recurrence' | 'stage'>): Todo {
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO todo (account, content, type, flagged, deadline_at, recurrence, stage, created_at, updated_at)
       VALUES (:account, :content, :type, :flagged, :deadline_at, :recurrence, :stage, :time, :time) RETURNING *`,
    );
    return this.#broker.commit(() => this.#changed('created', insert({ ...fields, account, time: now() })));
  }

  update(account: number, id: string, change: Change): Todo {
    const old = this.#row(account, id);
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE todo SET content = :content, flagged = :flagged, completed = :completed, deadline_at = :deadline_at,
       recurrence = :recurrence, stage = :stage, updated_at = :updated_at WHERE id = :id RETURNING *`,
    );
    const row = { ...old, ...change, updated_at: now() };
    const $case = row.completed === old.completed ? 'updated' : row.completed ? 'completed' : 'uncompleted';
    return this.#broker.commit(() => this.#changed($case, write(row)));
  }

  /** Makes a suggestion the user's own. What is theirs already stays as it is. */
  promote(account: number, id: string): Todo {
    const todo = this.find(account, id);
    return todo.stage === 'formal' ? todo : this.update(account, id, { stage: 'formal' });
  }

  delete(account: number, id: string): void {
    this.#broker.commit(() => {
      const { changes } = this.#store.prepare('DELETE FROM todo WHERE id = ? AND account = ?').run(id, account);
      if (changes === 0) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
      this.#broker.emit(account, 'todo', 'deleted', id);
    });
  }

  #row(account: number, id: string): Row {
    const row = this.#store.prepare<[string, number], Row>('SELECT * FROM todo WHERE id = ? AND account = ?').get(id, account);
    if (!row) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
    return row;
  }

  #changed($case: EventCase<'todo'>, row: Row | undefined): Todo {
    if (!row) throw new Error('The to-do was not written');
    const { id, account, type, content, deadline_at, stage } = row;
    this.#broker.emit(account, 'todo', $case, String(id), {
      fields: {
        type,
        content,
        completed: row.completed === 1,
        flagged: row.flagged === 1,
        deadlineAt: deadline_at ?? 0,
        stage,
      },
    });
    return toTodo(row);
  }
}

const stage = nullish(picklist(['suggestion', 'formal'], '"%s" is no stage'), () => undefined);

const ListRequest = object({ limit: optionalInteger, offset: optionalInteger, sort: optionalText, stage });

const NewTodo = object({
  content: requiredText,
  todo_type: optionalText,
  flagged: optionalBoolean,
  deadline_at: optionalInteger,
  recurrence: optionalText,
  stage,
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
    .on('POST /agent/todo-list', ListRequest, ({ account, body: { limit = 100, offset = 0, sort, stage } }) => ({
      todo_list: todos.list(account, {
        limit: Math.min(MAX_PAGE, Math.max(0, limit)),
        offset: Math.max(0, offset),
        order: sort === 'created' ? sort : 'deadline',
        stage,
      }),
    }))
    .on('POST /agent/todo-detail', object({ id_str: requiredText }), ({ account, body }) => todos.find(account, body.id_str))
    .on('POST /agent/todo-create', NewTodo, ({ account, body }) =>
      todos.create(account, {
        content: body.content,
        type: body.todo_type ?? 'complete',
        flagged: Number(body.flagged ?? false),
        deadline_at: body.deadline_at ?? null,
        recurrence: body.recurrence ?? '',
        stage: body.stage ?? 'formal',
      }),
    )
    .on('POST /agent/todo-update', Edit, ({ account, body }) => todos.update(account, body.id_str, toChange(body)))
    .on('POST /agent/todo-promote', object({ id_str: requiredText }), ({ account, body }) => todos.promote(account, body.id_str))
    .on('POST /agent/todo-delete', object({ id_str: requiredText }), ({ account, body }) => todos.delete(account, body.id_str));
}
