import { randomUUID } from 'node:crypto';
import { type BridgeFailure, type BridgeResult, failure } from '../../common/bridge-result.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { describeError } from '../../common/describe-error.ts';
import { createLogger } from '../../common/logger.ts';
import { ListeningError, type ListeningProxy } from '../../common/services/listening.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { AudioSegments } from './audio-segments.ts';
import type { CaptureRecords } from './capture-records.ts';
import { listeningSucceeded } from './listening-words.ts';
import type { LocalCapture } from './local-capture.ts';
import { runReports } from './run-reports.ts';
import type { SessionFollower } from './session-follower.ts';

const logger = createLogger('listening');

const CANCELLED = failure('cancelled', 'listening start cancelled');

export interface RunControlOptions {
  readonly records: CaptureRecords;
  readonly capture: LocalCapture;
  readonly session: SessionFollower;
  readonly audioSegments: AudioSegments;
  readonly listening: Pick<ListeningProxy, 'start' | 'stop'>;
  readonly handOverMute: () => void;
  /** Asks the user, where the system wants that. */
  readonly askForMicrophone: () => Promise<boolean>;
  /** Resolves when the native service has restored the sign-in. The page lets the user start earlier than that. */
  readonly whenSignedIn: () => Promise<unknown>;
  /** False while a restart or a change of servers is under way. */
  readonly canStart: () => boolean;
  /** False when the native runtime has refused the servers. */
  readonly isConnected: boolean;
}

/** Begins and ends what this device records. What comes of it is told by the service's state. */
export class RunControl {
  /** "treatment", "control" or empty: whether the assistant speaks up by itself. */
  proactiveVariant = '';
  readonly #options: RunControlOptions;
  readonly #starts = new Generation();
  #isCallingStart = false;

  constructor(options: RunControlOptions) {
    this.#options = options;
  }

  /** Begins a session, resumes this device's own or takes over another device's: the service knows which. */
  async start(trigger = 'unknown', meetingOccurrenceId?: string): Promise<BridgeResult> {
    const { records, canStart } = this.#options;
    if (!canStart()) return failure('release-operation-busy', 'Zelu is changing release or server configuration.');
    if (records.isSessionActive || records.isStartPending) return failure('already-active', 'listening already active');
    records.isStartPending = true;
    runReports.startRequested(trigger);
    try {
      return await this.#start(meetingOccurrenceId);
    } finally {
      records.isStartPending = false;
      records.announceIdle();
    }
  }

  /** Ends the session, or the start that is under way. Rejects while the service still records. */
  async stop(): Promise<void> {
    this.#starts.next();
    const { records, listening, audioSegments } = this.#options;
    if (!records.isSessionActive && !records.isStartUnconfirmed && !this.#isCallingStart) return;
    runReports.ending('user_stop');
    audioSegments.stop();
    try {
      const answer = await listening.stop({});
      if (!listeningSucceeded(answer) && answer.error !== ListeningError.LISTENING_ERROR_NO_SESSION)
        throw new Error(`SDK Stop failed: ${answer.message} (error=${answer.error})`);
    } catch (failure) {
      logger.warn('listening.Stop failed', failure);
      throw failure;
    }
  }

  /** Records no more, and leaves the session open, so that it can be resumed. */
  abandon(reason: 'sign_out' | 'app_quit' | 'sleep'): void {
    this.#starts.next();
    const { records, capture, session, audioSegments } = this.#options;
    if (reason === 'sign_out') {
      records.isStartUnconfirmed = false;
      runReports.signedOut();
      audioSegments.discard();
    }
    if (!records.isSessionActive) return;
    runReports.ending(reason);
    audioSegments.stop();
    capture.interrupt();
    session.endSession();
  }

  async #start(meetingOccurrenceId: string | undefined): Promise<BridgeResult> {
    const { records, capture, listening, isConnected, askForMicrophone, whenSignedIn, handOverMute } = this.#options;
    const isWanted = this.#starts.next();
    const { mode, channels } = capture.configuration;
    if (platform() === 'darwin' && mode === 'apm' && channels.microphone && !(await askForMicrophone())) {
      runReports.startFailed('mic_permission_denied');
      return failure('microphone-permission-denied', 'microphone access denied');
    }
    await whenSignedIn();
    if (!isWanted()) return CANCELLED;
    if (!isConnected) {
      runReports.startFailed('start_error');
      return failure('release-operation-busy', 'no server SDK available');
    }
    try {
      capture.refreshPreferences();
      handOverMute();
      records.isStartUnconfirmed = true;
      this.#isCallingStart = true;
      const answer = await listening.start({
        listeningProactiveVariant: this.proactiveVariant,
        meetingOccurrenceId: meetingOccurrenceId ?? '',
        clientSessionId: meetingOccurrenceId ? randomUUID() : '',
      });
      if (!isWanted()) return this.#cancelled();
      if (!listeningSucceeded(answer)) throw new Error(`SDK Start failed: ${answer.message} (error=${answer.error})`);
      return { ok: true };
    } catch (error) {
      if (!isWanted()) return this.#cancelled();
      records.isStartUnconfirmed = false;
      logger.error('start failed', error);
      runReports.startFailed('start_error');
      return failure('session-start-failed', describeError(error));
    } finally {
      this.#isCallingStart = false;
    }
  }

  #cancelled(): BridgeFailure {
    this.#options.records.isStartUnconfirmed = false;
    return CANCELLED;
  }
}
