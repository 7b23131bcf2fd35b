import { type ReactNode, useState } from 'react';
import { ChatNewRepliesButton, ScrollToBottomButton } from '../../../../renderer/chat/feed/scroll-buttons.tsx';
import { PlatformSwitch } from '../../../../renderer/glass/platform-switch.tsx';
import { FeedListeningControl } from '../../../../renderer/home/page/feed-listening-control.tsx';
import { ListeningActionBar } from '../../../../renderer/listening/page/action-bar.tsx';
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

/** Everything that lies on glass, over all that may lie beneath it, beside the same on a plain surface. */
export function Glass() {
  return GROUNDS.map((ground) => (
    <Row key={ground} label={`Over ${ground}`}>
      <Ground kind={ground}>
        <Controls />
      </Ground>
      <Ground kind={ground} flat>
        <Controls />
      </Ground>
    </Row>
  ));
}

const Ground = ({ kind, flat = false, children }: { kind: (typeof GROUNDS)[number]; flat?: boolean; children: ReactNode }) => (
  <div className="kit-glass" data-ground={kind} data-flat={flat || undefined} inert={flat}>
    <div className="kit-glass-ground" aria-hidden>
      {TEXT.split('**').map((part, index) => (index % 2 ? <strong key={part}>{part}</strong> : part))}
    </div>
    {children}
  </div>
);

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
      <ListeningActionBar
        controlKind="start"
        engagePending={false}
        stopPending={false}
        mute={{ paused: false, microphone: { available: false, muted: false }, systemAudio: { available: false, muted: false } } as never}
        onEngage={nothing}
        onStop={nothing}
        onToggleAll={nothing}
        onToggleMicrophone={nothing}
        onToggleSystemAudio={nothing}
        capture={null}
        transcript={null}
      />
      <AnswerField label="Your name" value={answer} canSend={answer !== ''} busy={false} onChange={setAnswer} onSubmit={nothing} />
      <TestComposer />
    </>
  );
}
