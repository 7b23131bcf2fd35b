import { DAY_SECONDS } from '../wall-clock.ts';
import type { HomeCalendarMeeting } from './home-calendar.ts';

/** Which of many meetings the user is in, or about to go to. */

const REMINDER_SECONDS = 20 * 60;
/** So long before its end, people leave a meeting for the next one. */
const LEAVING_SECONDS = 5 * 60;

/** Nobody meets for that long: a week of being on call is no meeting, though calendars write it as one. */
export const lastsForDays = (startsAt: number, endsAt: number): boolean => endsAt - startsAt >= DAY_SECONDS;

/** The meeting that is running, or else the one that begins within some seconds. `now` is in milliseconds. */
export function homeMeetingReminder<Meeting extends Pick<HomeCalendarMeeting, 'all_day' | 'starts_at' | 'ends_at'>>(
  meetings: readonly Meeting[],
  now: number,
  within = REMINDER_SECONDS,
): Meeting | undefined {
  const seconds = now / 1000;
  const near = meetings
    .filter(({ all_day, starts_at, ends_at }) => !all_day && !lastsForDays(starts_at, ends_at))
    .filter(({ starts_at, ends_at }) => ends_at > seconds && starts_at - seconds <= within)
    .sort((a, b) => a.starts_at - b.starts_at);
  // Of several that are running, the user is about to go to the one that has just begun.
  const running = near.findLast(({ starts_at }) => starts_at <= seconds);
  const next = near.find(({ starts_at }) => starts_at > seconds);
  if (!running || !next) return running ?? next;
  const isLeaving = running.ends_at - seconds <= LEAVING_SECONDS && next.starts_at <= running.ends_at;
  // A morning that is kept free is no meeting to those who have one in the middle of it.
  const isAround = running.ends_at > next.ends_at;
  return isLeaving || isAround ? next : running;
}
