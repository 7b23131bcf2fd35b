import { createHash } from 'node:crypto';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { CalendarEntry, Meeting, MeetingPerson } from '../../common/calendar/meeting.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { DAY_SECONDS, fromWall } from '../../common/wall-clock.ts';
import type { Broker } from '../broker.ts';
import type { Connectors } from '../connectors/connectors.ts';
import { migrate, type Store, writeLightly } from '../store.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  // A calendar that is "read" anew takes the place of the one that is "shown" once all of its meetings are there. The meetings
  // of one that has "gone" are removed before it.
  `CREATE TABLE calendar (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    source TEXT NOT NULL,
    device TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT 'read'
  ) STRICT;
  CREATE INDEX calendar_owner ON calendar (account);
  CREATE TABLE meeting (
    calendar INTEGER NOT NULL REFERENCES calendar ON DELETE CASCADE,
    id TEXT NOT NULL,
    account INTEGER NOT NULL,
    starts_at INTEGER NOT NULL,
    ends_at INTEGER NOT NULL,
    is_all_day INTEGER NOT NULL,
    is_cancelled INTEGER NOT NULL,
    changed_at INTEGER NOT NULL,
    record TEXT NOT NULL,
    PRIMARY KEY (calendar, id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX meeting_start ON meeting (calendar, starts_at);
  CREATE INDEX meeting_long ON meeting (calendar, ends_at) WHERE ends_at - starts_at > ${DAY_SECONDS}`,
];

/** What a calendar comes from. */
export interface CalendarSource {
  readonly account: number;
  /** The name of a connected app, or "apple_calendar" for a device's own. */
  readonly source: string;
  /** Empty for an app. */
  readonly device: string;
}

export interface KnownMeeting extends Meeting {
  readonly source: string;
  /** Also where the user has declined it. */
  readonly isCancelled: boolean;
}

interface Row {
  readonly source: string;
  readonly record: string;
}

const SAME_SOURCE = 'account = :account AND source = :source AND device = :device';
const SHOWN_CALENDARS = "calendar WHERE account = :account AND state = 'shown' AND source <> :unreadable";
/** Of a meeting that several calendars hold, the one that was changed last counts. */
const SHOWN_MEETINGS = `SELECT source, record FROM (SELECT id AS calendar, source FROM ${SHOWN_CALENDARS}) JOIN meeting USING (calendar)
  WHERE NOT EXISTS (
    SELECT 1 FROM (SELECT id AS calendar FROM ${SHOWN_CALENDARS}) others JOIN meeting other USING (calendar)
    WHERE other.id = meeting.id AND (other.changed_at, other.calendar) > (meeting.changed_at, meeting.calendar))`;
const IN_SPAN = 'AND is_all_day = :isAllDay AND NOT is_cancelled AND starts_at < :to AND max(ends_at, starts_at + 1) > :from';

/** Files name their meetings with any text. */
const nameOf = (...parts: readonly unknown[]) => createHash('sha256').update(parts.join('\n')).digest('base64url').slice(0, 22);

function toRecord({ uid, plannedAt, ...content }: CalendarEntry): Meeting {
  const repeats = plannedAt !== null;
  return { ...content, occurrenceId: repeats ? nameOf(uid, plannedAt) : nameOf(uid), seriesId: nameOf(uid), repeats };
}

/** Tells the user of an account from others. */
type IsUserOf = (account: number) => (person: MeetingPerson) => boolean;

/** What the user won't come to is none of their meetings. */
function toMeeting({ source, record }: Row, isUser: ReturnType<IsUserOf>): KnownMeeting {
  const meeting: Meeting = JSON.parse(record);
  return { ...meeting, source, isCancelled: meeting.isCancelled || (meeting.declined ?? []).some(isUser) };
}

export interface NewCalendar {
  add(entries: readonly CalendarEntry[]): void;
  /**
   * Has the calendar count from now on. What `finish` writes is stored along with it; when that answers false, everything
   * stays as it was. Answers whether the calendar counts now.
   */
  finish(finish?: () => boolean): boolean;
  discard(): void;
}

/** "Week 3" comes before "Week 12". */
const names = new Intl.Collator('en', { numeric: true });

