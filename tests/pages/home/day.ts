import type { HomeCalendarDay, HomeCalendarListening, HomeCalendarMeeting } from '../../../common/calendar/home-calendar.ts';

/** Days of a calendar, from an empty one to one that is full. */

const DATE = '2026-05-06';
const at = (clock: string) => Date.parse(`${DATE}T${clock}:00Z`) / 1000;

const meeting = (title: string, from: string, to: string, fields: Partial<HomeCalendarMeeting> = {}): HomeCalendarMeeting => ({
  ...{ occurrence_id: `${title} ${from}`, title, all_day: false, starts_at: at(from), ends_at: at(to) },
  ...{ prep: null, prepare: { kind: 'prepare_meeting', occurrence_id: title }, ...fields },
});
const done = { prepare: null };

const session = (recap_id: string, title: string, from: string, to: string): HomeCalendarListening => ({
  recap: { kind: 'recap', recording: { namespace: 'listening', listening_id: title, listening_chat_id: 5 }, recap_id, display_revision: 1 },
  ...{ title, covered_from: at(from), covered_to: at(to) },
});

const dayOf = (fields: Partial<HomeCalendarDay>): HomeCalendarDay => ({
  ...{ scope: 'day', date: DATE, timezone: 'UTC', meetings: [], listening: [], completeness: 'complete' },
  sources: [{ source: 'calendar', status: 'connected' }],
  ...fields,
});

const shortOnes = Array.from({ length: 16 }, (_, index) => {
  const [hour, minute] = [8 + Math.floor(index / 4), (index % 4) * 15].map((part) => String(part).padStart(2, '0'));
  return meeting(`Call ${index + 1}`, `${hour}:${minute}`, `${hour}:${Number(minute) + 10}`);
});

export const days = (): Readonly<Record<string, HomeCalendarDay>> => ({
  usual: dayOf({
    meetings: [
      meeting('Lisbon office closed', '00:00', '23:59', { all_day: true, ...done }),
      meeting('Stand-up', '09:15', '09:45', done),
      meeting('Interview: Priya Raman', '11:00', '12:00', { prep: { kind: 'resource', resource_id: 'p' }, ...done }),
      meeting('Jonas and Mara about the budget of the coming year', '12:30', '13:30'),
    ],
    listening: [
      {
        ...session('', 'Stand-up', '09:15', '09:50'),
        segments: [session('a', 'Who is away', '09:15', '09:30'), session('b', 'The printer', '09:30', '09:50')],
      },
      session('', 'Coffee with Leah', '10:20', '10:50'),
    ],
  }),
  empty: dayOf({}),
  crowded: dayOf({
    meetings: ['Design review', 'Hiring sync', 'Budget'].map((title) => meeting(title, '10:30', '11:30')),
    completeness: 'partial',
  }),
  short: dayOf({ meetings: shortOnes }),
  unconnected: dayOf({
    listening: [session('', 'Coffee with Leah', '10:20', '10:50')],
    sources: [{ source: 'calendar', status: 'not_connected' }],
  }),
});

/** On that day. */
export const MORNING = at('10:12') * 1000;
