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

  /** Whether something failed because an index is damaged. It is mended then. */
  isDamage(failure: unknown): boolean {
    const isDamage = /^SQLITE_CORRUPT/.test(String((failure as { code?: unknown } | undefined)?.code));
    if (isDamage) this.#rebuild();
    return isDamage;
  }

  mend(): void {
    if (!this.#names.every((name) => this.#canSearch(name))) this.#rebuild();
  }

  #canSearch(name: string): boolean {
    try {
      this.#store.prepare(`SELECT 1 FROM ${name} WHERE ${name} MATCH 'zelu' LIMIT 1`).get();
      return true;
    } catch {
      return false;
    }
  }

  #rebuild(): void {
    try {
      this.#store.transaction(() => {
        for (const name of this.#names)
          this.#store.exec(`INSERT INTO ${name} (${name}) VALUES ('${name === ONLY_NOTES ? 'delete-all' : 'rebuild'}')`);
        this.#store.exec(`INSERT INTO ${ONLY_NOTES} (rowid, text) SELECT id, text FROM chat_message WHERE is_note`);
      })();
      logger.warn('An index of the search was damaged, and has been built anew.');
    } catch (failure) {
      // Such as on a full disk. It is tried again.
      logger.error('The indexes of the search could not be built anew:', failure);
    }
  }
}
