import { request } from 'node:http';
import { CONNECT_HOST } from '../../common/addresses.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import type { TestService } from './service.ts';

export interface PlannedMeeting {
  readonly title: string;
  /** From now on, in minutes. */
  readonly in: number;
  /** In minutes; half an hour where nothing is said. */
  readonly length?: number;
  /** Names of people at "example.com". */
  readonly people?: readonly string[];
  /** Further lines of the file, such as "RRULE:FREQ=DAILY". */
  readonly lines?: readonly string[];
}

const MINUTE_MS = 60_000;

/** A time as calendar files write it. */
export const calendarTime = (time: number): string => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '');

/** The calendar file of a user who meets somebody soon. */
export function calendarFile(meetings: readonly PlannedMeeting[], now = Date.now()): string {
  const events = meetings.map(({ title, in: minutes, length = 30, people = [], lines = [] }, index) => {
    const start = now + minutes * MINUTE_MS;
    return [
      ...['BEGIN:VEVENT', `UID:${index}-${title}@example.com`, `SUMMARY:${title}`],
      ...[`DTSTART:${calendarTime(start)}`, `DTEND:${calendarTime(start + length * MINUTE_MS)}`],
      ...people.map((name) => `ATTENDEE;CN=${name}:mailto:${name.toLowerCase().replaceAll(' ', '.')}@example.com`),
      ...[...lines, 'END:VEVENT'],
    ];
  });
  return ['BEGIN:VCALENDAR', 'VERSION:2.0', ...events.flat(), 'END:VCALENDAR', ''].join('\r\n');
}

/** Connects Google Calendar with such a file, as its page in the browser does. Answers the status of the answer. */
export async function connectCalendar({ api }: TestService, { connector }: Pick<ZeluClient, 'connector'>, file: string): Promise<number> {
  const { url } = await connector.startConnectorOAuth({ name: 'googlecalendar' });
  const form = new FormData();
  form.set('attempt', new URL(url).searchParams.get('attempt') ?? '');
  form.set('step', '0');
  form.set('allow', 'on');
  form.set('calendar', new File([file], 'calendar.ics'));
  const body = new Response(form);
  const { port } = new URL(api);
  const headers = { host: `${CONNECT_HOST}:${port}`, 'content-type': body.headers.get('content-type') ?? '' };
  const content = Buffer.from(await body.arrayBuffer());
  return new Promise((resolve, reject) => {
    request({ host: '127.0.0.1', port, path: '/decide', method: 'POST', headers }, (response) => {
      response.resume();
      resolve(response.statusCode ?? 0);
    })
      .on('error', reject)
      .end(content);
  });
}
