import { parentPort, workerData } from 'node:worker_threads';
import type { CalendarEntry } from '../../common/calendar/meeting.ts';
import { NoCalendar } from '../../common/calendar/no-calendar.ts';
import { readCalendar } from '../../common/calendar/read-calendar.ts';
import type { CalendarAnswer, CalendarFile } from './reader.ts';

/** Reads one calendar file beside the process that asked for it, and hands over some entries at a time. */

const SOME = 100;

const { bytes, options } = workerData as CalendarFile;

function* answers(): Generator<CalendarAnswer> {
  let some: CalendarEntry[] = [];
  try {
    for (const entry of readCalendar(new TextDecoder().decode(bytes), options)) {
      if (some.push(entry) < SOME) continue;
      yield { entries: some };
      some = [];
    }
    yield { entries: some, isLast: true };
  } catch (failure) {
    if (!(failure instanceof NoCalendar)) throw failure;
    yield { isNoCalendar: true };
  }
}

const all = answers();
parentPort?.on('message', () => {
  const { value, done } = all.next();
  if (!done) parentPort?.postMessage(value);
});
