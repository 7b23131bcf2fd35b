import { createHash } from 'node:crypto';
import type { HomeFeedItem } from '../../common/home-feed.ts';
import type { Position } from '../store.ts';
import { endedSessions } from './ended-sessions.ts';
import { finishedTasks } from './finished-tasks.ts';
import { routineResults } from './results.ts';
import type { HomeEntry, HomeScope, HomeSource, HomeSources } from './source.ts';

/** All that the home page shows, in the order of the sources where several things came in the same second. */
const SOURCES: readonly HomeSource[] = [routineResults, finishedTasks, endedSessions];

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

export interface Placed {
  readonly place: Place;
  readonly item: HomeFeedItem;
}

const revisionOf = (shown: object): string => createHash('sha1').update(JSON.stringify(shown)).digest('base64url').slice(0, 12);

const idOf = ({ name }: HomeSource, { id }: Position): string => `${name}-${id}`;

/** The item with what tells its versions apart: not whether it was read. */
function toItem(item_id: string, { time, show }: HomeEntry): HomeFeedItem | undefined {
  const { shown, marks } = show() ?? {};
  if (!shown) return undefined;
  const added = { item_id, content_revision: revisionOf(shown), display_at: time, can_remove: true, lifecycle_id: item_id };
  return { ...shown, ...marks, ...added } as HomeFeedItem;
}

/** Of the same second, all that is in the sources before is through, and nothing of those that follow. */
const positionIn = (number: number, { time, source, id }: Place): Position => ({
  time,
  id: number === source ? id : number < source ? 0 : TOP.id,
});

function* entriesOf(number: number, scope: HomeScope, after: Place, sources: HomeSources): Generator<HomeEntry & Place> {
  const source = SOURCES[number];
  let last = positionIn(number, after);
  for (let count = BATCH; source && count === BATCH; ) {
    const batch = source.list(scope, last, BATCH, sources);
    for (const entry of batch) yield { ...entry, source: number };
    count = batch.length;
    last = batch.at(-1) ?? last;
  }
}

/** What comes after a place in the feed, read bit by bit. Nothing that `isRemoved` is among it. */
export function* readFeed(scope: HomeScope, after: Place, sources: HomeSources, isRemoved: (item: string) => boolean): Generator<Placed> {
  const readers = SOURCES.map((_, number) => entriesOf(number, scope, after, sources));
  const heads = readers.map((reader) => reader.next().value);
  for (;;) {
    const [next] = heads.filter((head) => head !== undefined).sort(comparePlaces);
    if (!next) return;
    heads[next.source] = readers[next.source]?.next().value;
    const source = SOURCES[next.source];
    const id = source && idOf(source, next);
    const item = id && !isRemoved(id) ? toItem(id, next) : undefined;
    if (item) yield { place: { time: next.time, source: next.source, id: next.id }, item };
  }
}

/** One item as it is now, with what can be done to it. */
export function findItem(
  account: number,
  id: string,
  sources: HomeSources,
): (Pick<HomeEntry, 'markRead'> & { item: HomeFeedItem }) | undefined {
  const [name, key = ''] = id.split('-');
  const entry = SOURCES.find((source) => source.name === name)?.find(account, key, sources);
  const item = entry && toItem(id, entry);
  return item && { item, markRead: entry.markRead };
}
