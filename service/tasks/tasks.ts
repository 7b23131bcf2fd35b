import type { Finding } from '../assistant/searches/searches.ts';
import type { Broker } from '../broker.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { migrate, now, type Position, prepareWrite, type Store } from '../store.ts';
import { TaskActivities } from './activities.ts';
import { describeSearch, describeStatus } from './describe-task.ts';

const MIGRATIONS = [
  `CREATE TABLE task (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    chat INTEGER NOT NULL,
    status TEXT NOT NULL,
    subject TEXT NOT NULL,
    time_zone TEXT NOT NULL,
    places TEXT NOT NULL DEFAULT '[]',
    found TEXT NOT NULL DEFAULT '[]',
    answers TEXT NOT NULL DEFAULT '{}',
    questions INTEGER NOT NULL DEFAULT 0,
    resource TEXT NOT NULL DEFAULT '',
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX task_by_change ON task (account, updated_at);
  CREATE INDEX task_by_status ON task (status)`,
  `ALTER TABLE task ADD COLUMN routine TEXT NOT NULL DEFAULT '';
  CREATE INDEX task_by_routine ON task (account, routine)`,
  `ALTER TABLE task ADD COLUMN parent INTEGER REFERENCES task ON DELETE SET NULL;
  ALTER TABLE task ADD COLUMN next_subject TEXT NOT NULL DEFAULT '';
  CREATE INDEX task_by_parent ON task (parent) WHERE parent IS NOT NULL`,
  `CREATE INDEX task_done ON task (account, updated_at, id) WHERE status = 'done';
  CREATE INDEX task_waiting ON task (account, updated_at, id) WHERE status = 'needs_you'`,
];

export type TaskStatus = 'suggested' | 'in_progress' | 'needs_you' | 'paused' | 'failed' | 'done' | 'cancelled';

interface Row {
  readonly id: number;
  readonly account: number;
  /** Where it was asked for. */
  readonly chat: number;
  /** The routine in whose chat that was, or nothing. */
  readonly routine: string;
  readonly status: TaskStatus;
  /** What to collect, in the user's words. */
  readonly subject: string;
  readonly time_zone: string;
  /** The names of the searches that it goes through; none for all. */
  readonly places: string;
  readonly found: string;
  readonly answers: string;
  /** How often it has asked for other words. */
  readonly questions: number;
  /** The file that came of it. */
  readonly resource: string;
  /** The finished task that it follows up. */
  readonly parent: number | null;
  /** What could be collected after it, or nothing. */
  readonly next_subject: string;
  readonly created_at: number;
  readonly updated_at: number;
}

/** What one search has found. */
export interface Found {
  readonly place: string;
  readonly findings: readonly Finding[];
}

/** What the user has answered. It counts from the next start on. */
export interface Answers {
  readonly places?: readonly string[];
  readonly subject?: string;
}

/** Something that Zelu does for the user over a while. All tasks collect what there is on a subject. */
export interface Task extends Omit<Row, 'places' | 'found' | 'answers'> {
  readonly places: readonly string[];
  /** One entry for each search, as far as it has come. */
  readonly found: readonly Found[];
  readonly answers: Answers;
}

type Change = Partial<Pick<Task, 'status' | 'subject' | 'places' | 'found' | 'answers' | 'questions' | 'resource' | 'next_subject'>>;

/** What each verb makes of a task, and in which states it can. */
const VERBS = {
  accept: { from: ['suggested'], to: 'in_progress' },
  respond: { from: ['suggested', 'needs_you'], to: 'in_progress' },
  pause: { from: ['in_progress'], to: 'paused' },
  resume: { from: ['paused'], to: 'in_progress' },
  retry: { from: ['failed', 'cancelled'], to: 'in_progress' },
  cancel: { from: ['suggested', 'in_progress', 'needs_you', 'paused', 'failed'], to: 'cancelled' },
  done: { from: ['in_progress', 'needs_you', 'paused', 'failed'], to: 'done' },
  failed: { from: ['in_progress', 'needs_you', 'paused'], to: 'failed' },
} as const satisfies Record<string, { from: readonly TaskStatus[]; to: TaskStatus }>;

export type TaskVerb = keyof typeof VERBS;
export const TASK_VERBS = Object.keys(VERBS) as TaskVerb[];

const NOT_POSSIBLE = 40901;

const toTask = ({ places, found, answers, ...row }: Row): Task => ({
  ...row,
  places: JSON.parse(places),
  found: JSON.parse(found),
  answers: JSON.parse(answers),
});

export const titleOfTask = ({ subject }: Pick<Task, 'subject'>): string => `Collect everything about ${subject}`;

type NewTask = Pick<Task, 'chat' | 'routine' | 'subject' | 'time_zone'>;

/** The tasks of all accounts. Every change emits its event before it is answered. */
export class Tasks {
  /** What has happened to them. */
  readonly activities: TaskActivities;
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #writes: ((task: Task) => void)[] = [];
  readonly #clearings: ((task: Task) => void)[] = [];

