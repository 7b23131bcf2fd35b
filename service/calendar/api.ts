import * as v from 'valibot';
import type { CalendarMonth, HomeCalendarDay } from '../../common/calendar/home-calendar.ts';
import { dayOf, fromWall } from '../../common/wall-clock.ts';
import type { ServiceContext } from '../context.ts';
import { text } from '../input.ts';
import type { KnownMeeting } from './calendars.ts';
import { handOffOf, listenedTo, preparationOf } from './day.ts';
import { renewPreparations } from './renew-preparations.ts';

const day = v.pipe(text, v.isoDate('"%s" is no date'));
const DayRequest = v.object({ scope: v.literal('day'), date: day, timezone: text });
const MonthRequest = v.object({ month: v.pipe(text, v.regex(/^\d{4}-(0[1-9]|1[0-2])$/, '"%s" is no month')), timezone: text });

const nameOf = (day: Date) => day.toISOString().slice(0, 10);

/** When it begins and ends for somebody in a zone. */
function spanIn({ isAllDay, startsAt, endsAt }: KnownMeeting, zone: string) {
  const at = (time: number) => (isAllDay ? fromWall(new Date(time * 1000), zone) : time);
  return { starts_at: at(startsAt), ends_at: at(endsAt) };
}

/** The calendar on home, and the meetings of a month with what can be done for each. */
export function calendar(context: ServiceContext): void {
  const { agent, calendar, calendarFiles, connectors } = context;
  connectors.forgetAlso((account, name) => calendarFiles.remove(account, name));
  calendarFiles.keepCurrent();
  renewPreparations(context);
  agent
    .on('POST /agent/for-you-home-calendar', DayRequest, ({ account, body: { scope, date, timezone } }): HomeCalendarDay => {
      const midnight = new Date(date);
      const meetings = calendar.ofDays(account, midnight, dayOf(midnight, 1), timezone);
      return {
        ...{ scope, date, timezone },
        meetings: meetings.map((meeting) => ({
          occurrence_id: meeting.occurrenceId,
          title: meeting.title,
          all_day: meeting.isAllDay,
          ...spanIn(meeting, timezone),
          ...preparationOf(account, meeting, context),
        })),
        listening: listenedTo(account, fromWall(midnight, timezone), fromWall(dayOf(midnight, 1), timezone), context),
        sources: [{ source: 'calendar', status: calendar.isConnected(account) ? 'connected' : 'not_connected' }],
        completeness: calendar.isComplete(account) ? 'complete' : 'partial',
      };
    })
    .on('POST /agent/for-you-calendar', MonthRequest, ({ account, body: { month, timezone } }): CalendarMonth => {
      const first = new Date(`${month}-01`);
      const length = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + 1, 0)).getUTCDate();
      const days = Array.from({ length }, (_, later) => dayOf(first, later));
      return {
        ...{ month, timezone },
        days: days.map((day) => ({
          date: nameOf(day),
          events: calendar.ofDays(account, day, dayOf(day, 1), timezone).map((meeting) => ({
            occurrence_key: meeting.occurrenceId,
            title: meeting.title,
            ...spanIn(meeting, timezone),
            ...handOffOf(meeting, timezone),
          })),
        })),
      };
    });
}
