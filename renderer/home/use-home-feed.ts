import { useCallback, useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { HomeCalendarMeeting } from '../../common/calendar/home-calendar.ts';
import { isEqual } from '../../common/equal.ts';
import type { HomeConfirmResult, HomeFeedSnapshot } from '../../common/home-feed.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { ChatMessageHandoffContext } from '../chat/runtime/use-chat-runtime.ts';
import { useListeningState } from '../listening/listening-state.ts';
import { requestListeningOverlay } from '../listening/overlay-requests.ts';
import { type SidebarListeningControl, useSidebarListeningControl } from '../listening/use-sidebar-listening-control.ts';
import type { SidekickList } from '../routines/models.ts';
import { useRoutineList } from '../routines/use-routine-list.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { useStore } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLasting } from '../use-lasting.ts';
import { useLatest } from '../use-latest.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import { useOptionalDeepLink } from '../workspace/links/deep-link-provider.tsx';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { HomeOpener } from './actions/opener.ts';
import { HomePageActions, type HomeSurroundings } from './actions/page-actions.ts';
import { homeFeedAvailabilityScope, recordHomeFeedAnswer, wasHomeFeedServed } from './availability.ts';
import { type CalendarSurroundings, HomeCalendarActions, isCalendarAction } from './calendar/calendar-actions.ts';
import { useDayCalendar } from './calendar/use-day-calendar.ts';
import { useHomeRoutineChatNavigation } from './chats/navigation-provider.tsx';
import { HomeFeedStore, homeFeedServer } from './feed/home-feed-store.ts';
import { presentHomeFeed } from './feed/present-home-feed.ts';
import { useForYouGreeting } from './greeting.ts';
import { presentHomeListening } from './listening-control-state.ts';
import { useForYouLocalTime } from './local-time.ts';
import { useMobileDownloadPromotion } from './mobile/use-mobile-download-promotion.ts';
import { useMyTodosOpener } from './my-todos-opener.ts';
import type { HomeFeedRow, HomePagination, HomeRoutine, HomeRoutineMetadata, OnHomeAction } from './records.ts';
import { useHomeRoutineConfirmation } from './suggestions/use-confirmation.ts';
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
  const followLink = useOptionalDeepLink();

  const [feed] = useState(() => new HomeFeedStore(homeFeedServer(timezone)));
  const value = useStore(feed);
  const { snapshot } = value;
  const visit = useHomeFeedVisit();
  useEffect(() => {
    if (snapshot && !value.disabled) visit?.update(snapshot);
  }, [visit, snapshot, value.disabled]);
  const { data: routineList } = useRoutineList();
  const filterOptions = snapshot?.routine_filter_options;
  const metadata = useMemo(() => toMetadata(routineList, filterOptions), [routineList, filterOptions]);

  const now = useForYouLocalTime().getTime();
  const isServed = enabled && snapshot !== null && !value.disabled;
  const isAwaited = enabled && snapshot === null && !value.error;
  const calendar = useDayCalendar({ enabled: isServed, isAwaited, timezone, locale, now });
  useHomeFeedChecks(feed, enabled, useLatest(calendar));

  const suggestion = useHomeRoutineConfirmation(feed, isServed);
  const onTurnedOn = ({ chat_id: chatId }: HomeConfirmResult) => {
    suggestion.close();
    onOpenRoute({ routeId: 'chat', chatId, chatType: 'routine_chat' });
  };
  const around = useLatest<HomeSurroundings>({
    ...{ onOpenRoute, onAskZelu, openMyTodos, listening, routines: metadata.routines },
    ...{ navigation: useHomeRoutineChatNavigation(), visit },
    control: calendar.reminder ? withMeeting(control, calendar.reminder) : control,
    onSendChatMessage: (...message) => onSendChatMessage?.(...message),
    onOpenListening: requestListeningOverlay,
    enableSuggestion: (itemId) => suggestion.enable(itemId, onTurnedOn),
    onOpenGuide: () => setGuideOpen(true),
    onDismissGuide: promotion.dismiss,
  });
  const [{ opener, actions }] = useState(() => {
    const opener = new HomeOpener(feed, around);
    return { opener, actions: new HomePageActions(feed, opener, around) };
  });
  useEffect(() => opener.close, [opener]);

  const aroundCalendar = useLatest<CalendarSurroundings>({
    ...{ timezone, calendar, open: (target) => opener.open(target), onConnectCalendar: () => followLink?.('zelu://settings/connectors') },
    onSendChatMessage: (...message) => onSendChatMessage?.(...message),
  });
  const [calendarActions] = useState(() => new HomeCalendarActions(feed, aroundCalendar));
  useEffect(() => calendarActions.cancel, [calendarActions]);
  const perform = useCallback<OnHomeAction>(
    (action) => {
      if (isCalendarAction(action)) void calendarActions.perform(action).catch(actions.reportError);
      else actions.perform(action);
    },
    [actions, calendarActions],
  );

  const greeting = useForYouGreeting({ timezone, userName: userinfo?.nickname });
  const presented = useMemo(() => presentHomeFeed(value, metadata, greeting, locale, now), [value, metadata, greeting, locale, now]);
  const rows = useKeptRows(presented.rows);
  const rail = useSteadyRecord({
    ...presented.rail,
    calendar: calendar.card,
    listening: useSteadyRecord(presentHomeListening(control, calendar.reminder, now)),
  });
  const hasBanner = promotion.visible && snapshot !== null;
  const state = useMemo(
    () => ({ ...presented, rail, rows: hasBanner ? [mobileBanner(), ...rows] : rows }),
    [presented, rail, rows, hasBanner],
  );

  return {
    state,
    pagination: usePagination(feed),
    perform,
    disabled: useIsDisabled(feed, enabled, homeFeedAvailabilityScope(agentBaseUrl, userinfo?.id)),
    suggestion: { store: suggestion.store, onClose: suggestion.close, onConfirmed: onTurnedOn },
    delivery: { delivery: useStore(opener), onVisible: opener.seen, onClose: opener.close, onArtifact: actions.openArtifact },
    guide: { open: isGuideOpen, onClose: () => setGuideOpen(false) },
  };
}

/** Starts listening for the meeting, unless a session waits to be resumed. */
const withMeeting = (control: SidebarListeningControl, { occurrence_id }: HomeCalendarMeeting): SidebarListeningControl => ({
  ...control,
  start: () => (control.model.type === 'start' && control.model.resume ? control.start() : control.startMeeting(occurrence_id)),
});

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

/** The first feed of a new account comes within a moment, and what takes its place shouldn't flash up before it. */
const FIRST_SNAPSHOT_MS = 300;

/** Whether this account has no feed here, as far as is known. */
function useIsDisabled(feed: HomeFeedStore, enabled: boolean, scope: string): boolean {
  const { snapshot, disabled } = useStore(feed);
  const [wasServed] = useState(() => wasHomeFeedServed(scope));
  const isServed = snapshot !== null;
  useEffect(() => {
    if (disabled || isServed) recordHomeFeedAnswer(scope, !disabled);
  }, [scope, disabled, isServed]);
  const isMissing = useLasting(enabled && !wasServed && !isServed, FIRST_SNAPSHOT_MS);
  return disabled || (isMissing && !isServed);
}
