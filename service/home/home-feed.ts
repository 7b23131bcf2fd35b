import { randomUUID } from 'node:crypto';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type {
  HomeFeedCheck,
  HomeFeedItem,
  HomeFeedPatch,
  HomeFeedSnapshot,
  HomeFilterOption,
  HomeItemPatch,
  HomePinned,
  HomeReminder,
} from '../../common/home-feed.ts';
import { now } from '../store.ts';
import type { HomeDismissals } from './dismissals.ts';
import { remindersOf } from './finished-tasks.ts';
import { comparePlaces, type Place, readFeed, TOP, zoneOf } from './items.ts';
import type { Held, HomeSnapshots, Snapshot } from './snapshots.ts';
import type { HomeScope, HomeSources } from './source.ts';

const PAGE = 20;
/** Of news, more aren't counted. */
const MOST_COUNTED = 99;
/** So many items are read before others get their turn. */
const SLICE = 20;

const unchanged = (base_snapshot_id: string): HomeFeedPatch => ({ base_snapshot_id, item_patches: [] });

const unreadCountOf = (item: HomeFeedItem) => ('unread_delivery_count' in item ? item.unread_delivery_count : undefined);

const toHeld = (item: HomeFeedItem): Held => ({
  revision: item.content_revision,
  marks: JSON.stringify([item.read_state, unreadCountOf(item)]),
});

const scopeOf = ({ account, routine, zone }: Omit<Snapshot, 'items' | 'last'>): HomeScope => ({
  account,
  routine: routine ?? undefined,
  zone,
});

const credentialOf = (candidate_id: string, snapshot_id: string, rank?: number) => ({
  snapshot_id,
  candidate_id,
  candidate_version: 1,
  rank,
});

/** Names the snapshot in which the item is shown. Who turns on a suggested routine says which one that was. */
function withCredential(item: HomeFeedItem, snapshot: string, rank?: number): HomeFeedItem {
  const analytics = credentialOf(item.item_id, snapshot, rank);
  if (item.kind !== 'recommendations') return { ...item, analytics };
  const children = item.children.map((child) => ({
    ...child,
    analytics: credentialOf(child.item_id, snapshot),
    ...(child.confirm_target && { confirm_target: { ...child.confirm_target, presentation_snapshot_id: snapshot } }),
  }));
  return { ...item, analytics, children };
}

/** What a page that has `held` needs to be told of the item, which may have gone. */
function changeOf({ revision, marks, told }: Held, item: HomeFeedItem | undefined): Held['told'] {
  if (!item || told === 'remove') return 'remove';
  if (told === 'presentation' || item.content_revision !== revision) return 'presentation';
  return told === 'read_state' || toHeld(item).marks !== marks ? 'read_state' : undefined;
}

function toPatch(item_id: string, told: Held['told'], { revision }: Held, snapshot: string, item?: HomeFeedItem): HomeItemPatch {
  const named = { item_id, expected_content_revision: revision };
  if (!item || told === 'remove') return { ...named, kind: 'remove' };
  if (told === 'presentation') {
    return { ...named, kind: 'presentation', presentation_snapshot_id: snapshot, item: withCredential(item, snapshot) };
  }
  return { ...named, kind: 'read_state', read_state: item.read_state, read_at: null, unread_delivery_count: unreadCountOf(item) };
}

/** The home feed of all accounts: composes it, and tells pages what has changed in what they show. */
export class HomeFeed {
  readonly #sources: HomeSources;
  readonly #snapshots: HomeSnapshots;
  readonly #dismissals: HomeDismissals;

  constructor(sources: HomeSources, snapshots: HomeSnapshots, dismissals: HomeDismissals) {
    this.#sources = sources;
    this.#snapshots = snapshots;
    this.#dismissals = dismissals;
  }

