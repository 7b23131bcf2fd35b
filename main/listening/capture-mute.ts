import {
  CAPTURE_CHANNELS,
  type CaptureChannel,
  type CaptureChannelAvailability,
  type CaptureDiagnostics,
  type CaptureMode,
  type CaptureMuteSnapshot,
  type CaptureMuteState,
  captureMuteSnapshot,
  holdsCapture,
  idleCaptureChannelAvailability,
  isCapturePaused,
  unmutedCaptureState,
  withSystemTapState,
} from '../../common/capture.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import { ListeningError, type ListeningProxy } from '../../common/services/listening.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../analytics/analytics.ts';
import type { PageBroadcast } from '../bridge/requests.ts';
import type { CaptureRecords } from './capture-records.ts';
import type { LocalCapture } from './local-capture.ts';
import { runReports } from './run-reports.ts';

const logger = createLogger('listening');

export interface CaptureMuteOptions {
  readonly records: CaptureRecords;
  readonly capture: Pick<LocalCapture, 'configuration' | 'refreshPreferences' | 'setMute'>;
  readonly listening: Pick<ListeningProxy, 'setMute'>;
  readonly pages: PageBroadcast;
}

/**
 * What of the running session is muted. The capture helper silences each channel, and the service pauses
 * recognition while all of them are muted: it resumes before a channel is heard again, and pauses after the last one.
 */
export class CaptureMute {
  readonly #options: CaptureMuteOptions;
  readonly #runs = new Generation();
  #isCurrentRun = this.#runs.next();
  #changes = new SerialQueue();
  /** Undefined until something is muted or a run begins. */
  #state: CaptureMuteState | undefined;
  /** What this run records; undefined between runs. */
  #channels: CaptureChannelAvailability | undefined;
  /** Null until the helper has told. */
  #systemTapActive: boolean | null = null;
  /** Null after a failed call, when the service's state isn't known. */
  #isRecognitionMuted: boolean | null = false;
  #mode: CaptureMode = 'none';
  #capturesMicrophone = true;

  constructor(options: CaptureMuteOptions) {
    this.#options = options;
  }

  get snapshot(): CaptureMuteSnapshot {
    return captureMuteSnapshot(this.#state ?? unmutedCaptureState, this.#available);
  }

  /** How the latest run records. */
  get mode(): CaptureMode {
    return this.#mode;
  }

  get capturesMicrophone(): boolean {
    return this.#capturesMicrophone;
  }

  get isSystemTapActive(): boolean {
    return this.#systemTapActive === true;
  }

  get #available(): CaptureChannelAvailability {
    return withSystemTapState(this.#channels ?? idleCaptureChannelAvailability, this.#systemTapActive);
  }

  /** Changes follow one another. One that is still waiting when the run ends changes nothing. */
  change(patch: Partial<CaptureMuteState>, source = 'unknown'): Promise<CaptureMuteSnapshot> {
    const isCurrent = this.#isCurrentRun;
    return this.#changes.run(() => this.#change(patch, source, isCurrent));
  }

  /** Mutes from the start what the service reports as muted. Does nothing once the run has begun. */
  beginRun(isRecognitionMuted: boolean): void {
    if (this.#channels) return;
    const { capture } = this.#options;
    const { mode, channels } = capture.configuration;
    this.#mode = mode;
    this.#channels = channels;
    this.#capturesMicrophone = channels.microphone;
    capture.refreshPreferences();
    this.#isRecognitionMuted = isRecognitionMuted;
    this.#apply(isRecognitionMuted ? channels : unmutedCaptureState);
  }

  reset(): void {
    if (!this.#state && !this.#channels) return;
    this.#state = undefined;
    this.#channels = undefined;
    this.#systemTapActive = null;
    this.#isRecognitionMuted = false;
    this.#isCurrentRun = this.#runs.next();
    this.#changes = new SerialQueue();
    this.#options.capture.setMute(unmutedCaptureState);
    this.#options.pages.broadcast('listening.onCaptureMute', this.snapshot);
  }

  /** System audio comes and goes while a run lasts. */
  observeSystemTap({ systemAudioUnavailable, systemTapActive }: CaptureDiagnostics): void {
    const isActive = systemAudioUnavailable === null && systemTapActive;
    if (isActive === this.#systemTapActive) return;
    const before = this.snapshot;
    this.#systemTapActive = isActive;
    runReports.systemAudioDown(this.#channels?.systemAudio === true && !isActive);
    const { available, state, paused } = this.snapshot;
    if (available.systemAudio === before.available.systemAudio) return;
    if (before.paused && !paused && available.systemAudio) {
      // Nothing may be heard before recognition has resumed, which the change sees to.
      this.#apply({ ...state, systemAudio: true });
      this.#changeByItself({ systemAudio: false });
    } else {
      this.#publish();
      if (paused && !before.paused) this.#changeByItself({});
    }
  }

  async #change(patch: Partial<CaptureMuteState>, source: string, isCurrent: () => boolean): Promise<CaptureMuteSnapshot> {
    if (!isCurrent()) return this.snapshot;
    const { state, available } = this.snapshot;
    const changed = CAPTURE_CHANNELS.filter((channel) => available[channel] && (patch[channel] ?? state[channel]) !== state[channel]);
    const next = { ...state, ...Object.fromEntries(changed.map((channel) => [channel, patch[channel]])) };
    const isRecording = CAPTURE_CHANNELS.some((channel) => available[channel]);
    if (isRecording && !isCapturePaused(next, available) && this.#isRecognitionMuted !== false) {
      await this.#muteRecognition(false, isCurrent);
      if (!isCurrent()) return this.snapshot;
    }
    if (changed.length > 0) {
      this.#apply(next);
      this.#report(changed, source);
    }
    if (this.snapshot.paused && this.#isRecognitionMuted !== true) await this.#muteRecognition(true, isCurrent);
    return this.snapshot;
  }

  /** For changes that no caller waits for. A failure is logged, and the next change tries again. */
  #changeByItself(patch: Partial<CaptureMuteState>): void {
    this.change(patch).catch(() => {});
  }

  async #muteRecognition(muted: boolean, isCurrent: () => boolean): Promise<void> {
    try {
      const { error } = await this.#options.listening.setMute({ muted });
      if (error !== ListeningError.LISTENING_ERROR_OK) throw new Error(`Listening setMute failed (${error})`);
      if (isCurrent()) this.#isRecognitionMuted = muted;
    } catch (failure) {
      if (!isCurrent()) return;
      this.#isRecognitionMuted = null;
      logger.warn('setMute failed', failure);
      throw failure;
    }
  }

  #apply(state: CaptureMuteState): void {
    this.#state = state;
    this.#options.capture.setMute(state);
    this.#publish();
  }

  #publish(): void {
    const { records, pages } = this.#options;
    const { snapshot } = this;
    runReports.paused(snapshot.paused);
    pages.broadcast('listening.onCaptureMute', snapshot);
    records.diagnostics.set(records.diagnose({ mute: snapshot }));
  }

  #report(changed: readonly CaptureChannel[], source: string): void {
    const status = this.#options.records.status.value;
    const [first] = changed;
    if (!holdsCapture(status) || !first) return;
    const { state, paused } = this.snapshot;
    captureMainEvent(ANALYTICS_EVENTS.LISTENING_MUTE_TOGGLED, {
      chat_id: status.chatId,
      channel: changed.length > 1 ? 'all' : first,
      muted: state[first],
      paused,
      source,
      capture_type: this.#mode,
    });
  }
}
