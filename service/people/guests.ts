import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { DAY_SECONDS } from '../../common/wall-clock.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { othersOf } from '../calendar/people.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import { migrate, now } from '../store.ts';
import { isOnlyDesk, isShortForm } from './nickname.ts';
import type { KnownPerson, Person } from './people.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE guest_meeting (
    account INTEGER NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    occurrence TEXT NOT NULL,
    title TEXT NOT NULL,
    starts_at INTEGER NOT NULL,
    ends_at INTEGER NOT NULL,
    PRIMARY KEY (person, occurrence)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX guest_meeting_by_account ON guest_meeting (account);
  CREATE TABLE guest_reading (
    account INTEGER PRIMARY KEY,
    until INTEGER NOT NULL,
    is_whole INTEGER NOT NULL
  ) STRICT`,
  `CREATE TABLE answered_person (
    account INTEGER NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    app TEXT NOT NULL,
    times INTEGER NOT NULL,
    last_at INTEGER NOT NULL,
    PRIMARY KEY (person, app)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX answered_person_by_account ON answered_person (account, app)`,
  // Who invites counts as well now, and whoever has declined doesn't.
  'UPDATE guest_reading SET is_whole = 0',
];

/** Whoever invites more of them meets nobody in particular. */
const MOST_GUESTS = 15;
/** So much of a calendar is held at a time. */
const STRETCH = 30 * DAY_SECONDS;
/** So many meetings, and so many who have written, are read before somebody else gets a turn. */
const SOME = 50;
const HOLD_MS = 50;

const firstOf = (name: string): string => fold(name).split(/\s+/, 1)[0] ?? '';

export interface GuestMeeting {
  readonly occurrence: string;
  readonly title: string;
  readonly starts_at: number;
  readonly ends_at: number;
}

/** How often the user has answered somebody's mails and messages. */
export interface Answers {
  readonly times: number;
  /** In seconds; 0 where there were none. */
  readonly last_at: number;
}

interface Reading {
  /** All that ended until then is read, in seconds; 0 while it is read. */
  readonly until: number;
  /** Whether the calendars have stayed as they were since. */
  readonly is_whole: number;
}

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'identity' | 'calendar' | 'correspondence' | 'people'>;

/** Whom the users of all accounts have met or answered, as the apps that they have connected say it. */
export class Guests {
  readonly #sources: Sources;
  readonly #running = new Map<number, Promise<void>>();
  readonly #reads = new Listeners<[account: number]>((failure) => logger.error('A listener to guests failed:', failure));
  readonly #isHeld: () => boolean;

  /** Operators can hold the reading of calendars. */
  constructor(sources: Sources, isHeld: () => boolean) {
    migrate(sources.store, 'guests', MIGRATIONS);
    this.#sources = sources;
    this.#isHeld = isHeld;
  }

  /** Follows what apps and calendars bring, and reads what has changed while nobody did. */
  begin(): void {
    const { store, broker } = this.#sources;
    broker.onEvent(({ account, module, case: name }) => {
      if (module === 'connector' && name === 'scheduleRun') this.readAgain(account);
    });
    const unread = store.prepare<[], number>(
      `SELECT account FROM (SELECT account FROM calendar UNION SELECT account FROM app_archive WHERE attempt IS NULL)
         WHERE account NOT IN (SELECT account FROM guest_reading WHERE is_whole = 1 AND until > 0)
       UNION SELECT account FROM guest_reading WHERE is_whole = 0 OR until = 0`,
    );
    for (const account of unread.pluck().all()) this.#read(account);
  }

  /** Reads all that an account's calendars and apps tell of people. */
  readAgain(account: number): void {
    const note = this.#sources.store.prepare('INSERT INTO guest_reading VALUES (?, 0, 0) ON CONFLICT (account) DO UPDATE SET is_whole = 0');
    note.run(account);
    this.#read(account);
  }

  /** Hears of each account whose calendars were read to the end. */
  onRead(listener: (account: number) => void): Disposer {
    return this.#reads.add(listener);
  }

  isReading(account: number): boolean {
    return this.#running.has(account);
  }

  /** Settles when the calendars of an account are read. */
  async settled(account: number): Promise<void> {
    await this.#running.get(account);
  }

  /** Takes the meetings that have ended since. */
  catchUp(account: number): void {
    const { store, broker, calendar } = this.#sources;
    const reading = this.#reading(account);
    const until = now();
    if (!reading?.is_whole || !reading.until || reading.until >= until) return;
    const ended = calendar.between(account, reading.until, until).filter(({ endsAt }) => endsAt > reading.until && endsAt <= until);
    if (ended.length === 0) return;
    broker.commit(() => {
      for (const meeting of ended) this.#add(account, meeting);
      store.prepare('UPDATE guest_reading SET until = ? WHERE account = ?').run(until, account);
    });
  }

  meetingsOf({ id }: Pick<Person, 'id'>): GuestMeeting[] {
    const find = this.#sources.store.prepare<[number], GuestMeeting>(
      'SELECT occurrence, title, starts_at, ends_at FROM guest_meeting WHERE person = ? ORDER BY starts_at',
    );
    return find.all(id);
  }

  answersTo({ id }: Pick<Person, 'id'>): Answers {
    const find = this.#sources.store.prepare<[number], Answers>(
      'SELECT coalesce(sum(times), 0) AS times, coalesce(max(last_at), 0) AS last_at FROM answered_person WHERE person = ?',
    );
    return find.get(id) ?? { times: 0, last_at: 0 };
  }

  /** Forgets whom the user has answered in an app. Answers their ids. */
  forgetApp(account: number, app: string): number[] {
    const { store } = this.#sources;
    const found = store.prepare<[number, string], number>('SELECT person FROM answered_person WHERE account = ? AND app = ?');
    const people = found.pluck().all(account, app);
    store.prepare('DELETE FROM answered_person WHERE account = ? AND app = ?').run(account, app);
    return people;
  }

  /** How many of those with a document were found in calendars and apps. */
  countListed(account: number): number {
    const count = this.#sources.store.prepare<[number], number>(
      `SELECT count(*) FROM person WHERE account = ? AND is_listed = 1
         AND (id IN (SELECT person FROM guest_meeting) OR id IN (SELECT person FROM answered_person))`,
    );
    return count.pluck().get(account) ?? 0;
  }

  merge({ account, id }: KnownPerson, others: readonly Pick<Person, 'id'>[]): void {
    const { store } = this.#sources;
    const move = store.prepare('UPDATE OR IGNORE guest_meeting SET person = ? WHERE person = ?');
    const add = store.prepare(
      `INSERT INTO answered_person SELECT account, :id, app, times, last_at FROM answered_person WHERE person = :other
       ON CONFLICT DO UPDATE SET times = times + excluded.times, last_at = max(last_at, excluded.last_at)`,
    );
    for (const other of others) {
      move.run(id, other.id);
      add.run({ id, other: other.id });
    }
    // Whoever is reading just now has found them as they were.
    if (this.isReading(account)) store.prepare('UPDATE guest_reading SET is_whole = 0 WHERE account = ?').run(account);
  }

  #reading(account: number): Reading | undefined {
    return this.#sources.store.prepare<[number], Reading>('SELECT until, is_whole FROM guest_reading WHERE account = ?').get(account);
  }

  #read(account: number): void {
    if (this.#running.has(account)) return;
    const reading = this.#readAll(account)
      .catch((failure) => logger.error('The guests of a calendar could not be read:', failure))
      .finally(() => this.#running.delete(account));
    this.#running.set(account, reading);
  }

  async #readAll(account: number): Promise<void> {
    const { store, broker, calendar } = this.#sources;
    while (store.open) {
      while (this.#isHeld()) await sleep(HOLD_MS);
      // What changes from here on is read once more.
      store.prepare('INSERT OR REPLACE INTO guest_reading VALUES (?, 0, 1)').run(account);
      const until = now();
      const found = new Set<string>();
      for (let from = calendar.firstStart(account) ?? until; from < until && store.open; from += STRETCH) {
        const to = Math.min(from + STRETCH, until);
        const ended = calendar.between(account, from, to).filter(({ endsAt }) => endsAt <= until);
        for (let at = 0; at < ended.length && store.open; at += SOME) {
          await nextTurn();
          broker.commit(() => {
            for (const meeting of ended.slice(at, at + SOME)) for (const name of this.#add(account, meeting)) found.add(name);
          });
        }
        await nextTurn();
      }
      if (!store.open) return;
      broker.commit(() => this.#dropOthers(account, 'guest_meeting', 'occurrence', found));
      await this.#readAnswers(account);
      if (!store.open) return;
      const finish = store.prepare('UPDATE guest_reading SET until = ? WHERE account = ? AND is_whole = 1');
      if (finish.run(until, account).changes > 0) return this.#reads.emit(account);
      // The account was deleted.
      if (!this.#reading(account)) return;
    }
  }

  async #readAnswers(account: number): Promise<void> {
    const { store, broker, correspondence, people } = this.#sources;
    const put = store.prepare(
      `INSERT INTO answered_person (account, person, app, times, last_at) VALUES (:account, :person, :app, :times, :last_at)
       ON CONFLICT DO UPDATE SET times = :times, last_at = :last_at WHERE (times, last_at) <> (:times, :last_at)`,
    );
    /** By person and app: somebody can have several addresses. */
    const found = new Map<string, Answers>();
    const answered = correspondence.answered(account);
    for (let at = 0; at < answered.length && store.open; at += SOME) {
      broker.commit(() => {
        // The app may have been disconnected meanwhile.
        const apps = correspondence.sources(account);
        for (const { name, address, app, times, lastAt } of answered.slice(at, at + SOME)) {
          const person = apps.includes(app) ? people.met(account, { name, email: address.toLowerCase() }) : undefined;
          if (!person || person.is_self) continue;
          const key = `${person.id} ${app}`;
          const before = found.get(key) ?? { times: 0, last_at: 0 };
          const all = { times: before.times + times, last_at: Math.max(before.last_at, lastAt) };
          found.set(key, all);
          if (put.run({ ...all, account, person: person.id, app }).changes > 0) people.setStale(person);
        }
      });
      await nextTurn();
    }
    if (store.open) broker.commit(() => this.#dropOthers(account, 'answered_person', 'app', found));
  }

  /** Who spoke there, as the user has called them: "Lisa Krug", whom the calendar knows as Elisabeth. */
  #heardIn(account: number, { startsAt, endsAt }: KnownMeeting): string[] {
    const find = this.#sources.store.prepare<[number, number, number], string>(
      `SELECT DISTINCT person.name FROM listening JOIN speaker_name ON speaker_name.listening = listening.id
         JOIN person ON person.id = speaker_name.person
       WHERE listening.account = ? AND is_self = 0 AND started_at < ? AND end_at > ?`,
    );
    return find.pluck().all(account, endsAt, startsAt);
  }

  /** Answers the names of the rows that say who was there. */
  #add(account: number, meeting: KnownMeeting): string[] {
    const { store, people } = this.#sources;
    if (meeting.people.length > MOST_GUESTS) return [];
    const { occurrenceId: occurrence, title, startsAt, endsAt } = meeting;
    const put = store.prepare(
      `INSERT INTO guest_meeting (account, person, occurrence, title, starts_at, ends_at)
         VALUES (:account, :person, :occurrence, :title, :startsAt, :endsAt)
       ON CONFLICT DO UPDATE SET title = :title, starts_at = :startsAt, ends_at = :endsAt
         WHERE (title, starts_at, ends_at) <> (:title, :startsAt, :endsAt)`,
    );
    const guests = othersOf(account, meeting, this.#sources).filter((guest) => !isOnlyDesk(guest));
    const heard = this.#heardIn(account, meeting).filter((name) => !guests.some((guest) => fold(guest.name) === fold(name)));
    return guests.flatMap((guest) => {
      const isOnlyOne = guests.filter(({ name }) => firstOf(name) === firstOf(guest.name)).length === 1;
      const short = heard.find((name) => isShortForm(name, guest.name) || (isOnlyOne && fold(name) === firstOf(guest.name)));
      const person = people.met(account, short ? { ...guest, name: short } : guest);
      if (!person || person.is_self) return [];
      const { changes } = put.run({ account, person: person.id, occurrence, title, startsAt, endsAt });
      if (changes > 0 && short && person.name === short)
        people.setAliases({ account, id: person.id }, [...people.aliases(person), guest.name]);
      if (changes > 0) people.setStale(person);
      return `${person.id} ${occurrence}`;
    });
  }

  /** Drops what nothing tells any more. */
  #dropOthers(
    account: number,
    table: 'guest_meeting' | 'answered_person',
    column: 'occurrence' | 'app',
    found: Pick<ReadonlySet<string>, 'has'>,
  ): void {
    const { store, people } = this.#sources;
    const rows = store.prepare<[number], { readonly person: number; readonly source: string }>(
      `SELECT person, ${column} AS source FROM ${table} WHERE account = ?`,
    );
    const remove = store.prepare(`DELETE FROM ${table} WHERE person = ? AND ${column} = ?`);
    for (const { person, source } of rows.all(account)) {
      if (found.has(`${person} ${source}`)) continue;
      remove.run(person, source);
      people.setStale({ id: person });
    }
  }
}
