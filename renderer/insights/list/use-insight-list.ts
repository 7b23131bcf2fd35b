import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { InsightCard, InsightListRequest } from '../../../common/insights.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { correctInsightCard, useCorrectionOverlay } from '../../content/correction/overlay.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { insightImpressionItem, reportInsightImpressions } from '../insight-impressions.ts';
import { insightTypeProperty } from '../insight-types.ts';
import { ALL_INSIGHT_TAB, type InsightListItem, insightListSections, insightListTabs, matchesInsightTab } from './insight-list.ts';

const insightListOperation = defineZeluQueryOperation('forYou.insightList', (request: InsightListRequest) =>
  zeluServerSdk.forYou.insightList(request),
);

export type InsightListStatus = 'loading' | 'failed' | 'ready';

interface InsightListOptions extends Pick<WorkspacePageProps, 'onOpenRoute'> {
  readonly enabled: boolean;
  readonly timezone: string;
}

/** All insights, those that are settled too. */
export function useInsightListViewModel({ enabled, timezone, onOpenRoute }: InsightListOptions) {
  const { i18n } = useTranslation();
  const [activeTab, onTabChange] = useState<string>(ALL_INSIGHT_TAB);
  const active = useInsights('active', enabled, timezone);
  const archived = useInsights('archived', enabled, timezone);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the labels are in the user's language
  const tabs = useMemo(() => insightListTabs(active.cards), [active.cards, i18n.language]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the labels are in the user's language
  const sections = useMemo(
    () => insightListSections(active.cards, archived.cards, activeTab),
    [active.cards, archived.cards, activeTab, i18n.language],
  );
  const visible = useMemo(
    () => [...active.cards, ...archived.cards].filter(matchesInsightTab(activeTab)),
    [active.cards, archived.cards, activeTab],
  );
  // Once the settled ones could not be read, the list waits for them no more.
  const loading = enabled && (active.isLoading || (archived.isLoading && !archived.hasFailed));
  // Without the settled ones, the list still says what is new.
  const status: InsightListStatus = loading ? 'loading' : active.hasFailed ? 'failed' : 'ready';

  useEffect(() => {
    if (!loading)
      reportInsightImpressions(
        'insight_list',
        visible.flatMap((card) => insightImpressionItem(card) ?? []),
      );
  }, [loading, visible]);

  const actions = useSteadyRecord({
    retry() {
      for (const { mutate } of [active, archived]) mutate().catch(() => {});
    },
    onOpenInsight({ id, type }: InsightListItem) {
      const card = visible.find((card) => card.id === id);
      trackEvent(ANALYTICS_EVENTS.FOR_YOU_ITEM_OPENED, {
        ...{ item_id: id, item_type: 'insight', section: 'insights', surface: 'insight_list' },
        ...insightTypeProperty(type),
        ...(card && { is_read: card.read }),
      });
      onOpenRoute({ routeId: 'insight', insightId: id });
    },
  });
  return { tabs, activeTab, onTabChange, sections, status, ...actions };
}

const NONE: readonly InsightCard[] = [];

/** With what the user has corrected a moment ago. */
function useInsights(status: InsightListRequest['status'], enabled: boolean, timezone: string) {
  const options = zeluQueryOptions({ enabled, cacheSettings: { revalidateOnFocus: false } });
  const { data, error, isLoading, mutate } = useZeluQuery(insightListOperation, { status, timezone }, options);
  const overlay = useCorrectionOverlay();
  const cards = useMemo(() => {
    const now = Date.now();
    return data?.items?.map((card) => correctInsightCard(card, overlay, now)) ?? NONE;
  }, [data, overlay]);
  return { cards, isLoading, hasFailed: data === undefined && error !== undefined, mutate };
}
