import {
  type AudioSegmentState,
  type CaptureDiagnostics,
  type CaptureStatus,
  captureStatusesEqual,
  idleAudioSegmentState,
  idleCaptureDiagnostics,
  idleCaptureStatus,
} from '../../common/capture.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { idleListeningHostSnapshot, type ListeningHostSnapshot } from '../../common/listening.ts';
import { createLogger } from '../../common/logger.ts';
import type { PageBroadcast } from '../bridge/requests.ts';

const logger = createLogger('listening');

/** One record as it is now. Setting it tells the windows first, and then the listeners in the main process. */
class Current<T> {
  #value: T;
  readonly #push: (value: T) => void;
  readonly #listeners = new Listeners<[T]>((failure) => logger.error('A listener failed:', failure));

  constructor(initial: T, push: (value: T) => void = () => {}) {
    this.#value = initial;
    this.#push = push;
  }

  get value(): T {
    return this.#value;
  }

  set(value: T): void {
    this.#value = value;
    this.#push(value);
    this.#listeners.emit(value);
  }

  readonly onChanged = (listener: (value: T) => void): Disposer => this.#listeners.add(listener);
}

/** What this device's capture and the account's session are at. All parts of the supervisor share it. */
export class CaptureRecords {
  readonly status: Current<CaptureStatus>;
  readonly diagnostics: Current<CaptureDiagnostics>;
  readonly audioSegment: Current<AudioSegmentState>;
  readonly host = new Current<ListeningHostSnapshot>(idleListeningHostSnapshot);
  readonly #idle = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));

  /** This device holds the session and starts, records or stops. */
  isSessionActive = false;
  sessionChatId: number | null = null;
  isHelperReady = false;

  /** A start is being handled. */
  isStartPending = false;
  /** The native start was called, and no state has come since. */
  isStartUnconfirmed = false;
  hasServiceState = false;

  constructor(pages: PageBroadcast) {
    this.status = new Current(idleCaptureStatus, (status) => pages.broadcast('listening.onCaptureStatus', status));
    this.diagnostics = new Current(idleCaptureDiagnostics, (diagnostics) => pages.broadcast('listening.onCaptureDiagnostics', diagnostics));
    this.audioSegment = new Current(idleAudioSegmentState, (state) => pages.broadcast('listening.onAudioSegmentState', state));
  }

  isAt(status: CaptureStatus): boolean {
    return captureStatusesEqual(this.status.value, status);
  }

  /** Changes some fields, at this moment. */
  diagnose(changes: Partial<CaptureDiagnostics>): CaptureDiagnostics {
    return { ...this.diagnostics.value, ...changes, updatedAt: Date.now() };
  }

  /** Whether sound arrives that a session could record. */
  get isCaptureReady(): boolean {
    return this.isSessionActive && this.isHelperReady;
  }

  /** Sets whether the capture helper delivers sound, and tells the windows. */
  setHelperReady(isReady: boolean): void {
    this.isHelperReady = isReady;
    const { isCaptureReady: captureReady } = this;
    if (captureReady !== this.host.value.captureReady) this.host.set({ ...this.host.value, captureReady });
  }

  /** Whether a restart would interrupt nothing. */
  get isIdle(): boolean {
    const { phase, isThisDevice, listeningId } = this.host.value;
    if (!this.hasServiceState || this.isStartPending || this.isStartUnconfirmed) return false;
    return phase !== 'starting' && phase !== 'stopping' && !(isThisDevice && (phase === 'recording' || listeningId !== ''));
  }

  readonly onIdle = (listener: () => void): Disposer => this.#idle.add(listener);

  announceIdle(): void {
    if (this.isIdle) this.#idle.emit();
  }
}
