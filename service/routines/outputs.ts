import type { CaptureChannel } from '../../common/capture.ts';
import { isAsked } from '../language/talk/spoken-questions.ts';
import type { SpokenTask } from '../language/talk/spoken-requests.ts';
import { isWritten, type Sentence, written } from '../language/talk/spoken-sentences.ts';
import type { NewSpeech } from '../listening/transcripts.ts';
import { migrate, now, type Position, prepareWrite, type Store } from '../store.ts';
import type { Listening } from '../timeline/timelines.ts';
import type { Run } from './runs.ts';

/** `RoutineRuns` adds the column `run`, which needs its table. */
const MIGRATIONS = [
  `CREATE TABLE routine_output (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    routine INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    type TEXT NOT NULL,
    state TEXT NOT NULL,
    words TEXT NOT NULL,
    task TEXT NOT NULL,
    start_ms INTEGER NOT NULL,
    end_ms INTEGER NOT NULL,
    source TEXT NOT NULL,
    object_id TEXT NOT NULL DEFAULT '',
    message INTEGER,
    is_viewed INTEGER NOT NULL DEFAULT 0,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX routine_output_by_listening ON routine_output (listening, routine);
  CREATE INDEX routine_output_by_routine ON routine_output (account, routine, id);
  CREATE INDEX routine_output_found ON routine_output (id) WHERE state = 'found'`,
  "ALTER TABLE routine_output ADD COLUMN kind TEXT NOT NULL DEFAULT 'need'",
  "CREATE INDEX routine_output_told ON routine_output (routine, created_at, id) WHERE state = 'told' AND type <> 'file'",
  "CREATE INDEX routine_output_files ON routine_output (routine, id) WHERE type = 'file'",
];

/** Something that a routine has found: in what was said in a session, or in a run of its own. */
export interface Output {
  readonly id: number;
  readonly account: number;
  readonly routine: number;
  readonly listening: number | null;
  readonly run?: number | null;
  /**
   * A to-do, a question that nobody answered, or something about what the user wants to know of. Of a run, all that it told
   * is one message. A file holds all that was found in the session, or in the run.
   */
  readonly type: 'todo' | 'question' | 'mention' | 'message' | 'file';
  /** "found" until the user is told of it. What is withdrawn and still names its to-do was deleted by the user. */
  readonly state: 'found' | 'told' | 'withdrawn';
  /**
   * What was said, with what was corrected later, as it is written, or in plain words where it was heard long ago; of a run,
   * what its message begins with.
   */
  readonly words: string;
  /** The part of it that says what is to be done. */
  readonly task: string;
  /** Whose it is to do. */
  readonly kind: SpokenTask['kind'];
  readonly start_ms: number;
  readonly end_ms: number;
  readonly source: CaptureChannel;
  /** The to-do or the file. */
  readonly object_id: string;
  /** The message in the routine's own chat. */
  readonly message: number | null;
  readonly is_viewed: number;
  readonly created_at: number;
}

/** One that was found in a session. */
export interface SessionOutput extends Output {
  readonly listening: number;
}

type Change = Partial<Pick<Output, 'state' | 'words' | 'task' | 'object_id' | 'message' | 'is_viewed' | 'created_at'>>;

const NO_TASK: SpokenTask = { task: '', kind: 'need' };

/** How events and pages name the run that has brought an output forth. A session is one run. */
export const runIdOf = ({ listening, run }: Pick<Output, 'listening' | 'run'>): string =>
  listening === null ? `run-${run}` : String(listening);

/** What was said, as people write it. */
export const quoteOf = ({ type, words }: Pick<Output, 'type' | 'words'>): string =>
  type === 'message' || isWritten(words) ? words : written({ words, end: type === 'question' || isAsked(words) ? '?' : '.' });

/** What the routines of all accounts have found, in listening sessions and in runs of their own. It goes with its session or run. */
export class RoutineOutputs {
  readonly #store: Store;
  /** Long lists ask them for each row. They can't be prepared before `RoutineRuns` has added the column `run`. */
  #ofRow: ReturnType<typeof prepareForRows> | undefined;

