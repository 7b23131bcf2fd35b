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
  // Which sessions its versions tell of. Those that were written before this was kept link to them.
  `CREATE TABLE prepared_from (
    resource TEXT NOT NULL REFERENCES resource ON DELETE CASCADE,
    chat INTEGER NOT NULL,
    account INTEGER NOT NULL,
    PRIMARY KEY (resource, chat)
  ) STRICT, WITHOUT ROWID;
  INSERT INTO prepared_from
    SELECT DISTINCT resource, chat.id, chat.account
    FROM meeting_preparation JOIN resource_passage USING (resource) JOIN chat ON chat.account = meeting_preparation.account
    WHERE chat.type = 'listening_chat' AND instr(text, 'listening_chat_id=' || chat.id || ')')`,
];

/** The page that was written for a meeting. */
export interface Preparation {
  /** The file. */
  readonly resource: string;
  /** The most important lines of it, as plain text. */
  readonly gist: string;
}

export interface KnownPreparation extends Preparation {
  readonly account: number;
  readonly meeting: string;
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

  /** Takes the place of what there was. Within the write of the file, which tells of the sessions of these chats. */
  put(account: number, meeting: string, { resource, gist }: Preparation, chats: readonly number[] = []): void {
    this.#store
      .prepare('INSERT OR REPLACE INTO meeting_preparation (account, meeting, resource, gist) VALUES (?, ?, ?, ?)')
      .run(account, meeting, resource, gist);
    const keep = this.#store.prepare('INSERT OR IGNORE INTO prepared_from (resource, chat, account) VALUES (?, ?, ?)');
    for (const chat of chats) keep.run(resource, chat, account);
  }

  /** The files that tell of the session of a chat. */
  filesFrom(chat: number): string[] {
    return this.#store.prepare<[number], string>('SELECT resource FROM prepared_from WHERE chat = ?').pluck().all(chat);
  }

  /** Those that tell of a session which was deleted. */
  outdated(): KnownPreparation[] {
    const find = this.#store.prepare<[], KnownPreparation>(
      `SELECT * FROM meeting_preparation WHERE resource IN (
         SELECT resource FROM prepared_from WHERE NOT EXISTS (SELECT 1 FROM listening WHERE listening.chat = prepared_from.chat))`,
    );
    return find.all();
  }

  /** Like `put`, where nothing is left of what the file told before. */
  replace(account: number, meeting: string, preparation: Preparation, chats: readonly number[]): void {
    this.#store.prepare('DELETE FROM prepared_from WHERE resource = ?').run(preparation.resource);
    this.put(account, meeting, preparation, chats);
  }
}
