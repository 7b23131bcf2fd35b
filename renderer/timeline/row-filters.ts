import { type TimelineMessageRow, type TimelineRow, timelineRowIsPlaceholder } from './timeline-rows.ts';

/** Leaves out rows of an unknown kind, unless they have a title to show. */
export const visibleTimelineRows = (rows: readonly TimelineRow[]): TimelineRow[] =>
  rows.filter(({ kind, title }) => kind !== 'unknown' || title.trim() !== '');

/** A session that has ended keeps no row of a routine that hadn't finished. */
export const stoppedTimelineRows = (rows: readonly TimelineRow[]): TimelineRow[] => rows.filter((row) => !timelineRowIsPlaceholder(row));

export const placeholderRows = (rows: readonly TimelineRow[]): TimelineMessageRow[] => rows.filter(timelineRowIsPlaceholder);

/** A text that changes whenever the row may have got another height. */
export function timelineRowSizeKey(row: TimelineRow): string {
  switch (row.kind) {
    case 'listening_message':
      return `${row.status}:${row.statusLine}:${row.text.length}:${row.cards.length}`;
    case 'capture':
      return `${row.capture.excerpt.length}:${row.capture.pending ? 1 : 0}`;
    case 'recap':
      return `${row.recap.status}:${row.recap.title.length}:${row.recap.summary.length}`;
    case 'chapter':
      return `${row.chapterTitle.length}`;
    default:
      return row.kind;
  }
}
