import type { ZeluClient } from '../../main/native/client.ts';
import { connectApp } from './connect-page.ts';
import type { TestService } from './service.ts';

export interface PlannedMeeting {
  readonly title: string;
  /** From now on, in minutes. */
  readonly in: number;
  /** In minutes; half an hour where nothing is said. */
  readonly length?: number;
  /** It takes the whole days on which it begins and ends, but for the last. */
  readonly isAllDay?: boolean;
  /** Names of people at "example.com". */
  readonly people?: readonly string[];
  /** Further lines of the file, such as "RRULE:FREQ=DAILY". */
  readonly lines?: readonly string[];
}

const MINUTE_MS = 60_000;

/** A time as calendar files write it. */
export const calendarTime = (time: number): string => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '');
const calendarDay = (time: number) => calendarTime(time).slice(0, 8);

/** The calendar file of a user who meets somebody soon. */
export function calendarFile(meetings: readonly PlannedMeeting[], now = Date.now()): string {
  const events = meetings.map(({ title, in: minutes, length = 30, isAllDay, people = [], lines = [] }, index) => {
    const start = now + minutes * MINUTE_MS;
    const end = start + length * MINUTE_MS;
    return [
      ...['BEGIN:VEVENT', `UID:${index}-${title}@example.com`, `SUMMARY:${title}`],
      ...(isAllDay
        ? [`DTSTART;VALUE=DATE:${calendarDay(start)}`, `DTEND;VALUE=DATE:${calendarDay(end)}`]
        : [`DTSTART:${calendarTime(start)}`, `DTEND:${calendarTime(end)}`]),
      ...people.map((name) => `ATTENDEE;CN=${name}:mailto:${name.toLowerCase().replaceAll(' ', '.')}@example.com`),
      ...[...lines, 'END:VEVENT'],
    ];
  });
  return ['BEGIN:VCALENDAR', 'VERSION:2.0', ...events.flat(), 'END:VCALENDAR', ''].join('\r\n');
}

/** Connects Google Calendar with such a file. Answers the status of the answer. */
export const connectCalendar = (service: TestService, client: Pick<ZeluClient, 'connector'>, calendar: string): Promise<number> =>
  connectApp(service, client, 'googlecalendar', { calendar });
