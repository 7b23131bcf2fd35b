import { describe, expect, it } from 'vitest';
import { NoCalendar } from './no-calendar.ts';
import { readCalendar } from './read-calendar.ts';

const at = (time: string) => Date.parse(time) / 1000;
const options = { from: at('2026-01-01T00:00Z'), to: at('2027-01-01T00:00Z'), zone: 'Europe/Lisbon' };

const calendar = (...lines: readonly string[]) => ['BEGIN:VCALENDAR', 'VERSION:2.0', ...lines, 'END:VCALENDAR', ''].join('\r\n');
const event = (...lines: readonly string[]) => ['BEGIN:VEVENT', 'UID:one', 'SUMMARY:Review', ...lines, 'END:VEVENT'].join('\r\n');
const read = (...events: readonly string[]) => [...readCalendar(calendar(...events), options)];
const startsOf = (...events: readonly string[]) =>
  read(...events)
    .map(({ startsAt }) => new Date(startsAt * 1000).toISOString().slice(0, 16))
    .sort();

const DESCRIBED = `BEGIN:VTIMEZONE
TZID:Office
BEGIN:STANDARD
DTSTART:20001029T030000
RRULE:FREQ=YEARLY;BYMONTH=10;BYDAY=-1SU
TZOFFSETFROM:+0200
TZOFFSETTO:+0100
END:STANDARD
BEGIN:DAYLIGHT
DTSTART:20000326T020000
RRULE:FREQ=YEARLY;BYMONTH=3;BYDAY=-1SU
TZOFFSETFROM:+0100
TZOFFSETTO:+0200
END:DAYLIGHT
END:VTIMEZONE`;

describe('when a meeting begins', () => {
  it.each([
    ['in UTC', ['DTSTART:20260701T090000Z'], ['2026-07-01T09:00']],
    ['in a zone that is only named', ['DTSTART;TZID=America/New_York:20260701T090000'], ['2026-07-01T13:00']],
    ['in a zone that only the file knows', ['DTSTART;TZID=Office:20260701T090000'], ['2026-07-01T07:00']],
    ['in a zone that nobody knows', ['DTSTART;TZID=Nowhere:20260701T090000'], ['2026-07-01T08:00']],
    ['without a zone', ['DTSTART:20260701T090000'], ['2026-07-01T08:00']],
    ['on a date', ['DTSTART;VALUE=DATE:20260701'], ['2026-07-01T00:00']],
    [
      'over a change of the clock',
      ['DTSTART;TZID=America/New_York:20260301T090000', 'RRULE:FREQ=WEEKLY;COUNT=3'],
      ['2026-03-01T14:00', '2026-03-08T13:00', '2026-03-15T13:00'],
    ],
    [
      'over a change of a clock that the file describes',
      ['DTSTART;TZID=Office:20260322T090000', 'RRULE:FREQ=WEEKLY;COUNT=2'],
      ['2026-03-22T08:00', '2026-03-29T07:00'],
    ],
    [
      'up to the last date, which is named in UTC',
      ['DTSTART;TZID=Europe/Berlin:20260701T090000', 'RRULE:FREQ=DAILY;UNTIL=20260702T070000Z'],
      ['2026-07-01T07:00', '2026-07-02T07:00'],
    ],
    [
      'up to the end of the last day',
      ['DTSTART;TZID=Europe/Berlin:20260701T090000', 'RRULE:FREQ=DAILY;UNTIL=20260702'],
      ['2026-07-01T07:00', '2026-07-02T07:00'],
    ],
    [
      'on whole days that are written as times',
      [
        ...['DTSTART;TZID=Europe/Berlin:20260701T000000', 'X-MICROSOFT-CDO-ALLDAYEVENT:TRUE', 'RRULE:FREQ=DAILY;COUNT=3'],
        'EXDATE;TZID=Europe/Berlin:20260702T000000',
      ],
      ['2026-07-01T00:00', '2026-07-03T00:00'],
    ],
    [
      'without dates that were taken out, in whatever zone',
      ['DTSTART;TZID=Europe/Berlin:20260701T090000', 'RRULE:FREQ=DAILY;COUNT=4', 'EXDATE:20260702T070000Z', 'EXDATE;VALUE=DATE:20260703'],
      ['2026-07-01T07:00', '2026-07-04T07:00'],
    ],
    ['on additional dates', ['DTSTART:20260701T090000Z', 'RDATE:20260705T100000Z'], ['2026-07-01T09:00', '2026-07-05T10:00']],
    ['only within the span', ['DTSTART:20200101T090000Z', 'RRULE:FREQ=YEARLY'], ['2026-01-01T09:00']],
  ])('%s', (_, lines, starts) => {
    expect(startsOf(DESCRIBED.replaceAll('\n', '\r\n'), event(...lines))).toEqual(starts);
  });
});

