import {
  type CaptureChannelAvailability,
  type CaptureMode,
  type CaptureMuteState,
  captureChannelAvailability,
} from '../../common/capture.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { ZeluPreferences } from '../../common/preferences.ts';
import { type CaptureEvent, type CaptureHost, type CapturePreferences, initializeCaptureHost } from '../native/capture.ts';
import { nativeCaptureAvailable, resolveCaptureHelperPath } from './capture-helper.ts';

const logger = createLogger('listening');

export type OpenCaptureHost = (preferences: CapturePreferences, onEvent: (event: CaptureEvent) => void) => CaptureHost | undefined;

/** Answers nothing where there is no capture helper. */
export const captureHostOf =
  (runtime: Parameters<typeof initializeCaptureHost>[0]): OpenCaptureHost =>
  (preferences, onEvent) => {
    const path = nativeCaptureAvailable() ? resolveCaptureHelperPath() : null;
    return path === null ? undefined : initializeCaptureHost(runtime, path, preferences, onEvent);
  };

/** What a run records, and how. */
export interface CaptureConfiguration {
  readonly mode: CaptureMode;
  readonly channels: CaptureChannelAvailability;
}

/**
 * The main process's part in the native capture. The native runtime itself decides when to record.
 * Without a capture helper everything here does nothing.
 */
export class LocalCapture {
  readonly #preferences: () => ZeluPreferences;
  readonly #chosenInputDeviceUid: () => string | null;
  readonly #levels = new Listeners<[number]>((failure) => logger.error('A listener failed:', failure));
  #openHost: () => CaptureHost | undefined = () => undefined;
  #host: CaptureHost | undefined;
  #isDictating = false;
  #inputDeviceUid: string | null = null;

  constructor(preferences: () => ZeluPreferences, chosenInputDeviceUid: () => string | null) {
    this.#preferences = preferences;
    this.#chosenInputDeviceUid = chosenInputDeviceUid;
  }

  /** The microphone that the native side was last asked to record; null for the system's default. */
  get inputDeviceUid(): string | null {
    return this.#inputDeviceUid;
  }

  open(openHost: OpenCaptureHost, onEvent: (event: CaptureEvent) => void): void {
    const receive = (event: CaptureEvent) => (event.kind === 'level' ? this.#levels.emit(event.level) : onEvent(event));
    this.#openHost = () => openHost(this.#takePreferences(), receive);
    this.#tryToOpen();
  }

  /** Without a helper, only the microphone can be recorded. */
  get configuration(): CaptureConfiguration {
    const { microphone, systemAudio } = this.#hostPreferences;
    const mode = this.#host ? 'apm' : 'tone';
    return { mode, channels: captureChannelAvailability(mode, { microphone, systemAudio }) };
  }

  /** Also comes before each run: the programs that record may have been installed meanwhile. */
  refreshPreferences(): void {
    if (this.#host) this.#host.setPreferences(this.#takePreferences());
    else this.#tryToOpen();
  }

  setMute(state: CaptureMuteState): void {
    this.#host?.setMute(state);
  }

  suspend(): void {
    this.#host?.suspend();
  }

  resume(): void {
    this.#host?.resume();
  }

  interrupt(): void {
    this.#host?.notifyInterruption('interrupted');
  }

  /** Answers false where nothing can be recorded. */
  startAudioSegment(): boolean {
    this.#host?.startAudioSegment();
    return this.#host !== undefined;
  }

  /** What has been recorded since then, as a WAV file. */
  stopAudioSegment(): Uint8Array | null {
    return this.#host?.stopAudioSegment() ?? null;
  }

  get isDictating(): boolean {
    return this.#isDictating;
  }

  setDictating(isDictating: boolean): void {
    this.#isDictating = isDictating;
    if (isDictating) this.refreshPreferences();
  }

  /** The peak of every 120 ms of the microphone. It is only measured while there is a listener. */
  readonly onAudioLevel = (listener: (peak: number) => void): Disposer => {
    const remove = this.#levels.add(listener);
    this.#host?.setLevelTap(true);
    return () => {
      remove();
      this.#host?.setLevelTap(this.#levels.size > 0);
    };
  };

  #tryToOpen(): void {
    try {
      this.#host = this.#openHost();
      if (this.#levels.size > 0) this.#host?.setLevelTap(true);
    } catch (failure) {
      logger.error('capture host initialization failed', failure);
    }
  }

  /** For the native side, from now on. */
  #takePreferences(): CapturePreferences {
    const preferences = this.#hostPreferences;
    this.#inputDeviceUid = preferences.inputDeviceUid;
    return preferences;
  }

  get #hostPreferences(): CapturePreferences {
    const { captureMicrophoneEnabled, captureSystemAudioEnabled, voiceProcessingEnabled } = this.#preferences();
    return {
      microphone: captureMicrophoneEnabled,
      systemAudio: captureSystemAudioEnabled,
      inputDeviceUid: this.#chosenInputDeviceUid(),
      voiceProcessing: voiceProcessingEnabled,
    };
  }
}
