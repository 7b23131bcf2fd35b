import type { ActiveInputDevice, SystemAudioUnavailableReason } from '../common/capture.ts';
import type { Disposer } from '../common/disposers.ts';
import type { PagePort } from '../common/page-port.ts';

export type LevelProbeTarget = 'microphone' | 'system-audio';
export type LevelProbeStart = { readonly ok: true } | { readonly ok: false; readonly reason: 'recording' | 'unsupported' };
export type LevelProbeSample =
  | {
      readonly kind: 'level';
      readonly target: LevelProbeTarget;
      readonly micRms: number;
      readonly micPeak: number;
      readonly systemTapActive: boolean;
      readonly systemAudioUnavailable: SystemAudioUnavailableReason | null;
      readonly framesProcessed: number;
      readonly activeInputDevice: ActiveInputDevice | null;
    }
  | { readonly kind: 'stopped'; readonly target: LevelProbeTarget };

interface LevelProbe {
  startLevelProbe(uid?: string | null, target?: LevelProbeTarget): Promise<LevelProbeStart>;
  onLevelProbe(listener: (sample: LevelProbeSample) => void): Disposer;
}

/** Stops a running probe when the page's last listener leaves. */
export function withManagedLevelProbe({ startLevelProbe, onLevelProbe, ...others }: LevelProbe, port: Pick<PagePort, 'request'>) {
  let isRunning = false;
  let listeners = 0;
  return {
    ...others,
    async startLevelProbe(uid?: string | null, target: LevelProbeTarget = 'microphone') {
      const answer = await startLevelProbe(uid, target);
      isRunning = answer.ok;
      return answer;
    },
    onLevelProbe(listener: (sample: LevelProbeSample) => void) {
      let isListening = true;
      listeners++;
      const remove = onLevelProbe((sample) => {
        if (sample.kind === 'stopped') isRunning = false;
        listener(sample);
      });
      return () => {
        if (!isListening) return;
        isListening = false;
        remove();
        listeners--;
        if (listeners > 0 || !isRunning) return;
        isRunning = false;
        port.request('audioDevices.stopLevelProbe').catch(() => {});
      };
    },
  };
}
