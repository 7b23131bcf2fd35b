import type { AgendaDay, AgendaListening, AgendaMeeting, AgendaRecap, HomeAgenda } from '../../common/calendar/agenda.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { formatClockRange, formatMonth } from '../ui/dates.ts';
import { parseDeepLink } from '../ui/links/deep-link.ts';
import { dayOf } from '../ui/relative-time.ts';

/** The meetings of a day as home without the feed draws them. Moments are in milliseconds, days are written "2026-12-31". */

export interface AgendaFailure {
  readonly message: string;
  readonly retryable: boolean;
}

export interface MappedRecap {
  readonly id: string;
  readonly title: string;
  readonly status: AgendaRecap['status'];
  readonly failure: AgendaFailure | null;
}

export interface AgendaEvent {
  readonly id: string;
  readonly title: string;
  readonly startsAt: number;
  readonly endsAt: number;
  readonly isAllDay: boolean;
  /** A listening that belongs to no meeting. */
  readonly isStandalone: boolean;
  readonly timeLabel: string;
  /** Shown in the last hour before it begins. */
  readonly countdownMinutes: number | null;
  readonly startsSoon?: boolean;
  readonly inProgress?: boolean;
  readonly prepResourceId: string | null;
  readonly prepTitle?: string | undefined;
  readonly prepPending?: boolean;
  readonly prepFailure?: AgendaFailure | null;
  readonly canPrepare: boolean;
  /** What the assistant is asked for it. */
  readonly prepareHandoff: { readonly text: string; readonly hiddenText?: string } | null;
  readonly hasRecap: boolean;
  readonly recapping?: boolean;
  readonly recaps: readonly MappedRecap[];
  /** The recaps as the server has told them, in the same order. */
  readonly recapTargets: readonly AgendaRecap[];
}

/** Where the present lies among the events of a day. */
export interface NowLinePosition {
  /** Before that event, or in it where there is a progress. Behind the last one nothing is drawn. */
  readonly nowLineSlot: number | null;
  /** How much of the event is over, from 0 to 1. */
  readonly nowLineProgress?: number;
}

export interface AgendaDayModel extends NowLinePosition {
  readonly date: string;
  readonly day: string;
  readonly month: string;
  readonly events: readonly AgendaEvent[];
  readonly calendarStatus: NonNullable<AgendaDay['calendar_status']>;
}

const MINUTE_MS = 60_000;
const COUNTDOWN_WINDOW_MS = 60 * MINUTE_MS;

/** The date that it is somewhere. */
export const calendarCivilDate = (now: Date | number, timezone: string): string => dayOf(now, timezone).toISOString().slice(0, 10);

/** Days aren't all as long: what counts is the date. */
export function movedDate(date: string, days: number): string {
  const moved = new Date(date);
  moved.setUTCDate(moved.getUTCDate() + days);
  return moved.toISOString().slice(0, 10);
}

const rangeOf = (startsAt: number, endsAt: number, timeZone: string): string =>
  formatClockRange(new Date(startsAt), new Date(endsAt), { timeZone });

/** Whether it can be shown and opened. */
export function isAgendaRecap({ listening_chat_id, recap_kind, recap_id }: AgendaRecap): boolean {
  if (!Number.isSafeInteger(listening_chat_id) || listening_chat_id < 1) return false;
  return recap_kind === 'session' ? recap_id === null : (recap_kind === 'episode' || recap_kind === 'manual') && Boolean(recap_id);
}

const toFailure = ({ failure_message, retryable = false }: Partial<Pick<AgendaRecap, 'failure_message' | 'retryable'>>): AgendaFailure => ({
  message: failure_message?.trim() || i18n.t('forYou.calendar.generationFailed'),
  retryable,
});

const mapRecap = (recap: AgendaRecap): MappedRecap => ({
  ...{ id: recap.object_id, title: recap.title, status: recap.status },
  failure: recap.status === 'failed' ? toFailure(recap) : null,
});

function handoffOf({ available_actions = [], handoff_action, prep }: AgendaMeeting): AgendaEvent['prepareHandoff'] {
  if (!available_actions.includes('prepare_with_zelu') || !handoff_action || prep?.state === 'preparing') return null;
  const link = parseDeepLink(handoff_action);
  return link?.kind === 'message' ? { text: link.text, ...(link.hiddenText && { hiddenText: link.hiddenText }) } : null;
}

