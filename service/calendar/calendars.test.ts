import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { CalendarEntry, MeetingPerson } from '../../common/calendar/meeting.ts';
import { Broker } from '../broker.ts';
import { openStore, type Store } from '../store.ts';
import { Calendars } from './calendars.ts';

const ANA = 1;
const BOB = 2;
const at = (time: string) => Date.parse(time) / 1000;

let directory: string;
let store: Store;
let events: string[];
let unreadable: string | undefined;
let calendars: Calendars;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-calendars-'));
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  events = [];
  broker.onEvent(({ account, case: $case, objectId }) => events.push(`${account} ${$case} ${objectId}`));
  unreadable = undefined;
  const isUserOf = (account: number) => (person: MeetingPerson) => account === ANA && person.email === 'ana@example.com';
  calendars = new Calendars(store, broker, { hasCalendar: () => false }, () => unreadable, isUserOf);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const entry = (title: string, from: string, to: string, fields: Partial<CalendarEntry> = {}): CalendarEntry => ({
  ...{ uid: title, plannedAt: null, title, startsAt: at(from), endsAt: at(to), isAllDay: false, zone: '' },
  ...{ people: [], organiser: null, place: '', notes: '', isCancelled: false, changedAt: 0, ...fields },
});

function put(entries: readonly CalendarEntry[], { account = ANA, source = 'outlook', finish = (): boolean => true } = {}): boolean {
  const calendar = calendars.begin({ account, source, device: '' });
  calendar.add(entries);
  return calendar.finish(finish);
}

const titlesOf = (day: string, zone = 'UTC', account = ANA) => {
  const midnight = new Date(day);
  const next = new Date(midnight.getTime() + 24 * 60 * 60 * 1000);
  return calendars.ofDays(account, midnight, next, zone).map(({ title }) => title);
};

it('knows what takes place on a day, wherever that is', () => {
  put([
    entry('late', '2026-07-01T23:00Z', '2026-07-02T01:00Z'),
    entry('early', '2026-07-01T08:00Z', '2026-07-01T09:00Z'),
    entry('ends before', '2026-06-30T22:00Z', '2026-07-01T00:00Z'),
    entry('a moment', '2026-07-01T00:00Z', '2026-07-01T00:00Z'),
    entry('fair', '2026-06-28T09:00Z', '2026-07-03T17:00Z'),
    entry('cancelled', '2026-07-01T08:00Z', '2026-07-01T09:00Z', { isCancelled: true }),
    entry('holiday', '2026-07-01T00:00Z', '2026-07-02T00:00Z', { isAllDay: true }),
  ]);
  expect(titlesOf('2026-07-01')).toEqual(['holiday', 'fair', 'a moment', 'early', 'late']);
  expect(titlesOf('2026-07-01', 'Asia/Tokyo')).toEqual(['holiday', 'fair', 'ends before', 'a moment', 'early']);
  expect(titlesOf('2026-07-02')).toEqual(['fair', 'late']);
  expect(titlesOf('2026-07-01', 'UTC', BOB)).toEqual([]);
});

it('sorts the meetings of whole days by their beginning, then by their names', () => {
  const week = (title: string, from = '2026-07-01T00:00Z') => entry(title, from, '2026-07-04T00:00Z', { isAllDay: true });
  put([week('Holiday 12'), week('Holiday 3'), week('Fair'), week('Trip', '2026-06-30T00:00Z'), week('Holiday 7')]);
  expect(titlesOf('2026-07-02')).toEqual(['Trip', 'Fair', 'Holiday 3', 'Holiday 7', 'Holiday 12']);
});

