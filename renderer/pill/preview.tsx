import { useCallback, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../common/i18n/i18n.ts';
import { submitCardAction } from '../content/cards/actions/submit-card-action.ts';
import { CardHost } from '../content/cards/host/card-host.tsx';
import { liveCaptionText, useListeningLiveTranscript, visibleListeningTranscriptDrafts } from '../listening/caption/live-drafts.ts';
import { useCaptureMute } from '../listening/capture-state.ts';
import { type RecapStoreView, useRecapStore } from '../recaps/use-recap-store.ts';
import { ListeningFocusTimeline } from '../timeline/focus-timeline.tsx';
import { type TimelineCaptureVM, timelineCaptureTarget } from '../timeline/timeline-rows.ts';
import { useListeningTimeline } from '../timeline/use-listening-timeline.ts';
import { ListeningFocusTranscript } from '../transcript/focus-transcript.tsx';
import { SegmentedTabs } from '../ui/controls/segmented-tabs.tsx';
import { notify } from '../ui/notices/notify.ts';
import { DeepLinkProvider } from '../workspace/links/deep-link-provider.tsx';
import type { DeepLinkCapabilities } from '../workspace/links/deep-link-router.ts';
import { listeningRecapTarget, type WorkspaceOpenTarget } from '../workspace/navigation/targets.ts';
import styles from './preview.module.css';
import {
  focusMainWindowFromFloatingWindow,
  openAgentSignInInMainWindow,
  openSharedRoutineInMainWindow,
  openWorkspaceTargetInMainWindow,
  sendCardMessageInMainWindow,
} from './requests.ts';

const openPlace = (target: WorkspaceOpenTarget) => openWorkspaceTargetInMainWindow(target);

/** Where the links in what the session brings forth lead. */
const LINKS: DeepLinkCapabilities = {
  openTab: openPlace,
  openInAppTab: openPlace,
  openSettings: focusMainWindowFromFloatingWindow,
  sendChatMessage: (text, hiddenText, chatId) => sendCardMessageInMainWindow(text, { hiddenText, chatId }),
  // What an action does, and whether it may, is asked on the page of the task.
  runTaskAction: (taskId) => openPlace({ routeId: 'task', taskId }),
  openSharedRoutine: openSharedRoutineInMainWindow,
  openAgentSignIn: openAgentSignInInMainWindow,
  runCardAction: (action) =>
    void submitCardAction(action, { onSendMessage: sendCardMessageInMainWindow }).catch(() =>
      notify.error(i18n.t('chat.card.actionError'), { id: 'card-action' }),
    ),
};

type View = 'timeline' | 'transcript';

export interface FloatingListeningPreviewProps {
  /** The chat of the session. */
  chatId: number;
  /** The pill can be seen. */
  visible: boolean;
}

/** What the session brings forth, in small. All that leads elsewhere opens in the main window. */
export function FloatingListeningPreview({ chatId, visible }: FloatingListeningPreviewProps) {
  const { t } = useTranslation();
  const [view, setView] = useState<View>('timeline');
  const id = useId();
  // It goes on while the timeline shows, so that the transcript is there at once.
  const recaps = useRecapStore(chatId, undefined, true);
  const label = t('listening.workspace.contextViews');
  return (
    <DeepLinkProvider capabilities={LINKS}>
      <section className={styles.preview} aria-label={label}>
        <SegmentedTabs<View>
          tabs={[
            { id: 'timeline', label: t('listening.workspace.timeline') },
            { id: 'transcript', label: t('listening.workspace.transcript') },
          ]}
          activeId={view}
          label={label}
          semantics="tablist"
          rovingFocus
          appearance="underline"
          size="sm"
          idPrefix={id}
          className={styles.tabs ?? ''}
          onChange={setView}
        />
        <div role="tabpanel" id={`${id}-tabpanel-${view}`} aria-labelledby={`${id}-tab-${view}`} className={styles.panel}>
          <Timeline chatId={chatId} live={visible && view === 'timeline'} shown={view === 'timeline'} />
          {view === 'transcript' && <Transcript recaps={recaps} live={visible} />}
        </div>
      </section>
    </DeepLinkProvider>
  );
}

interface TimelineProps {
  chatId: number;
  live: boolean;
  shown: boolean;
}

function Timeline({ chatId, live, shown }: TimelineProps) {
  const { timeline, retry, loadOlder } = useListeningTimeline(chatId, live);
  const openRoutine = useCallback(
    async (sidekickId: string) => openWorkspaceTargetInMainWindow({ routeId: 'sidekick', sidekickId, openInOwnTab: true }),
    [],
  );
  const openCapture = useCallback((capture: TimelineCaptureVM) => openWorkspaceTargetInMainWindow(timelineCaptureTarget(capture)), []);
  const openRecap = useCallback(
    (recapId?: string) => openWorkspaceTargetInMainWindow({ ...listeningRecapTarget(chatId, recapId), initialTab: 'summary' }),
    [chatId],
  );
  return (
    <CardHost chatId={chatId} onOpenRoute={openPlace} onSendMessage={sendCardMessageInMainWindow}>
      {shown && (
        <ListeningFocusTimeline
          timeline={timeline}
          ownerChatId={chatId}
          live
          presentation="floating"
          onRetry={retry}
          onLoadOlder={loadOlder}
          onOpenSidekick={openRoutine}
          onOpenCapture={openCapture}
          onOpenRecap={openRecap}
        />
      )}
    </CardHost>
  );
}

interface TranscriptProps {
  recaps: RecapStoreView;
  live: boolean;
}

function Transcript({ recaps: { state, loadOlder, retry }, live }: TranscriptProps) {
  const mute = useCaptureMute();
  const drafts = useListeningLiveTranscript(live);
  return (
    <ListeningFocusTranscript
      transcript={state.transcript}
      live
      liveTranscript={liveCaptionText(visibleListeningTranscriptDrafts(drafts, mute.state, mute.paused))}
      presentation="floating"
      onLoadOlder={loadOlder}
      onRetry={retry}
    />
  );
}
