import type { Meeting } from '../../common/calendar/meeting.ts';
import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { DAY_SECONDS, fromWall } from '../../common/wall-clock.ts';
import { migrate, type Store } from '../store.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  // A calendar that is read anew takes the place of the old one once all of its meetings are there.
  `CREATE TABLE calendar (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL,
    source TEXT NOT NULL,
    device TEXT NOT NULL,
    is_shown INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX calendar_owner ON calendar (account);
  CREATE TABLE meeting (
    calendar INTEGER NOT NULL,
    id TEXT NOT NULL,
    account INTEGER NOT NULL,
    starts_at INTEGER NOT NULL,
    ends_at INTEGER NOT NULL,
    is_all_day INTEGER NOT NULL,
    is_cancelled INTEGER NOT NULL,
    revision INTEGER NOT NULL,
    record TEXT NOT NULL,
    PRIMARY KEY (calendar, id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX meeting_start ON meeting (calendar, starts_at);
  CREATE INDEX meeting_long ON meeting (calendar, ends_at) WHERE ends_at - starts_at > ${DAY_SECONDS}`,
];

/** What a calendar comes from: the name of a connected app, or "apple_calendar" for a device's own. */
export type CalendarSource = string;

export interface KnownMeeting extends Meeting {
  readonly source: CalendarSource;
}

interface Row {
  readonly source: string;
  readonly record: string;
}

/** Of a meeting that several calendars hold, the newest revision counts. */
const SHOWN_MEETINGS = `SELECT source, record FROM calendar JOIN meeting ON meeting.calendar = calendar.id
  WHERE calendar.account = :account AND is_shown AND NOT EXISTS (
    SELECT 1 FROM calendar others JOIN meeting other ON other.calendar = others.id AND other.id = meeting.id
    WHERE others.account = :account AND others.is_shown AND (other.revision, other.calendar) > (meeting.revision, meeting.calendar))`;

const toMeeting = ({ source, record }: Row): KnownMeeting => ({ ...JSON.parse(record), source });

/** The meetings of all accounts, from all calendars that they have connected. */
export class Calendars {
  readonly #store: Store;
  readonly #changes = new Listeners<[account: number]>((failure) => logger.error('A listener failed:', failure));

  constructor(store: Store) {
    migrate(store, 'calendar', MIGRATIONS);
    this.#store = store;
  }

  /** The meetings within a span, the earliest first: neither cancelled nor all-day ones. */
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

  /** One that was cancelled is found as well. */
  find(account: number, occurrenceId: string): KnownMeeting | undefined {
    const row = this.#store.prepare<object, Row>(`${SHOWN_MEETINGS} AND meeting.id = :id`).get({ account, id: occurrenceId });
    return row && toMeeting(row);
  }

  /** Whether the account has a calendar, which may be empty. */
  isConnected(account: number): boolean {
    return this.#store.prepare('SELECT 1 FROM calendar WHERE account = ? AND is_shown').get(account) !== undefined;
  }

  /** Calls the listener after each change of an account's meetings. */
  onChange(listener: (account: number) => void): Disposer {
    return this.#changes.add(listener);
  }

  #list(account: number, from: number, to: number, isAllDay: boolean): KnownMeeting[] {
    const condition = 'AND is_all_day = :isAllDay AND NOT is_cancelled AND starts_at < :to AND max(ends_at, starts_at + 1) > :from';
    // Few meetings last longer than a day, so all others are found by their start.
    const rows = this.#store
      .prepare<object, Row & { starts_at: number }>(
        `SELECT source, record FROM (
          ${SHOWN_MEETINGS} ${condition} AND starts_at >= :from - ${DAY_SECONDS}
          UNION ALL
          ${SHOWN_MEETINGS} ${condition} AND ends_at > :from AND ends_at - starts_at > ${DAY_SECONDS} AND starts_at < :from - ${DAY_SECONDS}
        )`,
      )
      .all({ account, from, to, isAllDay: Number(isAllDay) });
    return rows.map(toMeeting).sort((one, other) => one.startsAt - other.startsAt || one.endsAt - other.endsAt);
  }
}
