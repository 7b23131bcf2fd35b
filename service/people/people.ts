import { fold } from '../language/stem.ts';
import { migrate, prepareWrite, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE person (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    folded_name TEXT NOT NULL,
    is_self INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX person_by_name ON person (account, folded_name, id);
  CREATE UNIQUE INDEX person_self ON person (account) WHERE is_self = 1`,
];

/** Somebody whom an account knows. */
export interface Person {
  /** 0 for the user, until something refers to them. */
  readonly id: number;
  readonly name: string;
  /** The user, under the name that the profile has. */
  readonly is_self: number;
}

export interface PeoplePage {
  readonly people: readonly Person[];
  /** Where the next page begins; null after the last one. */
  readonly next: string | null;
}

/** The people whom the users of all accounts know by name. */
export class People {
  readonly #store: Store;
  readonly #ownName: (account: number) => string;

  /** `ownName` tells what the user of an account is called. */
  constructor(store: Store, ownName: (account: number) => string) {
    migrate(store, 'people', MIGRATIONS);
    this.#store = store;
    this.#ownName = ownName;
  }

  find(account: number, id: number): Person | undefined {
    const find = this.#store.prepare<[number, number], Person>('SELECT id, name, is_self FROM person WHERE id = ? AND account = ?');
    const person = find.get(id, account);
    return person?.is_self ? this.#user(account) : person;
  }

  /** Empty where nobody knows it. */
  nameOfUser(account: number): string {
    return this.#ownName(account);
  }

  /** The user with an id, so that something can refer to them. */
  self(account: number): Person {
    const user = this.#user(account);
    return user.id ? user : this.#insert(account, user.name, true);
  }

  add(account: number, name: string): Person {
    return this.#insert(account, name, false);
  }

  /** Those whose names hold the text, without regard to case and accents: the user first, then by name. */
  search(account: number, text: string, limit: number, from: string | null): PeoplePage {
    const wanted = fold(text.trim());
    const [name, id] = from === null ? ['', 0] : readPlace(from);
    const rows = this.#store.prepare<[object], Person & { folded_name: string }>(
      `SELECT id, name, is_self, folded_name FROM person WHERE account = :account AND is_self = 0
         AND instr(folded_name, :wanted) > 0 AND (folded_name, id) > (:name, :id)
       ORDER BY folded_name, id LIMIT :limit`,
    );
    const found = rows.all({ account, wanted, name, id, limit: limit + 1 });
    const people = found.slice(0, limit);
    const last = found.length > limit ? people.at(-1) : undefined;
    const isUserFound = from === null && fold(this.#ownName(account)).includes(wanted);
    return {
      people: [...(isUserFound ? [this.#user(account)] : []), ...people],
      next: last ? JSON.stringify([last.folded_name, last.id]) : null,
    };
  }

  /** The names of all whom the account knows, and of its user. */
  names(account: number): string[] {
    const find = this.#store.prepare<[number], string>('SELECT name FROM person WHERE account = ?').pluck();
    return [this.#ownName(account), ...find.all(account)];
  }

  /** Whom somebody means who says a name: by all of it, or by the first one. */
  called(account: number, words: readonly string[]): Person | undefined {
    const said = fold(words.join(' '));
    const begins = (name: string) => name !== '' && `${said} `.startsWith(`${name} `);
    const rows = this.#store.prepare<[number], Person>(
      'SELECT id, name, is_self FROM person WHERE account = ? AND is_self = 0 ORDER BY id DESC',
    );
    const people = [this.#user(account), ...rows.all(account)].map((person) => ({ person, name: fold(person.name) }));
    const byWhole = people.filter(({ name }) => begins(name)).toSorted((one, other) => other.name.length - one.name.length);
    return (byWhole[0] ?? people.find(({ name }) => begins(name.split(' ', 1)[0] ?? '')))?.person;
  }

  #insert(account: number, name: string, isSelf: boolean): Person {
    const insert = prepareWrite<[object], Person>(
      this.#store,
      'INSERT INTO person (account, name, folded_name, is_self) VALUES (:account, :name, :folded, :isSelf) RETURNING id, name, is_self',
    );
    const person = insert({ account, name, folded: fold(name), isSelf: Number(isSelf) });
    if (!person) throw new Error('The person was not written');
    return person;
  }

  #user(account: number): Person {
    const find = this.#store.prepare<[number], number>('SELECT id FROM person WHERE account = ? AND is_self = 1').pluck();
    return { id: find.get(account) ?? 0, name: this.#ownName(account), is_self: 1 };
  }
}

/** A cursor that can't be read counts as the beginning. */
function readPlace(place: string): [name: string, id: number] {
  try {
    const [name, id] = JSON.parse(place);
    return [String(name), Number(id)];
  } catch {
    return ['', 0];
  }
}
