// @vitest-environment jsdom
import { expect, it } from 'vitest';
import type { HomeCalendarDay, HomeCalendarListening, HomeCalendarMeeting } from '../../../common/calendar/home-calendar.ts';
import { startI18n } from '../../i18n/language.ts';
import { homeCalendarRecap, presentHomeCalendar, presentHomeCalendarPending } from './present-day.ts';

startI18n();

const timezone = 'Europe/Berlin';
const at = (time: string) => Date.parse(`${time}+01:00`) / 1000;

const meeting = (starts: string, ends: string, fields: Partial<HomeCalendarMeeting> = {}): HomeCalendarMeeting => ({
  ...{ occurrence_id: 'm', title: 'Stand-up', all_day: false, starts_at: at(starts), ends_at: at(ends) },
  ...{ prep: null, prepare: null, ...fields },
});

const session = (id: string, starts: string, ends: string): HomeCalendarListening => ({
  recap: {
    kind: 'recap',
    recording: { namespace: 'listening', listening_id: '7', listening_chat_id: 8 },
    recap_id: id,
    display_revision: 1,
  },
  ...{ title: id || 'Whole', covered_from: at(starts), covered_to: at(ends) },
});

const day = (fields: Partial<HomeCalendarDay>): HomeCalendarDay => ({
  ...{ scope: 'day', date: '2025-03-07', timezone, meetings: [], listening: [], sources: [], completeness: 'complete', ...fields },
});
const present = (fields: Partial<HomeCalendarDay>, now = '2025-03-07T09:30:20') => presentHomeCalendar(day(fields), 'en', at(now) * 1000);

it.each([
  ['2025-03-07T09:00:00', '2025-03-07T09:10:00', 538.5, 26],
  ['2025-03-07T09:00:00', '2025-03-07T09:30:00', 538.5, 26.5],
  ['2025-03-07T23:00:00', '2025-03-08T01:00:00', 7.5 + 23 * 59, 56],
  ['2025-03-06T22:00:00', '2025-03-07T00:30:00', 7.5, 26.5],
])('draws a meeting from %s to %s', (starts, ends, offset, duration) => {
  expect(present({ meetings: [meeting(starts, ends)] }).events).toMatchObject([{ offset, duration }]);
});

it('leaves out what has no length or lies on another day', () => {
  const meetings = [meeting('2025-03-06T09:00:00', '2025-03-06T10:00:00'), meeting('2025-03-07T09:00:00', '2025-03-07T09:00:00')];
  expect(present({ meetings }).events).toEqual([]);
});

it('goes by the clock on the wall when that is changed', () => {
  const times = { starts_at: Date.parse('2025-03-30T07:00:00Z') / 1000, ends_at: Date.parse('2025-03-30T08:00:00Z') / 1000 };
  const [shown] = presentHomeCalendar(day({ date: '2025-03-30', meetings: [meeting('', '', times)] }), 'en').events;
  expect(shown).toMatchObject({ offset: 538.5, detail: '9:00 – 10:00 am' });
});

const command = { kind: 'prepare_meeting', occurrence_id: 'm' } as const;
const page = { kind: 'resource', resource_id: 'r' } as const;
it.each<[string, Partial<HomeCalendarMeeting>, object]>([
  ['nothing to open', {}, { available: false, hasPrep: false }],
  ['a way to prepare it', { prepare: command }, { available: true, prepareTitle: 'Prep with Zelu' }],
  ['its preparation', { prepare: command, prep: page }, { available: true, hasPrep: true }],
])('gives a meeting %s', (_, fields, expected) => {
  const [shown] = present({ meetings: [meeting('2025-03-07T09:00:00', '2025-03-07T10:00:00', fields)] }).events;
  expect(shown).toMatchObject(expected);
  expect(shown && 'prepareTitle' in shown).toBe('prepareTitle' in expected);
});

it('offers the recap of a session with those of its parts, and finds each again', () => {
  const whole = session('', '2025-03-07T09:00:00', '2025-03-07T11:00:00');
  const segments = [session('a', '2025-03-07T09:00:00', '2025-03-07T10:00:00'), session('b', '2025-03-07T10:00:00', '2025-03-07T11:00:00')];
  const listening = [{ ...whole, segments }, session('c', '2025-03-07T12:00:00', '2025-03-07T13:00:00')];
  const [first, second] = present({ listening }).events;
  expect(first?.documents?.map(({ title, detail }) => `${title} ${detail}`)).toEqual([
    'Whole 9:00 – 11:00 am',
    'a 9:00 – 10:00 am',
    'b 10:00 – 11:00 am',
  ]);
  expect([first?.column, second?.documents]).toEqual([1, undefined]);
  const found = first?.documents?.map(({ id }) => homeCalendarRecap(day({ listening }), id)?.recap_id);
  expect(found).toEqual(['', 'a', 'b']);
});

it('shows the present on its own day only', () => {
  expect(present({}).nowOffset).toBe(6.5 + 9.5 * 59);
  expect(present({}, '2025-03-08T00:00:10')).toMatchObject({ nowOffset: null, initialOffset: 531 });
});

it('names the day, its hours and what is missing', () => {
  const all_day = meeting('2025-03-07T00:00:00', '2025-03-08T00:00:00', { all_day: true });
  const card = present({ meetings: [all_day], completeness: 'partial', sources: [{ source: 'calendar', status: 'not_connected' }] });
  expect(card).toMatchObject({ day: '7', month: 'March', notice: 'Some updates are temporarily unavailable.', events: [] });
  expect(card.connect?.actionTitle).toBe('Connect calendar');
  expect(card.allDayEvents).toMatchObject([{ detail: 'All day' }]);
  const hours = card.hours.map(({ time, period }) => `${time} ${period}`);
  expect([hours.length, hours[0], hours[12], hours[23], hours[24]]).toEqual([25, '12 am', '12 pm', '11 pm', '12 am']);
  expect(presentHomeCalendarPending('2025-03-01', 'en', true)).toMatchObject({ day: '1', status: { kind: 'failed', retryLabel: 'Retry' } });
});
