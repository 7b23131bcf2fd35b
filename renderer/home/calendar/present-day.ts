import type { HomeCalendarDay, HomeCalendarListening, HomeCalendarMeeting } from '../../../common/calendar/home-calendar.ts';
import type { HomeRecapReference } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { toWall } from '../../../common/wall-clock.ts';
import { formatClockParts, formatClockRange, formatMonth } from '../../ui/dates.ts';
import { type CalendarBlock, RAIL_HOUR, railBox, railPosition } from './geometry.ts';

/** One day of the user's calendar as its card draws it. */

export interface HomeCalendarDocument {
  readonly id: string;
  readonly title: string;
  readonly detail: string;
}

export interface HomeCalendarEntry extends CalendarBlock {
  readonly title: string;
  readonly detail: string;
  /** Offered where a meeting isn't prepared yet. */
  readonly prepareTitle?: string;
  readonly hasPrep?: boolean;
  /** Whether there is anything to open. */
  readonly available: boolean;
  /** A session's recap, followed by those of its parts. */
  readonly documents?: readonly HomeCalendarDocument[];
}

export interface HomeCalendarHeading {
  readonly day: string;
  readonly month: string;
  readonly columnTitles: readonly [string, string];
  readonly previousLabel: string;
  readonly todayLabel: string;
  readonly nextLabel: string;
  readonly recapTitle: string;
  readonly recapGroupTitle: string;
}

export interface HomeCalendarIcon {
  readonly id: string;
  readonly imageUrl: string;
}

export interface HomeCalendarCard extends HomeCalendarHeading {
  /** None while there is a status. */
  readonly hours: readonly { readonly time: string; readonly period: string }[];
  readonly events: readonly HomeCalendarEntry[];
  readonly allDayTitle?: string;
  readonly allDayEvents?: readonly HomeCalendarEntry[];
  readonly notice?: string | null;
  /** Present where no calendar is connected. */
  readonly connect?: { readonly message: string; readonly actionTitle: string; readonly icons?: readonly HomeCalendarIcon[] };
  /** Where the present lies, on the day that it belongs to. */
  readonly nowOffset: number | null;
  readonly initialOffset?: number;
  readonly status?:
    | { readonly kind: 'loading'; readonly message: string }
    | { readonly kind: 'failed'; readonly message: string; readonly retryLabel: string };
}

const DAY_MINUTES = 24 * 60;
const MINUTE_MS = 60_000;
/** At the top of every day but today. */
const FIRST_HOUR_SHOWN = 9;

export function calendarHeading(date: string, locale: string): HomeCalendarHeading {
  return {
    day: String(Number(date.slice(-2))),
    month: formatMonth(new Date(`${date}T12:00:00Z`), locale),
    columnTitles: [i18n.t('forYou.feed.meeting'), i18n.t('forYou.feed.listening')],
    previousLabel: i18n.t('forYou.feed.previousDay'),
    todayLabel: i18n.t('common.today'),
    nextLabel: i18n.t('forYou.feed.nextDay'),
    recapTitle: i18n.t('forYou.feed.allRecaps'),
    recapGroupTitle: i18n.t('forYou.calendar.file.recap'),
  };
}

export function presentHomeCalendarPending(date: string, locale: string, failed: boolean): HomeCalendarCard {
  return {
    ...calendarHeading(date, locale),
    ...{ hours: [], events: [], nowOffset: null },
    status: failed
      ? { kind: 'failed', message: i18n.t('forYou.calendar.unavailable'), retryLabel: i18n.t('common.retry') }
      : { kind: 'loading', message: i18n.t('common.loading') },
  };
}

