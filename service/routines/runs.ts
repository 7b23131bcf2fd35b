import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE routine_run (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    routine INTEGER NOT NULL REFERENCES routine ON DELETE CASCADE,
    cause TEXT NOT NULL,
    planned_at INTEGER NOT NULL,
    state TEXT NOT NULL,
    attempts INTEGER NOT NULL,
    try_at INTEGER,
    ran_at INTEGER NOT NULL,
    UNIQUE (routine, cause)
  ) STRICT;
  CREATE INDEX routine_run_by_try ON routine_run (try_at) WHERE try_at IS NOT NULL`,
  // What a run has made belongs to that run, and to no session. A new table would take the ratings of the old one with it.
  `DROP INDEX routine_output_by_listening;
  ALTER TABLE routine_output ADD COLUMN session INTEGER REFERENCES listening ON DELETE CASCADE;
  UPDATE routine_output SET session = listening;
  ALTER TABLE routine_output DROP COLUMN listening;
  ALTER TABLE routine_output RENAME COLUMN session TO listening;
  CREATE INDEX routine_output_by_listening ON routine_output (listening, routine);
  ALTER TABLE routine_output ADD COLUMN run INTEGER REFERENCES routine_run ON DELETE CASCADE;
  CREATE INDEX routine_output_by_run ON routine_output (run) WHERE run IS NOT NULL`,
];

/** A time at which a routine has worked, or is to work again. */
export interface Run {
  readonly id: number;
  readonly account: number;
  readonly routine: number;
  /** The planned time or the recap: a routine runs once for each. */
  readonly cause: string;
  /** In seconds, as all times here. */
  readonly planned_at: number;
  readonly state: 'done' | 'retrying' | 'failed';
  readonly attempts: number;
  /** When it is tried again. */
  readonly try_at: number | null;
  readonly ran_at: number;
}

/** What the routines of all accounts have done, and what they are to try again. */
export class RoutineRuns {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'routine runs', MIGRATIONS);
    this.#store = store;
  }

  find(account: number, id: number): Run | undefined {
    return this.#store.prepare<[number, number], Run>('SELECT * FROM routine_run WHERE id = ? AND account = ?').get(id, account);
  }
}
