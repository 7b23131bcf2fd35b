import { type ReactNode, useCallback, useContext, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import { ChatCardHostContext } from '../../content/cards/card-host.ts';
import { useChatCardHostController } from '../../content/cards/host/chat-card-host.ts';
import { useTextCorrection } from '../../content/correction/use-text-correction.ts';
import { useListeningArtifacts } from '../../listening/outputs/use-listening-artifacts.ts';
import type { TimelineCaptureVM } from '../../listening/timeline/timeline-rows.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import type { RouteDetailTarget } from '../../shell/navigation/targets.ts';
import { useWorkspaceContentTitle } from '../../shell/workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../shell/workspace/route-view.tsx';
import { TaskCreateDialog } from '../../tasks/task-create-dialog.tsx';
import { DetailPageActions } from '../../ui/workspace/detail-page-actions.tsx';
import { AssignPersonPanel } from '../speakers/assign-person-panel.tsx';
import { useSpeakerAssignment } from '../speakers/use-speaker-assignment.ts';
import { TranscriptRow } from '../transcript-row.tsx';
import { useRecapStore } from '../use-recap-store.ts';
import { useRecapTimeline } from '../use-recap-timeline.ts';
import { RecapDetail } from './recap-detail.tsx';
import { type RecapPageTab, useRecapTab } from './recap-tabs.ts';
import { RecapSummary, SummaryGenerating } from './summary-tab.tsx';
import { RecapTimeline } from './timeline-tab.tsx';
import { useRecapTodos } from './use-recap-todos.ts';

export interface RecapRouteProps extends Pick<WorkspacePageProps, 'onOpenRoute' | 'onAskZelu'> {
  target: Extract<RouteDetailTarget, { routeId: 'recap' }>;
}

/** Joins what a recap is read from with what can be done with it. */
export function RecapRoute({ target, onOpenRoute, onAskZelu }: RecapRouteProps) {
  const { listeningChatId, recapId, initialTab } = target;
  const { t } = useTranslation();
  const { enabled } = useServerRoute();
  const { tab, setTab, timelineOpened } = useRecapTab(initialTab);
  const { state, retry, applySpeakerBinding } = useRecapStore(listeningChatId, recapId, enabled, { readFromStart: true });
  const { content, fishbone, transcript, tabHeadline } = state;
  useWorkspaceContentTitle(target, tabHeadline);

  const handOff = useContext(ChatMessageHandoffContext);
  const { host, todoEdit: cardTodoEdit } = useChatCardHostController({
    mainChatId: listeningChatId,
    onOpenRoute,
    onSendMessage: (text, options) => handOff?.(text, options),
  });
  const { cardContext, todoEdit } = useRecapTodos({ onPromoted: () => {}, onChanged: retry });

  const { openForRow, panelProps } = useSpeakerAssignment({ chatId: listeningChatId, onAssigned: applySpeakerBinding });
  const { onSubmitCorrection } = useTextCorrection({
    getTarget: () => ({ kind: 'listeningRecap', listeningChatId, ...(recapId && { recapId }) }),
    refresh: retry,
  });

  const artifacts = useListeningArtifacts({ chatId: listeningChatId, open: true, ...(recapId && { recapId }) });
  const { captures, captureStatus, capturesLoaded } = artifacts;
  const timelineCaptures = useMemo(
    () => ({ status: captureStatus, loaded: capturesLoaded, captureIds: captures.flatMap(({ captureId }) => captureId ?? []) }),
    [captureStatus, capturesLoaded, captures],
  );
  const timeline = useRecapTimeline({
    listeningChatId,
    recapId,
    episodeWindow: state.episodeWindow,
    episodeItemIds: state.episodeItemIds,
    shellEndMs: state.shellEndMs,
    captures: timelineCaptures,
    enabled: enabled && timelineOpened,
  });
  const openSidekick = useCallback(
    async (sidekickId: string) => onOpenRoute({ routeId: 'sidekick', sidekickId, openInOwnTab: true }),
    [onOpenRoute],
  );
  const openCapture = useCallback(
    ({ captureId, captureType, resourceId }: TimelineCaptureVM) =>
      onOpenRoute(captureType === 'recording' ? { routeId: 'capture', captureId } : { routeId: 'resource', resourceId }),
    [onOpenRoute],
  );
  const openRecap = useCallback(
    (recapId?: string) =>
      onOpenRoute({ routeId: 'recap', listeningChatId, ...(recapId && { recapId }), initialTab: 'summary', source: 'zelu_panel' }),
    [onOpenRoute, listeningChatId],
  );

  const session = { chatId: listeningChatId, chatType: 'listening_chat' };
  const askAboutRecap = () =>
    onAskZelu('', {
      session,
      refer: {
        quoted_text: tabHeadline ?? t('recap.untitled'),
        view: { page: 'listening_detail', snapshot: { listening_chat_id: listeningChatId, ...(recapId && { recap_id: recapId }) } },
      },
    });

  const panels: Record<RecapPageTab, () => ReactNode> = {
    summary: () =>
      content.header.phase === 'ready' ? (
        <RecapSummary
          content={content}
          fishbone={fishbone}
          todoContext={cardContext}
          onOpenTopic={(topicId) => onOpenRoute({ routeId: 'memory.topic', topicId })}
          onOpenTask={(taskId) => onOpenRoute({ routeId: 'task', taskId })}
          onAskAboutStep={(step) => onAskZelu(step, { session })}
          onSubmitCorrection={onSubmitCorrection}
        />
      ) : (
        <SummaryGenerating />
      ),
    timeline: () => (
      <RecapTimeline
        timeline={timeline.timeline}
        end={timeline.end}
        ownerChatId={listeningChatId}
        onRetry={timeline.retry}
        onLoadOlder={timeline.loadOlder}
        onOpenSidekick={openSidekick}
        onOpenCapture={openCapture}
        onOpenRecap={openRecap}
      />
    ),
    routine: () => null,
    transcript: () => transcript.segments.map((row) => <TranscriptRow key={row.key} row={row} onAssignSpeaker={openForRow} />),
    quickCapture: () => null,
  };
  return (
    <>
      <DetailPageActions askZelu={{ onClick: askAboutRecap }} />
      <ChatCardHostContext value={host}>
        <RecapDetail content={content} transcript={transcript} tab={tab} onTabChange={setTab} onRetry={retry}>
          {panels[tab]()}
        </RecapDetail>
      </ChatCardHostContext>
      <AssignPersonPanel {...panelProps} />
      <TaskCreateDialog {...todoEdit} />
      <TaskCreateDialog {...cardTodoEdit} />
    </>
  );
}
