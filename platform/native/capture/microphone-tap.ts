import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { CaptureSession } from './session.ts';
import type { NativeCaptureEvent } from './types.ts';

/** Who hears what is spoken into the microphone. */
export interface MicrophoneListener {
  /** 120 ms. */
  pcm(samples: Uint8Array): void;
  /** There is nothing more to hear. */
  failed(): void;
}

export interface MicrophoneTapOptions {
  /** The capture that records for listening. */
  readonly recording: Pick<CaptureSession, 'setMicrophoneTap'>;
  /** Whether that capture includes the microphone. */
  readonly recordsMicrophone: () => boolean;
  readonly helperPath: string;
  readonly inputDeviceUid: () => string | undefined;
  readonly onLevel: (event: NativeCaptureEvent) => void;
}

/**
 * The microphone for whoever dictates: out of the running recording where that has it, else from a capture helper that
 * runs only for this.
 */
export class MicrophoneTap {
  readonly #options: MicrophoneTapOptions;
  #listener: MicrophoneListener | undefined;
  #own: CaptureSession | undefined;

  constructor(options: MicrophoneTapOptions) {
    this.#options = options;
  }

  /** There is one listener at a time. */
  open(listener: MicrophoneListener): Disposer {
    this.#listener = listener;
    this.arrange();
    return () => {
      if (this.#listener === listener) this.#close();
    };
  }

  /** The recording has begun, ended or changed. */
  arrange(): void {
    if (!this.#listener || this.#own) return;
    const { recording, recordsMicrophone, helperPath, inputDeviceUid } = this.#options;
    recording.setMicrophoneTap(recordsMicrophone());
    if (recordsMicrophone()) return;
    const own = new CaptureSession();
    this.#own = own;
    own.setMicrophoneTap(true);
    own.setLevelTap(true);
    const uid = inputDeviceUid();
    own.start(helperPath, { microphone: true, systemAudio: false, ...(uid !== undefined && { inputDeviceUid: uid }) }, (_, event) => {
      if (!event || this.#own !== own) return;
      if (event.kind === 'level') this.#options.onLevel(event);
      else if (event.kind === 'error') this.fail();
      else this.receive(event);
    });
  }

  receive({ kind, pcm }: NativeCaptureEvent): void {
    if (kind === 'microphone' && pcm) this.#listener?.pcm(pcm);
  }

  fail(): void {
    const listener = this.#listener;
    this.#close();
    listener?.failed();
  }

  #close(): void {
    this.#listener = undefined;
    this.#own?.stop();
    this.#own = undefined;
    this.#options.recording.setMicrophoneTap(false);
  }
}
