import {
  type CaptureMode,
  type CaptureMuteState,
  type CaptureStatus,
  holdsCapture,
  normalizeCaptureFailureCode,
  type SystemAudioUnavailableReason,
} from '../../common/capture.ts';
import type { ListeningHostSnapshot } from '../../common/listening.ts';
import { createLogger } from '../../common/logger.ts';
import { ListeningIssueCode } from '../../common/services/listening.ts';
import { platform } from '../../platform/desktop/system.ts';
import { ANALYTICS_EVENTS, captureMainEvent, captureMainException } from '../analytics/analytics.ts';
import type { DefaultAudioDevice } from '../native/capture.ts';
import { captureSourceExitContext } from './capture-exit.ts';
import { CaptureHealth, type MeetingSilence } from './capture-health.ts';
import { ListeningCaptureStats } from './capture-stats.ts';
import { isListeningIssue } from './listening-words.ts';
import { meetingAppAnalyticsToken } from './meeting-apps.ts';
import type { MeterReading } from './meter.ts';
import { ListeningRunTelemetry } from './run-telemetry.ts';
import { defaultDevice, playingProcesses } from './sound-readings.ts';
import { describeMeetingAudioOutput, describePlayingAudio, type MeetingAudioOutput } from './sound-words.ts';

const healthLogger = createLogger('capture-health');

const CAPTURE_STATS_INTERVAL_MS = 300_000;
/** Tells readers of old reports how durations were measured. */
const LISTENING_TIMING_VERSION = 2;

type StartFailure = 'mic_permission_denied' | 'start_error' | 'unknown';
type FailedStatus = Extract<CaptureStatus, { phase: 'error' }>;

/** What else there is to know of a run when its status changes. */
export interface RunCircumstances {
  readonly host: Pick<ListeningHostSnapshot, 'pendingSegmentCount' | 'linkHealth'>;
  readonly captureType: CaptureMode;
}

