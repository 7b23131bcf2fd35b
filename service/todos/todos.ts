import type { EventCase } from '../../common/agent-events.ts';
import type { Todo, TodoStage } from '../../common/server/api/tasks.ts';
import type { Broker } from '../broker.ts';
import { type Banners, isLate, nameAll } from '../events/banners.ts';
import { anyOf } from '../full-text.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import type { AccountLanguages } from '../i18n/spoken-language.ts';
import { say } from '../i18n/texts.ts';
import { migrate, now, prepareWrite, type Store } from '../store.ts';
import { firstDeadline, lastDeadline, nextDeadline } from './recurrence.ts';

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
  `ALTER TABLE todo ADD COLUMN is_reminded INTEGER NOT NULL DEFAULT 0;
  UPDATE todo SET is_reminded = 1 WHERE deadline_at < unixepoch();
  CREATE INDEX todo_by_reminder ON todo (deadline_at) WHERE is_reminded = 0;
  CREATE VIRTUAL TABLE todo_text USING fts5(
    content, content = 'todo', content_rowid = 'id', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  INSERT INTO todo_text (todo_text) VALUES ('rebuild');
  CREATE TRIGGER todo_text_added AFTER INSERT ON todo BEGIN
    INSERT INTO todo_text (rowid, content) VALUES (new.id, new.content);
  END;
  CREATE TRIGGER todo_text_removed AFTER DELETE ON todo BEGIN
    INSERT INTO todo_text (todo_text, rowid, content) VALUES ('delete', old.id, old.content);
  END;
  CREATE TRIGGER todo_text_changed AFTER UPDATE OF content ON todo BEGIN
    INSERT INTO todo_text (todo_text, rowid, content) VALUES ('delete', old.id, old.content);
    INSERT INTO todo_text (rowid, content) VALUES (new.id, new.content);
  END`,
  'ALTER TABLE todo ADD COLUMN repeats_from INTEGER',
  `ALTER TABLE todo ADD COLUMN next INTEGER;
  ALTER TABLE todo ADD COLUMN source TEXT NOT NULL DEFAULT '';
  ALTER TABLE todo ADD COLUMN source_ref TEXT NOT NULL DEFAULT '';
  CREATE INDEX todo_by_source ON todo (account, source, source_ref) WHERE source <> ''`,
  `ALTER TABLE todo ADD COLUMN remind_at INTEGER;
  UPDATE todo SET remind_at = CASE is_reminded WHEN 0 THEN deadline_at ELSE unixepoch(deadline_at, 'unixepoch',
    CASE recurrence WHEN 'daily' THEN '+1 day' WHEN 'weekly' THEN '+7 days' WHEN 'monthly' THEN '+1 month' WHEN 'yearly' THEN '+1 year' END) END;
  DROP INDEX todo_by_reminder;
  ALTER TABLE todo DROP COLUMN is_reminded;
  CREATE INDEX todo_by_reminder ON todo (remind_at) WHERE remind_at IS NOT NULL`,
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
  /** When the user is reminded of it next: at its deadline, and then each time that it repeats. */
  readonly remind_at: number | null;
  /** The first deadline of a to-do that has come again: the later ones of a 31st know their day by it. */
  readonly repeats_from: number | null;
  /** The one that came after it when it was ticked. */
  readonly next: number | null;
  /** What it came from, and which one of these. Empty for the user's own. */
  readonly source: string;
  readonly source_ref: string;
  readonly created_at: number;
  readonly updated_at: number;
}

type NewFields = Pick<Row, 'content'> &
  Partial<Pick<Row, 'type' | 'flagged' | 'deadline_at' | 'recurrence' | 'repeats_from' | 'stage' | 'source' | 'source_ref'>>;
/** Fields that it leaves out stay as they are. */
export type TodoChange = Partial<Pick<Row, 'content' | 'flagged' | 'completed' | 'deadline_at' | 'recurrence' | 'stage'>>;

/** The nearest deadline first, then what changed last; or the newest first. */
const ORDERS = { deadline: 'deadline_at IS NULL, deadline_at, updated_at DESC, id DESC', created: 'id DESC' };

/** One of which the user is reminded. */
export interface DueTodo extends Todo {
  /** The time that has come. One that repeats keeps its first deadline until it is ticked. */
  readonly due_at: number;
}

/** Shows to-dos of which the user is reminded at once. Answers the link that leads there, or nothing where no banner is wanted. */
type ShowDue = (account: number, todos: readonly DueTodo[]) => string | undefined;

interface Section {
  readonly limit: number;
  readonly offset: number;
  readonly order?: keyof typeof ORDERS;
  readonly stage?: TodoStage;
}

type Times = Pick<Row, 'deadline_at' | 'recurrence' | 'repeats_from'>;

/** The first of its times that isn't past. */
function nextReminder({ deadline_at, recurrence, repeats_from }: Times): number | null {
  if (deadline_at === null || deadline_at >= now()) return deadline_at;
  return nextDeadline(repeats_from ?? deadline_at, recurrence, now()) ?? null;
}

