import { createHash } from 'node:crypto';
import { homeMeetingReminder, lastsForDays } from '../../common/calendar/meeting-reminder.ts';
import type { HomeFeedItem } from '../../common/home-feed.ts';
import { dayOf, fromWall, toWall } from '../../common/wall-clock.ts';
import { type FindMeeting, findOnce } from '../calendar/held-meetings.ts';
import { now, type Position } from '../store.ts';
import { finishedTasks } from './finished-tasks.ts';
import { heardInSessions } from './heard.ts';
import { type ComingMeeting, comingMeetings, findMeeting, heldSessions, NAME as MEETING } from './meetings.ts';
import { noticedInsights } from './noticed.ts';
import { routineResults } from './results.ts';
import type { HomeEntry, HomeScope, HomeSource, HomeSources } from './source.ts';
import { suggestedRoutines } from './suggestions.ts';

/** All that the home page shows but coming meetings, in the order of the sources where several things came in the same second. */
const sourcesWith = (find: FindMeeting): readonly HomeSource[] => [
  routineResults,
  finishedTasks,
  heldSessions(find),
  heardInSessions,
  suggestedRoutines,
  noticedInsights,
];

/** So many are read of each source at once. */
const BATCH = 20;

/** Where an item stands in the feed. */
export interface Place extends Position {
  /** The number of its source; 0 for coming meetings. */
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

interface Head {
  readonly place: Place;
  readonly item_id: string;
  readonly entry: HomeEntry;
}

/** The user may go to the next meeting soon. */
const SOON_SECONDS = 60 * 60;

export const zoneOf = ({ account, zone }: HomeScope, { routines }: Pick<HomeSources, 'routines'>): string =>
  zone || routines.timeZoneOf(account) || Intl.DateTimeFormat().resolvedOptions().timeZone;

/** Tells meetings that begin in the same second apart. */
const fractionOf = (id: string): number => createHash('sha1').update(id).digest().readUInt32BE() / 2 ** 32;

/** On top stands the meeting that is running or comes next today. The others come below what is new today, the next one first. */
function placeMeetings(coming: readonly ComingMeeting[], zone: string): Head[] {
  const times = coming.map(({ meeting: { startsAt: starts_at, endsAt: ends_at }, entry }) => ({
    entry,
    all_day: false,
    starts_at,
    ends_at,
  }));
  const today = dayOf(toWall(now(), zone));
  const [midnight, tomorrow] = [fromWall(today, zone), fromWall(dayOf(today, 1), zone)];
  const next =
    coming.find(({ isListenedTo }) => isListenedTo) ??
    homeMeetingReminder(times, Date.now(), SOON_SECONDS) ??
    times.find(({ starts_at, ends_at }) => starts_at < tomorrow && !lastsForDays(starts_at, ends_at));
  const heads = coming.map(({ meeting, entry }): Head => {
    const { item_id } = entry;
    const position = entry === next?.entry ? { time: TOP.time, id: 0 } : { time: midnight, id: -meeting.startsAt - fractionOf(item_id) };
    return { place: { ...position, source: 0 }, item_id, entry };
  });
  return heads.sort((one, other) => comparePlaces(one.place, other.place));
}

/** Of the same second, all that is in the sources before is through, and nothing of those that follow. */
const positionIn = (number: number, { time, source, id }: Place): Position => ({
  time,
  id: number === source ? id : number < source ? 0 : TOP.id,
});

function* headsOf(source: HomeSource, number: number, scope: HomeScope, after: Place, sources: HomeSources): Generator<Head> {
  let last: Position = positionIn(number, after);
  let batch: readonly HomeEntry[];
  do {
    batch = source.list(scope, last, BATCH, sources);
    for (const entry of batch) {
      const { time, id, item_id = `${source.name}-${id}` } = entry;
      yield { place: { time, source: number, id }, item_id, entry };
    }
    last = batch.at(-1) ?? last;
  } while (batch.length === BATCH);
}

/** What comes after a place in the feed, read bit by bit. Nothing that `isRemoved` by its lifecycle is among it. */
export function* readFeed(scope: HomeScope, after: Place, sources: HomeSources, isRemoved: (item: string) => boolean): Generator<Placed> {
  const { account, routine } = scope;
  const find = findOnce(sources);
  const coming = routine === undefined ? comingMeetings(account, sources, find).filter(({ entry }) => !isRemoved(entry.item_id)) : [];
  const meetings = placeMeetings(coming, zoneOf(scope, sources)).filter(({ place }) => comparePlaces(place, after) > 0);
  const readers = [meetings.values(), ...sourcesWith(find).map((source, index) => headsOf(source, index + 1, scope, after, sources))];
  const heads = readers.map((reader) => reader.next().value);
  for (;;) {
    const [next] = heads.filter((head) => head !== undefined).sort((a, b) => comparePlaces(a.place, b.place));
    if (!next) return;
    const { place, item_id, entry } = next;
    heads[place.source] = readers[place.source]?.next().value;
    const item = isRemoved(entry.lifecycle_id ?? item_id) ? undefined : toItem(item_id, entry);
    if (item) yield { place, item };
  }
}

/** One item as it is now, with what can be done to it. */
export function findItem(
  account: number,
  id: string,
  sources: HomeSources,
): (Pick<HomeEntry, 'markRead'> & { item: HomeFeedItem }) | undefined {
  const [name = ''] = id.split('-', 1);
  const rest = id.slice(name.length + 1);
  const source = sourcesWith(findOnce(sources)).find((each) => each.name === name);
  const entry = name === MEETING ? findMeeting(account, rest, sources) : source?.find(account, rest, sources);
  const item = entry && toItem(id, entry);
  return item && { item, markRead: entry.markRead };
}
