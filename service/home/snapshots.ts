import { migrate, now, type Store, writeIfRoom, writeLightly } from '../store.ts';
import type { Place } from './items.ts';

const MIGRATIONS = [
  `CREATE TABLE home_snapshot (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    routine TEXT,
    items TEXT NOT NULL,
    last TEXT,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX home_snapshot_by_age ON home_snapshot (created_at)`,
  "ALTER TABLE home_snapshot ADD COLUMN zone TEXT NOT NULL DEFAULT ''",
];

/** What a page has of an item. */
export interface Held {
  readonly revision: string | number;
  /** Whether it was read, in the form in which it was told. */
  readonly marks: string;
  /** What it was told since. It may not have come, so that it is told again each time. */
  readonly told?: 'presentation' | 'read_state' | 'remove';
}

/** The feed as a page has read it: which items in which order, but not what they show. */
export interface Snapshot {
  readonly id: string;
  readonly account: number;
  /** The routine that it is about, or null for everything. */
  readonly routine: string | null;
  /** The time zone in which it was composed. */
  readonly zone: string;
  readonly items: ReadonlyMap<string, Held>;
  /** How far it was read; null where it was read to the end. */
  readonly last: Place | null;
}

interface Row extends Omit<Snapshot, 'items' | 'last'> {
  readonly items: string;
  readonly last: string | null;
}

const LIFETIME_SECONDS = 24 * 60 * 60;

export class HomeSnapshots {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'home snapshots', MIGRATIONS);
    this.#store = store;
  }

  /** Nothing for one that has expired, or is somebody else's. */
  find(account: number, id: string): Snapshot | undefined {
    const find = this.#store.prepare<[string, number, number], Row>(
      'SELECT * FROM home_snapshot WHERE id = ? AND account = ? AND created_at > ?',
    );
    const row = find.get(id, account, now() - LIFETIME_SECONDS);
    return row && { ...row, items: new Map(JSON.parse(row.items)), last: row.last === null ? null : JSON.parse(row.last) };
  }

  /** Whether any page has read the account's home of late. */
  isShown(account: number): boolean {
    return this.#store.prepare<[number]>('SELECT 1 FROM home_snapshot WHERE account = ? LIMIT 1').get(account) !== undefined;
  }

  add({ items, last, ...snapshot }: Snapshot): void {
    const write = this.#store.prepare('INSERT INTO home_snapshot VALUES (:id, :account, :routine, :items, :last, :time, :zone)');
    this.#write(() => {
      this.expire(now() - LIFETIME_SECONDS);
      write.run({ ...snapshot, items: JSON.stringify([...items]), last: last && JSON.stringify(last), time: now() });
    });
  }

  change({ id, items, last }: Snapshot): void {
    const write = this.#store.prepare('UPDATE home_snapshot SET items = ?, last = ? WHERE id = ?');
    this.#write(() => write.run(JSON.stringify([...items]), last && JSON.stringify(last), id));
  }

  /** Forgets what was read up to then. */
  expire(time: number): void {
    this.#store.prepare('DELETE FROM home_snapshot WHERE created_at <= ?').run(time);
  }

  /** A page whose snapshot gets lost reads a new one. */
  #write(write: () => unknown): void {
    writeIfRoom(() => writeLightly(this.#store, write));
  }
}
