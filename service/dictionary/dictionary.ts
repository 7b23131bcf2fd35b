import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isTermTooLong, normaliseTerm } from '../../common/dictionary-term.ts';
import { createLogger } from '../../common/logger.ts';
import {
  type DictionaryDeleted,
  type DictionaryEntry,
  type DictionaryImported,
  type DictionaryList,
  type DictionaryListRequest,
  type DictionarySaveRequest,
  DictionarySource,
} from '../../common/server/api/dictionary.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import type { Broker } from '../broker.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { migrate, prepareWrite, type Store } from '../store.ts';
import { readTerms } from './csv.ts';

const logger = createLogger('service');

const TERM_TAKEN = 40901;
const DICTIONARY_FULL = 40902;

const MAX_IMPORTED_TERMS = 1000;
const MAX_ENTRIES = 5000;
const MAX_CHARS = 100_000;

const MIGRATIONS = [
  `CREATE TABLE dictionary_entry (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    term TEXT NOT NULL,
    source INTEGER NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    UNIQUE (account, term)
  ) STRICT`,
  'CREATE TABLE dictionary_revision (account INTEGER PRIMARY KEY, revision INTEGER NOT NULL) STRICT',
  'CREATE TABLE learnt_term (account INTEGER NOT NULL, term TEXT NOT NULL, PRIMARY KEY (account, term)) STRICT, WITHOUT ROWID',
  // Earlier recognisers had to be told how terms sound.
  'DROP TABLE IF EXISTS pronunciation',
];

const COLUMNS = 'id, term, source, created_at, updated_at';

function toTerm(written: string): string {
  const term = normaliseTerm(written);
  if (!isTermTooLong(term)) return term;
  throw new ApiFailure(
    ERROR_INVALID_FIELD,
    `Terms are capped at 128 characters. This one is longer: “${[...term].slice(0, 30).join('')}…”`,
  );
}

