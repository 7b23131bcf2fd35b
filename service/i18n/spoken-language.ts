import { AsyncLocalStorage } from 'node:async_hooks';
import { DEFAULT_UI_LANGUAGE, normalizeUiLanguage, type UiLanguageCode } from '../../common/i18n/languages.ts';
import { migrate, type Store, writeIfRoom } from '../store.ts';

/** Travels with all that a request sets off, as the texts are written far from where it is read. */
const spoken = new AsyncLocalStorage<UiLanguageCode | undefined>();

/** The language of the pages that ask, or of the account for which something is done by itself. */
export const spokenLanguage = (): UiLanguageCode => spoken.getStore() ?? DEFAULT_UI_LANGUAGE;

/** Answers a request in the language that it names. One of another program names none. */
export const speakAsAsked = <T>(language: unknown, answer: () => T): T =>
  spoken.run(typeof language === 'string' && language ? normalizeUiLanguage(language) : undefined, answer);

/** Keeps the language of whoever begins to listen: what happens later may be another's doing. */
export const keepLanguage = <T extends unknown[]>(listener: (...news: T) => void): ((...news: T) => void) => {
  const language = spoken.getStore();
  return (...news) => spoken.run(language, listener, ...news);
};

/** The language that each account has used last, for what nobody asks for: notifications, recaps, and what routines make. */
export class AccountLanguages {
  readonly #known = new Map<number, UiLanguageCode>();
  readonly #read: (account: number) => UiLanguageCode | undefined;
  readonly #write: (account: number, language: UiLanguageCode) => void;

  constructor(store: Store) {
    migrate(store, 'languages', ['CREATE TABLE account_language (account INTEGER PRIMARY KEY, language TEXT NOT NULL) STRICT']);
    const read = store.prepare<[number], UiLanguageCode>('SELECT language FROM account_language WHERE account = ?').pluck();
    const write = store.prepare('INSERT OR REPLACE INTO account_language VALUES (?, ?)');
    this.#read = (account) => read.get(account);
    this.#write = (account, language) => write.run(account, language);
  }

  /** Remembers the language of the request that goes on. */
  note(account: number): void {
    const language = spoken.getStore();
    if (!language || language === this.#known.get(account)) return;
    if (language !== this.#read(account)) writeIfRoom(() => this.#write(account, language));
    this.#known.set(account, language);
  }

  of(account: number): UiLanguageCode {
    return this.#known.get(account) ?? this.#read(account) ?? DEFAULT_UI_LANGUAGE;
  }

  /** Does for an account what no request of its pages has asked for. */
  speakTo<T>(account: number, work: () => T): T {
    return spoken.run(this.of(account), work);
  }
}