  /** The first page of the feed as it is now. */
  read(scope: HomeScope): HomeFeedSnapshot {
    const { items, last } = this.#page(scope, TOP);
    const held = new Map(items.map((item) => [item.item_id, toHeld(item)]));
    const { account, routine = null } = scope;
    const snapshot = { id: randomUUID(), account, routine, zone: zoneOf(scope, this.#sources), items: held, last };
    this.#snapshots.add(snapshot);
    return this.#answer(snapshot, items, last);
  }

  /** The page that a cursor stands for; nothing where its snapshot has expired. An answer that got lost can be asked for again. */
  readOn(account: number, cursor: string): HomeFeedSnapshot | undefined {
    const [id = '', ...place] = cursor.split(' ');
    const [time = 0, source = 0, key = 0] = place.map(Number);
    const snapshot = this.#snapshots.find(account, id);
    if (!snapshot) return undefined;
    const { items, last } = this.#page(scopeOf(snapshot), { time, source, id: key });
    const held = new Map([...snapshot.items, ...items.map((item) => [item.item_id, toHeld(item)] as const)]);
    const isFurther = snapshot.last !== null && (last === null || comparePlaces(last, snapshot.last) > 0);
    const grown = { ...snapshot, items: held, last: isFurther ? last : snapshot.last };
    this.#snapshots.change(grown);
    return this.#answer(grown, items, last);
  }

  /** What has changed in what a page shows, and whether there is more than that. */
  async check(scope: HomeScope, presented: string): Promise<HomeFeedCheck> {
    const compared = await this.#compare(scope.account, presented);
    // A new list drops every page that was read. Who has none gets all there is.
    if (!compared || (compared.isEmpty && compared.hasNews)) {
      return { ...unchanged(presented), replacement_snapshot: this.read(scope), has_new_content: false };
    }
    return { ...compared.patch, has_new_content: compared.hasNews };
  }

  /** What has changed in what a page shows; nothing where that has expired. */
  async patch(account: number, presented: string): Promise<HomeFeedPatch> {
    return (await this.#compare(account, presented))?.patch ?? unchanged(presented);
  }

  /** The tasks that need the user, but for those that they have put aside. */
  reminders(account: number): HomeReminder[] {
    return remindersOf(account, this.#sources).filter(({ reminder_id }) => !this.#dismissals.has(account, reminder_id));
  }

  async #compare(account: number, presented: string) {
    const before = this.#snapshots.find(account, presented);
    if (!before) return undefined;
    const present = await this.#readAgain(before);
    // Meanwhile, the page may have read on.
    const snapshot = this.#snapshots.find(account, presented);
    if (!snapshot) return undefined;
    const items = new Map(snapshot.items);
    const item_patches: HomeItemPatch[] = [];
    for (const [id, held] of before.items) {
      const told = changeOf(held, present.get(id));
      if (!told) continue;
      items.set(id, { ...held, told });
      item_patches.push(toPatch(id, told, held, presented, present.get(id)));
    }
    if ([...items].some(([id, { told }]) => told !== snapshot.items.get(id)?.told)) {
      this.#snapshots.change({ ...snapshot, items });
    }
    const patch: HomeFeedPatch = {
      ...{ base_snapshot_id: presented, item_patches, pinned: this.#pinnedOf(account, presented) },
      ...{ entry_patch: this.#entriesOf(account), routine_filter_options_patch: this.#filtersOf(account) },
    };
    const isShown = (id: string) => items.has(id) && items.get(id)?.told !== 'remove';
    const [firstShown] = [...items.keys()].filter(isShown);
    const [first = firstShown] = present.keys();
    // The page keeps its order until it is read anew, but what comes first should be on top.
    const hasNews = first !== firstShown || ![...present.keys()].every(isShown);
    return { patch, hasNews, isEmpty: firstShown === undefined };
  }

  /** All that there is now as far down as the page has read. */
  async #readAgain({ last, ...snapshot }: Snapshot): Promise<Map<string, HomeFeedItem>> {
    const present = new Map<string, HomeFeedItem>();
    for (const { place, item } of this.#read(scopeOf(snapshot), TOP)) {
      if (last && comparePlaces(place, last) > 0) break;
      present.set(item.item_id, item);
      if (present.size % SLICE === 0) await nextTurn();
    }
    return present;
  }

  #read(scope: HomeScope, after: Place) {
    return readFeed(scope, after, this.#sources, (item) => this.#dismissals.has(scope.account, item));
  }

  /** The items that come next, and the place of the last one where there are more. */
  #page(scope: HomeScope, after: Place): { items: HomeFeedItem[]; last: Place | null } {
    const items: HomeFeedItem[] = [];
    let last: Place | null = null;
    for (const { place, item } of this.#read(scope, after)) {
      if (items.length === PAGE) return { items, last };
      items.push(item);
      last = place;
    }
    return { items, last: null };
  }

  #answer({ id, account, routine, zone, items: held }: Snapshot, items: readonly HomeFeedItem[], last: Place | null): HomeFeedSnapshot {
    const first = [...held.keys()].indexOf(items[0]?.item_id ?? '');
    return {
      ...(routine === null ? { filter: 'all' } : { filter: 'routine', routine_id: routine }),
      snapshot_id: id,
      items: items.map((item, place) => withCredential(item, id, first + place)),
      next_cursor: last && [id, last.time, last.source, last.id].join(' '),
      pinned: this.#pinnedOf(account, id),
      entries: this.#entriesOf(account),
      routine_filter_options: this.#filtersOf(account),
      generated_at: now(),
      feed_id: 'home',
      policy_version: '1',
      policy_timezone: zone,
      completeness: 'complete',
    };
  }

  #pinnedOf(account: number, snapshot: string): HomePinned {
    const reminders = this.reminders(account);
    if (reminders.length === 0) return { need_you: null, dismiss_scope: null, presentation_snapshot_id: null };
    const dismiss_scope = reminders.map(({ reminder_id }) => reminder_id).join(' ');
    return { need_you: reminders, dismiss_scope, presentation_snapshot_id: snapshot };
  }

  #entriesOf(account: number) {
    return { new_recaps: this.#sources.recaps.countUnread(account, MOST_COUNTED), routine_updates: null, routine_update_icons: null };
  }

  #filtersOf(account: number): HomeFilterOption[] {
    const found = this.#sources.routines.outputs.thatHaveTold(account);
    return found.map(({ id: routine_id, name }) => ({ routine_id, name, icon_url: null }));
  }
}
