import { isEqual } from '../../../common/equal.ts';
import type { HomeEntries, HomeFeedItem, HomeFeedPatch, HomeFeedSnapshot, HomeItemPatch, HomePinned } from '../../../common/home-feed.ts';
import type { HomeFeedValue } from '../records.ts';

/** What the server tells of changes, worked into the list that is shown. */

const NO_PINNED: HomePinned = { need_you: null, dismiss_scope: null, presentation_snapshot_id: null };
const NO_ENTRIES: HomeEntries = { new_recaps: null, routine_updates: null, routine_update_icons: null };

export const baselinesOf = (items: readonly HomeFeedItem[]) => new Map(items.map((item) => [item.item_id, item.content_revision]));

/** Whatever hasn't changed stays the same object. A patch for another list changes nothing. */
export function applyHomePatch(value: HomeFeedValue, patch: HomeFeedPatch): HomeFeedValue {
  const { snapshot } = value;
  if (snapshot?.snapshot_id !== patch.base_snapshot_id) return value;
  const presentations = new Map(value.presentations);
  const baselines = new Map(value.baselines ?? baselinesOf(snapshot.items));
  const items = new Map(snapshot.items.map((item) => [item.item_id, item]));
  for (const change of patch.item_patches) {
    const { item_id, expected_content_revision } = change;
    const item = items.get(item_id);
    if (!item || ![item.content_revision, baselines.get(item_id)].includes(expected_content_revision)) continue;
    if (change.kind === 'remove') {
      for (const map of [items, presentations, baselines]) map.delete(item_id);
    } else {
      items.set(item_id, patchedItem(item, change));
      if (change.kind === 'presentation') presentations.set(item_id, change.presentation_snapshot_id);
    }
  }
  return { ...value, snapshot: patchedSnapshot(snapshot, [...items.values()], patch), presentations, baselines };
}

function patchedItem(item: HomeFeedItem, change: Exclude<HomeItemPatch, { kind: 'remove' }>): HomeFeedItem {
  if (change.kind === 'presentation') return keepEqual(item, change.item);
  const { read_state, read_at, unread_delivery_count } = change;
  const marks = { read_state, read_at, ...('unread_delivery_count' in change && { unread_delivery_count }) };
  return keepEqual(item, { ...item, ...marks } as HomeFeedItem);
}

function patchedSnapshot(snapshot: HomeFeedSnapshot, items: readonly HomeFeedItem[], patch: HomeFeedPatch): HomeFeedSnapshot {
  const isSameList = items.length === snapshot.items.length && items.every((item, index) => item === snapshot.items[index]);
  const { pinned, entry_patch, routine_filter_options_patch } = patch;
  return keepEqual(snapshot, {
    ...snapshot,
    items: isSameList ? snapshot.items : items,
    // A null empties, and only an absent key leaves things as they are.
    ...(pinned !== undefined && { pinned: pinned ?? NO_PINNED }),
    ...(entry_patch !== undefined && { entries: entry_patch ? { ...snapshot.entries, ...entry_patch } : NO_ENTRIES }),
    ...(routine_filter_options_patch !== undefined && { routine_filter_options: routine_filter_options_patch }),
  });
}

const keepEqual = <T>(last: T, next: T): T => (isEqual(last, next) ? last : next);
