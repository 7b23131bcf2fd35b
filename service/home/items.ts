import { createHash } from 'node:crypto';
import type { HomeFeedItem } from '../../common/home-feed.ts';
import type { Position } from '../store.ts';
import { finishedTasks } from './finished-tasks.ts';
import { heardInSessions } from './heard.ts';
import { comingMeetings, heldSessions } from './meetings.ts';
import { noticedInsights } from './noticed.ts';
import { routineResults } from './results.ts';
import type { HomeEntry, HomeScope, HomeSource, HomeSources } from './source.ts';
import { suggestedRoutines } from './suggestions.ts';

/** All that the home page shows, in the order of the sources where several things came in the same second. */
const SOURCES: readonly HomeSource[] = [
  comingMeetings,
  routineResults,
  finishedTasks,
  heldSessions,
  heardInSessions,
  suggestedRoutines,
  noticedInsights,
];

/** So many are read of each source at once. */
const BATCH = 20;

/** Where an item stands in the feed. */
export interface Place extends Position {
  /** The number of its source. */
  readonly source: number;
}

export const TOP: Place = { time: Number.MAX_SAFE_INTEGER, source: 0, id: Number.MAX_SAFE_INTEGER };

/** Sorts the newest first. */
export const comparePlaces = (a: Place, b: Place): number => b.time - a.time || a.source - b.source || b.id - a.id;

interface Placed {
  readonly place: Place;
  readonly item: HomeFeedItem;
}

const revisionOf = (shown: object): string => createHash('sha1').update(JSON.stringify(shown)).digest('base64url').slice(0, 12);

/** The item with what tells its versions apart: not whether it was read. */
function toItem(item_id: string, { time, lifecycle_id = item_id, show }: HomeEntry): HomeFeedItem | undefined {
  const { shown, marks } = show() ?? {};
  if (!shown) return undefined;
  const added = { item_id, content_revision: revisionOf(shown), display_at: time, can_remove: true, lifecycle_id };
  return { ...shown, ...marks, ...added } as HomeFeedItem;
}

/** Of the same second, all that is in the sources before is through, and nothing of those that follow. */
const positionIn = (number: number, { time, source, id }: Place): Position => ({
  time,
  id: number === source ? id : number < source ? 0 : TOP.id,
});

function* entriesOf(
  source: HomeSource,
  number: number,
  scope: HomeScope,
  after: Place,
  sources: HomeSources,
): Generator<HomeEntry & Place & { readonly item_id: string }> {
  let last: Position = positionIn(number, after);
  let batch: readonly HomeEntry[];
  do {
    batch = source.list(scope, last, BATCH, sources);
    for (const entry of batch) yield { item_id: `${source.name}-${entry.id}`, ...entry, source: number };
    last = batch.at(-1) ?? last;
  } while (batch.length === BATCH);
}

/** What comes after a place in the feed, read bit by bit. Nothing that `isRemoved` by its lifecycle is among it. */
export function* readFeed(scope: HomeScope, after: Place, sources: HomeSources, isRemoved: (item: string) => boolean): Generator<Placed> {
  const readers = SOURCES.map((source, number) => entriesOf(source, number, scope, after, sources));
  const heads = readers.map((reader) => reader.next().value);
  for (;;) {
    const [next] = heads.filter((head) => head !== undefined).sort(comparePlaces);
    if (!next) return;
    heads[next.source] = readers[next.source]?.next().value;
    const { time, source, id, item_id, lifecycle_id = item_id } = next;
    const item = isRemoved(lifecycle_id) ? undefined : toItem(item_id, next);
    if (item) yield { place: { time, source, id }, item };
  }
}

/** One item as it is now, with what can be done to it. */
export function findItem(
  account: number,
  id: string,
  sources: HomeSources,
): (Pick<HomeEntry, 'markRead'> & { item: HomeFeedItem }) | undefined {
  const [name = ''] = id.split('-', 1);
  const entry = SOURCES.find((source) => source.name === name)?.find(account, id.slice(name.length + 1), sources);
  const item = entry && toItem(id, entry);
  return item && { item, markRead: entry.markRead };
}
