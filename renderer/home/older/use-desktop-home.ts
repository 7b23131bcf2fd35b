import { useEffect, useMemo } from 'react';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useForYouCalendar } from '../../agenda/use-agenda.ts';
import { correctHomeInsight, useCorrectionOverlay } from '../../content/correction/overlay.ts';
import { insightImpressionItem, reportInsightImpressions } from '../../insights/insight-impressions.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { routineUpdatesRevalidation } from '../../server/revalidation-options.ts';
import { mapDesktopInsights, mapDesktopRoutines, mapDesktopTasks } from './desktop-home.ts';
import { reportRoutineOutputImpressions, reportTaskSuggestionImpressions } from './impressions.ts';

const REFRESH_INTERVAL_MS = 5 * 60_000;

export const forYouDesktopHomeQuery = defineZeluQueryOperation('home.desktop', (timezone: string) =>
  zeluServerSdk.forYou.desktopHome({ timezone }),
);

export interface DesktopHomeOptions {
  readonly enabled: boolean;
  readonly timezone: string;
  readonly locale: string;
  readonly now: Date;
}

/** All that home without the feed shows. */
export function useForYouDesktopHome({ enabled, timezone, locale, now }: DesktopHomeOptions) {
  const { data, error, isLoading, mutate } = useZeluQuery(
    forYouDesktopHomeQuery,
    timezone,
    zeluQueryOptions({ enabled, cacheSettings: { refreshInterval: REFRESH_INTERVAL_MS }, revalidate: routineUpdatesRevalidation }),
  );
  const answer = enabled ? data : undefined;
  const loading = enabled && !answer && isLoading;
  const nowMs = now.getTime();
  const recentTasks = useMemo(() => mapDesktopTasks(answer, locale, nowMs), [answer, locale, nowMs]);
  const routines = useMemo(() => mapDesktopRoutines(answer, locale, nowMs), [answer, locale, nowMs]);
  const overlay = useCorrectionOverlay();
  const insights = useMemo(() => {
    const correctedAt = Date.now();
    return mapDesktopInsights(answer).map((insight) => correctHomeInsight(insight, overlay, correctedAt));
  }, [answer, overlay]);

  useEffect(() => {
    if (!answer) return;
    reportRoutineOutputImpressions(routines);
    reportTaskSuggestionImpressions(recentTasks);
  }, [answer, routines, recentTasks]);
  useEffect(() => {
    if (answer) {
      const items = insights.flatMap(({ id, type, isRead }) => insightImpressionItem({ id, type, read: isRead }) ?? []);
      reportInsightImpressions('for_you_home', items);
    }
  }, [answer, insights]);

  const hasFailed = (section: { readonly status: string } | undefined) =>
    enabled && !loading && (error !== undefined || section?.status === 'unavailable');
  const onRetryHome = () => void mutate().catch(() => {});
  return {
    ...{ recentTasks, insights, loading, onRetryHome },
    tasksFailed: hasFailed(answer?.tasks),
    insightsFailed: hasFailed(answer?.insights),
    routineUpdates: { routines, loading, failed: hasFailed(answer?.routine_updates), onRetry: onRetryHome },
    calendar: useForYouCalendar({ enabled, timezone, locale, now, homeAgenda: answer?.agenda, homeLoading: loading }),
  };
}

export type DesktopHomeModel = ReturnType<typeof useForYouDesktopHome>;
