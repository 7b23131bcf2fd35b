import { activeInputDevice, holdsCapture, normalizeSystemAudioUnavailableReason } from '../../common/capture.ts';
import { createLogger } from '../../common/logger.ts';
import type { CaptureEvent } from '../native/capture.ts';
import type { CaptureMute } from './capture-mute.ts';
import type { CaptureRecords } from './capture-records.ts';
import { captureErrorCodeToFailureCode } from './listening-words.ts';
import type { LocalCapture } from './local-capture.ts';
import { parseMeterJson } from './meter.ts';
import { runReports } from './run-reports.ts';
import type { SessionFollower } from './session-follower.ts';

const logger = createLogger('listening');
const healthLogger = createLogger('capture-health');

/** Turns what the capture helper tells into diagnostics, and its end into the end of the run. */
export class CaptureEvents {
  readonly #records: CaptureRecords;
  readonly #mute: CaptureMute;
  readonly #session: SessionFollower;
  readonly #capture: Pick<LocalCapture, 'inputDeviceUid'>;

  constructor(records: CaptureRecords, mute: CaptureMute, session: SessionFollower, capture: Pick<LocalCapture, 'inputDeviceUid'>) {
    this.#records = records;
    this.#mute = mute;
    this.#session = session;
    this.#capture = capture;
  }

  readonly receive = (event: CaptureEvent): void => {
    const records = this.#records;
    switch (event.kind) {
      case 'meter':
        try {
          this.#measure(event.meterJson);
        } catch {
          // The next tick starts afresh.
        }
        return;
      case 'microphoneReady':
      case 'systemAudioPcmReady':
        return records.setHelperReady(true);
      case 'inputDevice': {
        const { uid, name } = event;
        runReports.inputDevice(uid);
        return records.diagnostics.set(records.diagnose({ activeInputDevice: activeInputDevice(uid, name, this.#capture.inputDeviceUid) }));
      }
      case 'defaultAudioDeviceChanged':
        return runReports.defaultDeviceChanged(event.direction);
      case 'systemAudioUnavailable': {
        const reason = normalizeSystemAudioUnavailableReason(event.reason);
        runReports.systemAudioUnavailable(reason);
        return this.#diagnose({ systemTapActive: false, systemAudioUnavailable: reason });
      }
      case 'systemAudioReady':
        runReports.systemAudioReady();
        return this.#diagnose({ systemTapActive: true, systemAudioUnavailable: null });
      case 'systemAudioRecovery':
        return healthLogger.info(`system audio recovery ${event.detail}`);
      case 'systemAudioChange':
        return runReports.systemAudioRebuilt(event.reason);
      case 'state':
        return this.#follow(event.state);
      case 'error':
        return this.#fail(event.code);
    }
  };

  /** Takes system audio into account before anybody sees the change. */
  #diagnose(changes: Parameters<CaptureRecords['diagnose']>[0]): void {
    this.#mute.observeSystemTap(this.#records.diagnose(changes));
    // What is muted may have changed with it.
    this.#records.diagnostics.set(this.#records.diagnose({ ...changes, mute: this.#mute.snapshot }));
  }

  #measure(meterJson: string): void {
    const reading = parseMeterJson(meterJson);
    if (!reading) return;
    const { levels, framesProcessed, muteApplied, systemTapActive } = reading;
    const { sessionChatId: chatId, status } = this.#records;
    this.#diagnose({
      phase: status.value.phase,
      chatId,
      startedAt: holdsCapture(status.value) ? status.value.startedAt : null,
      captureMode: this.#mute.mode,
      systemTapActive,
      levels,
      framesProcessed,
      muteApplied,
    });
    const { state } = this.#mute.snapshot;
    const { isSystemTapActive } = this.#mute;
    if (status.value.phase === 'recording') {
      const expected = {
        microphone: this.#mute.capturesMicrophone && !state.microphone,
        systemAudio: isSystemTapActive && !state.systemAudio,
      };
      runReports.sampled(reading, expected, this.#records.diagnostics.value.updatedAt);
    }
    runReports.observed(reading, isSystemTapActive);
  }

  #follow(state: string): void {
    const { isSessionActive, status } = this.#records;
    if (state === 'running') {
      runReports.defaultDeviceChanged('input');
      runReports.defaultDeviceChanged('output');
      return;
    }
    this.#records.setHelperReady(false);
    runReports.producerRestarted();
    if (state === 'stopped' && isSessionActive && status.value.phase === 'recording') logger.warn('capture source stopped unexpectedly');
  }

  #fail(code: string): void {
    this.#records.setHelperReady(false);
    if (!this.#records.isSessionActive) return;
    this.#session.fail({ error: `capture source error: ${code}`, code: captureErrorCodeToFailureCode(code) });
  }
}
