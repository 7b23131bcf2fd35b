import type { LevelProbeSample, LevelProbeTarget } from '../../common/level-probe.ts';
import { nativeCaptureAvailable } from './capture-helper.ts';
import { type CaptureSourceOptions, type CaptureSourceTelemetry, createNativeCaptureSource } from './capture-source.ts';

/** A probe ends by itself, so that a page that forgets it doesn't keep the microphone open. */
const PROBE_DURATION_MS = 5000;

type Source = Pick<ReturnType<typeof createNativeCaptureSource>, 'start' | 'stop'>;
type CreateSource = (options: CaptureSourceOptions) => Source | null;

const createLevelProbeSource: CreateSource = (options) => (nativeCaptureAvailable() ? createNativeCaptureSource(options) : null);

/** Lets the user see for a few seconds whether a source delivers sound. There is one for all windows, and a new one takes its place. */
export class LevelProbe {
  readonly #createSource: CreateSource;
  #current: { readonly target: LevelProbeTarget; readonly source: Source; readonly stop: () => void; readonly end: () => void } | undefined;

  constructor(createSource = createLevelProbeSource) {
    this.#createSource = createSource;
  }

  /** Answers false where nothing can be recorded. */
  start(uid: string | null, target: LevelProbeTarget, emit: (sample: LevelProbeSample) => void): boolean {
    const source = this.#createSource({
      microphoneEnabled: target === 'microphone',
      systemAudioEnabled: target === 'system-audio',
      inputDeviceUid: uid,
    });
    if (!source) return false;
    this.#current?.stop();
    const timer = setTimeout(() => this.stop(), PROBE_DURATION_MS);
    const stop = () => {
      this.#current = undefined;
      clearTimeout(timer);
      source.stop();
    };
    const end = () => {
      stop();
      emit({ kind: 'stopped', target });
    };
    this.#current = { target, source, stop, end };
    const isCurrent = () => this.#current?.source === source;
    source.start(
      () => {},
      (telemetry) => isCurrent() && emit(toSample(target, telemetry)),
      () => isCurrent() && end(),
    );
    return true;
  }

  /** Only the probe of the target, if one is given: another one may have taken its place. */
  stop(target = this.#current?.target): void {
    if (this.#current?.target === target) this.#current?.end();
  }
}

/** The one probe, shared by all windows. */
export const levelProbe = new LevelProbe();

const toSample = (target: LevelProbeTarget, telemetry: CaptureSourceTelemetry): LevelProbeSample => {
  const { levels, systemTapActive, systemAudioUnavailable, framesProcessed, activeInputDevice } = telemetry;
  const { rms: micRms, peak: micPeak } = levels.micIn;
  return { kind: 'level', target, micRms, micPeak, systemTapActive, systemAudioUnavailable, framesProcessed, activeInputDevice };
};
