import type { MeetingPerson } from '../../common/calendar/meeting.ts';
import { ownLabelId } from '../../common/speakers.ts';
import { fold } from '../language/stem.ts';
import { migrate, type Position, prepareWrite, type Store } from '../store.ts';
import { nicknameOf } from './nickname.ts';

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
  `ALTER TABLE person ADD COLUMN headline TEXT NOT NULL DEFAULT '';
  ALTER TABLE person ADD COLUMN avatar TEXT NOT NULL DEFAULT '';
  ALTER TABLE person ADD COLUMN edits INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE person ADD COLUMN met_at INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE person ADD COLUMN is_listed INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE person ADD COLUMN is_wanted INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE person ADD COLUMN is_stale INTEGER NOT NULL DEFAULT 1;
  CREATE INDEX person_listed ON person (account, met_at, id) WHERE is_listed = 1;
  CREATE INDEX person_stale ON person (account, id) WHERE is_stale = 1;
  CREATE TABLE person_alias (
    account INTEGER NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    name TEXT NOT NULL,
    folded_name TEXT NOT NULL,
    PRIMARY KEY (person, folded_name)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX person_by_alias ON person_alias (account, folded_name);
  CREATE TABLE person_contact (
    account INTEGER NOT NULL,
    contact TEXT NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    PRIMARY KEY (account, contact)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX person_contact_by_person ON person_contact (person);
  CREATE TABLE merged_person (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE
  ) STRICT;
  CREATE INDEX merged_person_by_person ON merged_person (person);
  CREATE TABLE forgotten_person (
    account INTEGER NOT NULL,
    mark TEXT NOT NULL,
    person INTEGER NOT NULL,
    PRIMARY KEY (account, mark, person)
  ) STRICT, WITHOUT ROWID`,
];

/** Somebody whom an account knows. */
export interface Person {
  /** 0 for the user, until something refers to them. */
  readonly id: number;
  readonly name: string;
  /** The user, under the name that the profile has. */
  readonly is_self: number;
}

/** By which pages know somebody. */
export const labelIdOf = (account: number, { id, is_self }: Pick<Person, 'id' | 'is_self'>): string =>
  is_self ? ownLabelId(account) : String(id);

/** With all that is kept of them beside their document. */
export interface KnownPerson extends Person {
  readonly account: number;
  /** Who they are to the user, in the user's words. */
  readonly headline: string;
  /** The path of a photo; empty without one. */
  readonly avatar: string;
  /** Rises with each change of name and headline. */
  readonly edits: number;
  /** When the user met them last, in seconds. */
  readonly met_at: number;
  /** They have a document. */
  readonly is_listed: number;
  /** The user has asked for a document, however seldom they have met. */
  readonly is_wanted: number;
}

const KNOWN = 'id, account, name, is_self, headline, avatar, edits, met_at, is_listed, is_wanted';

