import { migrate, type Store } from '../store.ts';
import { type Manner, readManner } from './manner.ts';

const MIGRATIONS = ['CREATE TABLE tone (account INTEGER PRIMARY KEY, text TEXT NOT NULL) STRICT'];

/** How each user wants to be spoken to, in their own words. */
export class Tones {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'tone', MIGRATIONS);
    this.#store = store;
  }

  of(account: number): string {
    return this.#store.prepare<[number], string>('SELECT text FROM tone WHERE account = ?').pluck().get(account) ?? '';
  }

  set(account: number, text: string): void {
    this.#store.prepare('INSERT OR REPLACE INTO tone (account, text) VALUES (?, ?)').run(account, text);
  }

  /** What the assistant obeys of it. */
  mannerFor(account: number): Manner {
    return readManner(this.of(account));
  }
}
