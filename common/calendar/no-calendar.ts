/** A file is no calendar, or only a part of one. */
export class NoCalendar extends Error {}

/** What of a calendar is read. */
export interface ReadingOptions {
  /** Meetings that end before or begin after this span are left out. In seconds. */
  readonly from: number;
  readonly to: number;
  /** Where a file names no zone. */
  readonly zone: string;
}
