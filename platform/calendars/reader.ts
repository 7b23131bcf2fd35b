import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { CalendarEntry } from '../../common/calendar/meeting.ts';
import { NoCalendar, type ReadingOptions } from '../../common/calendar/no-calendar.ts';
import { withTimeLimit } from '../../common/time.ts';
import { DAY_SECONDS } from '../../common/wall-clock.ts';

export interface CalendarFile {
  readonly bytes: Uint8Array;
  readonly options: ReadingOptions;
}

export interface CalendarAnswer {
  readonly entries?: readonly CalendarEntry[];
  readonly isLast?: boolean;
  readonly isNoCalendar?: boolean;
}

/** The largest file that is read. */
export const MAX_CALENDAR_BYTES = 20 * 1024 * 1024;

/** Rules can be written so that they take hours. */
const PATIENCE_MS = 60_000;
const resourceLimits = { maxOldGenerationSizeMb: 1024 };

/** Meetings are known a year back and a year ahead. */
export function calendarSpan(now = Date.now()): ReadingOptions {
  const seconds = Math.floor(now / 1000);
  return {
    from: seconds - 366 * DAY_SECONDS,
    to: seconds + 366 * DAY_SECONDS,
    zone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  };
}

/** The entries of an iCalendar file, some at a time: a large file would hold up everything else. Fails with `NoCalendar` for another file. */
export async function* readCalendarFile(bytes: Uint8Array, options = calendarSpan()): AsyncGenerator<readonly CalendarEntry[]> {
  const workerData: CalendarFile = { bytes, options };
  const worker = new Worker(new URL('calendar-worker.js', import.meta.url), { workerData, resourceLimits });
  try {
    for (;;) {
      worker.postMessage('next');
      const [answer] = (await withTimeLimit(
        once(worker, 'message'),
        PATIENCE_MS,
        () => new NoCalendar('The calendar is too intricate'),
      )) as [CalendarAnswer];
      if (answer.isNoCalendar) throw new NoCalendar();
      if (answer.entries?.length) yield answer.entries;
      if (answer.isLast) return;
    }
  } finally {
    void worker.terminate();
  }
}
