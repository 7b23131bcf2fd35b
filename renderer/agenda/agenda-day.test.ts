// @vitest-environment jsdom
import { beforeAll, describe, expect, it } from 'vitest';
import type { AgendaDay, AgendaMeeting, AgendaRecap } from '../../common/calendar/agenda.ts';
import { startI18n } from '../i18n/language.ts';
import { calendarCivilDate, calendarNowLinePosition, isAgendaRecap, mapAgendaDay, mapMeeting, movedDate } from './agenda-day.ts';
import { calendarFiles, fileLayout, filesSpan, restingRoom, restingSlot } from './calendar-files.ts';
import { updatedEvent } from './use-agenda-scroll.ts';

beforeAll(startI18n);

const at = (time: string) => Date.parse(`2026-05-06T${time}Z`);
const recap = (fields: Partial<AgendaRecap> = {}): AgendaRecap => ({
  ...{ listening_chat_id: 7, recap_kind: 'session', recap_id: null, status: 'ready', title: 'Review', summary: '' },
  ...{ object_id: 'r', retryable: false, ...fields },
});
const meeting = (start: string, end: string, fields: Partial<AgendaMeeting> = {}): AgendaMeeting => ({
  ...{ occurrence_key: start, title: start, starts_at: at(start) / 1000, ends_at: at(end) / 1000, is_all_day: false, recaps: [] },
  ...fields,
});
const map = (now: string, fields: Partial<AgendaMeeting> = {}) => mapMeeting(meeting('11:00', '12:00', fields), at(now), 'UTC');

it.each([
  ['09:59:59', { countdownMinutes: null }],
  ['10:00:00', { countdownMinutes: 60 }],
  ['10:58:59', { countdownMinutes: 2 }],
  ['10:59:00', { countdownMinutes: 1, startsSoon: false }],
  ['10:59:01', { countdownMinutes: null, startsSoon: true, inProgress: false }],
  ['11:00:00', { startsSoon: false, inProgress: true }],
  ['12:00:00', { inProgress: false }],
])('tells at %s how far away a meeting is', (now, expected) => {
  expect(map(now)).toMatchObject(expected);
  expect(map(now, { is_all_day: true })).toMatchObject({ countdownMinutes: null, startsSoon: false, inProgress: false });
});

it('offers to prepare a meeting until its end, where there is a message for it', () => {
  const offer = (action: string) => ({ available_actions: ['prepare_with_zelu'], handoff_action: action });
  const message = offer('zelu://action/message?text=Prepare&hidden_text=Now');
  expect(map('10:00', message).prepareHandoff).toEqual({ text: 'Prepare', hiddenText: 'Now' });
  expect(map('12:00', message).canPrepare).toBe(false);
  expect(map('10:00', offer('zelu://todo')).canPrepare).toBe(false);
  expect(map('10:00', { ...message, prep: { state: 'preparing' } })).toMatchObject({ canPrepare: false, prepPending: true });
  expect(map('10:00', { prep: { state: 'failed', retryable: true } }).prepFailure).toEqual({
    message: 'Couldn’t create this file.',
    retryable: true,
  });
  expect(map('12:00', { prep: { state: 'failed' } }).prepFailure).toBeNull();
});

it.each<[Partial<AgendaRecap>, boolean]>([
  [{}, true],
  [{ recap_id: 'a' }, false],
  [{ listening_chat_id: 0 }, false],
  [{ recap_kind: 'episode', recap_id: 'a' }, true],
  [{ recap_kind: 'episode', recap_id: '' }, false],
  [{ recap_kind: 'weekly', recap_id: 'a' }, false],
])('shows of a recap with %o: %s', (fields, expected) => {
  expect(isAgendaRecap(recap(fields))).toBe(expected);
});

