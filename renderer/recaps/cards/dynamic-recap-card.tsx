import { useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { type DynamicCardProps, QueriedCard } from '../../content/cards/dynamic/queried-card.tsx';
import {
  CARD_QUERY_SETTINGS,
  useRevalidateOnDwell,
  useVisibleCardRevalidation,
  useVisiblePolling,
} from '../../content/cards/dynamic/refresh.ts';
import type { ListeningRecapRef } from '../../content/cards/model/card-references.ts';
import { type ListeningRecapCardView, listeningRecapCardVM } from '../../content/cards/model/listening-recap-card.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import {
  listeningRecapEventMatches,
  listeningSummaryEventMatches,
  terminalListeningRecapEventMatches,
} from '../../server/revalidation-options.ts';
import { useLatest } from '../../use-latest.ts';
import styles from './recap-card.module.css';
import type { RecapShell } from './recap-data.ts';
import { listeningRecapDetailData, recapRequest } from './recap-request.ts';
import { useRetryGrace } from './retry-grace.ts';

/** The recap of a listening, or of one part of it, which is followed while it is being made. */

const LISTENING_RECAP_POLL_INTERVAL_MS = 5000;
const LISTENING_RECAP_POLL_MAX_DURATION_MS = 10 * 60_000;
const SEGMENT_PHASES = ['awaiting_confirmation', 'validating', 'generating', 'failed', 'committed', 'cancelled', 'rejected'];
const RUNNING_SEGMENT_PHASES = ['awaiting_confirmation', 'validating', 'generating'];

// What was reported, for as long as the page lives

const generated = new Set<number>();
const viewed = new Set<string>();

export function reportListeningRecapGenerated(listeningChatId: number, contentState: string, shell?: RecapShell): void {
  if (generated.has(listeningChatId)) return;
  generated.add(listeningChatId);
  trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_GENERATED, {
    chat_id: String(listeningChatId),
    content_state: contentState,
    topic_count: shell?.topics.length ?? 0,
    todo_count: shell?.todos.length ?? 0,
    ...(shell && { duration_minutes: shell.duration_minutes }),
  });
}

type Refetch = () => Promise<unknown>;

// The user's return to the window, heard once for all cards

const focused = new Set<{ readonly current: Refetch }>();
const readFocused = () => {
  for (const { current } of focused) void current().catch(() => {});
};

/** Reads what is in view when the user comes back. A long chat must not ask for each of its recaps. */
export function useRecapFocusRefresh(refetch: Refetch, visible: boolean): void {
  const latest = useLatest(refetch);
  useEffect(() => {
    if (!visible) return;
    if (focused.size === 0) window.addEventListener('focus', readFocused);
    focused.add(latest);
    return () => {
      focused.delete(latest);
      if (focused.size === 0) window.removeEventListener('focus', readFocused);
    };
  }, [visible, latest]);
}

/** Asks again while a session's recap is being made. Time out of sight counts too. */
export function useProcessingSessionRecapPolling(refetch: Refetch, processing: boolean, visible: boolean, onDeadline: () => void): void {
  const latest = useLatest({ refetch, onDeadline });
  const deadline = useRef(0);
  useEffect(() => {
    if (!processing) deadline.current = 0;
    else deadline.current ||= Date.now() + LISTENING_RECAP_POLL_MAX_DURATION_MS;
  }, [processing]);
  useEffect(() => {
    if (!processing || !visible) return;
    const timer = setInterval(() => {
      if (Date.now() < deadline.current) return void latest.current.refetch().catch(() => {});
      clearInterval(timer);
      latest.current.onDeadline();
    }, LISTENING_RECAP_POLL_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [processing, visible, latest]);
}

export function useDynamicListeningRecapCard(
  recapRef: ListeningRecapRef,
  {
    dwelled,
    visible,
    claimPendingListeningRecapRefresh: claim,
  }: Pick<DynamicCardProps, 'dwelled' | 'visible' | 'claimPendingListeningRecapRefresh'>,
) {
  const { listeningChatId, recapId, isArtifact = false } = recapRef;
  const isSession = !recapId;
  const matches = listeningRecapEventMatches(listeningChatId, recapId);
  const tellsOfResult = listeningSummaryEventMatches(listeningChatId, recapId);
  const { options, bindMutate } = useVisibleCardRevalidation(
    (keys) => {
      if (tellsOfResult(keys)) endGrace();
      return matches(keys);
    },
    visible,
    isSession ? terminalListeningRecapEventMatches(listeningChatId) : undefined,
  );
  const { data, error, mutate } = useZeluQuery(
    listeningRecapDetailData,
    recapRequest(recapRef),
    zeluQueryOptions({ cacheSettings: CARD_QUERY_SETTINGS, revalidate: options }),
  );
  useLayoutEffect(() => bindMutate(mutate), [bindMutate, mutate]);
  const claimOnce = useCallback(() => isSession && (claim?.(listeningChatId) ?? false), [isSession, claim, listeningChatId]);
  useRevalidateOnDwell(mutate, dwelled, claimOnce);
  useRecapFocusRefresh(mutate, visible);

  const latest = data?.shell;
  const [shell, endGrace] = useRetryGrace(latest);
  const props = useMemo(() => shell && { view: listeningRecapCardVM({ shell }, isArtifact) }, [shell, isArtifact]);
  useEffect(() => {
    if (!isSession || !latest || latest.status === 'processing') return;
    reportListeningRecapGenerated(listeningChatId, latest.status === 'failed' ? 'failed' : latest.content_state, latest);
  }, [isSession, listeningChatId, latest]);
  useProcessingSessionRecapPolling(mutate, isSession && shell?.status === 'processing', visible, () =>
    reportListeningRecapGenerated(listeningChatId, 'timeout', latest),
  );
  useVisiblePolling(mutate, visible && RUNNING_SEGMENT_PHASES.includes(shell?.episode_recap_status ?? ''));
  return { props, queryError: error, hasReason: Boolean(shell?.episode_recap_reason) };
}

/** Where a segment's recap stands, for reports. */
function segmentState(view: ListeningRecapCardView | undefined): string | undefined {
  switch (view?.kind) {
    case 'ready':
      return view.isEpisode ? 'ready' : undefined;
    case 'episode-receipt':
      return 'committed';
    case 'episode-interaction':
      return SEGMENT_PHASES.find((phase) => phase === view.phase.replace('-', '_'));
    case 'episode-artifact':
      return view.phase;
    default:
      return undefined;
  }
}

export function DynamicListeningRecapCard({ recapRef, ...props }: DynamicCardProps & { recapRef: ListeningRecapRef }) {
  const { listeningChatId, recapId, isArtifact } = recapRef;
  const { cardId } = props.card;
  const { hasReason, ...data } = useDynamicListeningRecapCard(recapRef, props);
  const state = segmentState(data.props?.view);
  useEffect(() => {
    const surface = isArtifact ? 'episode_artifact_card' : 'episode_interaction_card';
    const key = [listeningChatId, cardId, surface, state].join(' ');
    if (!state || viewed.has(key)) return;
    viewed.add(key);
    trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_CARD_VIEWED, {
      chat_id: String(listeningChatId),
      card_id: cardId,
      ...(recapId && { recap_id: recapId }),
      surface,
      state,
      exposure_method: 'rendered',
      has_reason: hasReason,
    });
  }, [listeningChatId, recapId, isArtifact, cardId, state, hasReason]);
  const card = <QueriedCard {...props} {...data} type="ListeningRecapCard" />;
  // What stands below a session's recap stays where it is when that has come.
  return recapId || data.props || data.queryError ? card : <div className={styles.loading}>{card}</div>;
}
