/** What calendars say about meetings. Times are in seconds. */

export interface MeetingPerson {
  /** Empty where the calendar knows the address only. */
  readonly name: string;
  /** In small letters; empty where the calendar knows the name only. */
  readonly email: string;
}

interface MeetingContent {
  readonly title: string;
  /** Those of an all-day meeting are midnights in UTC: it belongs to its dates, whatever the zone. */
  readonly startsAt: number;
  readonly endsAt: number;
  readonly isAllDay: boolean;
  /** The zone that it was planned in, as the calendar names it; empty where it doesn't. */
  readonly zone: string;
  /** Everybody who is invited, without those who have declined. */
  readonly people: readonly MeetingPerson[];
  /** Those who were invited and won't come, the user included. Meetings that were read before this was kept have none. */
  readonly declined?: readonly MeetingPerson[];
  readonly organiser: MeetingPerson | null;
  readonly place: string;
  /** Like title and place, written by whoever sends the invitation. */
  readonly notes: string;
  readonly isCancelled: boolean;
  /** Of two calendars that hold the meeting, the one that was changed later counts. */
  readonly changedAt: number;
}

/** A meeting as a calendar holds it. One that repeats has an entry for each of its dates. */
export interface CalendarEntry extends MeetingContent {
  /** What all dates have in common, in every calendar. */
  readonly uid: string;
  /** When this date was planned at first; null for a meeting that doesn't repeat. */
  readonly plannedAt: number | null;
}

export interface Meeting extends MeetingContent {
  /** Stays the same when the meeting is moved, and in each calendar that holds it. */
  readonly occurrenceId: string;
  /** What all dates of a meeting that repeats have in common. */
  readonly seriesId: string;
  readonly repeats: boolean;
}
