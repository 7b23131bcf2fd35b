import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { CalendarIntake } from '../../common/calendar/calendar-intake.ts';
import { type Call, Status } from '../../common/service.ts';
import { ServiceHost } from '../../common/service-host.ts';
import { AppleCalendarDeviceState, AppleCalendarEvent } from '../../common/services/apple-calendar.ts';
import { Broker } from '../broker.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { openStore, type Store } from '../store.ts';
import { Calendars } from './calendars.ts';
import { deviceCalendars } from './devices.ts';

const ANA = 1;
const BOB = 2;
const { bind, unbind, status, report, append } = CalendarIntake.methods;
const {
  APPLE_CALENDAR_DEVICE_STATE_PENDING_INITIAL_SYNC: PENDING,
  APPLE_CALENDAR_DEVICE_STATE_CONNECTED: CONNECTED,
  APPLE_CALENDAR_DEVICE_STATE_PERMISSION_REVOKED: REVOKED,
} = AppleCalendarDeviceState;

let directory: string;
let store: Store;
let calendar: Calendars;
let native: ServiceHost<Caller>;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-calendar-devices-'));
  store = openStore(directory);
  calendar = new Calendars(store, new Broker(store, () => {}), { hasCalendar: () => false });
  native = new ServiceHost<Caller>(() => {});
  deviceCalendars({ native, store, calendar, accountOf: Number } as unknown as ServiceContext);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

/** Asks for the one device that both accounts use. */
async function ask<Q, A>(account: number, { id, request, answer }: Call<Q, A>, question: Omit<Q, 'device'>): Promise<A> {
  const payload = request.encode({ ...question, device: 'laptop' } as Q).finish();
  const result = await native.call(CalendarIntake.serviceId, id, payload, { accessToken: String(account), clientInfo: {} });
  if (result.status !== Status.OK) throw new Error(`status ${result.status}`);
  return answer.decode(result.payload ?? new Uint8Array());
}
const event = (title: string) => AppleCalendarEvent.create({ externalId: title, title, startAt: 1000, endAt: 2000 });
const send = (account: number, version: string, number: number, isLast: boolean, title: string) =>
  ask(account, append, { version, number, isLast, events: [event(title)] });
const stateOf = async (account: number) => (await ask(account, status, {})).deviceState;
const wants = async (account: number, version: string, hasAccess = true) => (await ask(account, report, { version, hasAccess })).isWanted;
const titles = (account: number) =>
  calendar
    .between(account, 0, 5000)
    .map(({ title }) => title)
    .sort();

it('takes the calendars for the account that has connected the device, once they are complete', async () => {
  expect((await ask(ANA, bind, {})).deviceState).toBe(PENDING);
  expect([await wants(ANA, 'first'), await wants(BOB, 'first')]).toEqual([true, false]);
  await expect(send(BOB, 'first', 0, true, 'Review')).rejects.toThrow();
  await send(ANA, 'first', 0, false, 'Review');
  expect([titles(ANA), await stateOf(ANA)]).toEqual([[], PENDING]);
  await send(ANA, 'first', 1, true, 'Planning');
  expect([titles(ANA), titles(BOB), await stateOf(ANA), await wants(ANA, 'first')]).toEqual([['Planning', 'Review'], [], CONNECTED, false]);
  await send(ANA, 'second', 0, false, 'Review');
  await expect(send(ANA, 'second', 2, true, 'Planning')).rejects.toThrow();
  expect(titles(ANA)).toEqual(['Planning', 'Review']);
});

it('forgets them when the user withdraws the permission, and connects again once it is back', async () => {
  await ask(ANA, bind, {});
  await send(ANA, 'first', 0, true, 'Review');
  await wants(ANA, '', false);
  expect([titles(ANA), await stateOf(ANA)]).toEqual([[], REVOKED]);
  expect([await wants(ANA, 'first'), await stateOf(ANA)]).toEqual([true, PENDING]);
});

it('leaves nothing of a device that is disconnected, also while it uploads', async () => {
  await ask(ANA, bind, {});
  await send(ANA, 'first', 0, true, 'Review');
  await send(ANA, 'second', 0, false, 'Review');
  await ask(ANA, unbind, {});
  await expect(send(ANA, 'second', 1, true, 'Planning')).rejects.toThrow();
  expect([titles(ANA), calendar.isConnected(ANA)]).toEqual([[], false]);
});
