import { watch } from 'node:fs';
import { CalendarIntake, EVENTS_IN_PART } from '../../../common/calendar/calendar-intake.ts';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { Paced } from '../../../common/concurrency/paced.ts';
import { SerialQueue } from '../../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../../common/logger.ts';
import { type Call, Status } from '../../../common/service.ts';
import type { Implementation } from '../../../common/service-host.ts';
import {
  type AppleCalendar,
  AppleCalendarAuthorization,
  AppleCalendarError,
  AppleCalendarRead,
  AppleCalendarReadTrigger,
  AppleCalendarSyncError,
  AppleCalendarSyncStatus,
} from '../../../common/services/apple-calendar.ts';
import { GetAccessTokenError } from '../../../common/services/auth.ts';
import { calendarSpan } from '../../calendars/reader.ts';
import type { PermissionStatus } from '../../desktop/privacy-settings.ts';
import type { Session } from '../session.ts';
import type { SignedInLine } from '../signed-in-line.ts';
import type { CalendarFolder, DeviceCalendars } from './folder.ts';

const logger = createLogger('native');

const AUTHORIZATIONS: Readonly<Record<PermissionStatus, number>> = {
  notDetermined: AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_NOT_DETERMINED,
  denied: AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_DENIED,
  granted: AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_FULL_ACCESS,
};
const { APPLE_CALENDAR_ERROR_OK, APPLE_CALENDAR_ERROR_NOT_AUTHORIZED, APPLE_CALENDAR_ERROR_UNAVAILABLE } = AppleCalendarError;
const { APPLE_CALENDAR_READ_TRIGGER_POLL: POLL, APPLE_CALENDAR_READ_TRIGGER_STORE_CHANGED: CHANGED } = AppleCalendarReadTrigger;
const {
  APPLE_CALENDAR_SYNC_ERROR_SIGNED_OUT: SIGNED_OUT,
  APPLE_CALENDAR_SYNC_ERROR_NOT_AUTHORIZED: NOT_AUTHORIZED,
  APPLE_CALENDAR_SYNC_ERROR_UNAVAILABLE: UNAVAILABLE,
} = AppleCalendarSyncError;

/** How an upload ended, and how collecting did. */
const DONE = 1;
const FAILED = 2;

const POLL_MS = 60_000;
/** A program that saves a calendar changes its file more than once. */
const CHANGES_MS = 500;

function watchFolder(folder: string, onChange: () => void): Disposer {
  const onFailure = (failure: unknown) => logger.warn('The calendars are only read once a minute:', failure);
  try {
    const watcher = watch(folder, { persistent: false }, onChange).on('error', onFailure);
    return () => watcher.close();
  } catch (failure) {
    onFailure(failure);
    return () => {};
  }
}

export interface DeviceCalendarOptions {
  readonly line: Pick<SignedInLine, 'call'>;
  readonly session: Pick<Session, 'accessToken'>;
  readonly deviceId: () => string;
  readonly calendars: Pick<CalendarFolder, 'read'>;
  /** Where changes are watched for. */
  readonly folder: string | undefined;
  readonly access: () => PermissionStatus;
  /** Has the system ask the user, if nobody has decided yet. */
  readonly requestAccess: () => Promise<unknown>;
}

/** Reads the device's own calendars, and uploads them for the account that has connected them. */
export class DeviceCalendar {
  readonly #options: DeviceCalendarOptions;
  readonly #reads = new Listeners<[AppleCalendarRead]>((failure) => logger.error('A listener failed:', failure));
  /** One read at a time, so that an older one never comes last. */
  readonly #queue = new SerialQueue();
  #stopCollecting: (() => void) | undefined;

  constructor(options: DeviceCalendarOptions) {
    this.#options = options;
  }

