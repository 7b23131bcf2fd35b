import type { ServiceContext } from '../context.ts';
import { DAY_SECONDS, dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import type { Recap } from '../recaps/recaps.ts';
import { hasOwnHour } from '../todos/own-hour.ts';
import type { Assignment } from './jobs.ts';

/**
 * Which promises a run tells. Who hears of them several times a week wants each when it helps: what others promised when its day is over, and
 * what they have to do themselves while there is time. Who hears of them once a week, or after a meeting, gets all.
 */

const WEEK_SECONDS = 7 * DAY_SECONDS;
/** Nobody remembers what was promised before. */
const REMEMBERED_SECONDS = 3 * WEEK_SECONDS;
/** What was promised for a day could still come in the morning, and is missed in the afternoon. */
const HALF_DAY_SECONDS = DAY_SECONDS / 2;

/** Whoever says no day takes so long, or has forgotten it. */
const UNDATED_SECONDS = 3 * DAY_SECONDS;
/** So long, people still want to hear of what they are late with. */
const LATE_SECONDS = 3 * DAY_SECONDS;
/** From then on, people ask what they have promised that day. */
const EVENING_HOUR = 17;

export interface Due {
  readonly recaps: readonly Recap[];
  /** Whether it runs so often that it leaves out what the user hears of in any case. */
  readonly isOften: boolean;
  /** Whether it is told now what is due then; of some, nobody has said when. */
  readonly isDue: (recap: Recap, due: number | undefined) => boolean;
}

export function duePromises(
  { account, recaps, since, now, next, timeZone }: Assignment,
  whose: 'user' | 'others',
  sources: Pick<ServiceContext, 'recaps'>,
): Due {
  if (next === undefined || next - now >= WEEK_SECONDS) return { recaps, isOften: false, isDue: () => true };
  const fresh = new Set(recaps.map(({ key }) => key));
  const earlier = sources.recaps.endedSince(account, now - REMEMBERED_SECONDS).filter(({ key }) => !fresh.has(key));
  const [from, until] = whose === 'user' ? [now - LATE_SECONDS, next] : [since, now];
  const noonOf = (due: number) => fromWall(dayOf(toWall(due, timeZone)), timeZone) + HALF_DAY_SECONDS;
  const momentOf = (due: number) => {
    if (!hasOwnHour(due, timeZone)) return noonOf(due);
    // "Tomorrow morning" isn't over at breakfast.
    return whose === 'others' ? Math.max(due, noonOf(due)) : due;
  };
  const isEvening = whose === 'user' && toWall(now, timeZone).getUTCHours() >= EVENING_HOUR;
  const isNow = (moment: number, isFresh: boolean) => moment <= until && (moment > from || isFresh);
  return {
    recaps: [...earlier, ...recaps],
    isOften: true,
    isDue: ({ key, end_at }, due) => {
      const isFresh = fresh.has(key);
      if (whose === 'others') return isNow(due === undefined ? end_at + UNDATED_SECONDS : momentOf(due), isFresh);
      return due === undefined ? isFresh : isNow(due, isFresh) || (isEvening && isFresh);
    },
  };
}
