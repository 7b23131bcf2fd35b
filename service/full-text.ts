import { createLogger } from '../common/logger.ts';
import type { Store } from './store.ts';

const logger = createLogger('service');

const quoted = (word: string) => `"${word.replaceAll('"', '""')}"`;

/** A condition for SQLite's full-text search that finds any of the words, whatever signs they hold. */
export const anyOf = (words: readonly string[]): string => words.map(quoted).join(' OR ');

/** The same for words that the user may not have typed to their end. */
export const anyBeginning = (words: readonly string[]): string => words.map((word) => `${quoted(word)}*`).join(' OR ');

/** Of messages, only those are in the index that the user wants to find again. */
const ONLY_NOTES = 'chat_note';

const LOOK_MS = 10_000;

/** The indexes of all full-text searches. They hold nothing of their own, so damaged ones are built anew. */
export class SearchIndexes {
  readonly #store: Store;
  readonly #names: readonly string[];

  /** Once the tables of all features are there. */
  constructor(store: Store) {
    this.#store = store;
    const find = store.prepare<[], string>("SELECT name FROM sqlite_schema WHERE sql LIKE 'CREATE VIRTUAL TABLE%USING fts5%'");
    this.#names = find.pluck().all();
    this.mend();
    for (const name of this.#names) {
      // What was deleted would stay readable in the index until that is merged.
      const isSet = store.prepare(`SELECT 1 FROM ${name}_config WHERE k = 'secure-delete' AND v = 1`).get();
      if (!isSet) store.exec(`INSERT INTO ${name} (${name}, rank) VALUES ('secure-delete', 1)`);
    }
  }

  /** Mends an index soon after it was damaged: until then, nothing that it covers can be written, nor searched. */
  watch(): void {
    setInterval(() => this.#store.open && this.mend(), LOOK_MS).unref();
  }

  /** Whether something failed because an index is damaged, and not what it is an index of. It is mended then. */
  isDamage(failure: unknown): boolean {
    const isDamage = (failure as { code?: unknown } | undefined)?.code === 'SQLITE_CORRUPT_VTAB';
    if (isDamage) for (const name of this.#names) this.#rebuild(name);
    return isDamage;
  }

  mend(): void {
    for (const name of this.#names) if (!this.#canSearch(name)) this.#rebuild(name);
  }

  #canSearch(name: string): boolean {
    try {
      this.#store.prepare(`SELECT 1 FROM ${name} WHERE ${name} MATCH 'zelu' LIMIT 1`).get();
      return true;
    } catch {
      return false;
    }
  }

  #rebuild(name: string): void {
    try {
      this.#store.transaction(() => {
        if (name !== ONLY_NOTES) return this.#store.exec(`INSERT INTO ${name} (${name}) VALUES ('rebuild')`);
        this.#store.exec(`INSERT INTO ${name} (${name}) VALUES ('delete-all')`);
        return this.#store.exec(`INSERT INTO ${name} (rowid, text) SELECT id, text FROM chat_message WHERE is_note`);
      })();
      logger.warn(`The index "${name}" was built anew, as one of them was damaged.`);
    } catch (failure) {
      // Such as on a full disk. It is tried again.
      logger.error(`The index "${name}" could not be built anew:`, failure);
    }
  }
}
