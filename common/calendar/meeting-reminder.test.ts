import { expect, it } from 'vitest';
import type { HomeCalendarMeeting } from './home-calendar.ts';
import { homeMeetingReminder } from './meeting-reminder.ts';

const MINUTE = 60;
const NOW = 1_800_000_000;

const meeting = (title: string, from: number, to: number, all_day = false): HomeCalendarMeeting => ({
  ...{ occurrence_id: title, title, all_day, starts_at: NOW + from * MINUTE, ends_at: NOW + to * MINUTE, prep: null, prepare: null },
});

it.each<[string, HomeCalendarMeeting[], string | undefined]>([
  ['the next one', [meeting('later', 20, 50), meeting('next', 5, 35)], 'next'],
  ['nothing that is far', [meeting('far', 21, 50)], undefined],
  ['nothing that is over', [meeting('over', -30, 0)], undefined],
  ['what is running before what comes', [meeting('running', -30, 15), meeting('next', 5, 35)], 'running'],
  ['the next one in the last minutes of another', [meeting('ending', -55, 5), meeting('next', 5, 35)], 'next'],
  ['what ends before the next one begins', [meeting('ending', -55, 5), meeting('next', 6, 35)], 'ending'],
  ['the next one within a morning kept free', [meeting('focus time', -60, 120), meeting('next', 12, 42)], 'next'],
  ['what began last', [meeting('long', -60, 60), meeting('short', -5, 25)], 'short'],
  ['nothing that lasts for days', [meeting('on call', -60, 7000), meeting('next', 5, 35)], 'next'],
  ['no whole day', [meeting('holiday', -600, 840, true)], undefined],
])('names %s', (_, meetings, title) => expect(homeMeetingReminder(meetings, NOW * 1000)?.title).toBe(title));