const compareDays = (one: KnownMeeting, other: KnownMeeting) => one.startsAt - other.startsAt || names.compare(one.title, other.title);
const compareTimes = (one: KnownMeeting, other: KnownMeeting) =>
  one.startsAt - other.startsAt || one.endsAt - other.endsAt || names.compare(one.title, other.title);

/** So many meetings are removed at a time, so that nobody waits for it. */
const SOME = 500;

/** The meetings of all accounts, from all calendars that they have connected. */
export class Calendars {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #connectors: Pick<Connectors, 'hasCalendar'>;
  readonly #unreadable: () => string | undefined;
  readonly #isUserOf: IsUserOf;
  readonly #changes = new Listeners<[account: number]>((failure) => logger.error('A listener failed:', failure));

  /** Operators can make the calendars of one source unreadable. */
  constructor(
    store: Store,
    broker: Broker,
    connectors: Pick<Connectors, 'hasCalendar'>,
    unreadable: () => string | undefined = () => undefined,
    isUserOf: IsUserOf = () => () => false,
  ) {
    migrate(store, 'calendar', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#connectors = connectors;
    this.#unreadable = unreadable;
    this.#isUserOf = isUserOf;
    // What was being read when the service ended.
    store.prepare("UPDATE calendar SET state = 'gone' WHERE state = 'read'").run();
    this.#sweep();
  }

  /** The meetings within a span, the earliest first: neither cancelled nor declined nor all-day ones. */
  between(account: number, from: number, to: number): KnownMeeting[] {
    return this.#list(account, from, to, false);
  }

  /** The all-day meetings of some days, which are midnights in UTC. The last one isn't among them. */
  allDay(account: number, firstDay: Date, endDay: Date): KnownMeeting[] {
    return this.#list(account, firstDay.getTime() / 1000, endDay.getTime() / 1000, true);
  }

  /** All meetings of some days in a zone, those of the whole day first. */
  ofDays(account: number, firstDay: Date, endDay: Date, zone: string): KnownMeeting[] {
    return [...this.allDay(account, firstDay, endDay), ...this.between(account, fromWall(firstDay, zone), fromWall(endDay, zone))];
  }

  /** One that was cancelled or declined is found as well. */
  find(account: number, occurrenceId: string): KnownMeeting | undefined {
    const row = this.#store
      .prepare<object, Row>(`${SHOWN_MEETINGS} AND meeting.id = :id`)
      .get({ ...this.#calendarsOf(account), id: occurrenceId });
    return row && toMeeting(row, this.#isUserOf(account));
  }

  /** When the first meeting begins that any calendar holds. */
  firstStart(account: number): number | undefined {
    const find = this.#store.prepare<object, number | null>(
      `SELECT min((SELECT min(starts_at) FROM meeting WHERE meeting.calendar = calendar.id)) FROM ${SHOWN_CALENDARS}`,
    );
    return find.pluck().get(this.#calendarsOf(account)) ?? undefined;
  }

  /** What the account's calendars come from. */
  sources(account: number): CalendarSource[] {
    const list = this.#store.prepare<[number], CalendarSource>(
      "SELECT account, source, device FROM calendar WHERE account = ? AND state = 'shown'",
    );
    return list.all(account);
  }

  /** Whether there is a calendar, which may be empty. */
  isConnected(account: number): boolean {
    return this.#connectors.hasCalendar(account) || this.sources(account).length > 0;
  }

  /** Whether all of the account's calendars can be read now. */
  isComplete(account: number): boolean {
    return this.unreadable(account).length === 0;
  }

  /** The names of those that can't be read now. */
  unreadable(account: number): string[] {
    return this.sources(account).flatMap(({ source }) => (source === this.#unreadable() ? source : []));
  }

  /** Calls the listener after each change of an account's meetings. */
  onChange(listener: (account: number) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** Begins a calendar that is to take the place of the one that came from there before. */
  begin(from: CalendarSource): NewCalendar {
    const add = this.#store.prepare('INSERT INTO calendar (account, source, device) VALUES (:account, :source, :device)');
    const id = Number(add.run(from).lastInsertRowid);
    const end = () => {
      this.#store.prepare("UPDATE calendar SET state = 'gone' WHERE id = ? AND state = 'read'").run(id);
      this.#sweep();
    };
    return {
      add: (entries) =>
        writeLightly(this.#store, () => this.#store.transaction(() => this.#add(id, from.account, entries.map(toRecord)))()),
      finish: (finish: () => boolean = () => true) => {
        try {
          return this.#broker.commit(() => finish() && this.#show(id, from));
        } finally {
          end();
        }
      },
      discard: end,
    };
  }

  remove(from: CalendarSource): void {
    this.#broker.commit(() => {
      const remove = this.#store.prepare(`UPDATE calendar SET state = 'gone' WHERE ${SAME_SOURCE} AND state = 'shown'`);
      if (remove.run(from).changes > 0) this.#tell(from);
    });
    this.#sweep();
  }

  #add(calendar: number, account: number, meetings: readonly Meeting[]): void {
    const add = this.#store.prepare(`INSERT OR REPLACE INTO meeting
      VALUES (:calendar, :occurrenceId, :account, :startsAt, :endsAt, :isAllDay, :isCancelled, :changedAt, :record)`);
    for (const meeting of meetings) {
      const { occurrenceId, startsAt, endsAt, changedAt } = meeting;
      const flags = { isAllDay: Number(meeting.isAllDay), isCancelled: Number(meeting.isCancelled) };
      add.run({ calendar, occurrenceId, account, startsAt, endsAt, ...flags, changedAt, record: JSON.stringify(meeting) });
    }
  }

  /** Another one that was begun later may have come first. */
  #show(id: number, from: CalendarSource): boolean {
    const shown = `${SAME_SOURCE} AND state = 'shown'`;
    if (this.#store.prepare(`SELECT 1 FROM calendar WHERE ${shown} AND id > :id`).get({ ...from, id })) return false;
    this.#store.prepare(`UPDATE calendar SET state = 'gone' WHERE ${shown}`).run(from);
    const { changes } = this.#store.prepare("UPDATE calendar SET state = 'shown' WHERE id = ?").run(id);
    if (changes > 0) this.#tell(from);
    return changes > 0;
  }

  #tell({ account, source }: CalendarSource): void {
    this.#broker.emit(account, 'connector', 'scheduleRun', source, { schedule: 'calendar', outcome: 'updated' });
    this.#broker.afterCommit(() => this.#changes.emit(account));
  }

  /** Removes calendars that have gone, some meetings at a time. */
  #sweep(): void {
    // What is left over goes at the next start.
    this.#removeGone().catch((failure) => logger.warn('Old calendars could not be removed:', failure));
  }

  async #removeGone(): Promise<void> {
    const gone = this.#store.prepare<[], number>("SELECT id FROM calendar WHERE state = 'gone'").pluck().all();
    const removeSome = this.#store.prepare(
      'DELETE FROM meeting WHERE calendar = :id AND id IN (SELECT id FROM meeting WHERE calendar = :id LIMIT :some)',
    );
    for (const id of gone) {
      while (this.#store.open && writeLightly(this.#store, () => removeSome.run({ id, some: SOME })).changes > 0) await nextTurn();
      if (this.#store.open) this.#store.prepare('DELETE FROM calendar WHERE id = ?').run(id);
    }
  }

  #calendarsOf(account: number) {
    return { account, unreadable: this.#unreadable() ?? '' };
  }

  #list(account: number, from: number, to: number, isAllDay: boolean): KnownMeeting[] {
    // Few meetings last longer than a day, so all others are found by their start.
    const rows = this.#store
      .prepare<object, Row>(
        `${SHOWN_MEETINGS} ${IN_SPAN} AND starts_at >= :from - ${DAY_SECONDS}
        UNION ALL
        ${SHOWN_MEETINGS} ${IN_SPAN} AND starts_at < :from - ${DAY_SECONDS} AND ends_at > :from AND ends_at - starts_at > ${DAY_SECONDS}`,
      )
      .all({ ...this.#calendarsOf(account), from, to, isAllDay: Number(isAllDay) });
    const isUser = this.#isUserOf(account);
    const meetings = rows.map((row) => toMeeting(row, isUser)).filter(({ isCancelled }) => !isCancelled);
    return meetings.sort(isAllDay ? compareDays : compareTimes);
  }
}