  constructor(store: Store) {
    migrate(store, 'routine outputs', MIGRATIONS);
    this.#store = store;
  }

  add(
    { id, account }: Listening,
    routine: string,
    type: Output['type'],
    said: NewSpeech & Pick<Sentence, 'written'>,
    { task, kind }: SpokenTask = NO_TASK,
  ): SessionOutput {
    const insert = prepareWrite<[object], SessionOutput>(
      this.#store,
      `INSERT INTO routine_output (account, routine, listening, type, state, words, task, kind, start_ms, end_ms, source, created_at)
       VALUES (:account, :routine, :listening, :type, 'found', :words, :task, :kind, :startMs, :endMs, :source, :time) RETURNING *`,
    );
    return stored(
      insert({
        ...said,
        words: said.written ?? said.words,
        account,
        routine: Number(routine),
        listening: id,
        type,
        task,
        kind,
        time: now(),
      }),
    );
  }

  /** Notes which file holds what a routine has found in a session. */
  addFile({ id, account }: Listening, routine: number, file: string): void {
    const insert = this.#store.prepare(
      `INSERT INTO routine_output (account, routine, listening, type, state, words, task, start_ms, end_ms, source, object_id, is_viewed, created_at)
       VALUES (?, ?, ?, 'file', 'told', '', '', 0, 0, '', ?, 1, ?)`,
    );
    insert.run(account, routine, id, file, now());
  }

  /** Notes what a run has told, and the file that holds it where it was long. */
  addOfRun(
    { id: run, account, routine }: Pick<Run, 'id' | 'account' | 'routine'>,
    words: string,
    message: number,
    file?: string,
    time = now(),
  ): Output {
    const insert = prepareWrite<[object], Output>(
      this.#store,
      `INSERT INTO routine_output (account, routine, run, type, state, words, task, start_ms, end_ms, source, object_id, message, is_viewed, created_at)
       VALUES (:account, :routine, :run, :type, 'told', :words, '', 0, 0, '', :file, :message, :isViewed, :time) RETURNING *`,
    );
    const row = { account, routine, run, words, message, time };
    if (file) insert({ ...row, type: 'file', file, isViewed: 1 });
    return stored(insert({ ...row, type: 'message', file: '', isViewed: 0 }));
  }

  change<Each extends Output>({ id }: Each, change: Change): Each {
    const columns = Object.keys(change).map((column) => `${column} = :${column}`);
    return stored(
      prepareWrite<[object], Each>(
        this.#store,
        `UPDATE routine_output SET ${columns.join(', ')} WHERE id = :id RETURNING *`,
      )({
        ...change,
        id,
      }),
    );
  }

  find(account: number, id: string | number): Output | undefined {
    return this.#store
      .prepare<[number | string, number], Output>('SELECT * FROM routine_output WHERE id = ? AND account = ?')
      .get(id, account);
  }

  /** What the user still has to be told of, in all sessions. */
  found(): SessionOutput[] {
    return this.#store.prepare<[], SessionOutput>("SELECT * FROM routine_output WHERE state = 'found' ORDER BY id").all();
  }

  /** All that the routines have come upon in a session, in the order in which it was said. */
  ofListening({ id }: Pick<Listening, 'id'>): SessionOutput[] {
    return this.#store.prepare<[number], SessionOutput>('SELECT * FROM routine_output WHERE listening = ? ORDER BY start_ms, id').all(id);
  }

  /**
   * The last things that a routine has told, in all sessions or in one. The newest comes first.
   * `isAsked` where the user asks for them: then also those count that wait for their turn to be told.
   */
  ofRoutine(
    account: number,
    routine: string,
    limit: number,
    { isAsked = false, listening }: { isAsked?: boolean; listening?: number | undefined } = {},
  ) {
    const rows = this.#store.prepare<[object], Output>(
      `SELECT * FROM routine_output WHERE account = :account AND routine = :routine AND type <> 'file'
         AND state IN ('told'${isAsked ? ", 'found'" : ''})
         ${listening === undefined ? '' : 'AND listening = :listening'}
       ORDER BY created_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, routine, limit, listening });
  }

  /** What runs have told before that, of all routines or of one. The newest comes first. */
  ofRuns(account: number, { time, id }: Position, limit: number, routine?: string): Output[] {
    // What is true of every message stands there once more: only then does SQLite use the index of a routine's outputs.
    const ofRoutine = routine === undefined ? '' : "AND routine = :routine AND state = 'told' AND type <> 'file'";
    const rows = this.#store.prepare<[object], Output>(
      `SELECT * FROM routine_output WHERE type = 'message' AND account = :account ${ofRoutine}
         AND (created_at, id) < (:time, :id) ORDER BY created_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, time, id, limit, routine });
  }

  /** The last thing that a routine has told in each session, before that. The newest comes first. */
  lastOfSessions(account: number, routine: string, { time, id }: Position, limit: number): Output[] {
    const rows = this.#store.prepare<[object], Output>(
      `SELECT * FROM routine_output AS last
       WHERE routine = :routine AND state = 'told' AND type <> 'file' AND account = :account AND listening IS NOT NULL
         AND (created_at, id) < (:time, :id) AND NOT EXISTS (
           SELECT 1 FROM routine_output AS other
           WHERE other.listening = last.listening AND other.routine = last.routine AND other.state = 'told' AND other.type <> 'file'
             AND (other.created_at, other.id) > (last.created_at, last.id))
       ORDER BY created_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, routine, time, id, limit });
  }

  /** What runs have told in a file, the newest first, of those before `before`. */
  filed(account: number, routine: string, before: number, limit: number): Output[] {
    const rows = this.#store.prepare<[object], Output>(
      `SELECT message.* FROM routine_output AS file JOIN routine_output AS message ON message.run = file.run AND message.type = 'message'
       WHERE file.type = 'file' AND file.routine = :routine AND file.account = :account AND file.id < :before AND message.id < :before
       ORDER BY file.id DESC LIMIT :limit`,
    );
    return rows.all({ account, routine, before, limit });
  }

  /** Whether the runs of a routine have written more than one file. */
  hasManyFiles(routine: number): boolean {
    return this.#forRows.secondFile.get(routine) !== undefined;
  }

  /** The file that holds all that a run has told, where that was long. */
  fileOf({ run }: Output): string | undefined {
    return run ? this.#forRows.file.get(run) : undefined;
  }

  /** The routines that have told something, also deleted ones. */
  thatHaveTold(account: number): { readonly id: string; readonly name: string }[] {
    const find = this.#store.prepare<[number], { id: string; name: string }>(
      `SELECT CAST(id AS TEXT) AS id, name FROM routine WHERE account = ? AND EXISTS (
         SELECT 1 FROM routine_output
         WHERE routine = routine.id AND state = 'told' AND type <> 'file') ORDER BY routine.id`,
    );
    return find.all(account);
  }

  /** Whether a routine has told something that the user hasn't seen. */
  hasUnviewed(routine: number): boolean {
    return this.#forRows.unviewed.get(routine) !== undefined;
  }

  get #forRows() {
    this.#ofRow ??= prepareForRows(this.#store);
    return this.#ofRow;
  }

  /** All that a routine has told, run by run. The run that told something last comes first. */
  runsOf(account: number, routine: string, limit: number, offset: number): Output[][] {
    const runs = this.#store.prepare<[object], Pick<Output, 'listening' | 'run'>>(
      `SELECT listening, run FROM routine_output WHERE account = :account AND routine = :routine AND state = 'told'
       GROUP BY listening, run ORDER BY max(created_at) DESC, max(id) DESC LIMIT :limit OFFSET :offset`,
    );
    const outputs = this.#store.prepare<[object], Output>(
      `SELECT * FROM routine_output
       WHERE account = :account AND routine = :routine AND state = 'told' AND listening IS :listening AND run IS :run
       ORDER BY created_at, id`,
    );
    return runs.all({ account, routine, limit, offset }).map((run) => outputs.all({ ...run, account, routine }));
  }

  /** What a routine has told last from one moment until before another, the newest first. In seconds. */
  between(routine: string, from: number, until: number, limit: number): Output[] {
    const find = this.#store.prepare<[string, number, number, number], Output>(
      `SELECT * FROM routine_output WHERE routine = ? AND state = 'told' AND type <> 'file' AND created_at >= ? AND created_at < ?
       ORDER BY created_at DESC, id DESC LIMIT ?`,
    );
    return find.all(routine, from, until, limit);
  }

  /** When a routine has told something last before that. */
  lastBefore(routine: string, time: number): number {
    const find = this.#store.prepare<[string, number], number>(
      "SELECT max(created_at) FROM routine_output WHERE routine = ? AND state = 'told' AND type <> 'file' AND created_at < ?",
    );
    return find.pluck().get(routine, time) ?? 0;
  }

  /** The files with what a routine has found, at most one for each session or run, the newest first. */
  filesOf(account: number, routine: string): string[] {
    const rows = this.#store.prepare<[number, string], Output>(
      "SELECT * FROM routine_output WHERE account = ? AND routine = ? AND type = 'file' ORDER BY id DESC",
    );
    return rows.all(account, routine).map(({ object_id }) => object_id);
  }

  /** Notes that the user has seen this output and those told before it in the same run. Answers whether there is such an output. */
  view(account: number, routine: string, runId: string, id: string): boolean {
    const seen = this.find(account, id);
    if (!seen || String(seen.routine) !== routine || runIdOf(seen) !== runId) return false;
    const column = seen.listening === null ? 'run' : 'listening';
    this.#store
      .prepare(
        `UPDATE routine_output SET is_viewed = 1 WHERE routine = ? AND ${column} = ? AND state = 'told' AND (created_at, id) <= (?, ?)`,
      )
      .run(seen.routine, seen[column], seen.created_at, seen.id);
    return true;
  }

  /** Notes that the user has seen all that a routine has told. Answers whether any of it was new. */
  viewAll(account: number, routine: string): boolean {
    const view = this.#store.prepare(
      "UPDATE routine_output SET is_viewed = 1 WHERE account = ? AND routine = ? AND state = 'told' AND is_viewed = 0",
    );
    return view.run(account, routine).changes > 0;
  }

  /** Forgets what a run has told, or only that it is in a file as well. Answers what that was. */
  removeOfRun({ run }: Output, type?: 'file'): Output[] {
    const remove = this.#store.prepare<[object], Output>(
      'DELETE FROM routine_output WHERE run = :run AND type = ifnull(:type, type) RETURNING *',
    );
    return remove.all({ run, type: type ?? null });
  }

  /** Forgets what the runs of a routine have told. */
  removeOfRuns(account: number, routine: string): void {
    this.#store.prepare('DELETE FROM routine_output WHERE account = ? AND routine = ? AND run IS NOT NULL').run(account, routine);
  }

  /** Shows no more what was made of a to-do that was deleted. */
  withdrawTodo(account: number, id: string): void {
    this.#store
      .prepare("UPDATE routine_output SET state = 'withdrawn' WHERE account = ? AND type = 'todo' AND object_id = ?")
      .run(account, id);
  }
}

const prepareForRows = (store: Store) => ({
  file: store.prepare<[number], string>("SELECT object_id FROM routine_output WHERE run = ? AND type = 'file'").pluck(),
  secondFile: store.prepare<[number]>(
    "SELECT 1 FROM routine_output WHERE routine = ? AND type = 'file' AND run IS NOT NULL LIMIT 1 OFFSET 1",
  ),
  unviewed: store.prepare<[number]>("SELECT 1 FROM routine_output WHERE routine = ? AND state = 'told' AND is_viewed = 0 LIMIT 1"),
});

function stored<Each extends Output>(output: Each | undefined): Each {
  if (!output) throw new Error('The output of a routine was not written');
  return output;
}
