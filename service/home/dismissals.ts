import { migrate, now, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE home_dismissal (account INTEGER NOT NULL, item TEXT NOT NULL, PRIMARY KEY (account, item)) STRICT, WITHOUT ROWID;
  CREATE TABLE home_request (
    account INTEGER NOT NULL,
    id TEXT NOT NULL,
    status TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    PRIMARY KEY (account, id)
  ) STRICT, WITHOUT ROWID`,
];

/** Nobody sends a request again after so long. */
const KEPT_SECONDS = 24 * 60 * 60;

/** What users don't want to see on their home page any more, and which of their requests have been carried out. */
export class HomeDismissals {
  readonly #store: Store;
  /** Asked for each item of the feed. */
  readonly #find;

  constructor(store: Store) {
    migrate(store, 'home dismissals', MIGRATIONS);
    this.#store = store;
    this.#find = store.prepare<[number, string]>('SELECT 1 FROM home_dismissal WHERE account = ? AND item = ?');
  }

  has(account: number, item: string): boolean {
    return this.#find.get(account, item) !== undefined;
  }

  add(account: number, item: string): void {
    this.#store.prepare('INSERT OR IGNORE INTO home_dismissal VALUES (?, ?)').run(account, item);
  }

  /** What came of a request, where it came before. */
  statusOf(account: number, request: string): string | undefined {
    const find = this.#store.prepare<[number, string], string>('SELECT status FROM home_request WHERE account = ? AND id = ?');
    return find.pluck().get(account, request);
  }

  remember(account: number, request: string, status: string): void {
    this.#store.prepare('DELETE FROM home_request WHERE account = ? AND created_at < ?').run(account, now() - KEPT_SECONDS);
    this.#store.prepare('INSERT INTO home_request VALUES (?, ?, ?, ?)').run(account, request, status, now());
  }
}
