import type { TodoRecurrence } from '../../common/server/api/tasks.ts';

/** How a to-do can repeat. The dialog of the pages offers no weekdays, and leaves them as they are. */
export type Recurrence = TodoRecurrence | 'weekdays';

const STEPS: Readonly<Record<Recurrence, { readonly months: number; readonly days: number }>> = {
  daily: { months: 0, days: 1 },
  weekdays: { months: 0, days: 1 },
  weekly: { months: 0, days: 7 },
  monthly: { months: 1, days: 0 },
  yearly: { months: 12, days: 0 },
};

/** A to-do that was missed more often doesn't come again. */
const MOST_MISSED = 10_000;

const isWeekend = (time: number) => new Date(time * 1000).getDay() % 6 === 0;

/** The times at which something that repeats is due after its first deadline, at the same time of the day. All in seconds. */
function* timesAfter(deadline: number, recurrence: string): Generator<number> {
  if (!Object.hasOwn(STEPS, recurrence)) return;
  const { months, days } = STEPS[recurrence as Recurrence];
  const first = new Date(deadline * 1000);
  for (let count = 1; count <= MOST_MISSED; count++) {
    const [year, month] = [first.getFullYear(), first.getMonth() + months * count];
    // The 31st becomes the last day of a shorter month.
    const day = Math.min(first.getDate(), new Date(year, month + 1, 0).getDate()) + days * count;
    const time = new Date(year, month, day, first.getHours(), first.getMinutes(), first.getSeconds()).getTime() / 1000;
    if (recurrence !== 'weekdays' || !isWeekend(time)) yield time;
  }
}

/** When something that repeats is due again: the first time after `after`. */
export function nextDeadline(deadline: number, recurrence: string, after: number): number | undefined {
  for (const time of timesAfter(deadline, recurrence)) if (time > after) return time;
  return undefined;
}

/** When something was due last, up to `until`. */
export function lastDeadline(deadline: number, recurrence: string, until: number): number {
  let last = deadline;
  for (const time of timesAfter(deadline, recurrence)) {
    if (time > until) break;
    last = time;
  }
  return last;
}

/** "Every weekday at 9", said on a Friday evening, begins on Monday. */
export const firstDeadline = (deadline: number, recurrence: string): number =>
  recurrence === 'weekdays' && isWeekend(deadline) ? (nextDeadline(deadline, recurrence, deadline) ?? deadline) : deadline;

/** As a sentence goes on after "It repeats". */
export const inWords = (recurrence: Recurrence): string => (recurrence === 'weekdays' ? 'on weekdays' : recurrence);
