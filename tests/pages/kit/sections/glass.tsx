import { type ReactNode, useEffect, useRef, useState } from 'react';
import { captureMuteSnapshot, unmutedCaptureState } from '../../../../common/capture.ts';
import type { QuickCaptureControls } from '../../../../renderer/captures/quick-capture-controls.ts';
import { ChatNewRepliesButton, ScrollToBottomButton } from '../../../../renderer/chat/feed/scroll-buttons.tsx';
import { DrawnGlassContext } from '../../../../renderer/glass/draws-glass.ts';
import { LiquidGlass } from '../../../../renderer/glass/liquid-glass.tsx';
import { LiquidGlassContainer } from '../../../../renderer/glass/liquid-glass-container.tsx';
import { PlatformSwitch } from '../../../../renderer/glass/platform-switch.tsx';
import { FeedListeningControl } from '../../../../renderer/home/page/feed-listening-control.tsx';
import type { ActionBarEffort } from '../../../../renderer/listening/effort/use-listening-effort.ts';
import { ListeningActionBar } from '../../../../renderer/listening/page/action-bar.tsx';
import { ListeningCaptureControl } from '../../../../renderer/listening/page/capture-control.tsx';
import { SidebarListeningPill } from '../../../../renderer/listening/sidebar-listening-control.tsx';
import { AnswerField } from '../../../../renderer/onboarding/answer-controls.tsx';
import { RoutineChatTitle } from '../../../../renderer/routines/routine-chat-title.tsx';
import { TestComposer } from '../../composer/test-composer.tsx';
import { Row } from '../row.tsx';
import './glass.css';

const nothing = () => {};
const SHOWN = { mounted: true, state: 'visible', onTransitionEnd: nothing } as const;
const TEXT =
  'Mara moved the launch to Thursday, because build 7 is signed only then. **The venue knows**, and the caterer gets the new number of guests today. '.repeat(
    14,
  );
const GROUNDS = ['text', 'picture', 'page', 'borders'] as const;

const LISTENING = {
  model: { type: 'listening', loading: false, listeningChatId: 1 },
  waitingForCapture: false,
  microphoneMissing: false,
  microphoneAvailable: true,
  microphoneMuted: false,
  start: nothing,
  startMeeting: nothing,
  openListening: nothing,
  switchHere: nothing,
  stop: nothing,
  toggleMicrophone: nothing,
} as const;
const LEVELS = ['Silent', 'Light', 'Balanced'].map((title) => ({ id: title, title, triggerLabel: title, summary: '' }));
const EFFORT: ActionBarEffort = {
  content: { levels: LEVELS, selectedIndex: 2, defaultIndex: 2, models: [], modelName: '', syncNonce: 0 },
  disabled: false,
  onSelectLevel: nothing,
  onSelectModel: nothing,
};
const MUTE = captureMuteSnapshot(unmutedCaptureState, { microphone: true, systemAudio: true });
const CAPTURE: QuickCaptureControls = {
  visible: true,
  canHighlight: true,
  canScreenshot: true,
  canCaptureAudio: true,
  audioStartedAt: null,
  busy: false,
  noteOpen: false,
  onMenuOpenChange: nothing,
  onEntrySelected: nothing,
  onPickedFiles: nothing,
  onScreenshot: nothing,
  onHighlight: nothing,
  onCaptureAudio: nothing,
  onStopAudio: nothing,
  onOpenNote: nothing,
  onCloseNote: nothing,
  onSaveNote: async () => true,
};
const HOME_LISTENING = {
  phase: 'idle',
  title: 'Start listening',
  detail: 'Nothing is planned',
  actionTitle: 'Start listening',
  muted: false,
  microphoneAvailable: true,
  muteLabel: 'Mute',
  stopLabel: 'Stop',
} as const;

