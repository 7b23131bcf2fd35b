import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { Dictionary } from '../dictionary/dictionary.ts';
import { migrate, type Store } from '../store.ts';
import { pronounce } from './pronunciations.ts';
import { createVocabulary, type TaughtWord, type Vocabulary, wordsOf } from './vocabulary.ts';

const logger = createLogger('service');

/** So many are asked for at once: the program takes about two milliseconds for each. */
const BATCH = 500;

const MIGRATIONS = [
  `CREATE TABLE pronunciation (
    account INTEGER NOT NULL,
    word TEXT NOT NULL,
    phones TEXT NOT NULL,
    PRIMARY KEY (account, word)
  ) STRICT, WITHOUT ROWID`,
];

/** What the recognisers of all accounts are to know. How a new term sounds is found out in the background. */
export class Vocabularies {
  readonly #store: Store;
  readonly #dictionary: Pick<Dictionary, 'terms' | 'onChange'>;
  readonly #pronounce: typeof pronounce;
  readonly #changes = new Listeners<[account: number]>((failure) => logger.error('A recogniser did not follow the dictionary:', failure));
  readonly #learning = new Map<number, { isOutdated: boolean; isNews: boolean }>();

  constructor(store: Store, dictionary: Pick<Dictionary, 'terms' | 'onChange'>, pronounceWords = pronounce) {
    migrate(store, 'pronunciation', MIGRATIONS);
    this.#store = store;
    this.#dictionary = dictionary;
    this.#pronounce = pronounceWords;
    dictionary.onChange((account) => void this.#learn(account, true));
  }

  /** As far as it is known how the words sound. */
  of(account: number): Vocabulary {
    const terms = this.#dictionary.terms(account);
    const known = this.#known(account);
    const words = wordsOfAll(terms);
    // The program that knows how they sound may have come since.
    if (words.some((word) => !known.has(word))) void this.#learn(account, false);
    const taught = words.map((word): TaughtWord => ({ word, phones: known.get(word) ?? '' }));
    return createVocabulary(
      terms,
      taught.filter(({ phones }) => phones !== ''),
    );
  }

  /** Hears whose recognisers have something new to know. */
  onChange(listener: (account: number) => void): Disposer {
    return this.#changes.add(listener);
  }

  #known(account: number): Map<string, string> {
    const rows = this.#store.prepare<[number], [string, string]>('SELECT word, phones FROM pronunciation WHERE account = ?').raw();
    return new Map(rows.all(account));
  }

  /** What changes meanwhile is learnt in the same go. */
  async #learn(account: number, isNews: boolean): Promise<void> {
    const running = this.#learning.get(account);
    if (running) {
      running.isOutdated = true;
      running.isNews ||= isNews;
      return;
    }
    const learning = { isOutdated: true, isNews };
    this.#learning.set(account, learning);
    try {
      while (learning.isOutdated) {
        learning.isOutdated = false;
        if (await this.#learnMissing(account)) learning.isNews = true;
      }
    } catch (failure) {
      logger.warn(`The terms of the dictionary can't be taught: ${(failure as Error).message.split('\n')[0]}`);
    } finally {
      this.#learning.delete(account);
    }
    if (learning.isNews) this.#changes.emit(account);
  }

  /** Answers whether there was anything to learn. */
  async #learnMissing(account: number): Promise<boolean> {
    const known = this.#known(account);
    const missing = wordsOfAll(this.#dictionary.terms(account)).filter((word) => !known.has(word));
    for (let at = 0; at < missing.length; at += BATCH) {
      this.#keep(account, await this.#pronounce(missing.slice(at, at + BATCH)));
    }
    if (missing.length === 0) this.#keep(account, []);
    return missing.length > 0;
  }

  /** Keeps nothing of terms that have gone meanwhile, perhaps with their account. */
  #keep(account: number, learnt: readonly TaughtWord[]): void {
    const add = this.#store.prepare('INSERT OR REPLACE INTO pronunciation VALUES (?, ?, ?)');
    const remove = this.#store.prepare('DELETE FROM pronunciation WHERE account = ? AND word = ?');
    this.#store.transaction(() => {
      const wanted = new Set(wordsOfAll(this.#dictionary.terms(account)));
      for (const { word, phones } of learnt) if (wanted.has(word)) add.run(account, word, phones);
      for (const word of this.#known(account).keys()) if (!wanted.has(word)) remove.run(account, word);
    })();
  }
}

const wordsOfAll = (terms: readonly string[]): string[] => [...new Set(terms.flatMap(wordsOf))];