/** "Repeat it on weekdays", said of something that is due on Saturday, moves it to Monday. */
function withFirstTime(old: Row, change: TodoChange): TodoChange {
  const { deadline_at, recurrence } = { ...old, ...change };
  const isNewRule = deadline_at !== null && recurrence !== old.recurrence;
  return isNewRule ? { ...change, deadline_at: firstDeadline(deadline_at, recurrence) } : change;
}

function toTodo({ id, account, flagged, completed, remind_at, repeats_from, next, ...row }: Row): Todo {
  const isDone = completed === 1;
  const overdue = !isDone && row.deadline_at !== null && row.deadline_at < now();
  return { ...row, id_str: String(id), flagged: flagged === 1, completed: isDone, overdue };
}

/** The to-dos of all accounts. Every change emits its event before it is answered. */
export class Todos {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #banners: Banners;
  readonly #languages: Pick<AccountLanguages, 'speakTo'>;
  readonly #clearings: ((account: number, id: string) => void)[] = [];
  #showDue: ShowDue = () => '';

  constructor(store: Store, broker: Broker, banners: Banners, languages: Pick<AccountLanguages, 'speakTo'>) {
    migrate(store, 'todos', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#banners = banners;
    this.#languages = languages;
  }

  /** Has a feature clear what it keeps of a to-do in the write that deletes it. */
  clearAlso(clear: (account: number, id: string) => void): void {
    this.#clearings.push(clear);
  }

  /** Has a feature show the to-dos that are due, in the write that reminds of them. */
  showDueIn(show: ShowDue): void {
    this.#showDue = show;
  }

  /** Those of one stage, or all. */
  list(account: number, { limit, offset, order = 'deadline', stage }: Section): Todo[] {
    const rows = this.#store.prepare<[object], Row>(
      `SELECT * FROM todo WHERE account = :account AND stage = ifnull(:stage, stage) ORDER BY ${ORDERS[order]} LIMIT :limit OFFSET :offset`,
    );
    return rows.all({ account, limit, offset, stage: stage ?? null }).map(toTodo);
  }

