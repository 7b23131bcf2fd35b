import type { HomeFeedItem, HomeFeedSnapshot, HomeRecommendationsItem } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type {
  HomeFeedFilter,
  HomeFeedPageState,
  HomeFeedRail,
  HomeFeedRow,
  HomeFeedStatus,
  HomeFeedValue,
  HomeItemMenu,
  HomePinnedBar,
  HomeRoutineMetadata,
} from '../records.ts';
import { routineFace } from './artifact-content.ts';
import { contentItem } from './content-item.ts';
import { homeFailureReason } from './failures.ts';
import { homeSelectedFilterId } from './home-feed-store.ts';

type PresentedValue = Pick<HomeFeedValue, 'snapshot' | 'loading' | 'error' | 'hasNewContent' | 'scrollResetId' | 'confirmingSuggestions'>;

/** What the home page shows of the feed as it is known. */
export function presentHomeFeed(
  value: PresentedValue,
  metadata: HomeRoutineMetadata,
  greeting: string,
  locale: string,
  now: number,
): HomeFeedPageState {
  const { snapshot, loading, error, hasNewContent, scrollResetId, confirmingSuggestions } = value;
  const timezone = snapshot?.policy_timezone || 'UTC';
  const rows = (snapshot?.items ?? []).flatMap((item): HomeFeedRow | [] => {
    if (item.kind === 'routine_library') return [];
    if (item.kind === 'recommendations') return suggestionsRow(item, confirmingSuggestions);
    return { key: item.item_id, kind: 'item', item: contentItem(item, metadata, locale, now, timezone) };
  });
  // An old list can't be read on, though there is more.
  const hasEnded = snapshot && rows.length > 0 && !snapshot.next_cursor && homeFailureReason(error) !== 'snapshot_expired';
  return {
    visibilityRevision: visibilityRevision(snapshot?.items ?? []),
    greeting,
    scrollResetId,
    filter: presentFilter(snapshot, metadata),
    status: rows.length > 0 ? null : presentStatus(value),
    pinned: snapshot && presentPinned(snapshot),
    newContentTitle: hasNewContent ? i18n.t('forYou.feed.newContent') : null,
    newContentLoading: hasNewContent && loading,
    endTitle: hasEnded ? i18n.t('forYou.feed.noMore') : null,
    rows,
    rail: presentRail(snapshot),
    menu: presentMenu(),
  };
}

/** Names what is shown and in which order, whatever the items say. */
function visibilityRevision(items: readonly HomeFeedItem[]): string {
  const identity = ({ item_id, analytics }: Pick<HomeFeedItem, 'item_id' | 'analytics'>) => [
    item_id,
    analytics?.candidate_id ?? null,
    analytics?.candidate_version ?? null,
  ];
  return JSON.stringify(items.map((item) => [...identity(item), ...('children' in item ? item.children.map(identity) : [])]));
}

function suggestionsRow(item: HomeRecommendationsItem, confirming: ReadonlySet<string> | undefined): HomeFeedRow | [] {
  const suggestions = item.children
    .filter(({ kind }) => kind === 'routine')
    .map(({ item_id, title, reason }) => ({
      id: item_id,
      kind: 'routine' as const,
      title,
      reason: reason ?? '',
      caption: i18n.t('forYou.feed.routine'),
      actionTitle: i18n.t('forYou.feed.enable'),
      isWorking: confirming?.has(item_id) ?? false,
    }));
  if (suggestions.length === 0) return [];
  return { key: item.item_id, kind: 'suggestions', block: { id: item.item_id, title: i18n.t('forYou.feed.suggestions'), suggestions } };
}

function presentFilter(snapshot: HomeFeedSnapshot | null, { routines }: HomeRoutineMetadata): HomeFeedFilter {
  const selectedId = homeSelectedFilterId(snapshot);
  const offered = (snapshot?.routine_filter_options ?? []).map(({ routine_id, name, icon_url }) => {
    const routine = routines.get(routine_id);
    return { id: routine_id, title: name, ...routineFace(icon_url || routine?.icon_url, routine?.icon) };
  });
  const options = [{ id: 'all', title: i18n.t('forYou.feed.all') }, ...offered];
  // The server may offer the chosen one no longer.
  if (!options.some(({ id }) => id === selectedId))
    options.push({ id: selectedId, title: routines.get(selectedId)?.name || i18n.t('forYou.feed.routine') });
  return { selectedId, options, routinesTitle: i18n.t('navigation.primary.sidekick.label') };
}

/** For a list without rows. */
function presentStatus({ snapshot, loading, error }: PresentedValue): HomeFeedStatus {
  if (snapshot) {
    const message = snapshot.completeness === 'partial' ? i18n.t('forYou.feed.partial') : '';
    return { kind: 'empty', title: i18n.t('forYou.feed.empty'), message };
  }
  if (loading || !error) return { kind: 'loading' };
  return { kind: 'failed', title: i18n.t('forYou.feed.loadFailed'), retryTitle: i18n.t('forYou.feed.retry') };
}

function presentPinned({ pinned }: HomeFeedSnapshot): HomePinnedBar | null {
  const reminders = pinned.need_you ?? [];
  const [first] = reminders;
  if (!first) return null;
  return {
    id: pinned.dismiss_scope ?? first.reminder_id,
    title: i18n.t('forYou.feed.needYou'),
    actionTitle: i18n.t('common.viewAll'),
    dismissLabel: i18n.t('forYou.feed.dismissAll'),
    items: reminders.map(({ reminder_id, title }) => ({ id: reminder_id, title })),
  };
}

const presentRail = (snapshot: HomeFeedSnapshot | null): HomeFeedRail => ({
  startListeningTitle: i18n.t('forYou.feed.startListening'),
  calendarTitle: i18n.t('forYou.feed.calendar'),
  calendarDetail: null,
  hasUnreadRecaps: (snapshot?.entries.new_recaps ?? 0) > 0,
});

const presentMenu = (): HomeItemMenu => ({
  label: i18n.t('forYou.feed.options'),
  remove: i18n.t('forYou.feed.remove'),
  markAllRead: i18n.t('forYou.feed.markAllRead'),
});
