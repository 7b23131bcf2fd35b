import { statfsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import Database from 'better-sqlite3';

export type Store = Database.Database;

export const DATABASE_FILE = 'service.db';

/** Opens the one database of the service. What a transaction has committed survives a killed process and a power cut. */
export function openStore(directory: string): Store {
  const store = new Database(join(directory, DATABASE_FILE));
  // Only this process reads it. To share it would need room for an index, and a full disk would keep the service from starting.
  store.pragma('locking_mode = EXCLUSIVE');
  store.pragma('journal_mode = WAL');
  store.pragma('synchronous = FULL');
  store.pragma('foreign_keys = ON');
  // What a user has deleted can't be read in the file any more.
  store.pragma('secure_delete = ON');
  store.exec('CREATE TABLE IF NOT EXISTS migration (feature TEXT PRIMARY KEY, number INTEGER NOT NULL) STRICT');
  return store;
}

/**
 * Prepares a write that answers the row it has written ("… RETURNING"). All such writes go through here: the driver's
 * `get` leaves the statement before its commit and says nothing when that fails, as it does on a full disk.
 */
export function prepareWrite<Parameters extends unknown[], Row>(store: Store, sql: string): (...values: Parameters) => Row | undefined {
  const statement = store.prepare<Parameters, Row>(sql);
  return (...values) => statement.all(...values)[0];
}

/**
 * Runs a write that doesn't wait for the disk, for what changes many times a second. It survives a killed process, but
 * may be lost with the power until the next usual write.
 */
export function writeLightly<T>(store: Store, write: () => T): T {
  store.pragma('synchronous = NORMAL');
  try {
    return write();
  } finally {
    store.pragma('synchronous = FULL');
  }
}

/** Runs a write that can be done without. A full disk must not keep anybody from reading. */
export function writeIfRoom(write: () => unknown): void {
  try {
    write();
  } catch (failure) {
    if ((failure as { code?: unknown }).code !== 'SQLITE_FULL') throw failure;
  }
}

/** The present time as it is stored, in seconds. */
export const now = (): number => Math.floor(Date.now() / 1000);

/** Where a row stands in a list that shows the newest first. Times are in seconds. */
export interface Position {
  readonly time: number;
  readonly id: number;
}

/** So much that is free is worth a moment in which nobody is answered. */
const FREE_BYTES = 64 * 1024 * 1024;

/** Makes a file smaller that has become much larger than what it holds, if the disk has room for the copies that this takes. */
export function shrinkStore(store: Store): void {
  const [size = 0, all = 0, free = 0] = ['page_size', 'page_count', 'freelist_count'].map((name) =>
    Number(store.pragma(name, { simple: true })),
  );
  if (free * size < FREE_BYTES || free < all / 2) return;
  const { bavail, bsize } = statfsSync(dirname(store.name));
  // One copy is made first, and written beside the database before it takes its place.
  if (bavail * bsize < 2 * (all - free) * size + FREE_BYTES) return;
  store.exec('VACUUM');
  store.pragma('wal_checkpoint(TRUNCATE)');
}

/** Does once and for all what a new feature has to do with all that is stored already. */
export function catchUp(store: Store, feature: string, write: () => void): void {
  store.transaction(() => {
    const { changes } = store.prepare('INSERT OR IGNORE INTO migration (feature, number) VALUES (?, 1)').run(feature);
    if (changes > 0) write();
  })();
}

/**
 * Brings a feature's tables up to date. Its migrations are numbered by their place in the list:
 * new ones are added at the end, and one that has landed is never changed.
 * All of a feature's are done or none: what is lost with the power is done again at the next start, so none waits for the disk.
 */
export function migrate(store: Store, feature: string, migrations: readonly string[]): void {
  const current = store.prepare<[string], { number: number }>('SELECT number FROM migration WHERE feature = ?').get(feature)?.number ?? 0;
  if (current >= migrations.length) return;
  const complete = store.transaction(() => {
    for (const sql of migrations.slice(current)) store.exec(sql);
    store.prepare('INSERT OR REPLACE INTO migration (feature, number) VALUES (?, ?)').run(feature, migrations.length);
  });
  writeLightly(store, complete);
}
