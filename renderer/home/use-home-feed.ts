import { useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { isEqual } from '../../common/equal.ts';
import type { HomeFeedSnapshot } from '../../common/home-feed.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { ChatMessageHandoffContext } from '../chat/runtime/use-chat-runtime.ts';
import { useListeningState } from '../listening/listening-state.ts';
import { requestListeningOverlay } from '../listening/overlay-requests.ts';
import { useSidebarListeningControl } from '../listening/use-sidebar-listening-control.ts';
import type { SidekickList } from '../routines/models.ts';
import { useRoutineList } from '../routines/use-routine-list.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { useStore } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { HomeOpener } from './actions/opener.ts';
import { HomePageActions, type HomeSurroundings } from './actions/page-actions.ts';
import { homeFeedAvailabilityScope, recordHomeFeedAnswer, wasHomeFeedServed } from './availability.ts';
import { useHomeRoutineChatNavigation } from './chats/navigation-provider.tsx';
import { HomeFeedStore } from './feed/home-feed-store.ts';
import { presentHomeFeed } from './feed/present-home-feed.ts';
import { useForYouGreeting } from './greeting.ts';
import { presentHomeListening } from './listening-control-state.ts';
import { useForYouLocalTime } from './local-time.ts';
import { useMobileDownloadPromotion } from './mobile/use-mobile-download-promotion.ts';
import { useMyTodosOpener } from './my-todos-opener.ts';
import type { HomeFeedRow, HomePagination, HomeRoutine, HomeRoutineMetadata } from './records.ts';
import { useHomeFeedChecks } from './use-checks.ts';
import { useHomeFeedVisit } from './visit/visit-boundary.tsx';

/** Joins what the home page is drawn from with what can be done on it. */
export function useHomeFeedViewModel({ onOpenRoute, onAskZelu }: Pick<WorkspacePageProps, 'onOpenRoute' | 'onAskZelu'>) {
  const { enabled, agentBaseUrl, timezone, locale, userinfo } = useServerRoute();
  const onSendChatMessage = useContext(ChatMessageHandoffContext);
  const control = useSidebarListeningControl(requestListeningOverlay);
  const listening = useListeningState();
  const openMyTodos = useMyTodosOpener(onOpenRoute);
  const promotion = useMobileDownloadPromotion(userinfo?.id);
  const [isGuideOpen, setGuideOpen] = useState(false);

  const [feed] = useState(() => new HomeFeedStore());
  useHomeFeedChecks(feed, enabled);
  const value = useStore(feed);
  const { snapshot } = value;
  const visit = useHomeFeedVisit();
  useEffect(() => {
    if (snapshot && !value.disabled) visit?.update(snapshot);
  }, [visit, snapshot, value.disabled]);
  const { data: routineList } = useRoutineList();
  const filterOptions = snapshot?.routine_filter_options;
  const metadata = useMemo(() => toMetadata(routineList, filterOptions), [routineList, filterOptions]);

  const around = useLatest<HomeSurroundings>({
    ...{ onOpenRoute, onAskZelu, control, listening, routines: metadata.routines },
    ...{ navigation: useHomeRoutineChatNavigation(), visit },
    onSendChatMessage: (...message) => onSendChatMessage?.(...message),
    onOpenListening: requestListeningOverlay,
    openMyTodos,
    onOpenGuide: () => setGuideOpen(true),
    onDismissGuide: promotion.dismiss,
  });
  const [{ opener, actions }] = useState(() => {
    const opener = new HomeOpener(feed, around);
    return { opener, actions: new HomePageActions(feed, opener, around) };
  });
  useEffect(() => opener.close, [opener]);

  const greeting = useForYouGreeting({ timezone, userName: userinfo?.nickname });
  const now = useForYouLocalTime().getTime();
  const presented = useMemo(() => presentHomeFeed(value, metadata, greeting, locale, now), [value, metadata, greeting, locale, now]);
  const rows = useKeptRows(presented.rows);
  const rail = useSteadyRecord({ ...presented.rail, listening: useSteadyRecord(presentHomeListening(control)) });
  const hasBanner = promotion.visible && snapshot !== null;
  const state = useMemo(
    () => ({ ...presented, rail, rows: hasBanner ? [mobileBanner(), ...rows] : rows }),
    [presented, rail, rows, hasBanner],
  );

  return {
    state,
    pagination: usePagination(feed),
    perform: actions.perform,
    disabled: useIsDisabled(feed, homeFeedAvailabilityScope(agentBaseUrl, userinfo?.id)),
    delivery: { delivery: useStore(opener), onVisible: opener.seen, onClose: opener.close, onArtifact: actions.openArtifact },
    guide: { open: isGuideOpen, onClose: () => setGuideOpen(false) },
  };
}

/** Routines as filters name them, else as the list of routines does. */
function toMetadata(list: SidekickList | undefined, options: HomeFeedSnapshot['routine_filter_options'] = null): HomeRoutineMetadata {
  const routines = new Map<string, HomeRoutine>();
  for (const { id, name, icon, iconUrl } of list?.sidekicks ?? []) routines.set(id, { routine_id: id, name, icon, icon_url: iconUrl });
  for (const { routine_id, name, icon_url } of options ?? []) {
    const known = routines.get(routine_id);
    routines.set(routine_id, { ...known, routine_id, name, icon_url: icon_url || known?.icon_url });
  }
  return { routines, images: new Map() };
}

/** A row that says the same as before stays the same, and isn't drawn again. */
function useKeptRows(rows: readonly HomeFeedRow[]): readonly HomeFeedRow[] {
  const last = useRef<ReadonlyMap<string, HomeFeedRow>>(new Map());
  const kept = useMemo(
    () =>
      rows.map((row) => {
        const before = last.current.get(row.key);
        return before && isEqual(before, row) ? before : row;
      }),
    [rows],
  );
  useLayoutEffect(() => {
    last.current = new Map(kept.map((row) => [row.key, row]));
  }, [kept]);
  return kept;
}

const mobileBanner = (): HomeFeedRow => ({
  kind: 'banner',
  key: 'banner:mobile-download',
  banner: {
    id: 'mobile-download',
    caption: `${i18n.t('app.name')} · ${i18n.t('forYou.feed.bannerMobile')}`,
    title: i18n.t('forYou.mobile.getZelu'),
    platform: 'iOS',
    message: i18n.t('forYou.mobile.description'),
    actionTitle: i18n.t('forYou.mobile.download'),
    dismissLabel: i18n.t('forYou.mobile.dismiss'),
  },
});

function usePagination(feed: HomeFeedStore): HomePagination | undefined {
  const { snapshot, paging, loading } = useStore(feed);
  /** The list that could not be read on. */
  const [failedList, setFailedList] = useState<string>();
  if (!snapshot?.next_cursor) return undefined;
  const { snapshot_id } = snapshot;
  return {
    // While the list is read anew, it can't be read on. The end that the user has come to meanwhile is looked at afterwards.
    loading: paging || loading,
    failed: failedList === snapshot_id,
    title: i18n.t('forYou.feed.loadMore'),
    retryTitle: i18n.t('forYou.feed.retry'),
    async onNext() {
      setFailedList(undefined);
      if ((await feed.nextPage()) !== 'failed') return;
      setFailedList(snapshot_id);
      notify.error(i18n.t('forYou.feed.loadFailed'), { id: 'home' });
    },
  };
}

/** Whether this account has no feed here, as far as is known. */
function useIsDisabled(feed: HomeFeedStore, scope: string): boolean {
  const { snapshot, disabled, error } = useStore(feed);
  const [wasServed] = useState(() => wasHomeFeedServed(scope));
  const isServed = snapshot !== null;
  useEffect(() => {
    if (disabled || isServed) recordHomeFeedAnswer(scope, !disabled);
  }, [scope, disabled, isServed]);
  return disabled || (!wasServed && !isServed && !error);
}
