import { migrate, type Store } from './store.ts';

const quoted = (word: string) => `"${word.replaceAll('"', '""')}"`;

/** A condition for SQLite's full-text search that finds any of the words, whatever signs they hold. */
export const anyOf = (words: readonly string[]): string => words.map(quoted).join(' OR ');

/** The same for words that the user may not have typed to their end. */
export const anyBeginning = (words: readonly string[]): string => words.map((word) => `${quoted(word)}*`).join(' OR ');

/** Of messages, only those are in the index that the user wants to find again. */
const ONLY_NOTES = 'chat_note';

/** The indexes of all full-text searches. They hold nothing of their own, so a damaged one can be built anew. */
export class SearchIndexes {
  readonly #store: Store;

  /** Once the tables of all features are there. */
  constructor(store: Store) {
    migrate(store, 'search indexes', ['CREATE TABLE damaged_index (found_at INTEGER NOT NULL) STRICT']);
    this.#store = store;
    if (store.prepare('SELECT 1 FROM damaged_index').get()) this.#rebuild();
  }

  /** Whether something failed because an index is damaged. Then the next start builds them anew. */
  isDamage(failure: unknown): boolean {
    const isDamage = /^SQLITE_CORRUPT/.test(String((failure as { code?: unknown } | undefined)?.code));
    if (isDamage) this.#store.prepare('INSERT INTO damaged_index VALUES (unixepoch())').run();
    return isDamage;
  }

  #rebuild(): void {
    const find = this.#store.prepare<[], string>("SELECT name FROM sqlite_schema WHERE sql LIKE 'CREATE VIRTUAL TABLE%USING fts5%'");
    const names = find.pluck().all();
    this.#store.transaction(() => {
      for (const name of names)
        this.#store.exec(`INSERT INTO ${name} (${name}) VALUES ('${name === ONLY_NOTES ? 'delete-all' : 'rebuild'}')`);
      this.#store.exec(`INSERT INTO ${ONLY_NOTES} (rowid, text) SELECT id, text FROM chat_message WHERE is_note`);
      this.#store.exec('DELETE FROM damaged_index');
    })();
  }
}