/** Everything that lies on glass, in both its forms and over all that may lie beneath it, beside the same on a plain surface. */
export function Glass() {
  return GROUNDS.map((ground) => (
    <Row key={ground} label={`Over ${ground}: drawn, by the style sheet, and flat`}>
      <DrawnGlassContext value={true}>
        <Ground kind={ground} form="drawn">
          <Controls />
          <Pieces />
        </Ground>
      </DrawnGlassContext>
      <DrawnGlassContext value={false}>
        <Ground kind={ground} form="style-sheet">
          <Controls />
        </Ground>
        <Ground kind={ground} form="flat">
          <Controls />
        </Ground>
      </DrawnGlassContext>
    </Row>
  ));
}

interface GroundProps {
  kind: (typeof GROUNDS)[number];
  form: 'drawn' | 'style-sheet' | 'flat';
  children: ReactNode;
}

function Ground({ kind, form, children }: GroundProps) {
  const [ref, isSeen] = useIsSeen();
  return (
    <div ref={ref} className="kit-glass" data-ground={kind} data-form={form} inert={form === 'flat'}>
      <div className="kit-glass-ground" aria-hidden>
        {TEXT.split('**').map((part, index) => (index % 2 ? <strong key={part}>{part}</strong> : part))}
      </div>
      {isSeen && children}
    </div>
  );
}

/** So much glass takes a processor seconds to draw, and most visitors of this page come for something else. */
function useIsSeen() {
  const ref = useRef<HTMLDivElement>(null);
  const [isSeen, setIsSeen] = useState(false);
  useEffect(() => {
    const observer = new IntersectionObserver((entries) => setIsSeen((was) => was || entries.some(({ isIntersecting }) => isIntersecting)));
    if (ref.current) observer.observe(ref.current);
    return () => observer.disconnect();
  }, []);
  return [ref, isSeen] as const;
}

function Controls() {
  const [on, setOn] = useState(true);
  const [answer, setAnswer] = useState('');
  return (
    <>
      <div className="kit-samples">
        <ScrollToBottomButton presence={SHOWN} label="To the end" onClick={nothing} />
        <ChatNewRepliesButton count={2} onJump={nothing} onDismiss={nothing} />
        <RoutineChatTitle name="Morning briefing" icon="sunrise" working={false} glass onToggleDetails={nothing} />
        <PlatformSwitch label="On" checked={on} onChange={setOn} />
        <PlatformSwitch label="Off" checked={!on} caption="Off" onChange={() => setOn(!on)} />
        <PlatformSwitch label="Disabled" checked disabled onChange={nothing} />
      </div>
      <div className="kit-samples">
        <SidebarListeningPill control={LISTENING} />
        <FeedListeningControl state={HOME_LISTENING} onAction={nothing} />
      </div>
      <ActionBar />
      <AnswerField label="Your name" value={answer} canSend={answer !== ''} busy={false} onChange={setAnswer} onSubmit={nothing} />
      <TestComposer />
    </>
  );
}

/** Drawn surfaces that come close flow together. */
function Pieces() {
  const [areClose, setAreClose] = useState(false);
  const move = () => setAreClose(!areClose);
  return (
    <LiquidGlassContainer className="kit-glass-pieces" data-close={areClose || undefined}>
      {['Flow together', 'Part'].map((label) => (
        <LiquidGlass key={label} interactive>
          <button type="button" onClick={move}>
            {label}
          </button>
        </LiquidGlass>
      ))}
    </LiquidGlassContainer>
  );
}

/** Its buttons change with the session. */
function ActionBar() {
  const [isRunning, setIsRunning] = useState(false);
  return (
    <ListeningActionBar
      controlKind={isRunning ? 'stop' : 'start'}
      engagePending={false}
      stopPending={false}
      effort={EFFORT}
      mute={MUTE}
      onEngage={() => setIsRunning(true)}
      onStop={() => setIsRunning(false)}
      onToggleAll={nothing}
      onToggleMicrophone={nothing}
      onToggleSystemAudio={nothing}
      capture={
        <ListeningCaptureControl
          controls={CAPTURE}
          enabled={isRunning}
          generateRecap={{ disabled: false, onSelect: nothing }}
          onMenuOpenChange={nothing}
        />
      }
      transcript={null}
    />
  );
}