export function presentHomeCalendar(day: HomeCalendarDay, locale: string, now = Date.now()): HomeCalendarCard {
  const blocks = [
    ...day.meetings.flatMap((meeting) => meetingBlock(meeting, day)),
    ...day.listening.flatMap((entry) => recapBlock(entry, day)),
  ];
  const minute = minuteOfDay(now / 1000, day);
  const isDisconnected = day.sources.some(({ source, status }) => source === 'calendar' && status === 'not_connected');
  return {
    ...calendarHeading(day.date, locale),
    hours: Array.from({ length: 25 }, (_, hour) => hourLabel(hour)),
    events: blocks.filter(({ allDay }) => !allDay),
    allDayTitle: i18n.t('forYou.calendar.allDay'),
    allDayEvents: blocks.filter(({ allDay }) => allDay),
    notice: day.completeness === 'partial' ? i18n.t('forYou.feed.partial') : null,
    ...(isDisconnected && {
      connect: { message: i18n.t('forYou.feed.calendarConnectMessage'), actionTitle: i18n.t('forYou.feed.calendarConnect') },
    }),
    nowOffset: minute >= 0 && minute < DAY_MINUTES ? railPosition(minute) : null,
    initialOffset: FIRST_HOUR_SHOWN * RAIL_HOUR,
  };
}

type Day = Pick<HomeCalendarDay, 'date' | 'timezone'>;

const dateOf = (seconds: number): Date => new Date(seconds * 1000);

/** By the clock on the wall, whatever it was set to on that day: negative the day before, and above 1440 the day after. */
const minuteOfDay = (seconds: number, { date, timezone }: Day): number =>
  Math.floor((toWall(seconds, timezone).getTime() - Date.parse(date)) / MINUTE_MS);

function hourLabel(hour: number) {
  const { time, period } = formatClockParts(new Date(Date.UTC(2000, 0, 1, hour)), { timeZone: 'UTC' });
  return { time: time.replace(':00', ''), period };
}

type Face = Omit<HomeCalendarEntry, 'offset' | 'duration' | 'hours'> & { readonly allDay: boolean };

/** Nothing for what has no length, or lies on other days. */
function place(face: Face, start: number, end: number, day: Day): (Face & HomeCalendarEntry) | [] {
  if (end <= start) return [];
  const first = minuteOfDay(start, day);
  const from = Math.max(0, first);
  // What was over within a minute is there as well, and so is what ended after the clock was put back.
  const to = Math.min(DAY_MINUTES, Math.max(first + 1, minuteOfDay(end, day)));
  if (to <= from) return [];
  const { top: offset, height: duration } = railBox(from, to);
  return { ...face, offset, duration, hours: (to - from) / 60 };
}

const rangeOf = (start: number, end: number, { timezone: timeZone }: Day): string =>
  formatClockRange(dateOf(start), dateOf(end), { timeZone });

function meetingBlock({ occurrence_id, title, all_day, starts_at, ends_at, prep, prepare }: HomeCalendarMeeting, day: Day) {
  const face: Face = {
    ...{ id: occurrence_id, column: 0, title: title || i18n.t('common.untitled'), allDay: all_day },
    detail: all_day ? i18n.t('forYou.calendar.allDay') : rangeOf(starts_at, ends_at, day),
    ...(!prep && prepare && { prepareTitle: i18n.t('forYou.feed.prepare') }),
    ...{ hasPrep: prep !== null, available: prep !== null || prepare !== null },
  };
  return place(face, starts_at, ends_at, day);
}

function recapBlock(entry: HomeCalendarListening, day: Day) {
  const { covered_from, covered_to, segments = [] } = entry;
  const face = { ...toDocument(entry, day), column: 1, allDay: false, available: true } as const;
  const documents = segments.length > 0 && [entry, ...segments].map((part) => toDocument(part, day));
  return place({ ...face, ...(documents && { documents }) }, covered_from, covered_to, day);
}

const toDocument = (
  { recap, title, covered_from, covered_to }: Omit<HomeCalendarListening, 'segments'>,
  day: Day,
): HomeCalendarDocument => ({
  ...{ id: homeCalendarRecapId(recap), title },
  detail: rangeOf(covered_from, covered_to, day),
});

/** Tells blocks and documents apart, and leads back to the recap that they open. */
export const homeCalendarRecapId = ({ recording, recap_id }: HomeRecapReference): string =>
  ['recap', recording.namespace, recording.listening_id ?? recording.listening_chat_id, recap_id ?? ''].join(':');

/** The recap of a session or of one of its parts, by the id of its block or document. */
export const homeCalendarRecap = ({ listening }: HomeCalendarDay, id: string): HomeRecapReference | undefined =>
  listening.flatMap((entry) => [entry, ...(entry.segments ?? [])]).find(({ recap }) => homeCalendarRecapId(recap) === id)?.recap;