export function mapMeeting(meeting: AgendaMeeting, nowMs: number, timezone: string): AgendaEvent {
  const { occurrence_key: id, title, starts_at, ends_at, is_all_day: isAllDay, prep } = meeting;
  const [startsAt, endsAt] = [starts_at * 1000, ends_at * 1000];
  const untilStart = startsAt - nowMs;
  const isOver = nowMs >= endsAt;
  const isCountedDown = !isAllDay && untilStart >= MINUTE_MS && untilStart <= COUNTDOWN_WINDOW_MS;
  const prepareHandoff = isOver ? null : handoffOf(meeting);
  const recapTargets = meeting.recaps.filter(isAgendaRecap);
  return {
    ...{ id, title, startsAt, endsAt, isAllDay, isStandalone: false },
    timeLabel: isAllDay ? i18n.t('forYou.calendar.allDay') : rangeOf(startsAt, endsAt, timezone),
    countdownMinutes: isCountedDown ? Math.ceil(untilStart / MINUTE_MS) : null,
    startsSoon: !isAllDay && untilStart > 0 && untilStart < MINUTE_MS,
    inProgress: !isAllDay && untilStart <= 0 && !isOver,
    prepResourceId: prep?.resource?.resource_id ?? null,
    prepTitle: prep?.resource?.title,
    // After the meeting, only what is there still helps.
    prepPending: prep?.state === 'preparing' && !isOver,
    prepFailure: prep?.state === 'failed' && !isOver ? toFailure(prep) : null,
    ...{ canPrepare: prepareHandoff !== null, prepareHandoff },
    hasRecap: recapTargets.length > 0,
    recapping: recapTargets.some(({ status }) => status === 'processing'),
    ...{ recaps: recapTargets.map(mapRecap), recapTargets },
  };
}

function mapListening({ recap, starts_at, ends_at }: AgendaListening, timezone: string): AgendaEvent {
  const { object_id, status, title } = recap;
  const [startsAt, endsAt] = [starts_at * 1000, ends_at * 1000];
  return {
    id: `listening:${object_id}`,
    title: status === 'ready' ? i18n.t('forYou.calendar.recapTitle', { title }) : i18n.t('chat.card.listening.recapping'),
    ...{ startsAt, endsAt, isAllDay: false, isStandalone: true, timeLabel: rangeOf(startsAt, endsAt, timezone) },
    ...{ countdownMinutes: null, prepResourceId: null, canPrepare: false, prepareHandoff: null },
    ...{ hasRecap: true, recaps: [mapRecap(recap)], recapTargets: [recap] },
  };
}

type Timed = Pick<AgendaEvent, 'startsAt' | 'endsAt' | 'isAllDay'> & { readonly isStandalone?: boolean };

/** `events` are in their order. Those of the whole day, and what was only listened to, never hold the line. */
export function calendarNowLinePosition(events: readonly Timed[], nowMs: number): NowLinePosition {
  if (events.length === 0) return { nowLineSlot: null };
  const slot = events.findIndex(({ endsAt, isAllDay, isStandalone }) => !isAllDay && !isStandalone && nowMs < endsAt);
  const event = events[slot];
  if (!event) return { nowLineSlot: events.length };
  if (nowMs < event.startsAt) return { nowLineSlot: slot };
  return { nowLineSlot: slot, nowLineProgress: (nowMs - event.startsAt) / Math.max(1, event.endsAt - event.startsAt) };
}

const listOf = <T>(list: readonly T[] | undefined): readonly T[] => (Array.isArray(list) ? list : []);

/** `answer` counts for its own date only. */
export function mapAgendaDay(
  answer: (AgendaDay | HomeAgenda) | undefined,
  date: string,
  now: Date,
  timezone: string,
  locale: string,
): AgendaDayModel {
  const known = answer?.date === date ? answer : undefined;
  const meetings = known && ('events' in known ? known.events : known.items);
  const nowMs = now.getTime();
  const events = [
    ...listOf(meetings).map((meeting) => mapMeeting({ ...meeting, recaps: listOf(meeting.recaps) }, nowMs, timezone)),
    ...listOf(known?.listening_entries).map((entry) => mapListening(entry, timezone)),
  ].toSorted((one, other) => one.startsAt - other.startsAt);
  const isToday = date === calendarCivilDate(now, timezone);
  const written = new Date(date);
  return {
    date,
    day: String(written.getUTCDate()),
    month: formatMonth(written, locale),
    events,
    calendarStatus: known?.calendar_status ?? 'ok',
    ...(isToday ? calendarNowLinePosition(events, nowMs) : { nowLineSlot: null }),
  };
}