  /** All that is still to be done, the nearest deadline first. */
  open(account: number): Todo[] {
    const rows = this.#store.prepare<[number], Row>(
      `SELECT * FROM todo WHERE account = ? AND completed = 0 AND stage = 'formal' ORDER BY ${ORDERS.deadline}`,
    );
    return rows.all(account).map(toTodo);
  }

  find(account: number, id: string): Todo {
    return toTodo(this.#row(account, id));
  }

  /** Those of the ids that are still there, in the same order. */
  some(account: number, ids: readonly string[]): Todo[] {
    return ids.flatMap((id) => this.#rowOf(account, id) ?? []).map(toTodo);
  }

  findBySource(account: number, source: string, ref: string): Todo | undefined {
    const find = this.#store.prepare<[number, string, string], Row>(
      "SELECT * FROM todo WHERE account = ? AND source = ? AND source <> '' AND source_ref = ?",
    );
    const row = find.get(account, source, ref);
    return row && toTodo(row);
  }

  /** Those that hold any of the words, the best first. What Zelu asks by itself tells nothing. */
  search(account: number, words: readonly string[], limit: number, since = 0): Todo[] {
    if (words.length === 0) return [];
    const rows = this.#store.prepare<[string, number, number, number], Row>(
      `SELECT todo.* FROM todo_text CROSS JOIN todo ON todo.id = todo_text.rowid
       WHERE todo_text MATCH ? AND account = ? AND source = '' AND created_at >= ? ORDER BY bm25(todo_text), id DESC LIMIT ?`,
    );
    return rows.all(anyOf(words), account, since, limit).map(toTodo);
  }

  create(account: number, { content, ...more }: NewFields): Todo {
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO todo (account, content, type, flagged, deadline_at, recurrence, repeats_from, stage, source, source_ref, remind_at,
         created_at, updated_at)
       VALUES (:account, :content, :type, :flagged, :deadline_at, :recurrence, :repeats_from, :stage, :source, :source_ref, :remind_at,
         :time, :time) RETURNING *`,
    );
    const { type = 'complete', flagged = 0, deadline_at = null, recurrence = '', repeats_from = null, stage = 'formal' } = more;
    const { source = '', source_ref = '' } = more;
    const given = { content, type, flagged, deadline_at, recurrence, repeats_from, stage, source, source_ref };
    const fields = { ...given, remind_at: nextReminder(given), account, time: now() };
    return this.#broker.commit(() => this.#changed('created', insert(fields)));
  }

  update(account: number, id: string, asked: TodoChange): Todo {
    const old = this.#row(account, id);
    const change = withFirstTime(old, asked);
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE todo SET content = :content, flagged = :flagged, completed = :completed, deadline_at = :deadline_at,
       recurrence = :recurrence, repeats_from = :repeats_from, stage = :stage, remind_at = :remind_at, next = :next,
       updated_at = :updated_at WHERE id = :id RETURNING *`,
    );
    const isSameTime = change.deadline_at === undefined || change.deadline_at === old.deadline_at;
    const isSameRule = isSameTime && (change.recurrence ?? old.recurrence) === old.recurrence;
    // By this time pages tell which of two answers is the newer one, also when both windows change it within a second.
    const updated_at = Math.max(now(), old.updated_at + 1);
    const times = { ...old, ...change, repeats_from: isSameRule ? old.repeats_from : null };
    const isKept = isSameRule && (old.remind_at === null || old.remind_at >= now());
    const row = { ...times, remind_at: isKept ? old.remind_at : nextReminder(times), updated_at };
    const $case = row.completed === old.completed ? 'updated' : row.completed ? 'completed' : 'uncompleted';
    return this.#broker.commit(() => {
      const next = $case === 'completed' ? this.#repeat(row) : $case === 'uncompleted' ? this.#takeBack(row) : row.next;
      return this.#changed($case, write({ ...row, next }));
    });
  }

  /** Puts the next one of a repeating to-do on the list, and answers which one that is. One without a deadline is due again from now on. */
  #repeat({ account, content, type, flagged, recurrence, deadline_at, ...row }: Row): number | null {
    // It is still there from when the to-do was ticked before.
    if (row.next !== null && this.#rowOf(account, String(row.next))) return row.next;
    const due = deadline_at ?? now();
    const repeats_from = row.repeats_from ?? due;
    const next = nextDeadline(repeats_from, recurrence, Math.max(due, now()));
    if (next === undefined) return null;
    return Number(this.create(account, { content, type, flagged, recurrence, repeats_from, deadline_at: next }).id_str);
  }

  /** Removes the next one of a to-do whose tick is taken back, unless somebody has changed it. Then it stays known. */
  #takeBack({ account, next }: Row): number | null {
    const row = next === null ? undefined : this.#rowOf(account, String(next));
    if (!row || row.updated_at !== row.created_at) return row ? next : null;
    this.delete(account, String(next));
    return null;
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
      for (const clear of this.#clearings) clear(account, id);
      this.#broker.emit(account, 'todo', 'deleted', id);
    });
  }

  /** Reminds each account at once of all that is due. Where no device of it is connected, that waits until one is. */
  remind(): void {
    const find = this.#store.prepare<[number], Row>(
      "SELECT * FROM todo WHERE remind_at <= ? AND completed = 0 AND stage = 'formal' ORDER BY remind_at",
    );
    const due = find.all(now()).filter(({ account }) => this.#broker.isFollowed(account));
    for (const account of new Set(due.map((row) => row.account))) {
      const rows = due.filter((row) => row.account === account);
      this.#languages.speakTo(account, () => this.#broker.commit(() => this.#remindOf(account, rows)));
    }
  }

  /** Times of one to-do that were missed together remind once, of the last of them. */
  #remindOf(account: number, rows: readonly Row[]): void {
    const remember = this.#store.prepare<[number | null, number]>('UPDATE todo SET remind_at = ? WHERE id = ?');
    const due = rows.map((row): DueTodo => {
      const { id, content, type, recurrence } = row;
      const deadline = row.deadline_at ?? 0;
      const first = row.repeats_from ?? deadline;
      remember.run(nextDeadline(first, recurrence, now()) ?? null, id);
      this.#broker.emit(account, 'todo', 'reminderDue', String(id), { content, type, deadlineAt: deadline });
      return { ...toTodo(row), due_at: lastDeadline(first, recurrence, now()) };
    });
    const deepLink = this.#showDue(account, due);
    if (deepLink === undefined) return;
    this.#banners.show(account, {
      title: say('reminder.title', { count: due.length }),
      body: nameAll(due.map(({ content }) => content)),
      deepLink,
      notificationId: due.map(({ id_str, due_at }) => `todo-${id_str}-${due_at}`).join(' '),
      isMissed: due.some(({ due_at }) => isLate(due_at)),
    });
  }

  #rowOf(account: number, id: string): Row | undefined {
    return this.#store.prepare<[string, number], Row>('SELECT * FROM todo WHERE id = ? AND account = ?').get(id, account);
  }

  #row(account: number, id: string): Row {
    const row = this.#rowOf(account, id);
    if (!row) throw new ApiFailure(NOT_FOUND, 'there is no such to-do');
    return row;
  }

  #changed($case: EventCase<'todo'>, row: Row | undefined): Todo {
    if (!row) throw new Error('The to-do was not written');
    const { id, account, type, content, deadline_at, stage, source, source_ref: sourceRef } = row;
    this.#broker.emit(account, 'todo', $case, String(id), {
      fields: {
        type,
        content,
        completed: row.completed === 1,
        flagged: row.flagged === 1,
        deadlineAt: deadline_at ?? 0,
        stage,
        source,
        sourceRef,
      },
    });
    return toTodo(row);
  }
}
