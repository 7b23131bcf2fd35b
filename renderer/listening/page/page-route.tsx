import { useCallback, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type CaptureStatus, holdsCapture } from '../../../common/capture.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { useQuickCaptureAudio } from '../../captures/audio-clip.ts';
import { CaptureDropZone } from '../../captures/capture-drop-zone.tsx';
import { QuickCaptureNoteDialog } from '../../captures/note-dialog.tsx';
import { useQuickCapture } from '../../captures/use-quick-capture.ts';
import { useChatRuntimeObject } from '../../chat/runtime/chat-runtime.ts';
import { useChatSelection } from '../../chat/runtime/use-chat-runtime.ts';
import { AssignPersonPanel } from '../../people/assign-person-panel.tsx';
import { useSpeakerAssignment } from '../../people/use-speaker-assignment.ts';
import { useRecapStore } from '../../recaps/use-recap-store.ts';
import { useListeningTimeline } from '../../timeline/use-listening-timeline.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { useCaptureMute, useListeningStatus } from '../capture-state.ts';
import { useListeningEffort } from '../effort/use-listening-effort.ts';
import { useListeningStateSnapshot } from '../listening-state.ts';
import { ListeningOutputs, useOutputsPanel } from '../outputs/listening-outputs.tsx';
import { useListeningArtifacts } from '../outputs/use-listening-artifacts.ts';
import { ListeningActionBar } from './action-bar.tsx';
import { deriveListeningActionModel, listeningStatusKey, shouldExitListeningFocus } from './action-model.ts';
import { ListeningAskChat } from './ask-chat.tsx';
import { ListeningCaptureControl } from './capture-control.tsx';
import { LiveWords } from './live-words.tsx';
import { type AskOpenSource, ListeningPageView } from './page-view.tsx';
import { TimelineColumn } from './timeline-column.tsx';
import { useListeningCaptureControls } from './use-capture-controls.ts';
import { useWeakNetwork } from './use-weak-network.ts';

export interface ListeningPageRouteProps {
  /** False while the page is on its way out. */
  open: boolean;
  /** The session that the page is bound to, if it is. */
  overlayListeningChatId: number | null;
  onDismiss: () => void;
  onListeningChatIdChange: (chatId: number) => void;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  onOpenOutput: (target: WorkspaceOpenTarget, listeningChatId: number) => void;
  onSessionEnded: () => void;
  /** Told whether the page must stay open for now, because the user is writing a note in it. */
  onHeldChange: (held: boolean) => void;
}

const QUICK_CAPTURE_NOTE_MAX_CHARS = 10_000;

/** Whether the user wanted the ask panel in the session that they saw last. In others, it is open. */
let askMemory: { readonly chatId: number; readonly isOpen: boolean } | undefined;
const rememberedAskOpen = (chatId: number | null) => (askMemory?.chatId === chatId ? (askMemory?.isOpen ?? true) : true);

const chatOf = (status: CaptureStatus) => (holdsCapture(status) ? status.chatId : null);
const isSameForPage = (last: CaptureStatus, next: CaptureStatus) => last.phase === next.phase && chatOf(last) === chatOf(next);

