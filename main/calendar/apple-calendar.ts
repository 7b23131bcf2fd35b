import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { CalendarPermission } from '../../common/permissions.ts';
import {
  AppleCalendarAuthorization,
  AppleCalendarDeviceState,
  AppleCalendarError,
  type AppleCalendarProxy,
  AppleCalendarReadTrigger,
  AppleCalendarSyncError,
  type AppleCalendarSyncStatus,
  type ReadAppleCalendarRequest,
} from '../../common/services/apple-calendar.ts';
import type { SignInState } from '../../common/sign-in.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { ZeluClient } from '../native/client.ts';
import type { Lifecycle } from '../shell/lifecycle.ts';
import type { AuthManager } from '../sign-in/manager.ts';

const CALENDAR_SETTINGS_URL = 'x-apple.systempreferences:com.apple.preference.security?Privacy_Calendars';

type Access = 'notDetermined' | 'granted' | 'denied' | 'unknown';

/** Who may only write can't read the calendars. */
const ACCESS: Readonly<Record<number, Access>> = {
  [AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_NOT_DETERMINED]: 'notDetermined',
  [AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_FULL_ACCESS]: 'granted',
  [AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_DENIED]: 'denied',
  [AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_RESTRICTED]: 'denied',
  [AppleCalendarAuthorization.APPLE_CALENDAR_AUTHORIZATION_WRITE_ONLY]: 'denied',
};

const toCalendarAccess = (authorization: number): Access => ACCESS[authorization] ?? 'unknown';
const rowState = (access: Exclude<Access, 'granted'>): CalendarPermission => (access === 'notDetermined' ? 'notConnected' : access);

const { APPLE_CALENDAR_SYNC_ERROR_OK: SYNCED } = AppleCalendarSyncError;
const { APPLE_CALENDAR_DEVICE_STATE_CONNECTED, APPLE_CALENDAR_DEVICE_STATE_PENDING_INITIAL_SYNC } = AppleCalendarDeviceState;

const isBound = ({ error, deviceState }: AppleCalendarSyncStatus) =>
  error === SYNCED &&
  (deviceState === APPLE_CALENDAR_DEVICE_STATE_CONNECTED || deviceState === APPLE_CALENDAR_DEVICE_STATE_PENDING_INITIAL_SYNC);
const boundState = (status: AppleCalendarSyncStatus): CalendarPermission => (isBound(status) ? 'connected' : 'notConnected');

const foregroundRead = (): ReadAppleCalendarRequest => ({
  trigger: AppleCalendarReadTrigger.APPLE_CALENDAR_READ_TRIGGER_FOREGROUND,
  wakeId: '',
});

/**
 * This computer's own calendar: whether the system lets Zelu read it, and whether the account has connected it. Every
 * answer is read anew. Only `connect` connects it.
 */
export class AppleCalendar {
  readonly #service: AppleCalendarProxy;
  readonly #openSettings: (address: string) => Promise<unknown>;

  constructor(service: AppleCalendarProxy, openSettings: (address: string) => Promise<unknown>) {
    this.#service = service;
    this.#openSettings = openSettings;
  }

  async access(): Promise<Access> {
    return toCalendarAccess((await this.#service.getAppleCalendarAuthorization({})).authorization);
  }

  async state(): Promise<CalendarPermission> {
    const access = await this.access();
    return access === 'granted' ? boundState(await this.#service.getAppleCalendarSyncStatus({})) : rowState(access);
  }

  /** The system asks the user once. After a refusal, its settings are the only way. */
  async connect(): Promise<CalendarPermission> {
    let access = await this.access();
    if (access === 'notDetermined') access = toCalendarAccess((await this.#service.requestAppleCalendarAccess({})).authorization);
    else if (access === 'denied') await this.#openSettings(CALENDAR_SETTINGS_URL);
    if (access === 'unknown') throw new Error('Apple Calendar access could not be read');
    if (access !== 'granted') return rowState(access);
    const status = await this.#service.connectAppleCalendar({});
    if (status.error !== SYNCED) throw new Error(status.message || 'Apple Calendar connect failed');
    await this.#service.startAppleCalendarCollection({});
    return boundState(status);
  }

  async disconnect(): Promise<CalendarPermission> {
    const status = await this.#service.disconnectAppleCalendar({});
    if (status.error !== SYNCED) throw new Error(status.message || 'Apple Calendar disconnect failed');
    return boundState(status);
  }

  async refresh(): Promise<void> {
    const access = await this.access();
    // The refused read tells the server that the user has withdrawn the access.
    if (access !== 'granted' && access !== 'denied') return;
    const { error } = await this.#service.readAppleCalendar(foregroundRead());
    if (access === 'granted' && error === AppleCalendarError.APPLE_CALENDAR_ERROR_OK) await this.#service.startAppleCalendarCollection({});
  }

  async dispose(): Promise<void> {
    await this.#service.stopAppleCalendarCollection({});
  }
}

/** The next occasion tries again. */
const inBackground = (work: Promise<unknown>) => void work.catch(() => {});

/** Keeps the calendar current from now on. Only macOS has one. */
export function startAppleCalendar(
  client: Pick<ZeluClient, 'appleCalendar'>,
  desktop: Pick<Desktop, 'openExternal' | 'onResume'>,
  lifecycle: Pick<Lifecycle, 'onQuit'>,
): AppleCalendar | null {
  if (platform() !== 'darwin') return null;
  const calendar = new AppleCalendar(client.appleCalendar, (address) => desktop.openExternal(address));
  inBackground(calendar.refresh());
  const unfollow = desktop.onResume(() => inBackground(calendar.refresh()));
  lifecycle.onQuit(() => {
    unfollow();
    inBackground(calendar.dispose());
  });
  return calendar;
}

/** Reads the calendar for each account that arrives. */
export function refreshWhenSignedIn(calendar: Pick<AppleCalendar, 'refresh'>, auth: Pick<AuthManager, 'getState' | 'subscribe'>): Disposer {
  let last: number | undefined;
  const follow = ({ isValidating, userinfo }: SignInState) => {
    const account = isValidating ? undefined : userinfo?.id;
    if (account === last) return;
    last = account;
    if (account !== undefined) inBackground(calendar.refresh());
  };
  follow(auth.getState());
  return auth.subscribe(follow);
}