/** Measures every run of this device, and reports its start, its end and what went wrong in between. */
export class LifecycleReports {
  readonly #run = new ListeningRunTelemetry();
  readonly #health = new CaptureHealth({
    log: (line) => healthLogger.info(line),
    onMeetingSilence: (silence) => this.#reportSystemAudioSilent(silence),
    onSystemSilent: (state) => healthLogger.info(`system ${state}: ${describePlayingAudio(playingProcesses())}`),
  });
  #stats = new ListeningCaptureStats(platform());
  #statsTimer: NodeJS.Timeout | undefined;
  #status: CaptureStatus = { phase: 'idle' };
  #isPaused = false;
  #isSystemAudioDown = false;
  /** Recognition can't be reached. */
  #outage: { readonly chatId: number; readonly since: number } | undefined;
  #issue: { readonly code: number; readonly previous: number | null } = {
    code: ListeningIssueCode.LISTENING_ISSUE_CODE_OK,
    previous: null,
  };
  #defaultDeviceUids: Record<'input' | 'output', string | null> = { input: null, output: null };

  // The start that is under way, and the end
  #isStartPending = false;
  #startTrigger = 'unknown';
  /** What reports of a run say that began by itself. */
  #autoStartContext: Readonly<Record<string, unknown>> = {};
  #endReason: string | null = null;
  #lastManualStopAt: number | null = null;

  startRequested(trigger: string): void {
    this.#startTrigger = trigger;
    this.#isStartPending = true;
    this.#endReason = null;
    this.#autoStartContext = trigger === 'meeting_auto' ? this.#describeAutoStart() : {};
  }

  startFailed(reason: StartFailure): void {
    if (!this.#isStartPending) return;
    this.#isStartPending = false;
    captureMainEvent(ANALYTICS_EVENTS.LISTENING_START_FAILED, { reason, trigger_source: this.#startTrigger });
  }

  ending(reason: string): void {
    if (reason === 'user_stop' && this.#endReason !== reason) this.#lastManualStopAt = Date.now();
    this.#endReason = reason;
  }

  signedOut(): void {
    this.#lastManualStopAt = null;
  }

  /** The service's own numbers. On the way to idle, the status comes first. */
  issueChanged(before: number, code: number): void {
    this.#issue = { code, previous: isListeningIssue(before) && isListeningIssue(code) ? before : null };
  }

  statusChanged(previous: CaptureStatus, status: CaptureStatus, circumstances: RunCircumstances): void {
    this.#status = status;
    this.#reportLinkInterruption(status);
    if (status.phase === previous.phase) return;
    if (status.phase === 'recording') this.#reportStarted(status);
    if (status.phase === 'idle' && holdsCapture(previous)) this.#reportStopped(previous, this.#endReason ?? 'unknown', circumstances);
    if (status.phase === 'error') this.#reportFailed(previous, status, circumstances);
    // The next run finds out by itself whether system audio works.
    if (status.phase === 'idle' || status.phase === 'error') this.#isSystemAudioDown = false;
  }

  defaultDeviceChanged(direction: 'input' | 'output'): void {
    if (this.#run.currentRunId() === null || this.#status.phase !== 'recording' || this.#stats.suspended) return;
    const device = defaultDevice(direction);
    const uid = device?.uid ?? null;
    if (uid === this.#defaultDeviceUids[direction]) return;
    this.#defaultDeviceUids[direction] = uid;
    captureMainEvent(ANALYTICS_EVENTS.DEFAULT_AUDIO_DEVICE_CHANGED, {
      run_id: this.#run.currentRunId(),
      direction,
      ...(device && { device_name: device.name }),
    });
  }

  paused(isPaused: boolean): void {
    this.#isPaused = isPaused;
    this.#run.setPaused(isPaused, Date.now());
  }

  systemAudioDown(isDown: boolean): void {
    this.#isSystemAudioDown = isDown;
    this.#run.setSystemAudioDown(isDown, Date.now());
  }

  suspended(isSuspended: boolean): void {
    if (isSuspended && this.#run.currentRunId() === null) return;
    this.#stats.setSuspended(isSuspended, Date.now());
  }

  producerRestarted(): void {
    this.#stats.resetProgress();
  }

  sampled({ micSamples, tapSamples, farFailed }: MeterReading, expected: CaptureMuteState, at: number): void {
    const { microphone: micExpected, systemAudio: systemExpected } = expected;
    this.#stats.observe({ micSamples, tapSamples, farFailed, micExpected, systemExpected }, at);
  }

  /** Null when it is over. */
  meetingDetected(appName: string | null): void {
    const isNew = appName !== this.#health.meeting();
    this.#health.noteMeeting(appName);
    if (isNew && this.#status.phase === 'recording') this.#logMeetingAudioOutput('meeting detected');
  }

  inputDevice(uid: string): void {
    this.#health.noteInputDevice(uid);
  }

  systemAudioUnavailable(reason: SystemAudioUnavailableReason): void {
    this.#health.noteSystemAudioAvailability(false, reason);
  }

  systemAudioReady(): void {
    this.#health.noteSystemAudioAvailability(true);
  }

  systemAudioRebuilt(reason: string): void {
    this.#health.noteSystemAudioChange(reason);
  }

  observed({ levels, tapSamples, muteApplied: mute }: MeterReading, tapActive: boolean): void {
    this.#health.observe({ mic: levels.micIn, system: levels.systemIn, tapActive, tapSamples, mute }, Date.now());
  }

  #reportLinkInterruption(status: CaptureStatus): void {
    const now = Date.now();
    const reason = 'asr_error';
    const run_id = this.#run.currentRunId();
    if (holdsCapture(status) && status.linkHealth !== 'live') {
      if (this.#outage) return;
      this.#outage = { chatId: status.chatId, since: now };
      this.#run.setOutage(true, now);
      captureMainEvent(ANALYTICS_EVENTS.LISTENING_INTERRUPTED, { chat_id: String(status.chatId), phase: 'interrupted', reason, run_id });
    } else if (this.#outage) {
      const { chatId, since } = this.#outage;
      this.#outage = undefined;
      this.#run.setOutage(false, now);
      if (!holdsCapture(status)) return;
      const interrupted_ms = now - since;
      captureMainEvent(ANALYTICS_EVENTS.LISTENING_INTERRUPTED, {
        chat_id: String(chatId),
        phase: 'recovered',
        reason,
        interrupted_ms,
        run_id,
      });
    }
  }

  /** A run goes on when its stop has failed. */
  #reportStarted({ chatId: chat_id, startedAt }: Extract<CaptureStatus, { startedAt: number }>): void {
    this.#isStartPending = false;
    if (this.#run.currentRunId() !== null) return;
    const run_id = this.#run.begin(startedAt);
    this.#stats = new ListeningCaptureStats(platform());
    const output = defaultDevice('output');
    this.#defaultDeviceUids = { input: defaultDevice('input')?.uid ?? null, output: output?.uid ?? null };
    this.#health.begin(startedAt);
    this.#logMeetingAudioOutput('run started');
    this.#run.setPaused(this.#isPaused, startedAt);
    this.#run.setOutage(this.#outage !== undefined, startedAt);
    this.#run.setSystemAudioDown(this.#isSystemAudioDown, startedAt);
    captureMainEvent(ANALYTICS_EVENTS.LISTENING_STARTED, {
      ...this.#statsProperties(startedAt, output),
      chat_id,
      trigger_source: this.#startTrigger,
      run_id,
      started_at: startedAt,
    });
    clearInterval(this.#statsTimer);
    this.#statsTimer = setInterval(() => {
      if (this.#status.phase !== 'recording' || this.#stats.suspended) return;
      const now = Date.now();
      const elapsed_ms = Math.max(0, now - startedAt);
      captureMainEvent(ANALYTICS_EVENTS.LISTENING_CAPTURE_STATS, { ...this.#statsProperties(now), chat_id, run_id, elapsed_ms });
    }, CAPTURE_STATS_INTERVAL_MS).unref();
  }

  #reportStopped(
    { chatId, startedAt }: Extract<CaptureStatus, { startedAt: number }>,
    endReason: string,
    { host }: RunCircumstances,
  ): void {
    this.#endReason = null;
    clearInterval(this.#statsTimer);
    const now = Date.now();
    const run = this.#run.end(now);
    const health = this.#health.end(now);
    const duration = run?.durationMs ?? Math.max(0, now - startedAt);
    captureMainEvent(ANALYTICS_EVENTS.LISTENING_STOPPED, {
      ...this.#statsProperties(now),
      chat_id: chatId,
      end_reason: endReason,
      run_id: run?.runId ?? null,
      duration_ms: duration,
      active_ms: run?.activeMs ?? duration,
      paused_ms: run?.pausedMs ?? 0,
      outage_ms: run?.outageMs ?? 0,
      timing_version: LISTENING_TIMING_VERSION,
      reconnects_total: 0,
      keepalives_uploaded: 0,
      outage_uploaded_ms: 0,
      outage_dropped_ms: 0,
      mic_muted_ms: health?.micMutedMs ?? 0,
      system_audio_muted_ms: health?.systemMutedMs ?? 0,
      system_audio_downtime_ms: run?.systemAudioDowntimeMs ?? 0,
      mic_silent_ms: health?.micSilentMs ?? 0,
      system_audio_silent_ms: health?.systemSilentMs ?? 0,
      system_audio_silent_in_meeting_ms: health?.systemSilentInMeetingMs ?? 0,
      system_audio_longest_silent_in_meeting_ms: health?.systemLongestSilentInMeetingMs ?? 0,
      system_audio_stalled_ms: health?.systemStalledMs ?? 0,
      system_audio_rebuild_count: health?.systemAudioRebuilds ?? 0,
      input_device_change_count: health?.inputDeviceChanges ?? 0,
      sdk_issue_code: this.#issue.code,
      ...(this.#issue.previous !== null && { sdk_previous_issue_code: this.#issue.previous }),
      sdk_stop_outcome: this.#stopOutcome(endReason),
      pending_segment_count: host.pendingSegmentCount,
      link_health: host.linkHealth,
    });
    this.#autoStartContext = {};
  }

  #stopOutcome(endReason: string): 'failed' | 'finalize_timed_out' | 'completed' {
    if (endReason === 'capture_error') return 'failed';
    return this.#issue.code === ListeningIssueCode.LISTENING_ISSUE_CODE_TIMED_OUT ? 'finalize_timed_out' : 'completed';
  }

  #reportFailed(previous: CaptureStatus, status: FailedStatus, circumstances: RunCircumstances): void {
    const code = normalizeCaptureFailureCode(status.code);
    const isRefused = ['not_owner', 'session_paused', 'session_closed'].includes(code);
    const error = new Error(`listening capture ${isRefused ? 'terminal upload failure' : 'failure'}`);
    error.name = 'ListeningCaptureError';
    const exit = captureSourceExitContext(code);
    captureMainException(error, {
      error_origin: 'listening',
      reason: status.reason,
      previous_phase: previous.phase,
      code,
      ...(exit && {
        exit_reason: exit.exitReason,
        exit_origin: exit.exitOrigin,
        exit_actor: exit.exitActor,
        capture_type: circumstances.captureType,
        ...(exit.nativeExitCode !== null && { native_exit_code: exit.nativeExitCode }),
      }),
    });
    if (holdsCapture(previous)) this.#reportStopped(previous, 'capture_error', circumstances);
    this.startFailed(startFailureReason(status));
  }

  #reportSystemAudioSilent({ silentMs, systemState, micState, meetingApp }: MeetingSilence): void {
    const output = this.#logMeetingAudioOutput('system audio silent in meeting');
    captureMainEvent(ANALYTICS_EVENTS.LISTENING_SYSTEM_AUDIO_SILENT, {
      chat_id: holdsCapture(this.#status) ? this.#status.chatId : null,
      run_id: this.#run.currentRunId(),
      silent_ms: silentMs,
      system_state: systemState,
      mic_state: micState,
      meeting_app: meetingAppAnalyticsToken(meetingApp),
      meeting_app_output: output,
    });
  }

  #logMeetingAudioOutput(reason: string): MeetingAudioOutput {
    const meetingApp = this.#health.meeting();
    if (meetingApp === null) return 'unknown';
    const { output, line } = describeMeetingAudioOutput(playingProcesses(), meetingApp);
    healthLogger.info(`${reason}: ${line}`);
    return output;
  }

  #describeAutoStart(): Readonly<Record<string, unknown>> {
    const stoppedAt = this.#lastManualStopAt;
    return {
      meeting_app: meetingAppAnalyticsToken(this.#health.meeting() ?? ''),
      ...(stoppedAt !== null && { since_manual_stop_ms: Math.max(0, Date.now() - stoppedAt) }),
    };
  }

  #statsProperties(now: number, output: DefaultAudioDevice | null = defaultDevice('output')): Readonly<Record<string, unknown>> {
    return {
      ...this.#stats.snapshot(now),
      ...this.#autoStartContext,
      ...(output?.volume !== undefined && { system_output_volume_percent: Math.round(output.volume * 100) }),
      ...(output && { is_system_output_muted: output.muted }),
    };
  }
}

function startFailureReason({ reason, code }: FailedStatus): StartFailure {
  if (reason === 'microphone-permission-denied') return 'mic_permission_denied';
  const known = normalizeCaptureFailureCode(code);
  return known === 'session_start_failed' || known.startsWith('capture_source_') ? 'start_error' : 'unknown';
}
