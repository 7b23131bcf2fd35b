import { useCallback, useEffect, useRef } from 'react';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';

/** What the user does with a recap, as reports name it. */
export type RecapAction =
  | { readonly action: 'share' | 'ask_zelu' | 'next_step_to_zelu' | 'open_topic' | 'open_task' }
  | { readonly action: 'switch_tab'; readonly tab: string }
  | { readonly action: 'save_todo'; readonly todo_id: string };

export type TrackRecapAction = (action: RecapAction) => void;

export interface RecapAnalyticsOptions {
  readonly listeningChatId: number | null;
  readonly recapId?: string | undefined;
  /** From where the recap was opened. */
  readonly source?: string | undefined;
}

/** Reports that a recap was viewed, once for each place that it was opened from, and what the user does with it. */
export function useRecapAnalytics({ listeningChatId, recapId = 'session', source = 'unknown' }: RecapAnalyticsOptions): {
  readonly trackRecapAction: TrackRecapAction;
} {
  const reported = useRef('');
  useEffect(() => {
    const view = [listeningChatId, recapId, source].join(':');
    if (listeningChatId === null || reported.current === view) return;
    reported.current = view;
    trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_VIEWED, { chat_id: String(listeningChatId), source });
  }, [listeningChatId, recapId, source]);

  const trackRecapAction = useCallback<TrackRecapAction>(
    (action) => {
      if (listeningChatId !== null) trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_ACTION, { chat_id: String(listeningChatId), ...action });
    },
    [listeningChatId],
  );
  return { trackRecapAction };
}
