import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { InsightDetailRequest, InsightTopic } from '../../../common/insights.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { openExternalReference } from '../../ui/links/open-link.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { resolveLoadStatus } from '../../workspace/page-state/load-status.ts';
import { insightTypeProperty } from '../insight-types.ts';
import { useInsightDetailExit } from './detail-visit.ts';
import { FALLBACK_ACTION_ID_PREFIX, type InsightDetailModel, mapInsightDetail } from './insight-detail.ts';
import { type InsightSourceView, resolveInsightSourceTarget, sourceKind } from './insight-sources.ts';

/** One insight as its page shows it, and what can be opened from it. */

const insightDetailOperation = defineZeluQueryOperation('forYou.insightDetail', (request: InsightDetailRequest) =>
  zeluServerSdk.forYou.insightDetail(request),
);

/** What tells the analytics from where the insight was opened. */
export type InsightOrigin = Readonly<Record<string, string | number | boolean>>;

export type InsightDetailState = 'missing' | 'loading' | 'failed' | 'ready';

interface InsightDetailOptions {
  readonly enabled: boolean;
  readonly insightId: string | undefined;
  /** What the user has pressed on showed this revision. */
  readonly expectedDisplayRevision: number | undefined;
  readonly origin: InsightOrigin | undefined;
  readonly onOpenRoute: WorkspacePageProps['onOpenRoute'];
  readonly onSendChatMessage: SendMessage;
}

export function useInsightDetailViewModel(options: InsightDetailOptions) {
  const { enabled, insightId, expectedDisplayRevision, origin, onOpenRoute, onSendChatMessage } = options;
  const { i18n } = useTranslation();
  const isAsked = enabled && Boolean(insightId);
  const request = useMemo<InsightDetailRequest>(
    () => ({ insight_id: insightId ?? '', ...(expectedDisplayRevision !== undefined && { read_mode: 'explicit' }) }),
    [insightId, expectedDisplayRevision],
  );
  const cacheSettings = { revalidateOnFocus: false, keepPreviousData: false };
  const query = useZeluQuery(insightDetailOperation, request, zeluQueryOptions({ enabled: isAsked, cacheSettings }));
  const { data: answer, isValidating, mutate } = query;

  // Once the user has seen the insight, or asks for it again, a newer text of it is welcome.
  const [acceptedId, accept] = useState<string>();
  const isExpected = expectedDisplayRevision === undefined || answer?.display_revision === expectedDisplayRevision;
  const isAccepted = answer !== undefined && (isExpected || acceptedId === insightId);
  if (isAccepted && acceptedId !== insightId) accept(insightId);

  // biome-ignore lint/correctness/useExhaustiveDependencies: its labels are in the user's language
  const mapped = useMemo(() => (answer && isAccepted ? mapInsightDetail(answer) : undefined), [answer, isAccepted, i18n.language]);

  const state = ((): InsightDetailState => {
    if (!insightId) return 'missing';
    if (mapped) return 'ready';
    // An older answer may be at hand while the new one is on its way.
    if (answer) return isValidating ? 'loading' : 'failed';
    const status = resolveLoadStatus(isAsked, query, { whenDisabled: 'unavailable' });
    return status === 'loading' || status === 'unavailable' ? 'loading' : 'failed';
  })();

  const shown = mapped && answer;
  const type = insightTypeProperty(shown?.type);
  const properties = shown ? { insight_id: shown.id, ...type, ...origin } : insightId ? { insight_id: insightId, ...origin } : undefined;
  useInsightDetailExit(insightId, properties);

  const viewedId = useRef<string>(undefined);
  useEffect(() => {
    if (!shown || shown.id === viewedId.current) return;
    viewedId.current = shown.id;
    trackEvent(ANALYTICS_EVENTS.INSIGHT_VIEWED, { insight_id: shown.id, ...type, surface: 'insight_detail', ...origin });
  });

  const actions = useSteadyRecord({
    retry() {
      accept(insightId);
      mutate().catch(() => {});
    },
    onOpenSource(source: InsightSourceView) {
      const target = resolveInsightSourceTarget(source);
      if (!target) return;
      const kind = sourceKind(source.type);
      if (shown && kind !== 'unknown') trackEvent(ANALYTICS_EVENTS.INSIGHT_SOURCE_OPENED, { source_type: kind, ...properties });
      if (target.kind === 'external') openExternalReference(target.url);
      else onOpenRoute(target.target);
    },
    onOpenTopic: ({ id }: InsightTopic) => onOpenRoute({ routeId: 'memory.topic', topicId: id }),
    onWhatsNext({ id }: InsightDetailModel['nextActions'][number]) {
      if (shown) {
        trackEvent(ANALYTICS_EVENTS.INSIGHT_ACTION, {
          ...{ insight_id: shown.id, ...type },
          action_index: mapped.detail.nextActions.findIndex((action) => action.id === id),
          is_fallback_action: id.startsWith(FALLBACK_ACTION_ID_PREFIX),
          action_id: analyticsActionId(id),
          ...origin,
        });
      }
      const handoff = mapped?.handoffs.get(id);
      if (handoff) onSendChatMessage(handoff.text, handoff.options);
    },
  });
  return { state, detail: mapped?.detail, title: answer?.title, properties, ...actions };
}

/** What isn't written like an id could be a text about the user. */
const analyticsActionId = (id: string) => (/^[\w:.-]{1,64}$/.test(id) ? id : 'other');
