/*
 * Joins the listening state, the capture status and the microphone's mute state into what a
 * listening control shows, and offers the actions for it. Start, switch and stop go through run,
 * which lets one of them at a time proceed and feeds the pending action back into the model. Start
 * and switch also pass through engage, which opens the chat after a success.
 */
import { useRef, useState } from 'react';
import { type CaptureStatus, holdsCapture } from '../../common/capture.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { useCaptureMute, useListeningStatus, useMicrophoneLack } from './capture-state.ts';
import { type EngageOptions, engageListening } from './engage.ts';
import { useListeningState } from './listening-state.ts';
import { reportFailure } from './report-failure.ts';
import { deriveSidebarListeningControlModel, type PendingAction, type SidebarListeningControlModel } from './sidebar-control-model.ts';

/** Opens a listening chat, without an id that of this device's session; `waitForLocalCapture` is set after a start. */
export type OpenListening = (listeningChatId: number | undefined, waitForLocalCapture?: boolean) => void;

export interface SidebarListeningControl {
  readonly model: SidebarListeningControlModel;
  /** This device records, but no sound has come yet. */
  readonly waitingForCapture: boolean;
  /** This device listens, but not to the user: there is no microphone that brings any sound. */
  readonly microphoneMissing: boolean;
  /**
   * While this is false, toggleMicrophone does nothing.
   */
  readonly microphoneAvailable: boolean;
  readonly microphoneMuted: boolean;
  start(): void;
  startMeeting(meetingOccurrenceId: string): void;
  openListening(): void;
  switchHere(): void;
  stop(): void;
  toggleMicrophone(): void;
}

const START = { trigger: 'global_zelu_menu', failureKey: 'meeting.capsule.startFailed' } as const;
const SWITCH = { trigger: 'switch_from_watch', failureKey: 'chat.listening.takeover.failed' } as const;

const chatOf = (status: CaptureStatus) => (holdsCapture(status) ? status.chatId : undefined);
/**
 * Two statuses that hold no capture count as the same chat, because both give undefined.
 */
const isSameChat = (previous: CaptureStatus, next: CaptureStatus) => chatOf(previous) === chatOf(next);

/** What a listening control shows and does. Each one waits for its own actions. */
export function useSidebarListeningControl(onOpenListening: OpenListening): SidebarListeningControl {
  const state = useListeningState();
  const status = useListeningStatus(isSameChat);
  const mute = useCaptureMute();
  const microphoneMissing = useMicrophoneLack();
  const [pending, setPending] = useState<PendingAction>();
  /** Two presses can come before the first is drawn. */
  const isPending = useRef(false);
  const model = deriveSidebarListeningControlModel(state, status, pending);
  // A model of type start has no chat to name, so openListening then passes undefined.
  const listeningChatId = model.type === 'start' ? undefined : model.listeningChatId;
  const listening = window.zelu?.listening;

  const run = async (action: PendingAction, perform: () => Promise<unknown>) => {
    // A press during another action is dropped, not queued, even if it asks for something else: a
    // stop pressed while a start is pending does nothing.
    if (!listening || isPending.current) return;
    isPending.current = true;
    setPending(action);
    try {
      await perform();
    } finally {
      // Released also when the action throws, or the control would refuse each later press.
      isPending.current = false;
      setPending(undefined);
    }
  };
  const engage = (action: PendingAction, options: Omit<EngageOptions, 'errorOrigin'>, chatId?: number) =>
    void run(action, async () => {
      const hasStarted = await engageListening({ ...options, errorOrigin: 'sidebar-listening-control-engage' });
      // Without a reported success the view stays where it is. A start passes no chat id, while a
      // switch passes the one that the model named when the control was drawn.
      if (hasStarted) onOpenListening(chatId, true);
    });

  return {
    model,
    waitingForCapture: state.isThisDevice && state.phase === 'recording' && !state.captureReady,
    microphoneMissing,
    microphoneAvailable: mute.available.microphone,
    microphoneMuted: mute.state.microphone,
    start: () => engage('start', START),
    // Differs from a plain start only in the occurrence id that goes along to engageListening.
    startMeeting: (meetingOccurrenceId) => engage('start', { ...START, meetingOccurrenceId }),
    openListening: () => onOpenListening(listeningChatId),
    switchHere: () => engage('switch', SWITCH, listeningChatId),
    stop: () =>
      void run('stop', () =>
        reportFailure(listening?.stop(), i18n.t('listening.closeWindow.stopFailed'), 'sidebar-listening-control-stop'),
      ),
    toggleMicrophone() {
      // Muting does not go through run, so it neither waits for a pending start or stop nor blocks
      // one.
      if (!listening || !mute.available.microphone) return;
      // Asks for the opposite of the state last drawn: a muted microphone sends false.
      const change = listening.setCaptureMute({ microphone: !mute.state.microphone });
      void reportFailure(change, i18n.t('meeting.capsule.live.muteFailed'), 'sidebar-listening-control-mute');
    },
  };
}
