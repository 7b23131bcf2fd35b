import { CalendarIntake } from '../../common/calendar/calendar-intake.ts';
import { toCalendarEntry } from '../../common/calendar/device-events.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import { AppleCalendarDeviceState, AppleCalendarSyncError, AppleCalendarSyncStatus } from '../../common/services/apple-calendar.ts';
import type { ServiceContext } from '../context.ts';
import { migrate, now } from '../store.ts';
import type { CalendarSource, NewCalendar } from './calendars.ts';

const MIGRATIONS = [
  `CREATE TABLE calendar_device (
    account INTEGER NOT NULL,
    device TEXT NOT NULL,
    state INTEGER NOT NULL,
    version TEXT NOT NULL DEFAULT '',
    confirmed_at INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (account, device)
  ) STRICT`,
];

const {
  APPLE_CALENDAR_DEVICE_STATE_DISCONNECTED: DISCONNECTED,
  APPLE_CALENDAR_DEVICE_STATE_PENDING_INITIAL_SYNC: PENDING,
  APPLE_CALENDAR_DEVICE_STATE_CONNECTED: CONNECTED,
  APPLE_CALENDAR_DEVICE_STATE_PERMISSION_REVOKED: REVOKED,
} = AppleCalendarDeviceState;

interface Binding {
  readonly device: string;
  readonly state: number;
  readonly version: string;
  readonly confirmed_at: number;
}

interface Upload {
  readonly version: string;
  readonly calendar: NewCalendar;
  next: number;
}

/** The devices whose own calendars an account has connected. What another account's device uploads is taken from nobody. */
export function deviceCalendars({ native, store, calendar, accountOf }: ServiceContext): void {
  migrate(store, 'calendar-device', MIGRATIONS);
  const uploads = new Map<string, Upload>();
  const sourceOf = (account: number, device: string): CalendarSource => ({ account, source: 'apple_calendar', device });
  const bindingsOf = (account: number) => store.prepare<[number], Binding>('SELECT * FROM calendar_device WHERE account = ?').all(account);
  const find = (account: number, device: string) => bindingsOf(account).find((binding) => binding.device === device);
  const put = (account: number, device: string, state: number, version = '') =>
    store.prepare('INSERT OR REPLACE INTO calendar_device VALUES (?, ?, ?, ?, ?)').run(account, device, state, version, now());

  function forget(account: number, device: string): void {
    const key = `${account} ${device}`;
    uploads.get(key)?.calendar.discard();
    uploads.delete(key);
    calendar.remove(sourceOf(account, device));
  }

  function statusOf(account: number, device: string): AppleCalendarSyncStatus {
    const all = bindingsOf(account);
    return AppleCalendarSyncStatus.create({
      error: AppleCalendarSyncError.APPLE_CALENDAR_SYNC_ERROR_OK,
      deviceState: find(account, device)?.state ?? DISCONNECTED,
      accountConnected: all.some(({ state }) => state === CONNECTED || state === PENDING),
      cachedDataAvailable: all.some(({ version }) => version !== ''),
      lastConfirmedAt: Math.max(0, ...all.map(({ confirmed_at }) => confirmed_at)),
    });
  }

  native.add(CalendarIntake, {
    bind: ({ device }, { accessToken }) => {
      const account = accountOf(accessToken);
      if (!device) throw new StatusError(Status.INVALID_ARGUMENTS);
      const state = find(account, device)?.state;
      if (state !== CONNECTED && state !== PENDING) put(account, device, PENDING);
      return statusOf(account, device);
    },
    unbind: ({ device }, { accessToken }) => {
      const account = accountOf(accessToken);
      store.prepare('DELETE FROM calendar_device WHERE account = ? AND device = ?').run(account, device);
      forget(account, device);
      return statusOf(account, device);
    },
    status: ({ device }, { accessToken }) => statusOf(accountOf(accessToken), device),
    report: ({ device, hasAccess, version }, { accessToken }) => {
      const account = accountOf(accessToken);
      const binding = find(account, device);
      if (!binding) return { isWanted: false };
      if (hasAccess) {
        if (binding.state === REVOKED) put(account, device, PENDING);
        return { isWanted: binding.version !== version };
      }
      if (binding.state !== REVOKED) put(account, device, REVOKED);
      forget(account, device);
      return { isWanted: false };
    },
    append: ({ device, version, number, isLast, events }, { accessToken }) => {
      const account = accountOf(accessToken);
      const key = `${account} ${device}`;
      if (!find(account, device)) throw new StatusError(Status.INVALID_ARGUMENTS);
      if (number === 0) {
        uploads.get(key)?.calendar.discard();
        uploads.set(key, { version, calendar: calendar.begin(sourceOf(account, device)), next: 0 });
      }
      const upload = uploads.get(key);
      if (upload?.version !== version || upload.next !== number) throw new StatusError(Status.INVALID_ARGUMENTS);
      upload.next += 1;
      upload.calendar.add(events.map(toCalendarEntry));
      if (!isLast) return {};
      uploads.delete(key);
      upload.calendar.finish(() => put(account, device, CONNECTED, version).changes > 0);
      return {};
    },
  });
}
