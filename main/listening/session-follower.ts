import { type CaptureStatus, holdsCapture, idleCaptureDiagnostics, idleCaptureStatus, isCaptureBusy } from '../../common/capture.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { createLogger } from '../../common/logger.ts';
import {
  ListeningIssueCode,
  type ListeningProxy,
  type ListeningStateEvent,
  type ListeningStatisticsEvent,
} from '../../common/services/listening.ts';
import type { AudioSegments } from './audio-segments.ts';
import type { CaptureMute } from './capture-mute.ts';
import type { CaptureRecords } from './capture-records.ts';
import {
  isListeningIssue,
  issueCodeToFailureCode,
  sdkControlKind,
  sdkLinkHealthToProduct,
  sdkLinkStage,
  sdkPhaseToPipeline,
} from './listening-words.ts';
import { runReports } from './run-reports.ts';

const logger = createLogger('listening');

/** Brings the records in line with what the native service tells of the session. */
export class SessionFollower {
  readonly #records: CaptureRecords;
  readonly #mute: CaptureMute;
  readonly #audioSegments: AudioSegments;
  #issueCode: number = ListeningIssueCode.LISTENING_ISSUE_CODE_OK;

  constructor(records: CaptureRecords, mute: CaptureMute, audioSegments: AudioSegments) {
    this.#records = records;
    this.#mute = mute;
    this.#audioSegments = audioSegments;
  }

  /** The streams last as long as the native runtime. Their first items may come before this returns. */
  follow(listening: Pick<ListeningProxy, 'subscribeState' | 'subscribeStatistics'>): Disposer {
    const endState = listening.subscribeState({}, (event) => {
      if (event.type === 'message') this.#receiveState(event.value);
      else if (event.type === 'failed') logger.warn('listening state subscription failed', event.error);
    });
    const endStatistics = listening.subscribeStatistics({}, (event) => {
      if (event.type === 'message') this.#receiveStatistics(event.value);
      else if (event.type === 'failed') logger.warn('listening statistics subscription failed', event.error);
    });
    return () => {
      endState();
      endStatistics();
    };
  }

  /** The run has ended by itself. The status stays until the service tells another phase. */
  fail(failure: Pick<Extract<CaptureStatus, { phase: 'error' }>, 'error' | 'code'>): void {
    this.#audioSegments.stop();
    this.#setStatus({ phase: 'error', reason: 'listening-failed', ...failure });
    this.endSession();
    this.#records.diagnostics.set(idleCaptureDiagnostics);
    this.#mute.reset();
  }

  /** This device has no part in the session any more. */
  endSession(): void {
    this.#records.isSessionActive = false;
    this.#records.sessionChatId = null;
  }

  #receiveState(event: ListeningStateEvent): void {
    const records = this.#records;
    const wasIdle = records.isIdle;
    records.hasServiceState = true;
    records.isStartUnconfirmed = false;
    const phase = sdkPhaseToPipeline(event.phase);
    const chatId = toChatId(event.chatId);
    const isUnderWay = isCaptureBusy(phase);
    if (chatId !== null || !isUnderWay) records.sessionChatId = chatId;
    records.isSessionActive = event.isThisDevice && isUnderWay;
    if (records.isSessionActive) this.#mute.beginRun(event.muted);
    // The next run counts as ready only with its own first sound.
    else records.isHelperReady = false;
    records.host.set({
      ...records.host.value,
      phase,
      captureReady: records.isCaptureReady,
      chatId,
      listeningId: event.listeningId,
      isThisDevice: event.isThisDevice,
      ownerDeviceId: event.ownerDeviceId,
      ownerDeviceType: event.ownerDeviceType,
      ownerDeviceName: event.ownerDeviceName,
      controlKind: sdkControlKind(event.controlKind),
      ownerLinkStage: sdkLinkStage(event.ownerLinkStage),
    });
    this.#syncStatus();
    if (!wasIdle) records.announceIdle();
  }

  #receiveStatistics(event: ListeningStatisticsEvent): void {
    this.#setIssue(event.issueCode);
    const { host, status } = this.#records;
    host.set({
      ...host.value,
      audioMilliseconds: event.audioMilliseconds,
      committedAudioMilliseconds: event.committedAudioMilliseconds,
      pendingSegmentCount: event.pendingSegmentCount,
      linkHealth: sdkLinkHealthToProduct(event.linkHealth),
    });
    // The phase is still that of before the failure: only a new state leads out of it.
    if (status.value.phase !== 'error' || host.value.phase === 'error') this.#syncStatus();
  }

  #syncStatus(): void {
    const { phase, chatId, pendingSegmentCount: pendingUploads, linkHealth } = this.#records.host.value;
    const status = this.#records.status.value;
    switch (phase) {
      case 'starting':
        return this.#setStatus({ phase });
      case 'recording':
      case 'stopping': {
        if (chatId === null) return;
        const startedAt = holdsCapture(status) ? status.startedAt : Date.now();
        return this.#setStatus({ phase, chatId, startedAt, pendingUploads, linkHealth });
      }
      case 'error': {
        const code = this.#issueCode;
        if (!isListeningIssue(code)) return;
        return this.fail({ error: `SDK session failed (issueCode=${code})`, code: issueCodeToFailureCode(code) });
      }
      case 'idle':
        if (status.phase !== 'idle') this.#becomeIdle();
        this.#setIssue(ListeningIssueCode.LISTENING_ISSUE_CODE_OK);
    }
  }

  #setIssue(code: number): void {
    if (code === this.#issueCode) return;
    runReports.issueChanged(this.#issueCode, code);
    this.#issueCode = code;
  }

  #becomeIdle(): void {
    this.#audioSegments.stop();
    this.#setStatus(idleCaptureStatus);
    this.#records.diagnostics.set(idleCaptureDiagnostics);
  }

  #setStatus(next: CaptureStatus): void {
    const previous = this.#records.status.value;
    if (this.#records.isAt(next)) return;
    if (next.phase === 'idle' || next.phase === 'error') this.#mute.reset();
    if (next.phase === 'error' && previous.phase !== 'error') console.error(`[listening-capture] ${next.reason}: ${next.error}`);
    this.#records.status.set(next);
    runReports.statusChanged(previous, next, { host: this.#records.host.value, captureType: this.#mute.mode });
  }
}

/** The leading digits count. */
function toChatId(text: string): number | null {
  const id = Number.parseInt(text, 10);
  return Number.isNaN(id) ? null : id;
}