describe('the line of the present', () => {
  const day = [meeting('00:00', '23:59', { is_all_day: true }), meeting('09:00', '10:00'), meeting('11:00', '12:00')];
  const events = day.map((each) => mapMeeting(each, 0, 'UTC'));
  it.each([
    ['08:00', { nowLineSlot: 1 }],
    ['09:15', { nowLineSlot: 1, nowLineProgress: 0.25 }],
    ['10:30', { nowLineSlot: 2 }],
    ['12:30', { nowLineSlot: 3 }],
  ])('lies at %s where it belongs', (now, expected) => {
    expect(calendarNowLinePosition(events, at(now))).toEqual(expected);
  });
});

it('puts what was only listened to behind a meeting of the same time, and counts an answer for its own date only', () => {
  const answer: AgendaDay = {
    ...{ date: '2026-05-06', timezone: 'UTC', generated_at: 0, source_watermarks: {}, calendar_status: 'partial' },
    events: [meeting('10:00', '11:00'), meeting('09:00', '09:30')],
    listening_entries: [{ recap: recap({ object_id: 'x' }), starts_at: at('09:00') / 1000, ends_at: at('12:00') / 1000 }],
  };
  const now = new Date(at('09:10'));
  const mapped = mapAgendaDay(answer, '2026-05-06', now, 'UTC', 'en');
  expect(mapped).toMatchObject({ day: '6', month: 'May', calendarStatus: 'partial', nowLineSlot: 0 });
  expect(mapped.events.map(({ id, title }) => [id, title])).toEqual([
    ['09:00', '09:00'],
    ['listening:x', 'Recap: Review'],
    ['10:00', '10:00'],
  ]);
  expect(mapAgendaDay(answer, '2026-05-07', now, 'UTC', 'en')).toMatchObject({
    day: '7',
    events: [],
    calendarStatus: 'ok',
    nowLineSlot: null,
  });
});

it('goes from date to date, whatever the clocks do', () => {
  expect(calendarCivilDate(Date.parse('2026-05-05T22:00Z'), 'Europe/Berlin')).toBe('2026-05-06');
  expect(calendarCivilDate(Date.parse('2026-12-31T23:59Z'), 'UTC')).toBe('2026-12-31');
  expect([movedDate('2026-03-01', -1), movedDate('2026-12-31', 1)]).toEqual(['2026-02-28', '2027-01-01']);
});

it('stacks the newest recap over the preparation, and all others deep below', () => {
  const event = map('11:30', {
    prep: { state: 'ready', resource: { resource_id: 'p', title: ' ' } },
    recaps: [recap(), recap({ object_id: 's', status: 'failed', retryable: true, failure_message: 'No words' })],
  });
  const files = calendarFiles(event, { onOpenRecap: () => {}, onRetryRecap: () => {} });
  expect(files).toMatchObject([
    { kind: 'prep', tooltip: 'Meeting prep', onOpen: undefined },
    { kind: 'recap', tooltip: 'Review', ariaLabel: 'Open Listening recap 1 for 11:00' },
    { kind: 'recapFailed', failure: { message: 'No words' }, onAction: expect.any(Function) },
  ]);
  expect(files.map((_, index) => restingSlot(files, index))).toEqual([1, undefined, 0]);
  expect([restingRoom(files), restingRoom(files.slice(0, 1)), filesSpan(3)]).toEqual([66, 54, 204]);
  expect(fileLayout(files, 2)).toMatchObject({ '--for-you-calendar-file-spread-offset': '136px', zIndex: 4 });
});

it('follows the event whose recap has changed, and at first the one that is being written', () => {
  const [early, late] = [
    map('11:30', { occurrence_key: 'early', recaps: [recap({ object_id: 'a', status: 'processing' })] }),
    { ...map('11:30', { occurrence_key: 'late', recaps: [recap({ object_id: 'b' })] }), endsAt: at('13:00') },
  ];
  expect(updatedEvent([early, late], undefined)?.id).toBe('early');
  expect(updatedEvent([early, late], new Map([['a', 'processing']]))?.id).toBe('late');
  expect(
    updatedEvent(
      [early, late],
      new Map([
        ['a', 'processing'],
        ['b', 'ready'],
      ] as const),
    ),
  ).toBeUndefined();
});