/** Decides which session the page shows, and gathers all that it needs. */
export function ListeningPageRoute({
  open,
  overlayListeningChatId,
  onDismiss,
  onListeningChatIdChange,
  onOpenRoute,
  onOpenOutput,
  onSessionEnded,
  onHeldChange,
}: ListeningPageRouteProps) {
  const { t } = useTranslation();
  const { state, hydrated } = useListeningStateSnapshot();
  const status = useListeningStatus(isSameForPage);
  const mute = useCaptureMute();
  const weakNetwork = useWeakNetwork();

  const { phase } = status;
  const { controlKind } = state;
  // While a session is being resumed or taken over, the state doesn't name it yet. It is the one that the page shows.
  const resumedChatId = phase === 'starting' ? overlayListeningChatId : null;
  const currentChatId = chatOf(status) ?? state.session?.chat_id ?? resumedChatId;
  const session = { overlayListeningChatId, currentListeningChatId: currentChatId, phase, controlKind };
  const { targetsCurrentOverlay } = deriveListeningActionModel({ ...session, ending: false });
  const controls = useListeningCaptureControls({ controlKind, phase, mute, enabled: targetsCurrentOverlay, trigger: 'action_bar' });
  const action = deriveListeningActionModel({ ...session, ending: controls.ending });

  const chatId = overlayListeningChatId ?? currentChatId;
  const sessionActive = currentChatId !== null && currentChatId === chatId;
  const recaps = useRecapStore(chatId ?? undefined, undefined, chatId !== null);
  const { transcript } = recaps.state;
  const speakers = useSpeakerAssignment({ chatId, onAssigned: recaps.applySpeakerBinding });
  // A session that broke off hears nothing until it is resumed.
  const live = action.kind !== 'recover' && (sessionActive || transcript.live || phase === 'starting');
  const listeningId = sessionActive ? state.session?.listening_id : undefined;
  const { actionBarEffort, effectiveLevel } = useListeningEffort({
    open,
    sessionActive,
    activeListeningId: listeningId === undefined ? undefined : String(listeningId),
    phase,
    controlKind: action.kind,
  });
  const listeningTimeline = useListeningTimeline(chatId, live);
  const { askFocused, ...ask } = useAskPanel(chatId);
  const capture = useQuickCapture({ audio: useQuickCaptureAudio() });
  const { noteOpen } = capture;
  const outputs = useOutputsPanel(chatId);
  const [isCaptureMenuOpen, setCaptureMenuOpen] = useState(false);
  const artifacts = useListeningArtifacts({
    chatId,
    listeningId: listeningTimeline.timeline.listeningId,
    open: outputs.panel.open || isCaptureMenuOpen,
  });
  useEffect(() => onHeldChange(noteOpen), [noteOpen, onHeldChange]);
  const { onAskOpenChange } = ask;
  const openAsk = useCallback(() => onAskOpenChange(true, 'reader'), [onAskOpenChange]);

  useEffect(() => {
    if (overlayListeningChatId === null && currentChatId !== null) onListeningChatIdChange(currentChatId);
  }, [overlayListeningChatId, currentChatId, onListeningChatIdChange]);
  const isOver = overlayListeningChatId !== null && shouldExitListeningFocus(hydrated, currentChatId);
  const hasEnded = open && !noteOpen && isOver;
  useEffect(() => {
    if (hasEnded) onSessionEnded();
  }, [hasEnded, onSessionEnded]);

  const onTranscriptOpenChange = useCallback(
    (enabled: boolean) => {
      if (chatId !== null) trackEvent(ANALYTICS_EVENTS.LISTENING_TRANSCRIPT_TOGGLED, { chat_id: chatId, enabled });
    },
    [chatId],
  );

  return (
    <>
      <ListeningPageView
        open={open}
        weakNetwork={weakNetwork}
        phase={phase}
        statusLabel={t(listeningStatusKey(phase, targetsCurrentOverlay))}
        timeline={
          <CaptureDropZone controls={capture} enabled={sessionActive}>
            <TimelineColumn
              key={chatId}
              {...listeningTimeline}
              chatId={chatId}
              live={live}
              silent={effectiveLevel === 'silent'}
              onOpenRoute={onOpenRoute}
              onReply={openAsk}
              outputsOpen={outputs.panel.open}
              onCloseOutputs={outputs.panel.onClose}
            />
          </CaptureDropZone>
        }
        actionBar={
          <ListeningActionBar
            // While the page fades away after the end, it keeps the controls that it had.
            controlKind={isOver ? 'stop' : action.kind}
            engagePending={controls.starting}
            stopPending={isOver || controls.ending}
            effort={actionBarEffort}
            mute={mute}
            onEngage={controls.engageListening}
            onStop={controls.endListening}
            onToggleAll={controls.togglePaused}
            onToggleMicrophone={controls.toggleMicMuted}
            onToggleSystemAudio={controls.toggleSystemAudioMuted}
            capture={
              <ListeningCaptureControl
                controls={capture}
                enabled={action.kind === 'stop' && !controls.ending}
                generateRecap={{ disabled: artifacts.recapNowDisabled, onSelect: artifacts.recapNow }}
                onMenuOpenChange={setCaptureMenuOpen}
              />
            }
            transcript={
              <LiveWords
                key={chatId}
                transcript={transcript}
                live={live}
                mute={mute}
                onTranscriptOpenChange={onTranscriptOpenChange}
                onLoadOlder={recaps.loadOlder}
                onRetry={recaps.retry}
                onAssignSpeaker={speakers.openForRow}
              />
            }
          />
        }
        outputs={outputs.button}
        outputsPanel={
          <ListeningOutputs
            {...outputs.panel}
            pageOpen={open}
            chatId={chatId}
            artifacts={artifacts}
            quickCapture={capture}
            onOpenRoute={onOpenRoute}
            onOpenOutput={onOpenOutput}
          />
        }
        {...ask}
        askSurface={
          chatId !== null && (
            <ListeningAskChat
              chatId={chatId}
              live={sessionActive}
              enabled={open && ask.askOpen}
              focused={askFocused}
              onOpenRoute={onOpenRoute}
            />
          )
        }
        onDismiss={onDismiss}
      />
      <QuickCaptureNoteDialog
        open={noteOpen}
        bodyMaxChars={QUICK_CAPTURE_NOTE_MAX_CHARS}
        onSave={capture.onSaveNote}
        onClose={capture.onCloseNote}
      />
      <AssignPersonPanel {...speakers.panelProps} />
    </>
  );
}

/** Whether the panel beside the column is open. Only what the user does is remembered, not what a narrow window does. */
function useAskPanel(chatId: number | null) {
  const [panel, setPanel] = useState({ chatId, isOpen: rememberedAskOpen(chatId), isFocused: false });
  if (panel.chatId !== chatId) setPanel({ chatId, isOpen: rememberedAskOpen(chatId), isFocused: false });
  const { chatList } = useChatRuntimeObject();
  const askUnread = useChatSelection(chatList, ({ sessions }) => sessions.find((session) => session.chatId === chatId)?.unread ?? false);
  const askAvailable = chatId !== null;
  return {
    askOpen: panel.isOpen && askAvailable,
    askAvailable,
    askUnread,
    askFocused: panel.isFocused,
    onAskOpenChange: useCallback(
      (isOpen: boolean, source: AskOpenSource) => {
        if (source === 'reader' && chatId !== null) askMemory = { chatId, isOpen };
        setPanel({ chatId, isOpen, isFocused: isOpen && source === 'reader' });
      },
      [chatId],
    ),
  };
}
