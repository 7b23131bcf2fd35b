import { migrate, now, prepareWrite, type Store } from '../store.ts';
import type { Output } from './outputs.ts';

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
  'CREATE INDEX routine_run_by_time ON routine_run (routine, ran_at)',
  `CREATE INDEX routine_output_of_runs ON routine_output (account, created_at, id) WHERE type = 'message';
  CREATE INDEX routine_output_unviewed ON routine_output (routine) WHERE is_viewed = 0 AND state = 'told'`,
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

/** Why a routine is to work now. */
export type Cause = Pick<Run, 'account' | 'routine' | 'cause' | 'planned_at' | 'attempts'>;

/** So long after the first two failures a run is tried again. */
const PAUSES = [60, 5 * 60];
/** Clocks are set back by seconds now and then. */
const MARGIN_MS = 60_000;
const RECAP = 'recap ';
/** Followed by when the meeting begins: one that is moved is prepared anew. */
const MEETING = /^meeting \d+ (?<id>.+)$/s;

/** What the routines of all accounts have done, and what they are to try again. */
export class RoutineRuns {
  readonly #store: Store;
  /** Up to then, in milliseconds, there is no recap that a routine would still have to look at. */
  #seenUntil = 0;

  constructor(store: Store) {
    migrate(store, 'routine runs', MIGRATIONS);
    this.#store = store;
  }

  find({ routine, cause }: Pick<Cause, 'routine' | 'cause'>): Run | undefined {
    return this.#store.prepare<[number, string], Run>('SELECT * FROM routine_run WHERE routine = ? AND cause = ?').get(routine, cause);
  }

  /** What a routine has done last from one moment until before another, the newest first. In seconds. */
  between(routine: string, from: number, until: number, limit: number): Run[] {
    const find = this.#store.prepare<[string, number, number, number], Run>(
      'SELECT * FROM routine_run WHERE routine = ? AND ran_at >= ? AND ran_at < ? ORDER BY ran_at DESC, id DESC LIMIT ?',
    );
    return find.all(routine, from, until, limit);
  }

  /** When a routine has worked last before that. */
  lastBefore(routine: string, time: number): number {
    const find = this.#store.prepare<[string, number], number>('SELECT max(ran_at) FROM routine_run WHERE routine = ? AND ran_at < ?');
    return find.pluck().get(routine, time) ?? 0;
  }

  /** What has failed and is to be tried again by now. */
  nextRetry(): Cause | undefined {
    const find = this.#store.prepare<[number], Run>('SELECT * FROM routine_run WHERE try_at <= ? ORDER BY try_at, id LIMIT 1');
    return find.get(now());
  }

  nextRetryTime(): number | undefined {
    return this.#store.prepare<[], number>('SELECT min(try_at) FROM routine_run WHERE try_at IS NOT NULL').pluck().get() ?? undefined;
  }

  /** The first finished meeting since a routine was turned on at which that hasn't looked yet: whoever tells of meetings may be missed. */
  nextMeeting(): Cause | undefined {
    const seenUntil = Math.min(this.#seenUntil, Date.now()) - MARGIN_MS;
    const find = this.#store.prepare<[object], Cause>(
      `SELECT routine.account, routine.id AS routine, '${RECAP}' || recap.key AS cause, recap.end_at AS planned_at, 0 AS attempts
       FROM routine JOIN recap ON recap.account = routine.account
       WHERE routine.status = 'active' AND (routine.plan ->> 'when' = 'after-meetings' OR routine.plan ->> '$.when.side' = 'after')
         AND recap.updated_at >= :seenUntil AND recap.id = '' AND recap.status = 'ready' AND recap.end_at >= routine.since
         AND NOT EXISTS (SELECT 1 FROM routine_run WHERE routine = routine.id AND cause = '${RECAP}' || recap.key)
       ORDER BY recap.end_at, routine.id LIMIT 1`,
    );
    const found = find.get({ seenUntil });
    if (!found) this.#seenUntil = Date.now();
    return found;
  }

  /** The key of the recap that has caused a run. */
  recapOf({ cause }: Pick<Cause, 'cause'>): number | undefined {
    return cause.startsWith(RECAP) ? Number(cause.slice(RECAP.length)) : undefined;
  }

  /** Forgets all runs after that meeting, and answers what they have told. */
  forgetRecap(account: number, recap: number): Output[] {
    const about = { account, cause: `${RECAP}${recap}` };
    const told = this.#store.prepare<[object], Output>(
      `SELECT routine_output.* FROM routine_run JOIN routine_output ON routine_output.run = routine_run.id
       WHERE routine_run.account = :account AND cause = :cause ORDER BY routine_output.id`,
    );
    const outputs = told.all(about);
    this.#store.prepare('DELETE FROM routine_run WHERE account = :account AND cause = :cause').run(about);
    return outputs;
  }

  /** The keys of the recaps that have caused runs and are gone. */
  lostRecaps(): { readonly account: number; readonly recap: number }[] {
    const find = this.#store.prepare<[], { account: number; recap: number }>(
      `SELECT DISTINCT account, CAST(substr(cause, ${RECAP.length + 1}) AS INTEGER) AS recap FROM routine_run
       WHERE cause LIKE '${RECAP}%' AND recap NOT IN (SELECT key FROM recap)`,
    );
    return find.all();
  }

  /** The meeting before which a routine has worked. */
  meetingOf({ cause }: Pick<Cause, 'cause'>): string | undefined {
    return MEETING.exec(cause)?.groups?.id;
  }

  /** Notes a run that takes its time. It is tried again unless it has ended by then. */
  begin(cause: Cause, seconds: number): void {
    this.#put({ ...cause, attempts: cause.attempts - 1 }, 'retrying', now() + seconds);
  }

  end(cause: Cause): Run {
    return this.#put(cause, 'done', null);
  }

  /** Answers whether it will be tried again. */
  fail(cause: Cause): boolean {
    const pause = PAUSES[cause.attempts];
    this.#put(cause, pause ? 'retrying' : 'failed', pause ? now() + pause : null);
    return pause !== undefined;
  }

  /** Has a routine try nothing again that has failed before. */
  giveUp(account: number, routine: string): void {
    this.#store
      .prepare("UPDATE routine_run SET state = 'failed', try_at = NULL WHERE account = ? AND routine = ? AND try_at IS NOT NULL")
      .run(account, routine);
  }

  /** For operators who don't want to wait. */
  setNextTry(account: number, time: number, routine?: string): void {
    const write = this.#store.prepare(
      'UPDATE routine_run SET try_at = :time WHERE account = :account AND routine = ifnull(:routine, routine) AND try_at IS NOT NULL',
    );
    write.run({ account, time, routine: routine ?? null });
  }

  #put({ account, routine, cause, planned_at, attempts }: Cause, state: Run['state'], try_at: number | null): Run {
    const write = prepareWrite<[object], Run>(
      this.#store,
      `INSERT INTO routine_run (account, routine, cause, planned_at, state, attempts, try_at, ran_at)
       VALUES (:account, :routine, :cause, :planned_at, :state, :attempts, :try_at, :ran_at)
       ON CONFLICT (routine, cause) DO UPDATE SET state = :state, attempts = :attempts, try_at = :try_at, ran_at = :ran_at RETURNING *`,
    );
    const run = write({ account, routine, cause, planned_at, state, attempts: attempts + 1, try_at, ran_at: now() });
    if (!run) throw new Error('The run was not written');
    return run;
  }
}
