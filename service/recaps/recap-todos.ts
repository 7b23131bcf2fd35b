import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Todo } from '../../common/server/api/tasks.ts';
import type { ServiceContext } from '../context.ts';
import { splitExplanation } from '../language/talk/explained-by.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { type SpokenTask, tasksIn } from '../language/talk/spoken-requests.ts';
import type { Session } from '../listening/sessions.ts';
import { isWithin, type Stretch } from '../listening/stretch.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import { migrate } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE recap_todo (
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    task TEXT NOT NULL,
    account INTEGER NOT NULL,
    start_ms INTEGER NOT NULL,
    todo TEXT NOT NULL,
    PRIMARY KEY (listening, task)
  ) STRICT`,
];

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'todos' | 'spokenTodos' | 'routines' | 'efforts' | 'reader'>;

/** What is to be done, and the sentence that says it. */
export type SaidTask = SpokenTask & { readonly said: Pick<Speech, 'startMs' | 'source'> };

/** What people had to do after a session: the suggestions of the routine that looks for it, or the recap's own. */
export class RecapTodos {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    migrate(sources.store, 'recap todos', MIGRATIONS);
    this.#sources = sources;
  }

  /** Those of a stretch that the user hasn't deleted. */
  of(session: Session, stretch: Stretch): Todo[] {
    const { store, todos, routines } = this.#sources;
    const told = routines.outputs.ofListening(session).filter(({ type, state }) => type === 'todo' && state === 'told');
    const own = store.prepare<[number], { start_ms: number; todo: string }>('SELECT start_ms, todo FROM recap_todo WHERE listening = ?');
    const all = [...told.map(({ start_ms, object_id: todo }) => ({ start_ms, todo })), ...own.all(session.id)];
    const chosen = all.filter(({ start_ms }) => isWithin(stretch, start_ms)).toSorted((a, b) => a.start_ms - b.start_ms);
    return todos.some(
      session.account,
      chosen.map(({ todo }) => todo),
    );
  }

  /**
   * What there was to be done by the moment at which it was said, but for what only its speaker can call so. `found` may not be
   * suggested yet.
   */
  tasksOf(session: Session, found: readonly SaidTask[]): ReadonlyMap<number, string> {
    const { store, routines } = this.#sources;
    const told = routines.outputs.ofListening(session).filter(({ type, state }) => type === 'todo' && state !== 'withdrawn');
    const kept = store.prepare<[number], { start_ms: number; task: string }>('SELECT start_ms, task FROM recap_todo WHERE listening = ?');
    const all = [...told, ...found.map(({ task, said }) => ({ task, start_ms: said.startMs })), ...kept.all(session.id)];
    const own = all.map(({ task, start_ms }) => ({ task: splitExplanation(task)[0], start_ms }));
    // What others have to explain, they explain in the recap, too.
    const clear = own.filter(({ task }) => !/\b(?:me|my|you|your|it|that|them|him|her|those|these|one)\b/iu.test(task));
    return new Map(clear.map(({ start_ms, task }) => [start_ms, task]));
  }

  /** What was to be done by the rules of the service, where the routine didn't look for it. `speech` is in the order of the session. */
  async find(session: Session, speech: readonly Speech[]): Promise<SaidTask[]> {
    const { routines, efforts, reader } = this.#sources;
    const isPaused = !routines.atWork(session.account).some(({ plan }) => plan.jobs.includes('promises'));
    return isPaused || efforts.paceOf(session.id) === Infinity ? tasksIn(sayingsIn(speech), reader) : [];
  }

  /** Suggests those that nobody has suggested yet. */
  async suggestNew(session: Session, tasks: readonly SaidTask[]): Promise<void> {
    const { store, broker, spokenTodos, routines, reader } = this.#sources;
    const told = routines.outputs.ofListening(session).flatMap(({ task, state }) => (state === 'told' ? task : []));
    // What the user has deleted since doesn't come again.
    const own = store.prepare<[number], string>('SELECT task FROM recap_todo WHERE listening = ?').pluck().all(session.id);
    const keep = store.prepare('INSERT INTO recap_todo (listening, task, account, start_ms, todo) VALUES (?, ?, ?, ?, ?)');
    for (const { task, kind, said } of await newTasks(tasks, [...told, ...own], reader)) {
      await nextTurn();
      if (!store.open) return;
      broker.commit(() => {
        const { id_str } = spokenTodos.suggest(session, { task, kind, ...said });
        keep.run(session.id, task, session.account, said.startMs, id_str);
      });
    }
  }
}