  constructor(store: Store, broker: Broker) {
    migrate(store, 'tasks', MIGRATIONS);
    this.activities = new TaskActivities(store);
    this.#store = store;
    this.#broker = broker;
  }

  /** Has a feature keep what it shows of a task in the write that begins the task or changes its state. */
  writeAlso(write: (task: Task) => void): void {
    this.#writes.push(write);
  }

  /** Has a feature clear what it shows of a task in the write that deletes it. */
  clearAlso(clear: (task: Task) => void): void {
    this.#clearings.push(clear);
  }

  /** What changed last comes first. */
  list(account: number, { limit, offset }: { readonly limit: number; readonly offset: number }): Task[] {
    const rows = this.#store.prepare<[number, number, number], Row>(
      'SELECT * FROM task WHERE account = ? ORDER BY updated_at DESC, id DESC LIMIT ? OFFSET ?',
    );
    return rows.all(account, limit, offset).map(toTask);
  }

  /** Those that were finished before that, all or those of a routine's chat. What was finished last comes first. */
  finished(account: number, { time, id }: Position, limit: number, routine?: string): Task[] {
    const rows = this.#store.prepare<[object], Row>(
      `SELECT * FROM task WHERE status = 'done' AND account = :account ${routine === undefined ? '' : 'AND routine = :routine'}
         AND (updated_at, id) < (:time, :id) ORDER BY updated_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, time, id, limit, routine }).map(toTask);
  }

  /** Those that need the user to go on. What began to wait last comes first. */
  waiting(account: number): Task[] {
    const rows = this.#store.prepare<[number], Row>(
      "SELECT * FROM task WHERE status = 'needs_you' AND account = ? ORDER BY updated_at DESC, id DESC",
    );
    return rows.all(account).map(toTask);
  }

  /** All that were asked for in a routine's chat, the newest first. */
  ofRoutine(account: number, routine: string): Task[] {
    const rows = this.#store.prepare<[number, string], Row>('SELECT * FROM task WHERE account = ? AND routine = ? ORDER BY id DESC');
    return rows.all(account, routine).map(toTask);
  }

  /** All that were asked for in a chat, in the order in which they were. */
  ofChat(account: number, chat: number): Task[] {
    const rows = this.#store.prepare<[number, number], Row>('SELECT * FROM task WHERE account = ? AND chat = ? ORDER BY id');
    return rows.all(account, chat).map(toTask);
  }

  find(account: number, id: string): Task {
    const [task] = this.some(account, [id]);
    if (!task) throw new ApiFailure(NOT_FOUND, 'there is no such task');
    return task;
  }

  /** Those of the ids that are still there, in the same order. */
  some(account: number, ids: readonly string[]): Task[] {
    const find = this.#store.prepare<[string, number], Row>('SELECT * FROM task WHERE id = ? AND account = ?');
    return ids.flatMap((id) => find.get(id, account) ?? []).map(toTask);
  }

  /** The task that was made to follow up another one. */
  followerOf({ id }: Task): Task | undefined {
    const row = this.#store.prepare<[number], Row>('SELECT * FROM task WHERE parent = ? ORDER BY id LIMIT 1').get(id);
    return row && toTask(row);
  }

  /** Those that somebody has to work on. */
  running(): Task[] {
    return this.#store.prepare<[], Row>("SELECT * FROM task WHERE status = 'in_progress' ORDER BY id").all().map(toTask);
  }

  /** The task if it is still to be worked on. */
  findRunning(id: number): Task | undefined {
    const row = this.#store.prepare<[number], Row>("SELECT * FROM task WHERE id = ? AND status = 'in_progress'").get(id);
    return row && toTask(row);
  }

  /** Proposes to collect something. What is proposed or under way already is not proposed again. */
  suggest(account: number, fields: NewTask): Task {
    const open = this.#store.prepare<[number, string, string], Row>(
      "SELECT * FROM task WHERE account = ? AND subject = ? AND routine = ? AND status NOT IN ('done', 'cancelled') ORDER BY id DESC LIMIT 1",
    );
    const known = open.get(account, fields.subject, fields.routine);
    return known ? toTask(known) : this.#create({ ...fields, account, status: 'suggested', places: [], parent: null });
  }

  /** Begins to collect what a finished task has led to. Asked again, it answers the task that it has made. */
  followUp(task: Task): Task {
    const { id: parent, next_subject: subject, account, chat, routine, time_zone, places } = task;
    return this.#broker.commit(() => {
      const made = this.followerOf(task);
      if (made) return made;
      this.#broker.emit(account, 'task', 'followUp', String(parent));
      return this.#create({ account, chat, routine, time_zone, places, parent, subject, status: 'in_progress' });
    });
  }

  #create(fields: NewTask & Pick<Task, 'account' | 'status' | 'places' | 'parent'>): Task {
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO task (account, chat, routine, status, subject, time_zone, places, parent, created_at, updated_at)
       VALUES (:account, :chat, :routine, :status, :subject, :time_zone, :places, :parent, :time, :time) RETURNING *`,
    );
    return this.#broker.commit(() => {
      const task = written(insert({ ...fields, places: JSON.stringify(fields.places), time: now() }));
      this.#broker.emit(task.account, 'task', 'created', String(task.id), {
        status: task.status,
        createScene: 'normal',
        target: titleOfTask(task),
        chatId: String(task.chat),
      });
      this.#tellRoutine(task, 'task', String(task.id));
      this.#noteStatus(task);
      return task;
    });
  }

  /** Keeps what the user has answered until a verb sets the task going. One that asks nothing any more takes no answers. */
  answer(account: number, id: string, answers: Answers): Task {
    const task = this.find(account, id);
    if (task.status !== 'suggested' && task.status !== 'needs_you') return task;
    return this.#broker.commit(() => {
      const answered = this.#write(task, { answers: { ...task.answers, ...answers } });
      this.#broker.emit(account, 'task', 'cardUi', id);
      return answered;
    });
  }

  /** Does what the verb says. A request that comes again, as after a lost answer, changes nothing more. */
  act(account: number, id: string, verb: TaskVerb): Task {
    const task = this.find(account, id);
    const { from, to } = VERBS[verb];
    if (task.status === to) return task;
    if (!from.some((status) => status === task.status)) {
      throw new ApiFailure(NOT_POSSIBLE, `"${verb}" can't be done to a task whose status is "${task.status}"`);
    }
    return this.setStatus(task, to, to === 'in_progress' ? startingAnew(task) : {});
  }

  /** Removes a task with what it has done. Its file and its chats stay. */
  delete(account: number, id: string): void {
    const task = this.find(account, id);
    this.#broker.commit(() => {
      for (const clear of this.#clearings) clear(task);
      this.#store.prepare('DELETE FROM task WHERE id = ?').run(task.id);
      this.#broker.emit(account, 'task', 'deleted', id);
      // That one can be followed up again.
      if (task.parent !== null) this.#broker.emit(account, 'task', 'followUp', String(task.parent));
    });
  }

  /** `text` says more of it than the state itself does. */
  setStatus(task: Task, status: TaskStatus, more: Change = {}, text?: string): Task {
    return this.#broker.commit(() => {
      const changed = this.#write(task, { ...more, status });
      this.#broker.emit(task.account, 'task', 'statusChanged', String(task.id), {
        fromStatus: task.status,
        toStatus: status,
        taskTitle: titleOfTask(changed),
      });
      this.#noteStatus(changed, text);
      return changed;
    });
  }

  #noteStatus(task: Task, text = describeStatus(task)): void {
    this.activities.note(task, text);
    for (const write of this.#writes) write(task);
  }

  /** Keeps what the next search has found. */
  keepFound(task: Task, found: Found, total: number): Task {
    return this.#broker.commit(() => {
      const changed = this.#write(task, { found: [...task.found, found] });
      this.activities.note(changed, describeSearch(changed, found));
      this.#broker.emit(task.account, 'task', 'progress', String(task.id), { step: changed.found.length, total });
      return changed;
    });
  }

  /** Within the write that stores the file. */
  finish({ id }: Task, resource: string, next_subject = ''): void {
    const task = this.findRunning(id);
    if (!task) throw new Error('The task was stopped meanwhile');
    this.#broker.emit(task.account, 'task', 'artifactAttached', String(id), { resourceId: resource, outputResourceIds: [resource] });
    this.#tellRoutine(task, 'file', resource);
    this.setStatus(task, 'done', { resource, next_subject });
  }

  #tellRoutine({ account, id, routine }: Task, outputType: string, outputId: string): void {
    if (!routine) return;
    const time = now();
    this.#broker.emit(account, 'sidekick', 'outputReady', routine, {
      runId: String(id),
      outputId,
      outputType,
      triggeredAt: time,
      createdAt: time,
    });
  }

  #write({ id }: Task, change: Change): Task {
    const columns = Object.entries(change).map(([name, value]) => [name, typeof value === 'object' ? JSON.stringify(value) : value]);
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE task SET ${columns.map(([name]) => `${name} = :${name}`).join(', ')}, updated_at = :time WHERE id = :id RETURNING *`,
    );
    return written(write({ ...Object.fromEntries(columns), id, time: now() }));
  }
}

function written(row: Row | undefined): Task {
  if (!row) throw new Error('The task was not written');
  return toTask(row);
}

/** New answers make what was found for the old ones worthless; without any, a task goes on where it stopped. */
function startingAnew({ answers }: Task): Change {
  return Object.keys(answers).length > 0 ? { ...answers, answers: {}, found: [] } : {};
}
