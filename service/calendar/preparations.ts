import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE meeting_preparation (
    account INTEGER NOT NULL,
    meeting TEXT NOT NULL,
    resource TEXT NOT NULL REFERENCES resource ON DELETE CASCADE,
    gist TEXT NOT NULL,
    PRIMARY KEY (account, meeting)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX meeting_preparation_by_resource ON meeting_preparation (resource)`,
];

/** The page that was written for a meeting. */
export interface Preparation {
  /** The file. */
  readonly resource: string;
  /** The most important lines of it, as plain text. */
  readonly gist: string;
}

/** What was written to prepare meetings. It goes with its file. */
export class Preparations {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'meeting preparations', MIGRATIONS);
    this.#store = store;
  }

  find(account: number, meeting: string): Preparation | undefined {
    const find = this.#store.prepare<[number, string], Preparation>(
      'SELECT resource, gist FROM meeting_preparation WHERE account = ? AND meeting = ?',
    );
    return find.get(account, meeting);
  }

  /** Takes the place of what there was. Within the write of the file. */
  put(account: number, meeting: string, { resource, gist }: Preparation): void {
    this.#store
      .prepare('INSERT OR REPLACE INTO meeting_preparation (account, meeting, resource, gist) VALUES (?, ?, ?, ?)')
      .run(account, meeting, resource, gist);
  }
}
