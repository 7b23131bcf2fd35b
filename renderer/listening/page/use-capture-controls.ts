import { useRef, useState } from 'react';
import type { CaptureMuteSnapshot, CaptureMuteState, CapturePhase } from '../../../common/capture.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ListeningControl } from '../../../common/listening.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { notify } from '../../ui/notices/notify.ts';
import { engageListening } from '../engage.ts';
import { reportFailure } from '../report-failure.ts';

export interface CaptureControlsOptions {
  readonly controlKind: ListeningControl;
  /** Of what this device records. */
  readonly phase: CapturePhase;
  readonly mute: CaptureMuteSnapshot;
  /** The page shows the session that they would act on. */
  readonly enabled: boolean;
  /** Names the surface that the user has pressed. */
  readonly trigger: string;
}

export interface CaptureControls {
  readonly starting: boolean;
  readonly ending: boolean;
  engageListening(): void;
  endListening(): void;
  toggleMicMuted(): void;
  toggleSystemAudioMuted(): void;
  togglePaused(): void;
}

/** Carries out what the page's controls ask for, one start and one stop at a time. */
export function useListeningCaptureControls({ controlKind, phase, mute, enabled, trigger }: CaptureControlsOptions): CaptureControls {
  const start = useOneAtATime();
  const stop = useOneAtATime();
  const listening = enabled ? window.zelu?.listening : undefined;
  const ending = stop.isRunning || phase === 'stopping';
  const reportUse = () => trackEvent(ANALYTICS_EVENTS.USER_ACTIVE, { feature: 'listening', source: trigger });

  const setMute = (patch: Partial<CaptureMuteState>) => {
    if (!listening) return void notify.info(i18n.t('meeting.capsule.live.muteUnavailable'));
    reportUse();
    void reportFailure(listening.setCaptureMute(patch), i18n.t('meeting.capsule.live.muteFailed'), 'listening-capture-mute-toggle');
  };

  return {
    starting: start.isRunning,
    ending,
    engageListening() {
      if (!listening || controlKind === 'busy' || controlKind === 'stop') return;
      start.run(async () => {
        reportUse();
        await engageListening({ trigger, failureKey: 'meeting.capsule.startFailed', errorOrigin: 'listening-engage' });
      });
    },
    endListening() {
      if (!listening || ending) return;
      stop.run(async () => {
        reportUse();
        await reportFailure(listening.stop(), i18n.t('listening.closeWindow.stopFailed'), 'listening-stop');
      });
    },
    toggleMicMuted: () => setMute({ microphone: !mute.state.microphone }),
    toggleSystemAudioMuted: () => setMute({ systemAudio: !mute.state.systemAudio }),
    togglePaused: () => setMute({ microphone: !mute.paused, systemAudio: !mute.paused }),
  };
}

/** Two presses can come before the first is drawn. */
function useOneAtATime() {
  const [isRunning, setRunning] = useState(false);
  const running = useRef(false);
  const run = (perform: () => Promise<void>) => {
    if (running.current) return;
    running.current = true;
    setRunning(true);
    void perform().finally(() => {
      running.current = false;
      setRunning(false);
    });
  };
  return { isRunning, run };
}
