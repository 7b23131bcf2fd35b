import type { HomeDetailTarget, HomeRecapReference } from '../home-feed.ts';

/** The user's calendar as the agent server tells it. Times are in seconds, days and months are written "2026-12-31" and "2026-12". */

export interface HomeCalendarRequest {
  readonly scope: 'day';
  readonly date: string;
  readonly timezone: string;
}

export interface HomeCalendarMeeting {
  readonly occurrence_id: string;
  readonly title: string;
  readonly all_day: boolean;
  /** Those of an all-day meeting are the midnights of its dates in the zone that was asked for. */
  readonly starts_at: number;
  readonly ends_at: number;
  /** What was prepared for it. */
  readonly prep: HomeDetailTarget | null;
  readonly prepare: { readonly kind: 'prepare_meeting'; readonly occurrence_id: string } | null;
}

interface HomeCalendarSession {
  readonly recap: HomeRecapReference;
  readonly title: string;
  readonly covered_from: number;
  readonly covered_to: number;
}

export interface HomeCalendarListening extends HomeCalendarSession {
  readonly segments?: readonly HomeCalendarSession[];
}

export interface HomeCalendarDay extends HomeCalendarRequest {
  readonly meetings: readonly HomeCalendarMeeting[];
  readonly listening: readonly HomeCalendarListening[];
  /** "calendar" is "connected" or "not_connected". */
  readonly sources: readonly { readonly source: string; readonly status: string }[];
  /** "partial" where some sources could not be read, else "complete". */
  readonly completeness: string;
}

export interface CalendarMonthRequest {
  readonly month: string;
  readonly timezone: string;
}

export interface CalendarMonthEvent {
  readonly occurrence_key: string;
  readonly title: string;
  readonly starts_at: number;
  readonly ends_at: number;
  /** A link of the application that does what the actions name. */
  readonly handoff_action: string;
  /** Such as "prepare_with_zelu". */
  readonly available_actions: readonly string[];
}

export interface CalendarMonth extends CalendarMonthRequest {
  readonly days: readonly { readonly date: string; readonly events: readonly CalendarMonthEvent[] }[];
}
