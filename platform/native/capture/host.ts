import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { isEqual } from '../../../common/equal.ts';
import { encodeWav } from '../../../common/wav.ts';
import { type MicrophoneListener, MicrophoneTap } from './microphone-tap.ts';
import { CaptureSession } from './session.ts';
import type { NativeCallback, NativeCaptureEvent, NativeCapturePreferences, SourceLoudness } from './types.ts';

/** Who gets what the host records. */
export interface CaptureConsumer {
  pcm(samples: Uint8Array, capturedAt: number, loudness?: SourceLoudness): void;
  /** What comes next doesn't follow at once on what came before. */
  paused(): void;
  /** The helper is gone, and with it the recording. */
  failed(): void;
  /** The application gives the recording up. */
  interrupted(): void;
}

/** The runtime's long-lived capture: the application sets what is recorded, the runtime when. */
export class CaptureHost {
  readonly #helperPath: string;
  readonly #callback: NativeCallback<NativeCaptureEvent>;
  readonly #session = new CaptureSession();
  readonly #microphone: MicrophoneTap;
  #preferences: NativeCapturePreferences;
  #consumer: CaptureConsumer | undefined;
  #clip: Uint8Array[] | undefined;
  #settleOpening: (isOpen: boolean | Promise<boolean>) => void = () => {};

  constructor(helperPath: string, preferences: NativeCapturePreferences, callback: NativeCallback<NativeCaptureEvent>) {
    this.#helperPath = helperPath;
    this.#preferences = preferences;
    this.#callback = callback;
    this.#microphone = new MicrophoneTap({
      recording: this.#session,
      recordsMicrophone: () => this.#consumer !== undefined && this.#preferences.microphone,
      helperPath,
      inputDeviceUid: () => this.#preferences.inputDeviceUid,
      onLevel: (event) => this.#tell(event),
    });
  }

  /** Delivers what is spoken into the microphone, whether or not it is recorded meanwhile, and muted there. */
  hearMicrophone(listener: MicrophoneListener): Disposer {
    return this.#microphone.open(listener);
  }

  /** Begins to record. Where that fails, this call does, and no event tells it a second time. */
  async record(consumer: CaptureConsumer): Promise<void> {
    this.#consumer = consumer;
    try {
      if (!(await this.#open())) throw new Error('the recording was given up');
    } catch (failure) {
      if (this.#consumer === consumer) this.end();
      throw failure;
    }
  }

  /** Ends once all that was said until now has been delivered. */
  async finish(): Promise<void> {
    const consumer = this.#consumer;
    await this.#session.finish();
    if (this.#consumer === consumer) this.end();
  }

  end(): void {
    const wasRecording = this.#consumer !== undefined;
    this.#consumer = undefined;
    this.#close();
    this.#microphone.arrange();
    if (wasRecording) this.#tell({ kind: 'state', state: 'stopped' });
  }

  setPreferences(preferences: NativeCapturePreferences): void {
    // The sound server does what there is of voice processing.
    const { voiceProcessing } = preferences;
    const hasChanged = !isEqual(preferences, { ...this.#preferences, voiceProcessing });
    this.#preferences = preferences;
    if (!hasChanged || !this.#consumer) return;
    this.#tell({ kind: 'state', state: 'restarting' });
    this.#microphone.arrange();
    this.#reopen();
  }

  setMute(microphone: boolean, systemAudio: boolean): void {
    this.#session.setMute(microphone, systemAudio);
  }

  setLevelTap(enabled: boolean): void {
    this.#session.setLevelTap(enabled);
  }

  suspend(): void {
    this.#close();
    this.#consumer?.paused();
    this.#microphone.fail();
  }

  resume(): void {
    if (this.#consumer) this.#reopen();
  }

  notifyInterruption(_reason: string): void {
    const consumer = this.#consumer;
    // After this call has returned: what comes of it doesn't concern the caller.
    queueMicrotask(() => this.#consumer === consumer && consumer?.interrupted());
  }

  startAudioSegment(): void {
    this.#clip = [];
  }

  stopAudioSegment(): Uint8Array | undefined {
    const clip = this.#clip;
    this.#clip = undefined;
    return clip && clip.length > 0 ? encodeWav(Buffer.concat(clip)) : undefined;
  }

  /** Answers true once the helper records, and false when it was told to end before. */
  #open(): Promise<boolean> {
    const { voiceProcessing: _, ...configuration } = this.#preferences;
    const settleFormer = this.#settleOpening;
    this.#session.stop();
    const opening = new Promise<boolean>((resolve, reject) => {
      let isRunning = false;
      this.#settleOpening = resolve;
      this.#session.start(this.#helperPath, configuration, (_, event) => {
        if (!event) return;
        const { kind, state, errorCode } = event;
        if (kind === 'state' && state === 'running') {
          isRunning = true;
          resolve(true);
        }
        if (isRunning || (kind !== 'error' && kind !== 'state')) this.#receive(event);
        else if (kind === 'error') reject(new Error(`the capture helper ended: ${errorCode}`));
      });
    });
    // Callers that still wait for the former helper now wait for this one.
    settleFormer(opening);
    return opening;
  }

  #reopen(): void {
    this.#consumer?.paused();
    this.#open().catch(() => this.#receive({ kind: 'error', errorCode: 'start_failed' }));
  }

  #close(): void {
    this.#session.stop();
    this.#settleOpening(false);
  }

  #receive(event: NativeCaptureEvent): void {
    if (event.kind === 'microphone') return this.#microphone.receive(event);
    if (event.kind === 'paused') return this.#consumer?.paused();
    this.#tell(event);
    const { kind, pcm, capturedAtMs = Date.now(), loudness } = event;
    if (kind === 'pcm' && pcm) {
      this.#clip?.push(pcm);
      this.#consumer?.pcm(pcm, capturedAtMs, loudness);
    }
    if (kind !== 'error') return;
    // The application knows it from the event. The runtime hears of it after that.
    const consumer = this.#consumer;
    this.#consumer = undefined;
    consumer?.failed();
    this.#microphone.arrange();
  }

  #tell(event: NativeCaptureEvent): void {
    this.#callback(null, event);
  }
}