  readonly methods: Implementation<typeof AppleCalendar, void> = {
    getAppleCalendarAuthorization: () => this.#authorization(),
    requestAppleCalendarAccess: async () => {
      await this.#options.requestAccess();
      return this.#authorization();
    },
    readAppleCalendar: ({ trigger }) => this.#read(trigger),
    startAppleCalendarCollection: () => {
      if (this.#options.access() !== 'granted') return { error: FAILED, message: 'Zelu may not read the calendars' };
      this.#stopCollecting ??= this.#collect();
      return { error: DONE, message: '' };
    },
    stopAppleCalendarCollection: () => {
      this.close();
      return { error: DONE, message: '' };
    },
    subscribeAppleCalendar: (_, emit) => this.#reads.add(emit),
    connectAppleCalendar: async () => {
      if (this.#options.access() !== 'granted')
        return AppleCalendarSyncStatus.create({ error: NOT_AUTHORIZED, message: 'Zelu may not read the calendars' });
      const status = await this.#askStatus(CalendarIntake.methods.bind);
      if (status.error !== AppleCalendarSyncError.APPLE_CALENDAR_SYNC_ERROR_OK) return status;
      await this.#read(AppleCalendarReadTrigger.APPLE_CALENDAR_READ_TRIGGER_FOREGROUND);
      return this.#askStatus(CalendarIntake.methods.status);
    },
    disconnectAppleCalendar: () => this.#askStatus(CalendarIntake.methods.unbind),
    getAppleCalendarSyncStatus: () => this.#askStatus(CalendarIntake.methods.status),
  };

  /** Stops collecting. */
  close(): void {
    this.#stopCollecting?.();
    this.#stopCollecting = undefined;
  }

  #authorization() {
    return { authorization: AUTHORIZATIONS[this.#options.access()] };
  }

  #collect(): () => void {
    const { folder } = this.#options;
    const changes = new Paced(() => void this.#read(CHANGED), CHANGES_MS);
    const timer = setInterval(() => void this.#read(POLL), POLL_MS);
    const unwatch = folder ? watchFolder(folder, () => changes.request()) : () => {};
    return () => {
      unwatch();
      changes.cancel();
      clearInterval(timer);
    };
  }

  async #read(trigger: number): Promise<AppleCalendarRead> {
    const read = AppleCalendarRead.create({ trigger, ...(await this.#queue.run(() => this.#readAll())) });
    this.#reads.emit(read);
    return read;
  }

  async #readAll(): Promise<Partial<AppleCalendarRead>> {
    const access = this.#options.access();
    if (access !== 'granted') {
      this.close();
      if (access === 'denied') await this.#report(false, '').catch(() => {});
      return { error: APPLE_CALENDAR_ERROR_NOT_AUTHORIZED, message: 'Zelu may not read the calendars' };
    }
    let calendars: DeviceCalendars;
    try {
      calendars = await this.#options.calendars.read();
    } catch (failure) {
      return { error: APPLE_CALENDAR_ERROR_UNAVAILABLE, message: (failure as Error).message };
    }
    // The device's calendars were read all the same.
    const upload = await this.#upload(calendars).then(
      () => DONE,
      () => FAILED,
    );
    const { from, to, zone } = calendarSpan();
    const { names, events } = calendars;
    const infos = names.map((name) => ({ id: name, title: name, kind: 0, account: '', accountKind: 0, accountId: '' }));
    const times = { windowStartAt: from, windowEndAt: to, readAt: Math.floor(Date.now() / 1000) };
    return { error: APPLE_CALENDAR_ERROR_OK, upload, collection: { ...times, timeZone: zone, calendars: infos, events: [...events] } };
  }

  /** The service says whether it wants them: only the account that has connected this device does, and only once. */
  async #upload({ version, events }: DeviceCalendars): Promise<void> {
    const { isWanted } = await this.#report(true, version);
    if (!isWanted) return;
    const device = this.#options.deviceId();
    for (let number = 0, sent = 0; number === 0 || sent < events.length; number += 1) {
      const part = events.slice(sent, sent + EVENTS_IN_PART);
      sent += part.length;
      await this.#ask(CalendarIntake.methods.append, { device, version, number, isLast: sent === events.length, events: part });
    }
  }

  #report(hasAccess: boolean, version: string) {
    return this.#ask(CalendarIntake.methods.report, { device: this.#options.deviceId(), hasAccess, version });
  }

  async #askStatus(method: Call<{ device: string }, AppleCalendarSyncStatus>): Promise<AppleCalendarSyncStatus> {
    const { error } = await this.#options.session.accessToken();
    if (error === GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT)
      return AppleCalendarSyncStatus.create({ error: SIGNED_OUT, message: 'Nobody is signed in' });
    return this.#ask(method, { device: this.#options.deviceId() }).catch(() =>
      AppleCalendarSyncStatus.create({ error: UNAVAILABLE, message: 'The calendar service is unavailable' }),
    );
  }

  async #ask<Q, A>({ id, request, answer }: Call<Q, A>, question: Q): Promise<A> {
    const { status, payload } = await this.#options.line.call(CalendarIntake.serviceId, id, request.encode(question).finish());
    if (status !== Status.OK) throw new Error(`the service answered with status ${status}`);
    return answer.decode(payload ?? new Uint8Array());
  }
}