const TOP: Position = { time: Number.MAX_SAFE_INTEGER, id: 0 };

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

  /** Also by the id of somebody who was merged with them. */
  find(account: number, id: number): Person | undefined {
    const find = this.#store.prepare<[number, number], Person>('SELECT id, name, is_self FROM person WHERE id = ? AND account = ?');
    const person = find.get(id, account);
    if (person) return person.is_self ? this.#user(account) : person;
    const merged = this.#store.prepare<[number, number], number>('SELECT person FROM merged_person WHERE id = ? AND account = ?');
    const remaining = merged.pluck().get(id, account);
    return remaining === undefined ? undefined : this.find(account, remaining);
  }

  /** Anybody but the user. */
  details(account: number, id: number): KnownPerson | undefined {
    const person = this.find(account, id);
    const find = this.#store.prepare<[number], KnownPerson>(`SELECT ${KNOWN} FROM person WHERE id = ? AND is_self = 0`);
    return person && find.get(person.id);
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
         AND (instr(folded_name, :wanted) > 0
           OR id IN (SELECT person FROM person_alias WHERE account = :account AND instr(folded_name, :wanted) > 0))
         AND (folded_name, id) > (:name, :id)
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

  /** All names of all whom the account knows, and that of its user. */
  names(account: number): string[] {
    const find = this.#store.prepare<object, string>(
      'SELECT name FROM person WHERE account = :account UNION ALL SELECT name FROM person_alias WHERE account = :account',
    );
    return [this.#ownName(account), ...find.pluck().all({ account })];
  }

  /** Whom somebody means who says a name: by all of it, or by the first one. */
  called(account: number, words: readonly string[]): Person | undefined {
    const said = `${fold(words.join(' '))} `;
    const rows = this.#store.prepare<object, Person & { readonly folded: string }>(
      `SELECT id, name, is_self, folded_name AS folded FROM person WHERE account = :account AND is_self = 0
       UNION ALL SELECT id, person.name, is_self, person_alias.folded_name FROM person_alias JOIN person ON id = person
         WHERE person_alias.account = :account
       ORDER BY id DESC`,
    );
    const user = this.#user(account);
    const people = [{ ...user, folded: fold(user.name) }, ...rows.all({ account })];
    const begins = (name: string) => name !== '' && said.startsWith(`${name} `);
    const byWhole = people.filter(({ folded }) => begins(folded)).toSorted((one, other) => other.folded.length - one.folded.length);
    const found = byWhole[0] ?? people.find(({ folded }) => begins(folded.split(' ', 1)[0] ?? ''));
    return found && { id: found.id, name: found.name, is_self: found.is_self };
  }

  /** All who are called just that, or were once. */
  namesakes(account: number, name: string): Person[] {
    const find = this.#store.prepare<object, Person>(
      `SELECT id, name, is_self FROM person WHERE account = :account AND is_self = 0
         AND (folded_name = :folded OR id IN (SELECT person FROM person_alias WHERE account = :account AND folded_name = :folded))
       ORDER BY met_at DESC, id`,
    );
    return name === '' ? [] : find.all({ account, folded: fold(name) });
  }

  aliases({ id }: Pick<Person, 'id'>): string[] {
    return this.#store.prepare<[number], string>('SELECT name FROM person_alias WHERE person = ? ORDER BY name').pluck().all(id);
  }

  setAliases({ account, id }: Pick<KnownPerson, 'account' | 'id'>, names: readonly string[]): void {
    this.#store.prepare('DELETE FROM person_alias WHERE person = ?').run(id);
    const add = this.#store.prepare('INSERT OR IGNORE INTO person_alias (account, person, name, folded_name) VALUES (?, ?, ?, ?)');
    for (const name of names) add.run(account, id, name, fold(name));
  }

  // Those whom the user has met

  /** Whom a calendar names: by address, else by name. They may be new. Nobody where the user has deleted them. */
  met(account: number, { name, email }: MeetingPerson): Person | undefined {
    const contact = email || fold(name);
    const byContact = this.#store.prepare<[number, string], number>('SELECT person FROM person_contact WHERE account = ? AND contact = ?');
    const known = this.find(account, byContact.pluck().get(account, contact) ?? 0);
    // A calendar may know the address first, and the name later.
    if (known && known.name === email && name) this.change(known, { name });
    if (known || contact === '' || this.#isForgotten(account, [contact, fold(name)])) return known;
    // Two who have the same name and different addresses may be two people.
    const same = this.namesakes(account, name).find((each) => email === '' || !this.#hasAddress(each));
    const person = same ?? this.add(account, name || email);
    this.#store.prepare('INSERT INTO person_contact (account, contact, person) VALUES (?, ?, ?)').run(account, contact, person.id);
    const nickname = nicknameOf({ name: person.name, email });
    if (nickname) {
      const add = this.#store.prepare('INSERT OR IGNORE INTO person_alias (account, person, name, folded_name) VALUES (?, ?, ?, ?)');
      add.run(account, person.id, nickname, fold(nickname));
    }
    return person;
  }

  #hasAddress({ id }: Person): boolean {
    return this.#store.prepare("SELECT 1 FROM person_contact WHERE person = ? AND instr(contact, '@')").get(id) !== undefined;
  }

  /** Those with a document, whom the user met last first. */
  listed(account: number, limit: number, { time, id }: Position = TOP): KnownPerson[] {
    const rows = this.#store.prepare<[object], KnownPerson>(
      `SELECT ${KNOWN} FROM person WHERE account = :account AND is_listed = 1 AND (met_at, id) < (:time, :id)
       ORDER BY met_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, time, id, limit });
  }

  countListed(account: number): number {
    return (
      this.#store.prepare<[number], number>('SELECT count(*) FROM person WHERE account = ? AND is_listed = 1').pluck().get(account) ?? 0
    );
  }

  /** Some of those of whom more is known than their documents say. */
  stale(account: number, limit: number): KnownPerson[] {
    const rows = this.#store.prepare<[number, number], KnownPerson>(
      `SELECT ${KNOWN} FROM person WHERE account = ? AND is_stale = 1 AND is_self = 0 ORDER BY id LIMIT ?`,
    );
    return rows.all(account, limit);
  }

  setStale({ id }: Pick<Person, 'id'>): void {
    this.#store.prepare('UPDATE person SET is_stale = 1 WHERE id = ?').run(id);
  }

  /** Those with a document whom the user has never met: what was told of them may have changed. */
  setUnmetStale(account: number): void {
    this.#store.prepare('UPDATE person SET is_stale = 1 WHERE account = ? AND is_listed = 1 AND met_at = 0').run(account);
  }

  /** The user has written of some whom nobody lists yet. */
  setNamedStale(account: number, text: string): void {
    const set = this.#store.prepare(
      `UPDATE person SET is_stale = 1 WHERE account = :account AND is_listed = 0 AND is_self = 0
         AND instr(:text, substr(folded_name, 1, instr(folded_name || ' ', ' ') - 1)) > 0`,
    );
    set.run({ account, text: fold(text) });
  }

  /** Their document says all that is known. */
  setCurrent({ id }: Pick<Person, 'id'>, state: Pick<KnownPerson, 'met_at' | 'is_listed'>): void {
    this.#store.prepare('UPDATE person SET met_at = :met_at, is_listed = :is_listed, is_stale = 0 WHERE id = :id').run({ ...state, id });
  }

  // What the user changes

  change({ id }: Pick<Person, 'id'>, change: Partial<Pick<KnownPerson, 'name' | 'headline' | 'avatar' | 'is_wanted'>>): void {
    const isEdit = change.name !== undefined || change.headline !== undefined;
    const values = { ...change, ...(change.name !== undefined && { folded_name: fold(change.name) }) };
    const columns = Object.keys(values).map((column) => `${column} = :${column}, `);
    this.#store
      .prepare(`UPDATE person SET ${columns.join('')} edits = edits + :edits, is_stale = 1 WHERE id = :id`)
      .run({ ...values, edits: Number(isEdit), id });
  }

  /** Gives one person all names and addresses of others, who are no more. What named them means that one. */
  merge(target: KnownPerson, others: readonly KnownPerson[]): void {
    const { account, id } = target;
    const names = [target, ...others].flatMap((person) => [...(person === target ? [] : [person.name]), ...this.aliases(person)]);
    this.setAliases(
      target,
      names.filter((name) => fold(name) !== fold(target.name)),
    );
    const moves = ['person_contact', 'merged_person'].map((table) =>
      this.#store.prepare(`UPDATE ${table} SET person = ? WHERE person = ?`),
    );
    const keep = this.#store.prepare('INSERT INTO merged_person (id, account, person) VALUES (?, ?, ?)');
    const remove = this.#store.prepare('DELETE FROM person WHERE id = ?');
    for (const other of others) {
      for (const move of moves) move.run(id, other.id);
      remove.run(other.id);
      keep.run(other.id, account, id);
    }
    const first = <K extends 'headline' | 'avatar'>(field: K) => [target, ...others].map((person) => person[field]).find(Boolean) ?? '';
    const is_wanted = Number([target, ...others].some((person) => person.is_wanted));
    this.change(target, { headline: first('headline'), avatar: first('avatar'), is_wanted });
  }

  /** Leaves a mark of somebody by which no calendar brings them back. */
  forget(person: KnownPerson): void {
    const { account, id, name } = person;
    const contacts = this.#store.prepare<[number], string>('SELECT contact FROM person_contact WHERE person = ?').pluck().all(id);
    const mark = this.#store.prepare('INSERT OR IGNORE INTO forgotten_person (account, mark, person) VALUES (?, ?, ?)');
    for (const each of [...contacts, ...[name, ...this.aliases(person)].map(fold)]) mark.run(account, each, id);
    this.#store.prepare('DELETE FROM person WHERE id = ?').run(id);
  }

  /** Removes somebody of whom only calendars and apps have told, once they don't any more. */
  removeUnknown({ id }: KnownPerson): void {
    const remove = this.#store.prepare(
      `DELETE FROM person WHERE id = :id AND EXISTS (SELECT 1 FROM person_contact WHERE person = :id)
         AND NOT EXISTS (SELECT 1 FROM speaker_name WHERE person = :id)`,
    );
    remove.run({ id });
  }

  #isForgotten(account: number, marks: readonly string[]): boolean {
    const find = this.#store.prepare('SELECT 1 FROM forgotten_person WHERE account = ? AND mark = ?');
    return marks.some((mark) => mark !== '' && find.get(account, mark) !== undefined);
  }

  /** Takes back that somebody of that name, or of that first name, was deleted. Answers whether anybody was. */
  recall(account: number, name: string, { isFirstName = false } = {}): boolean {
    const remove = this.#store.prepare(
      `DELETE FROM forgotten_person WHERE account = :account AND person IN (SELECT person FROM forgotten_person
         WHERE account = :account AND (mark = :mark OR :isFirstName AND instr(mark, :mark || ' ') = 1))`,
    );
    return remove.run({ account, mark: fold(name), isFirstName: Number(isFirstName) }).changes > 0;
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
