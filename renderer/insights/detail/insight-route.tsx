import { type ReactNode, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { InsightFeedback } from '../../../common/insights.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { ChatMessageHandoffContext, type SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { useTextCorrection } from '../../content/correction/use-text-correction.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { createShareLink } from '../../server/share-links.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { DetailPageActions } from '../../ui/workspace/detail-page-actions.tsx';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { useHomeDetailHandoff, useHomeDetailShown } from '../../workspace/home-handoff.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { ShareActionMenu } from '../../workspace/page-state/share-action-menu.tsx';
import { InsightDetailView } from './insight-detail-view.tsx';
import type { CloseReason, FeedbackPhase } from './insight-feedback.tsx';
import styles from './insight-route.module.css';
import { type InsightDetailState, type InsightOrigin, useInsightDetailViewModel } from './use-insight-detail.ts';

/** The page of one insight. */
export function InsightPage({ detailTarget, onOpenRoute, onAskZelu }: WorkspacePageProps) {
  const handOff = useContext(ChatMessageHandoffContext);
  const insightId = detailTarget?.routeId === 'insight' ? detailTarget.insightId : undefined;
  return <InsightDetailRoute {...{ insightId, onOpenRoute, onAskZelu }} onSendChatMessage={(...message) => handOff?.(...message)} />;
}

export interface InsightDetailRouteProps extends Pick<WorkspacePageProps, 'onOpenRoute'>, Partial<Pick<WorkspacePageProps, 'onAskZelu'>> {
  insightId: string | undefined;
  onSendChatMessage: SendMessage;
}

/** Joins what an insight is read from with what can be done with it. */
export function InsightDetailRoute({ insightId, onOpenRoute, onSendChatMessage, onAskZelu }: InsightDetailRouteProps) {
  const { t } = useTranslation();
  const { enabled } = useServerRoute();
  const page = insightId ? ({ routeId: 'insight', insightId } as const) : undefined;
  const handoff = useHomeDetailHandoff(page);
  const { displayRevision: expectedDisplayRevision } = handoff?.insight ?? {};
  const origin = handoff?.insight?.origin as InsightOrigin | undefined;
  const insight = useInsightDetailViewModel({ enabled, insightId, expectedDisplayRevision, origin, onOpenRoute, onSendChatMessage });
  const { state, detail, title, properties, retry, onOpenSource, onOpenTopic, onWhatsNext } = insight;
  useWorkspaceContentTitle(page ?? null, title);
  useHomeDetailShown(handoff, state === 'ready');
  const { onSubmitCorrection } = useTextCorrection({
    getTarget: () => (insightId ? { kind: 'insight', insightId } : null),
    refresh: retry,
  });

  if (state !== 'ready' || !detail || !insightId) {
    return (
      <InsightDetailShell state={state}>
        {state === 'loading' ? (
          <RouteState text={t('forYou.insightDetail.loading')} busy />
        ) : (
          <RouteState text={t('forYou.insightDetail.loadFailed')} {...(state !== 'missing' && { onRetry: retry })} />
        )}
      </InsightDetailShell>
    );
  }

  const askMore =
    onAskZelu &&
    ((text: string, source: 'toolbar' | 'feedback' = 'feedback') => {
      const view = { page: 'insight_detail', snapshot: { insight_id: insightId } };
      onAskZelu(text, { refer: { quoted_text: detail.title.trim() || t('forYou.insights.itemLabel'), view } });
      trackEvent(ANALYTICS_EVENTS.INSIGHT_ASK_ZELU, { source, phase: 'prefilled', ...properties });
    });

  const createLink = async () => {
    trackEvent(ANALYTICS_EVENTS.USER_ACTIVE, { feature: 'insight', source: 'share' });
    return createShareLink({ type: 'insight', insight_id: insightId });
  };

  const onFeedback = async (reason: string, phase: FeedbackPhase) => {
    trackEvent(ANALYTICS_EVENTS.INSIGHT_FEEDBACK, { reason, phase, ...properties });
    if (phase === 'committed') await sendFeedback(insightId, reason as CloseReason);
  };

  return (
    <>
      <DetailPageActions
        share={
          <ShareActionMenu
            createLink={createLink}
            onResult={(action, outcome) => trackEvent(ANALYTICS_EVENTS.INSIGHT_SHARE_RESULT, { action, outcome, ...properties })}
          />
        }
        {...(askMore && { askZelu: { onClick: () => askMore('', 'toolbar') } })}
      />
      <InsightDetailShell>
        <InsightDetailView
          {...{ detail, onOpenSource, onOpenTopic, onWhatsNext, onFeedback, onSubmitCorrection }}
          {...(askMore && { onAskMore: (text) => askMore(text) })}
        />
      </InsightDetailShell>
    </>
  );
}

async function sendFeedback(insightId: string, reason: CloseReason): Promise<void> {
  const isSameUser = currentUser();
  const feedback: InsightFeedback = {
    client_event_id: crypto.randomUUID(),
    target: { type: 'insight', insight_id: insightId },
    feedback_kind: 'negative',
    reason_codes: [reason],
  };
  try {
    await zeluServerSdk.feedback.content(feedback);
  } catch (failure) {
    if (isSameUser()) notify.error(i18n.t('forYou.error.action'));
    throw failure;
  }
}

/** The frame of the page. A state fills it alone. */
export function InsightDetailShell({ state, children }: { state?: InsightDetailState; children: ReactNode }) {
  return <div className={styles.page}>{state ? children : <div className={styles.column}>{children}</div>}</div>;
}
