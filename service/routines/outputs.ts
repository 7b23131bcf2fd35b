import type { CaptureChannel } from '../../common/capture.ts';
import { withCapitals } from '../../common/spoken-words.ts';
import type { NewSpeech } from '../listening/transcripts.ts';
import { migrate, prepareWrite, type Store } from '../store.ts';
import type { Listening } from '../timeline/timelines.ts';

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
];

/** Something that a routine has found in what was said. */
export interface Output {
  readonly id: number;
  readonly account: number;
  readonly routine: number;
  readonly listening: number;
  /** A to-do, a question that nobody answered, or the file with all that the routine found in the session. */
  readonly type: 'todo' | 'question' | 'file';
  /** "found" until the user is told of it. */
  readonly state: 'found' | 'told' | 'withdrawn';
  /** What was said, as it is stored. */
  readonly words: string;
  /** The part of it that says what is to be done. */
  readonly task: string;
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

type Change = Partial<Pick<Output, 'state' | 'object_id' | 'message' | 'created_at'>>;

const now = () => Math.floor(Date.now() / 1000);

/** What was said, as people write it. */
export const quoteOf = ({ type, words }: Pick<Output, 'type' | 'words'>): string =>
  `${withCapitals(words)}${type === 'question' ? '?' : ''}`;

/** What the routines of all accounts have found in listening sessions. It goes with its session. */
export class RoutineOutputs {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'routine outputs', MIGRATIONS);
    this.#store = store;
  }

  add({ id, account }: Listening, routine: string, type: Output['type'], speech: NewSpeech, task = ''): Output {
    const insert = prepareWrite<[object], Output>(
      this.#store,
      `INSERT INTO routine_output (account, routine, listening, type, state, words, task, start_ms, end_ms, source, created_at)
       VALUES (:account, :routine, :listening, :type, 'found', :words, :task, :startMs, :endMs, :source, :time) RETURNING *`,
    );
    return written(insert({ ...speech, account, routine: Number(routine), listening: id, type, task, time: now() }));
  }

  /** Notes which file holds what a routine has found in a session. */
  addFile({ id, account }: Listening, routine: number, file: string): void {
    const insert = this.#store.prepare(
      `INSERT INTO routine_output (account, routine, listening, type, state, words, task, start_ms, end_ms, source, object_id, is_viewed, created_at)
       VALUES (?, ?, ?, 'file', 'told', '', '', 0, 0, '', ?, 1, ?)`,
    );
    insert.run(account, routine, id, file, now());
  }

  change({ id }: Output, change: Change): Output {
    const columns = Object.keys(change).map((column) => `${column} = :${column}`);
    return written(
      prepareWrite<[object], Output>(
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
  found(): Output[] {
    return this.#store.prepare<[], Output>("SELECT * FROM routine_output WHERE state = 'found' ORDER BY id").all();
  }

  /** All that the routines have come upon in a session, in the order in which it was said. */
  ofListening({ id }: Pick<Listening, 'id'>): Output[] {
    return this.#store.prepare<[number], Output>('SELECT * FROM routine_output WHERE listening = ? ORDER BY start_ms, id').all(id);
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

  /** The files with what a routine has found, one for each session, the newest first. */
  filesOf(account: number, routine: string): string[] {
    const rows = this.#store.prepare<[number, string], Output>(
      "SELECT * FROM routine_output WHERE account = ? AND routine = ? AND type = 'file' ORDER BY id DESC",
    );
    return rows.all(account, routine).map(({ object_id }) => object_id);
  }

  /** Notes that the user has seen this output and those told before it in the session. Answers whether there is such an output. */
  view(account: number, routine: string, listening: string, id: string): boolean {
    const seen = this.find(account, id);
    if (!seen || String(seen.routine) !== routine || String(seen.listening) !== listening) return false;
    this.#store
      .prepare(
        "UPDATE routine_output SET is_viewed = 1 WHERE routine = ? AND listening = ? AND state = 'told' AND (created_at, id) <= (?, ?)",
      )
      .run(seen.routine, seen.listening, seen.created_at, seen.id);
    return true;
  }

  /** Forgets what was made of a to-do that was deleted. */
  removeTodo(account: number, id: string): void {
    this.#store.prepare("DELETE FROM routine_output WHERE account = ? AND type = 'todo' AND object_id = ?").run(account, id);
  }
}

function written(output: Output | undefined): Output {
  if (!output) throw new Error('The output of a routine was not written');
  return output;
}
