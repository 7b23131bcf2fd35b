import type { TodoRecurrence } from '../../common/server/api/tasks.ts';

const STEPS: Readonly<Record<TodoRecurrence, { readonly months: number; readonly days: number }>> = {
  daily: { months: 0, days: 1 },
  weekly: { months: 0, days: 7 },
  monthly: { months: 1, days: 0 },
  yearly: { months: 12, days: 0 },
};

/** A to-do that was missed more often doesn't come again. */
const MOST_MISSED = 10_000;

/** When something that repeats is due again: the first time after `after`, at the time of the day of its first deadline. All in seconds. */
export function nextDeadline(deadline: number, recurrence: string, after: number): number | undefined {
  if (!Object.hasOwn(STEPS, recurrence)) return undefined;
  const { months, days } = STEPS[recurrence as TodoRecurrence];
  const first = new Date(deadline * 1000);
  for (let count = 1; count <= MOST_MISSED; count++) {
    const [year, month] = [first.getFullYear(), first.getMonth() + months * count];
    // The 31st becomes the last day of a shorter month.
    const day = Math.min(first.getDate(), new Date(year, month + 1, 0).getDate()) + days * count;
    const next = new Date(year, month, day, first.getHours(), first.getMinutes(), first.getSeconds()).getTime() / 1000;
    if (next > after) return next;
  }
  return undefined;
}