it('takes dates that were moved or cancelled from their own events, and knows them again', () => {
  const entries = read(
    event('DTSTART;TZID=Europe/Berlin:20260701T090000', 'DTEND;TZID=Europe/Berlin:20260701T100000', 'RRULE:FREQ=DAILY;COUNT=3'),
    event('RECURRENCE-ID:20260702T070000Z', 'DTSTART:20260702T150000Z', 'DTEND:20260702T153000Z'),
    event('RECURRENCE-ID;TZID=Europe/Berlin:20260703T090000', 'DTSTART:20260703T070000Z', 'STATUS:CANCELLED'),
  );
  const [first, second, third] = [1, 2, 3].map((day) => at(`2026-07-0${day}T07:00Z`));
  expect(entries.map(({ plannedAt, startsAt, endsAt, isCancelled }) => [plannedAt, startsAt, endsAt - startsAt, isCancelled])).toEqual([
    [first, first, 3600, false],
    [second, at('2026-07-02T15:00Z'), 1800, false],
    [third, third, 0, true],
  ]);
});

it('reads who comes, where to and what for', () => {
  const [entry] = read(
    event(
      'DTSTART;VALUE=DATE:20260701',
      'ORGANIZER;CN=Ana Lima:mailto:Ana@Example.com',
      'ATTENDEE;CN="Bob; Roe";PARTSTAT=ACCEPTED:mailto:bob@example.com',
      'ATTENDEE;CN=eve@example.com:mailto:eve@example.com',
      'ATTENDEE;PARTSTAT=DECLINED:mailto:no@example.com',
      'ATTENDEE;CUTYPE=ROOM;CN=Blue:mailto:room@example.com',
      'LOCATION:Blue room\\, second floor',
      'DESCRIPTION:One\\nTwo is lo',
      ' ng',
    ),
  );
  expect(entry).toMatchObject({
    title: 'Review',
    isAllDay: true,
    endsAt: at('2026-07-02T00:00Z'),
    organiser: { name: 'Ana Lima', email: 'ana@example.com' },
    people: [
      { name: 'Bob; Roe', email: 'bob@example.com' },
      { name: '', email: 'eve@example.com' },
    ],
    declined: [{ name: '', email: 'no@example.com' }],
    place: 'Blue room, second floor',
    notes: 'One\nTwo is long',
  });
});

it('lets no text of an event turn the direction of what stands beside it', () => {
  const [entry] = read(
    event('DTSTART:20260701T090000Z', 'ATTENDEE;CN=Eve\u202E:mailto:eve@example.com', 'LOCATION:\u2067 Room').replace(
      'Review',
      '\u202EReview',
    ),
  );
  expect(entry).toMatchObject({ title: 'Review', people: [{ name: 'Eve' }], place: 'Room' });
});

it.each([
  'FREQ=SECONDLY',
  'FREQ=DAILY;BYMONTH=2;BYMONTHDAY=30',
  'FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=30',
  'FREQ=MONTHLY;BYDAY=1MO;BYMONTHDAY=20',
  'FREQ=DAILY;INTERVAL=99999999999999',
])('comes to an end with "%s"', (rule) => {
  expect(read(event('DTSTART:20260701T090000Z', `RRULE:${rule}`)).length).toBeLessThanOrEqual(2000);
});

it('ends what is said to last for ever on a date', () => {
  const [entry] = read(event('DTSTART:20260701T090000Z', 'DURATION:P99999999999D'));
  expect(new Date((entry?.endsAt ?? 0) * 1000).getUTCFullYear()).toBeGreaterThan(3000);
});

it('reads on after an event or a zone that is broken', () => {
  const broken = ['BEGIN:VTIMEZONE\r\na line of nothing\r\nEND:VTIMEZONE', event('DTSTART:nonsense'), event('a line of nothing')];
  expect(startsOf(...broken, event('DTSTART:20260701T090000Z'))).toEqual(['2026-07-01T09:00']);
});

it.each([
  ['', 'nothing'],
  ['%PDF-1.7 …', 'another file'],
  [calendar(event('DTSTART:20260701T090000Z')).slice(0, -20), 'a part of a calendar'],
  [calendar(event('DTSTART:nonsense')), 'a calendar that is broken'],
])('refuses what is no calendar (%#)', (text) => {
  expect(() => [...readCalendar(text, options)]).toThrow(NoCalendar);
});
