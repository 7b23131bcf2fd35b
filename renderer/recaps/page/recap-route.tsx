import { type ReactNode, useCallback, useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import { CardHost } from '../../content/cards/host/card-host.tsx';
import { useTextCorrection } from '../../content/correction/use-text-correction.ts';
import { TextPlace } from '../../files/editing/text-place.ts';
import { FocusState } from '../../listening/focus-state.tsx';
import { AssignPersonPanel } from '../../people/assign-person-panel.tsx';
import { useSpeakerAssignment } from '../../people/use-speaker-assignment.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { TaskCreateDialog } from '../../tasks/create/task-create-dialog.tsx';
import { type TimelineCaptureVM, timelineCaptureTarget } from '../../timeline/timeline-rows.ts';
import { TranscriptColumn } from '../../transcript/transcript-column.tsx';
import { useRecapTranscriptPaging } from '../../transcript/use-transcript-paging.ts';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { type HomeDetailHandoff, useHomeDetailHandoff, useHomeDetailShown } from '../../workspace/home-handoff.ts';
import { listeningRecapTarget, type RouteDetailTarget } from '../../workspace/navigation/targets.ts';
import { useFocusAfterEditing } from '../../workspace/page-focus.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { RecapQuickCapture } from '../captures/captures-tab.tsx';
import { RecapRoutine } from '../captures/routine-tab.tsx';
import { RecapEditor } from '../editor/recap-editor.tsx';
import { RecapEditorActions } from '../editor/recap-editor-actions.tsx';
import { useRecapEdit } from '../editor/use-recap-edit.ts';
import { useRecapAnalytics } from '../sharing/use-recap-analytics.ts';
import { useRecapRoutine } from '../sharing/use-recap-routine.ts';
import { useRecapShareMenu } from '../sharing/use-recap-share-menu.ts';
import { useRecapViewed } from '../sharing/use-recap-viewed.ts';
import { useRecapStore } from '../use-recap-store.ts';
import { RecapActions } from './recap-actions.tsx';
import { RecapDetail } from './recap-detail.tsx';
import styles from './recap-route.module.css';
import { useRecapTab } from './recap-tabs.ts';
import { RecapSummary, SummaryGenerating } from './summary-tab.tsx';
import { RecapTimeline, type TimelineLocation } from './timeline-tab.tsx';
import { useRecapEvidence } from './use-recap-evidence.ts';
import { useRecapTodos } from './use-recap-todos.ts';

export interface RecapRouteProps extends Pick<WorkspacePageProps, 'onOpenRoute' | 'onAskZelu'> {
  target: Extract<RouteDetailTarget, { routeId: 'recap' }>;
}

/** Joins what a recap is read from with what can be done with it. */
export function RecapRoute({ target, onOpenRoute, onAskZelu }: RecapRouteProps) {
  const { listeningChatId, recapId, initialTab, source } = target;
  const recap = { listeningChatId, recapId };
  const { t } = useTranslation();
  const { enabled } = useServerRoute();
  const { tab, timelineOpened, setTab, resetTab } = useRecapTab(initialTab);
  const store = useRecapStore(listeningChatId, recapId, enabled, { readFromStart: true });
  const { state, retry, loadMore, applySavedEdit, applySpeakerBinding } = store;
  const { content, fishbone, transcript, viewedContent, tabHeadline } = state;
  useRecapViewed(viewedContent, retry);
  const timelineLocation = useHomeTimelineLocation(target, viewedContent !== null);

  const { trackRecapAction } = useRecapAnalytics({ ...recap, source });
  const shareMenu = useRecapShareMenu({ ...recap, shellStatus: content.shellStatus, trackRecapAction });
  const edit = useRecapEdit({ ...recap, onSaved: applySavedEdit });
  const isEditing = edit.draft !== null;
  const [textPlace] = useState(() => new TextPlace());
  // Each turn between reading and editing has a page of its own. Turning back at once would otherwise bring back the page that is
  // still fading out, without its place in the text.
  const [phase, setPhase] = useState({ isEditing, number: 0 });
  if (phase.isEditing !== isEditing) setPhase({ isEditing, number: phase.number + 1 });
  useFocusAfterEditing(isEditing);
  useWorkspaceContentTitle(target, isEditing ? t('recap.edit.titleBar') : tabHeadline);

  const handOff = useContext(ChatMessageHandoffContext);
  const sendMessage = useCallback((text: string, options: object) => handOff?.(text, options), [handOff]);
  const { cardContext, todoEdit } = useRecapTodos({
    onPromoted: useCallback((todo_id: string) => trackRecapAction({ action: 'save_todo', todo_id }), [trackRecapAction]),
    onChanged: retry,
  });
  const speakers = useSpeakerAssignment({ chatId: listeningChatId, onAssigned: applySpeakerBinding });
  const { onSubmitCorrection } = useTextCorrection({
    getTarget: () => ({ kind: 'listeningRecap', ...recap }),
    refresh: retry,
  });

  const { captures, refreshCaptures, timeline } = useRecapEvidence({ ...state, ...recap, timelineEnabled: enabled && timelineOpened });
  const { routine, retry: retryRoutine } = useRecapRoutine(listeningChatId, recapId, enabled && tab === 'routine');
  const loadMoreTranscript = useRecapTranscriptPaging({ loadPage: loadMore });
  const open = useRecapOpeners(listeningChatId, onOpenRoute);

  const editAction = {
    disabled: edit.loading,
    onClick() {
      // Afterwards, the page shows the tab that has the edited text.
      resetTab();
      void edit.start();
    },
  };
  const session = { chatId: listeningChatId, chatType: 'listening_chat' };
  const askAboutRecap = () => {
    trackRecapAction({ action: 'ask_zelu' });
    onAskZelu('', {
      session,
      refer: {
        quoted_text: tabHeadline ?? t('recap.untitled'),
        view: { page: 'listening_detail', snapshot: { listening_chat_id: listeningChatId, ...(recapId && { recap_id: recapId }) } },
      },
    });
  };

  const drawTab = (): ReactNode => {
    switch (tab) {
      case 'summary':
        if (content.status === 'error') return <FocusState flush message={t('chat.card.listening.failed')} onRetry={retry} />;
        if (content.header.phase !== 'ready') return <SummaryGenerating />;
        return (
          <RecapSummary
            content={content}
            fishbone={fishbone}
            todoContext={cardContext}
            onOpenTopic={(topicId) => {
              trackRecapAction({ action: 'open_topic' });
              onOpenRoute({ routeId: 'memory.topic', topicId });
            }}
            onOpenTask={(taskId) => {
              trackRecapAction({ action: 'open_task' });
              onOpenRoute({ routeId: 'task', taskId });
            }}
            onOpenFile={open.resource}
            onAskAboutStep={(step) => {
              trackRecapAction({ action: 'next_step_to_zelu' });
              // If the chat is open already, it takes the step. Without `ensureOpen`, it would close.
              onAskZelu(step, { session, ensureOpen: true });
            }}
            onSubmitCorrection={onSubmitCorrection}
          />
        );
      case 'timeline':
        return (
          <RecapTimeline
            timeline={timeline.timeline}
            end={timeline.end}
            ownerChatId={listeningChatId}
            onRetry={timeline.retry}
            onLoadOlder={timeline.loadOlder}
            location={timelineLocation}
            onOpenSidekick={open.routine}
            onOpenCapture={open.timelineCapture}
            onOpenRecap={open.recap}
          />
        );
      case 'routine':
        return <RecapRoutine routine={routine} onRetry={retryRoutine} />;
      case 'transcript':
        return (
          <TranscriptColumn transcript={transcript} onLoadMore={loadMoreTranscript} onRetry={retry} onAssignSpeaker={speakers.openForRow} />
        );
      case 'quickCapture':
        return (
          <RecapQuickCapture captures={captures} onRetry={refreshCaptures} onOpenCapture={open.capture} onOpenResource={open.resource} />
        );
    }
  };

  return (
    <CardHost chatId={listeningChatId} onOpenRoute={onOpenRoute} onSendMessage={sendMessage}>
      {isEditing ? (
        <RecapEditorActions edit={edit} />
      ) : (
        <RecapActions {...(content.header.phase === 'ready' && { edit: editAction })} shareMenu={shareMenu} onAskZelu={askAboutRecap} />
      )}
      <CrossFade phaseKey={String(phase.number)} className={styles.place}>
        {edit.draft ? (
          <RecapEditor draft={edit.draft} saving={edit.saving} textPlace={textPlace} />
        ) : (
          <RecapDetail
            content={content}
            transcript={transcript}
            tab={tab}
            onTabChange={(tab) => {
              trackRecapAction({ action: 'switch_tab', tab });
              setTab(tab);
            }}
            onRetry={retry}
            textPlace={textPlace}
          >
            {drawTab()}
          </RecapDetail>
        )}
      </CrossFade>
      <TaskCreateDialog mode="todo" editing {...todoEdit} />
      <AssignPersonPanel {...speakers.panelProps} />
    </CardHost>
  );
}

/** The place in the timeline that the home page has named. Until the user sees it, they haven't seen what they came for. */
function useHomeTimelineLocation(target: RecapRouteProps['target'], isRecapShown: boolean): TimelineLocation | undefined {
  const handoff = useHomeDetailHandoff(target);
  const [settled, setSettled] = useState<HomeDetailHandoff>();
  const isSettled = handoff !== undefined && handoff === settled;
  useHomeDetailShown(handoff, handoff?.timeline ? isSettled : isRecapShown);
  return useMemo(
    () => (handoff?.timeline && !isSettled ? { seq: handoff.timeline.seq, onSettled: () => setSettled(handoff) } : undefined),
    [handoff, isSettled],
  );
}

/** What rows of the tabs open. They stay the same functions, so that no row is drawn again for them. */
const useRecapOpeners = (listeningChatId: number, onOpenRoute: WorkspacePageProps['onOpenRoute']) =>
  useMemo(
    () => ({
      capture: (captureId: string) => onOpenRoute({ routeId: 'capture', captureId }),
      resource: (resourceId: string) => onOpenRoute({ routeId: 'resource', resourceId }),
      timelineCapture: (capture: TimelineCaptureVM) => onOpenRoute(timelineCaptureTarget(capture)),
      recap: (recapId?: string) => onOpenRoute({ ...listeningRecapTarget(listeningChatId, recapId), initialTab: 'summary' }),
      routine: async (sidekickId: string) => onOpenRoute({ routeId: 'sidekick', sidekickId, openInOwnTab: true }),
    }),
    [listeningChatId, onOpenRoute],
  );
