/** A meeting of somebody's calendar. One that repeats is a meeting for each of its dates. Times are in seconds. */

export interface MeetingPerson {
  /** Empty where the calendar knows the address only. */
  readonly name: string;
  /** In small letters; empty where the calendar knows the name only. */
  readonly email: string;
}

export interface Meeting {
  /** Stays the same when the meeting is moved, and in each calendar that holds it. */
  readonly occurrenceId: string;
  /** What all dates of a meeting that repeats have in common. */
  readonly seriesId: string;
  readonly repeats: boolean;
  readonly title: string;
  /** Those of an all-day meeting are midnights in UTC: it belongs to its dates, whatever the zone. */
  readonly startsAt: number;
  readonly endsAt: number;
  readonly isAllDay: boolean;
  /** The zone that it was planned in, as an IANA name; empty where the calendar doesn't say. */
  readonly zone: string;
  /** Everybody who is invited, without those who have declined. */
  readonly people: readonly MeetingPerson[];
  readonly organiser: MeetingPerson | null;
  readonly place: string;
  /** Title, place and notes are written by whoever sends the invitation. */
  readonly notes: string;
  readonly isCancelled: boolean;
  /** Of two calendars that hold it, the one with the higher number knows better. */
  readonly revision: number;
}
