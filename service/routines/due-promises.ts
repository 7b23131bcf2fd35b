import type { ServiceContext } from '../context.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import type { Recap } from '../recaps/recaps.ts';
import { OWNER } from '../todos/each-once.ts';
import type { Assignment } from './jobs.ts';

/**
 * Which promises a run tells. Who hears of them several times a week wants each when it helps: what others have promised on its day, and
 * what they have to do themselves while there is time. Who hears of them once a week, or after a meeting, gets all.
 */

const WEEK_SECONDS = 7 * DAY_SECONDS;
/** Nobody remembers what was promised before. */
const REMEMBERED_SECONDS = 3 * WEEK_SECONDS;
/** Among so many of the last to-dos are those that were ticked of late. */
const LAST_TODOS = 300;

export interface Due {
  readonly recaps: readonly Recap[];
  /** Whether it is told now what is due then; of some, nobody has said when. */
  readonly isDue: (recap: Recap, due: number | undefined) => boolean;
}

export function duePromises(
  { account, recaps, since, now, next }: Assignment,
  whose: 'user' | 'others',
  sources: Pick<ServiceContext, 'recaps'>,
): Due {
  if (next === undefined || next - now >= WEEK_SECONDS) return { recaps, isDue: () => true };
  const fresh = new Set(recaps.map(({ key }) => key));
  const earlier = sources.recaps.endedSince(account, now - REMEMBERED_SECONDS).filter(({ key }) => !fresh.has(key));
  const [from, until] = whose === 'user' ? [now, next] : [since, now];
  return {
    recaps: [...earlier, ...recaps],
    isDue: ({ key }, due) => (due === undefined ? fresh.has(key) : due <= until && (due > from || fresh.has(key))),
  };
}

/** What the user has ticked. */
export const doneBy = (account: number, { todos }: Pick<ServiceContext, 'todos'>): string[] =>
  todos
    .list(account, { limit: LAST_TODOS, offset: 0, order: 'created' })
    .flatMap(({ completed, content }) => (completed ? content.replace(OWNER, '') : []));
