import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { CalendarIntake } from '../../../common/calendar/calendar-intake.ts';
import { readCalendar } from '../../../common/calendar/read-calendar.ts';
import { type CallResult, Status } from '../../../common/service.ts';
import { ServiceHost } from '../../../common/service-host.ts';
import { AppleCalendarError, AppleCalendarReadTrigger, AppleCalendarSyncStatus } from '../../../common/services/apple-calendar.ts';
import type { PermissionStatus } from '../../desktop/privacy-settings.ts';
import { DeviceCalendar } from './device-calendar.ts';
import { CalendarFolder } from './folder.ts';

const FOREGROUND = { trigger: AppleCalendarReadTrigger.APPLE_CALENDAR_READ_TRIGGER_FOREGROUND, wakeId: '' };
const { APPLE_CALENDAR_ERROR_OK: OK, APPLE_CALENDAR_ERROR_NOT_AUTHORIZED: NOT_AUTHORIZED } = AppleCalendarError;

let folder: string;
let access: PermissionStatus;
let isLineCut: boolean;
let known: string;
let uploaded: string[];
let reports: boolean[];
let filesRead: number;
let calendar: DeviceCalendar;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zelu-device-calendar-'));
  [access, isLineCut, known, uploaded, reports, filesRead] = ['granted', false, '', [], [], 0];
  const service = new ServiceHost<void>(() => {}).add(CalendarIntake, {
    status: () => AppleCalendarSyncStatus.create(),
    report: ({ hasAccess, version }) => {
      reports.push(hasAccess);
      return { isWanted: hasAccess && version !== known };
    },
    append: ({ events, version, isLast }) => {
      uploaded.push(...events.map(({ title }) => title));
      if (isLast) known = version;
      return {};
    },
  });
  const line = {
    call: async (...call: [number, number, Uint8Array]): Promise<CallResult> =>
      isLineCut ? { status: Status.UNREACHABLE } : service.call(...call, undefined),
  };
  async function* read(bytes: Uint8Array) {
    filesRead += 1;
    const zone = 'UTC';
    yield [...readCalendar(new TextDecoder().decode(bytes), { from: 0, to: 4e9, zone })];
  }
  calendar = new DeviceCalendar({
    ...{ line, folder, calendars: new CalendarFolder(folder, read) },
    session: { accessToken: () => ({ error: 0, accessToken: 'token' }) },
    deviceId: () => 'this computer',
    access: () => access,
    requestAccess: async () => {},
  });
});
afterEach(() => {
  calendar.close();
  rmSync(folder, { recursive: true });
});

const save = (name: string, ...titles: readonly string[]) => {
  const events = titles.map((title) => `BEGIN:VEVENT\nUID:${title}\nSUMMARY:${title}\nDTSTART:20260701T090000Z\nEND:VEVENT`);
  writeFileSync(join(folder, name), ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR\n'].join('\n'));
};
const read = async () => calendar.methods.readAppleCalendar?.(FOREGROUND);

it('uploads what has changed, and reads only that again', async () => {
  save('home.ics', 'Dentist');
  save('work.ics', 'Review');
  expect(await read()).toMatchObject({ error: OK, collection: { calendars: [{ id: 'home.ics' }, { id: 'work.ics' }] } });
  await read();
  save('work.ics', 'Review', 'Planning');
  await read();
  expect([uploaded, filesRead]).toEqual([['Dentist', 'Review', 'Dentist', 'Review', 'Planning'], 3]);
});

it('keeps a calendar as it was known while its file is being written', async () => {
  save('work.ics', 'Review');
  await read();
  writeFileSync(join(folder, 'work.ics'), 'BEGIN:VCALENDAR\nBEGIN:VEV');
  expect((await read())?.collection?.events).toMatchObject([{ title: 'Review' }]);
});

it('has read the calendars also when they can’t be uploaded, and makes up for that', async () => {
  save('work.ics', 'Review');
  isLineCut = true;
  expect(await read()).toMatchObject({ error: OK });
  isLineCut = false;
  await read();
  expect(uploaded).toEqual(['Review']);
});

it('tells the service once it may not read them any more, and looks at none of them', async () => {
  save('work.ics', 'Review');
  access = 'denied';
  expect(await read()).toMatchObject({ error: NOT_AUTHORIZED });
  access = 'notDetermined';
  await read();
  expect([reports, filesRead]).toEqual([[false], 0]);
});

it('uploads a new event soon after it was saved', async () => {
  calendar.methods.startAppleCalendarCollection?.({});
  save('work.ics', 'Review');
  await expect.poll(() => uploaded, { timeout: 10_000 }).toContain('Review');
});
