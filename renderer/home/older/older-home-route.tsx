import { useContext, useRef } from 'react';
import type { AgendaRecap } from '../../../common/calendar/agenda.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { cleanText } from '../../../common/loose-values.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { AgendaEvent } from '../../agenda/agenda-day.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import type { HomeInsight } from '../../insights/home-insight.ts';
import { insightTypeProperty } from '../../insights/insight-types.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { followExternalUrl } from '../../ui/links/external-links.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { useForYouGreeting } from '../greeting.ts';
import { useForYouLocalTime } from '../local-time.ts';
import { useMobileDownloadPromotion } from '../mobile/use-mobile-download-promotion.ts';
import { type MeetingPrepContext, trackMeetingPrepOpened } from '../preparation-reports.ts';
import { ForYouHomePage } from './older-home-page.tsx';
import { type DesktopHomeModel, useForYouDesktopHome } from './use-desktop-home.ts';

type OpenRoute = WorkspacePageProps['onOpenRoute'];

/** Home for accounts without the feed. */
export function LegacyForYouRoute({ onOpenRoute }: { onOpenRoute?: OpenRoute }) {
  const { enabled, timezone, locale, userinfo } = useServerRoute();
  const now = useForYouLocalTime();
  const promotion = useMobileDownloadPromotion(userinfo?.id);
  const { calendar, routineUpdates, ...home } = useForYouDesktopHome({ enabled, timezone, locale, now });
  const greeting = useForYouGreeting({ timezone, userName: userinfo?.nickname });
  const openings = useSteadyRecord(onOpenRoute ? openingsOf(onOpenRoute, home.recentTasks) : {});
  const { onOpenTask, onOpenInsight, onViewAllInsights, onOpenRoutine, onOpenResource } = openings;
  return (
    <ForYouHomePage
      {...{ greeting, now, ...home, onOpenTask, onOpenInsight, onViewAllInsights }}
      routineUpdates={{ ...routineUpdates, onOpenRoutine, onOpenResource, onOpenTask: openings.onOpenOutputTask, onOutputOpen }}
      calendar={{ ...calendar, ...useMeetingActions(calendar, onOpenRoute) }}
      mobileDownloadVisible={promotion.visible}
      onDismissMobileDownload={promotion.dismiss}
      onOpenAppStore={(url) => void followExternalUrl(url)}
    />
  );
}

const SURFACE = 'for_you_home';

interface Openings {
  onOpenTask(taskId: string): void;
  onOpenOutputTask(taskId: string): void;
  onOpenResource(resourceId: string): void;
  onOpenInsight(insight: HomeInsight): void;
  onViewAllInsights(): void;
  onOpenRoutine(routineId: string, outputDate?: string): void;
}

const openingsOf = (open: OpenRoute, tasks: DesktopHomeModel['recentTasks']): Partial<Openings> => ({
  onOpenTask(taskId) {
    const isSuggested = tasks.some(({ id, status }) => id === taskId && status === 'sugg');
    trackEvent(ANALYTICS_EVENTS.TASK_DETAIL_OPENED, { task_id: taskId, source: 'for_you', ...(isSuggested && { status: 'suggested' }) });
    open({ routeId: 'task', taskId });
  },
  onOpenOutputTask: (taskId) => open({ routeId: 'task', taskId }),
  onOpenResource: (resourceId) => open({ routeId: 'resource', resourceId }),
  onOpenInsight({ id, type, isRead }) {
    trackEvent(ANALYTICS_EVENTS.FOR_YOU_ITEM_OPENED, {
      ...{ item_id: id, item_type: 'insight', section: 'insights', surface: SURFACE, is_read: isRead },
      ...insightTypeProperty(type),
    });
    open({ routeId: 'insight', insightId: id });
  },
  onViewAllInsights() {
    trackEvent(ANALYTICS_EVENTS.FOR_YOU_VIEW_ALL_OPENED, { section: 'insights' });
    open({ routeId: 'insight-list' });
  },
  onOpenRoutine(sidekickId, outputDate) {
    if (!outputDate) trackEvent(ANALYTICS_EVENTS.ROUTINE_OPENED, { routine_id: sidekickId, source: SURFACE });
    open({ routeId: 'sidekick', sidekickId });
  },
});

const onOutputOpen = (routineId: string, outputId: string, target: string) =>
  trackEvent(ANALYTICS_EVENTS.ROUTINE_OUTPUT_OPENED, { routine_id: routineId, output_id: outputId, source: SURFACE, target_type: target });

const prepContext = ({ id, startsAt, endsAt }: AgendaEvent, documentId?: string): MeetingPrepContext => ({
  ...{ entry: SURFACE, documentId, occurrenceKey: id, startsAt, endsAt, openedAt: Date.now() },
});

/** What can be done with the meetings of the day that is shown. */
function useMeetingActions({ day, refresh }: DesktopHomeModel['calendar'], onOpenRoute: OpenRoute | undefined) {
  const onSendChatMessage = useContext(ChatMessageHandoffContext);
  const running = useRef(new Set<string>()).current;
  const eventOf = (eventId: string) => day.events.find(({ id }) => id === eventId);
  const recapOf = (eventId: string, index: number) => eventOf(eventId)?.recapTargets[index];

  const retryRecap = async (recap: AgendaRecap | undefined) => {
    if (!recap?.retryable || running.has(recap.object_id)) return;
    running.add(recap.object_id);
    try {
      const { status, failure_message } = await zeluServerSdk.chat.listeningRecapRetry(recap.listening_chat_id, recap.recap_id);
      if (status === 'failed') notify.error(cleanText(failure_message) || i18n.t('chat.card.listening.failed'));
      await refresh();
    } catch {
      notify.error(i18n.t('forYou.error.action'));
    } finally {
      running.delete(recap.object_id);
    }
  };

  return {
    onRetryRecap: (eventId: string, index: number) => void retryRecap(recapOf(eventId, index)),
    onPrepare: onSendChatMessage
      ? (eventId: string) => {
          const event = eventOf(eventId);
          if (!event?.prepareHandoff) return;
          const { text, hiddenText } = event.prepareHandoff;
          void trackMeetingPrepOpened('prepare', prepContext(event));
          onSendChatMessage(text, { ...(hiddenText && { hiddenText }), newSession: true });
        }
      : undefined,
    ...(onOpenRoute && {
      onOpenRecap(eventId: string, index: number) {
        const recap = recapOf(eventId, index);
        if (!recap) return;
        const { listening_chat_id: listeningChatId, recap_id: recapId } = recap;
        onOpenRoute({ routeId: 'recap', listeningChatId, ...(recapId && { recapId }) });
      },
      onOpenPrep(resourceId: string) {
        const event = day.events.find(({ prepResourceId }) => prepResourceId === resourceId);
        if (event) void trackMeetingPrepOpened('view_document', prepContext(event, resourceId));
        onOpenRoute({ routeId: 'resource', resourceId });
      },
    }),
  };
}
