import { beforeEach, expect, it, vi } from 'vitest';
import {
  AppleCalendarError,
  type AppleCalendarProxy,
  AppleCalendarSyncError,
  AppleCalendarSyncStatus,
  AppleCalendarAuthorization as Authorization,
  AppleCalendarDeviceState as State,
} from '../../common/services/apple-calendar.ts';
import { AppleCalendar, refreshWhenSignedIn } from './apple-calendar.ts';

const { APPLE_CALENDAR_SYNC_ERROR_OK: OK, APPLE_CALENDAR_SYNC_ERROR_SIGNED_OUT: SIGNED_OUT } = AppleCalendarSyncError;

let authorization: number;
/** What the system's question changes it to. */
let answered: number;
let status: Partial<AppleCalendarSyncStatus>;
let readError: number;
let calls: string[];
let calendar: AppleCalendar;

beforeEach(() => {
  authorization = Authorization.APPLE_CALENDAR_AUTHORIZATION_FULL_ACCESS;
  answered = authorization;
  status = { error: OK, deviceState: State.APPLE_CALENDAR_DEVICE_STATE_CONNECTED };
  readError = AppleCalendarError.APPLE_CALENDAR_ERROR_OK;
  calls = [];
  const call =
    <A>(name: string, answer: () => A) =>
    async () => {
      calls.push(name);
      return answer();
    };
  const service = {
    getAppleCalendarAuthorization: async () => ({ authorization }),
    requestAppleCalendarAccess: call('ask', () => ({ authorization: answered })),
    readAppleCalendar: call('read', () => ({ error: readError })),
    startAppleCalendarCollection: call('collect', () => ({ error: 0, message: '' })),
    connectAppleCalendar: call('connect', () => AppleCalendarSyncStatus.create(status)),
    disconnectAppleCalendar: call('disconnect', () => AppleCalendarSyncStatus.create(status)),
    getAppleCalendarSyncStatus: call('status', () => AppleCalendarSyncStatus.create(status)),
  } as unknown as AppleCalendarProxy;
  calendar = new AppleCalendar(
    service,
    call('settings', () => undefined),
  );
});

const GRANTED = 'APPLE_CALENDAR_AUTHORIZATION_FULL_ACCESS';
const DENIED = 'APPLE_CALENDAR_AUTHORIZATION_DENIED';
const WRITE_ONLY = 'APPLE_CALENDAR_AUTHORIZATION_WRITE_ONLY';
const UNDECIDED = 'APPLE_CALENDAR_AUTHORIZATION_NOT_DETERMINED';

it.each([
  [GRANTED, 'connected', 'connected', ['connect', 'collect'], ['read', 'collect']],
  [DENIED, 'denied', 'denied', ['settings'], ['read']],
  [WRITE_ONLY, 'denied', 'denied', ['settings'], ['read']],
  [UNDECIDED, 'notConnected', 'connected', ['ask', 'connect', 'collect'], []],
] as const)('with "%s" it is %s, and connecting makes it %s', async (access, state, connected, connecting, refreshing) => {
  authorization = Authorization[access];
  expect(await calendar.state()).toBe(state);
  calls = [];
  expect(await calendar.connect()).toBe(connected);
  expect(calls).toEqual(connecting);
  calls = [];
  await calendar.refresh();
  expect(calls).toEqual(refreshing);
});

it('leaves a refusal that was given just now alone', async () => {
  authorization = Authorization[UNDECIDED];
  answered = Authorization[DENIED];
  expect(await calendar.connect()).toBe('denied');
  expect(calls).toEqual(['ask']);
});

it('can’t connect what it can’t read', async () => {
  authorization = 99;
  expect(await calendar.state()).toBe('unknown');
  await expect(calendar.connect()).rejects.toThrow('Apple Calendar access could not be read');
  expect(calls).toEqual([]);
});

it('says why the server refuses, and collects nothing then', async () => {
  status = { error: SIGNED_OUT };
  await expect(calendar.connect()).rejects.toThrow('Apple Calendar connect failed');
  await expect(calendar.disconnect()).rejects.toThrow('Apple Calendar disconnect failed');
  status = { error: SIGNED_OUT, message: 'Nobody is signed in' };
  await expect(calendar.connect()).rejects.toThrow('Nobody is signed in');
  expect(calls).not.toContain('collect');
});

it('is connected only if the server says so', async () => {
  status = { error: OK, deviceState: State.APPLE_CALENDAR_DEVICE_STATE_DISCONNECTED };
  expect([await calendar.state(), await calendar.connect(), await calendar.disconnect()]).toEqual(Array(3).fill('notConnected'));
  readError = AppleCalendarError.APPLE_CALENDAR_ERROR_UNAVAILABLE;
  calls = [];
  await calendar.refresh();
  expect(calls).toEqual(['read']);
});

it('reads for each account that arrives, once', () => {
  const refresh = vi.fn(async () => {});
  let tell = (_: object) => {};
  const state = (id?: number, isValidating = false) => ({ isValidating, isLoading: false, userinfo: id === undefined ? null : { id } });
  const auth = {
    getState: () => state(1, true),
    subscribe: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
  };
  refreshWhenSignedIn({ refresh }, auth as never);
  const reads = [state(1), state(1), state(1, true), state(1), state(), state(2)];
  const counts = reads.map((next) => {
    tell(next);
    return refresh.mock.calls.length;
  });
  expect(counts).toEqual([1, 1, 1, 2, 2, 3]);
});