/** The terms whose spelling transcription prefers, for all accounts. Users read its refusals as they stand. */
export class Dictionary {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #followers = new Listeners<[account: number]>((failure) =>
    logger.error('A change of the dictionary was not followed:', failure),
  );
  readonly #add;
  readonly #advance;

  constructor(store: Store, broker: Broker) {
    migrate(store, 'dictionary', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#advance = store.prepare(
      'INSERT INTO dictionary_revision VALUES (?, 1) ON CONFLICT (account) DO UPDATE SET revision = revision + 1',
    );
    this.#add = prepareWrite<[object], DictionaryEntry>(
      store,
      `INSERT INTO dictionary_entry (account, term, source, created_at, updated_at) VALUES (:account, :term, :source, :time, :time)
       ON CONFLICT DO NOTHING RETURNING ${COLUMNS}`,
    );
  }

  /** All terms of an account, the newest first. */
  terms(account: number): string[] {
    const rows = this.#store.prepare<[number], string>('SELECT term FROM dictionary_entry WHERE account = ? ORDER BY id DESC');
    return rows.pluck().all(account);
  }

  /** Rises with each change of an account's terms. */
  revision(account: number): number {
    const find = this.#store.prepare<[number], number>('SELECT revision FROM dictionary_revision WHERE account = ?');
    return find.pluck().get(account) ?? 0;
  }

  /** Hears whose terms have changed, once that is stored. */
  onChange(listener: (account: number) => void): Disposer {
    return this.#followers.add(listener);
  }

  /** The newest first. */
  list(account: number, { query = '', source = 0 }: DictionaryListRequest): DictionaryList {
    const rows = this.#store.prepare<[number], DictionaryEntry>(
      `SELECT ${COLUMNS} FROM dictionary_entry WHERE account = ? ORDER BY id DESC`,
    );
    const wanted = normaliseTerm(query).toLowerCase();
    const { entries, manual, chars } = this.#measure(account);
    return {
      items: rows.all(account).filter((entry) => [0, entry.source].includes(source) && entry.term.toLowerCase().includes(wanted)),
      counts: { all: entries, manual, auto: entries - manual },
      quota: { used_entries: entries, max_entries: MAX_ENTRIES, used_chars: chars, max_chars: MAX_CHARS },
    };
  }

  /** Adds a term, or answers the entry that has it already. With an `id` it replaces that entry's term. */
  save(account: number, { id, term: written }: DictionarySaveRequest): DictionaryEntry {
    const find = this.#store.prepare<[number, string], DictionaryEntry>(
      `SELECT ${COLUMNS} FROM dictionary_entry WHERE account = ? AND term = ?`,
    );
    const edit = prepareWrite<[object], DictionaryEntry>(
      this.#store,
      `UPDATE dictionary_entry SET term = :term, updated_at = :time WHERE id = :id AND account = :account RETURNING ${COLUMNS}`,
    );
    const term = toTerm(written);
    if (!term) throw new ApiFailure(ERROR_INVALID_FIELD, 'The term is missing.');
    const row = { id, account, term, source: DictionarySource.MANUAL, time: new Date().toISOString() };
    return this.#write(account, () => {
      const holder = find.get(account, term);
      if (id !== undefined && holder && holder.id !== id) throw new ApiFailure(TERM_TAKEN, `“${term}” is in the dictionary already.`);
      const saved = id === undefined ? (holder ?? this.#add(row)) : edit(row);
      if (!saved) throw new ApiFailure(NOT_FOUND, 'This term is no longer in the dictionary.');
      return saved;
    });
  }

  /** Adds terms that the user didn't ask for, each only once: what they delete or change doesn't return. */
  learn(account: number, names: readonly string[]): void {
    const remember = this.#store.prepare('INSERT INTO learnt_term VALUES (?, ?) ON CONFLICT DO NOTHING');
    const terms = names.map(normaliseTerm).filter((term) => term && !isTermTooLong(term));
    const time = new Date().toISOString();
    this.#write(account, () => {
      for (const term of terms) {
        if (remember.run(account, term).changes > 0) this.#add({ account, term, source: DictionarySource.AUTO, time });
      }
    });
  }

  /** Passes over what isn't there, or isn't the account's. */
  delete(account: number, ids: readonly number[]): DictionaryDeleted {
    const remove = this.#store.prepare('DELETE FROM dictionary_entry WHERE account = ? AND id = ?');
    return this.#change(account, () => ({ deleted: ids.reduce((count, id) => count + remove.run(account, id).changes, 0) }));
  }

  /** Adds the terms of a CSV file: all of them, or none. */
  import(account: number, csv: Uint8Array): DictionaryImported {
    const rows = readTerms(csv).map(toTerm);
    const terms = rows.filter(Boolean);
    if (terms.length > MAX_IMPORTED_TERMS) throw new ApiFailure(ERROR_INVALID_FIELD, 'The file must have 1,000 terms or fewer.');
    const time = new Date().toISOString();
    return this.#write(account, () => {
      const added = terms.filter((term) => this.#add({ account, term, source: DictionarySource.MANUAL, time })).length;
      return { added, duplicates: terms.length - added, empty_rows: rows.length - terms.length };
    });
  }

  /** Undoes a write that leaves too much in the dictionary. */
  #write<T>(account: number, write: () => T): T {
    return this.#change(account, () => {
      const result = write();
      const { entries, chars } = this.#measure(account);
      if (entries > MAX_ENTRIES || chars > MAX_CHARS) throw new ApiFailure(DICTIONARY_FULL, 'There is no more room in the dictionary.');
      return result;
    });
  }

  /** Counts and tells a write that changes something. One that fails undoes nothing of a greater write that it belongs to. */
  #change<T>(account: number, write: () => T): T {
    const countChanges = this.#store.prepare<[], number>('SELECT total_changes()').pluck();
    const run = this.#store.transaction(() => {
      const before = countChanges.get();
      const result = write();
      if (countChanges.get() !== before) {
        this.#advance.run(account);
        this.#broker.afterCommit(() => this.#followers.emit(account));
      }
      return result;
    });
    return this.#broker.commit(run);
  }

  #measure(account: number): { readonly entries: number; readonly manual: number; readonly chars: number } {
    const measure = this.#store.prepare<[number, number], { entries: number; manual: number; chars: number }>(
      'SELECT count(*) AS entries, total(source = ?) AS manual, total(length(term)) AS chars FROM dictionary_entry WHERE account = ?',
    );
    return measure.get(DictionarySource.MANUAL, account) ?? { entries: 0, manual: 0, chars: 0 };
  }
}
