import type { Disposer } from '../common/concurrency/disposers.ts';
import type { LevelProbeSample, LevelProbeStart, LevelProbeTarget } from '../common/level-probe.ts';
import type { PagePort } from '../common/page-port.ts';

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