it('takes what the user has declined for cancelled, and nothing that somebody else has', () => {
  const [ana, leah] = ['ana@example.com', 'leah@example.com'].map((email) => ({ name: 'Ana', email }));
  const nobody = { name: 'Ana', email: '' };
  put([
    entry('declined', '2026-07-01T08:00Z', '2026-07-01T09:00Z', { declined: [leah!, ana!] }),
    entry('declined day', '2026-07-01T00:00Z', '2026-07-02T00:00Z', { isAllDay: true, declined: [ana!] }),
    entry('held', '2026-07-01T10:00Z', '2026-07-01T11:00Z', { declined: [leah!, nobody] }),
  ]);
  expect(titlesOf('2026-07-01')).toEqual(['held']);
  put([entry('of Bob', '2026-07-01T10:00Z', '2026-07-01T11:00Z', { declined: [nobody] })], { account: BOB });
  expect(titlesOf('2026-07-01', 'UTC', BOB)).toEqual(['of Bob']);
});

it('counts a meeting of two calendars once, as it was changed last', () => {
  put([entry('Review', '2026-07-01T08:00Z', '2026-07-01T09:00Z', { changedAt: 1 })]);
  put([entry('Review', '2026-07-02T08:00Z', '2026-07-02T09:00Z', { changedAt: 2 })], { source: 'googlecalendar' });
  expect([titlesOf('2026-07-01'), titlesOf('2026-07-02')]).toEqual([[], ['Review']]);
  unreadable = 'googlecalendar';
  expect([titlesOf('2026-07-01'), titlesOf('2026-07-02'), calendars.isComplete(ANA)]).toEqual([['Review'], [], false]);
});

it('knows a meeting again after it was moved', () => {
  const planned = { uid: 'weekly', plannedAt: at('2026-07-01T08:00Z') };
  put([entry('Weekly', '2026-07-01T08:00Z', '2026-07-01T09:00Z', planned)]);
  const [meeting] = calendars.between(ANA, 0, at('2027-01-01T00:00Z'));
  put([entry('Weekly', '2026-07-03T08:00Z', '2026-07-03T09:00Z', { ...planned, isCancelled: true })]);
  const { occurrenceId = '', seriesId } = meeting ?? {};
  expect(calendars.find(ANA, occurrenceId)).toMatchObject({
    startsAt: at('2026-07-03T08:00Z'),
    isCancelled: true,
    repeats: true,
    seriesId,
  });
  expect(calendars.find(BOB, occurrenceId)).toBeUndefined();
});

it('shows a new calendar as a whole, or not at all', () => {
  const told: number[] = [];
  calendars.onChange((account) => told.push(account));
  expect(put([entry('old', '2026-07-01T08:00Z', '2026-07-01T09:00Z')])).toBe(true);
  const slow = calendars.begin({ account: ANA, source: 'outlook', device: '' });
  slow.add([entry('slow', '2026-07-01T08:00Z', '2026-07-01T09:00Z')]);
  expect(titlesOf('2026-07-01')).toEqual(['old']);
  expect(put([entry('refused', '2026-07-01T08:00Z', '2026-07-01T09:00Z')], { finish: () => false })).toBe(false);
  expect(put([entry('new', '2026-07-01T08:00Z', '2026-07-01T09:00Z')])).toBe(true);
  expect([slow.finish(), titlesOf('2026-07-01')]).toEqual([false, ['new']]);
  calendars.remove({ account: ANA, source: 'outlook', device: '' });
  expect([titlesOf('2026-07-01'), calendars.isConnected(ANA)]).toEqual([[], false]);
  expect([told, events]).toEqual([[ANA, ANA, ANA], Array(3).fill('1 scheduleRun outlook')]);
});

it('leaves nothing of calendars that have gone', async () => {
  const many = Array.from({ length: 1200 }, (_, number) => entry(`${number}`, '2026-07-01T08:00Z', '2026-07-01T09:00Z'));
  put(many);
  put([entry('new', '2026-07-01T08:00Z', '2026-07-01T09:00Z')]);
  const count = () => store.prepare('SELECT count(*) FROM meeting').pluck().get();
  await expect.poll(count).toBe(1);
});
