import type { BridgeResult } from '../../common/bridge-result.ts';
import type { AudioSegmentState, CaptureDiagnostics, CaptureMuteSnapshot, CaptureMuteState, CaptureStatus } from '../../common/capture.ts';
import { Disposers } from '../../common/concurrency/disposers.ts';
import type { ListeningHostSnapshot } from '../../common/listening.ts';
import { SESSION_BREAK_MS } from '../../common/listening-line.ts';
import { DEFAULT_ZELU_PREFERENCES, type ZeluPreferences } from '../../common/preferences.ts';
import type { ListeningProxy } from '../../common/services/listening.ts';
import type { TimelineProxy } from '../../common/services/timeline.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import type { PageBroadcast } from '../bridge/requests.ts';
import { AudioSegments } from './audio-segments.ts';
import { CaptureEvents } from './capture-events.ts';
import { CaptureMute } from './capture-mute.ts';
import { CaptureRecords } from './capture-records.ts';
import { LocalCapture, type OpenCaptureHost } from './local-capture.ts';
import { MeetingReadings } from './meeting-readings.ts';
import { RunControl, type RunControlOptions } from './run-control.ts';
import { runReports } from './run-reports.ts';
import { SessionFollower } from './session-follower.ts';

export interface CaptureSupervisorOptions
  extends Pick<RunControlOptions, 'isConnected' | 'whenSignedIn'>,
    Partial<Pick<RunControlOptions, 'canStart'>> {
  readonly listening: Pick<ListeningProxy, 'start' | 'stop' | 'setMute' | 'subscribeState' | 'subscribeStatistics' | 'pushMeetingReading'>;
  readonly timeline: Pick<TimelineProxy, 'uploadQuickCapture'>;
  readonly openHost: OpenCaptureHost;
  readonly desktop: Pick<Desktop, 'onSuspend' | 'onResume' | 'askForMicrophone'> & PageBroadcast;
  readonly preferences?: () => ZeluPreferences;
  /** The user's choice; null for the system's default. */
  readonly inputDeviceUid?: () => string | null;
}

/**
 * The one owner of what this device records while it listens. The native side decides when the capture helper runs;
 * the supervisor tells it what the user wants, and keeps status, mute and diagnostics for all who show them.
 */
export class CaptureSupervisor {
  readonly #records: CaptureRecords;
  readonly #capture: LocalCapture;
  readonly #mute: CaptureMute;
  readonly #run: RunControl;
  readonly #audioSegments: AudioSegments;
  readonly #readings: MeetingReadings;
  readonly #disposers = new Disposers();
  #suspendedAt = 0;

  constructor(options: CaptureSupervisorOptions) {
    const {
      listening,
      timeline,
      openHost,
      desktop,
      preferences = () => DEFAULT_ZELU_PREFERENCES,
      inputDeviceUid = () => null,
      canStart = () => true,
      isConnected,
      whenSignedIn,
    } = options;
    const records = new CaptureRecords(desktop);
    const capture = new LocalCapture(preferences, inputDeviceUid);
    const mute = new CaptureMute({ records, capture, listening, pages: desktop });
    const audioSegments = new AudioSegments({ records, capture, timeline });
    const session = new SessionFollower(records, mute, audioSegments);
    this.#records = records;
    this.#capture = capture;
    this.#mute = mute;
    this.#audioSegments = audioSegments;
    this.#readings = new MeetingReadings(records, listening);
    this.#run = new RunControl({
      records,
      capture,
      session,
      audioSegments,
      listening,
      handOverMute: () => capture.setMute(mute.snapshot.state),
      askForMicrophone: () => desktop.askForMicrophone(),
      canStart,
      isConnected,
      whenSignedIn,
    });
    this.#disposers.add(desktop.onSuspend(() => this.#suspend()));
    this.#disposers.add(desktop.onResume(() => this.#resume()));
    capture.open(openHost, new CaptureEvents(records, mute, session, capture).receive);
    this.#disposers.add(session.follow(listening));
  }

  dispose(): void {
    this.#disposers.dispose();
  }

  // The run

  start(trigger?: string, meetingOccurrenceId?: string): Promise<BridgeResult> {
    return this.#run.start(trigger, meetingOccurrenceId);
  }

  stop(): Promise<void> {
    return this.#run.stop();
  }

  abandon(reason: 'sign_out'): void {
    this.#run.abandon(reason);
  }

  abandonForQuit(): void {
    this.#run.abandon('app_quit');
  }

  setProactiveVariant(variant: string): void {
    this.#run.proactiveVariant = variant;
  }

  /** `listeningId` names the session that the reading belongs to. */
  pushMeetingReading(listeningId: string, readingJson: string): void {
    this.#readings.push(listeningId, readingJson);
  }

  /** Names the application of a meeting that has been noticed; null when it is over. */
  setDetectedMeeting(appName: string | null): void {
    runReports.meetingDetected(appName);
  }

  // The clip that the user takes out of it

  getAudioSegmentState(): AudioSegmentState {
    return this.#records.audioSegment.value;
  }

  startAudioSegment(): void {
    this.#audioSegments.start();
  }

  stopAudioSegment(): void {
    this.#audioSegments.stop();
  }

  retryAudioSegment(): void {
    this.#audioSegments.retry();
  }

  /** What a quit waits for. */
  audioSegmentSettled(): Promise<unknown> {
    return this.#audioSegments.settled();
  }

  // Its records

  getCaptureStatus(): CaptureStatus {
    return this.#records.status.value;
  }

  getCaptureDiagnostics(): CaptureDiagnostics {
    return this.#records.diagnostics.value;
  }

  getHostSnapshot(): ListeningHostSnapshot {
    return this.#records.host.value;
  }

  get onCaptureStatusChanged() {
    return this.#records.status.onChanged;
  }

  get onCaptureDiagnosticsChanged() {
    return this.#records.diagnostics.onChanged;
  }

  get onHostStateChanged() {
    return this.#records.host.onChanged;
  }

  /** Whether a restart would interrupt nothing. */
  canRestartForUpdate(): boolean {
    return this.#records.isIdle && !this.isDictationActive();
  }

  get onListeningIdle() {
    return this.#records.onIdle;
  }

  // What is recorded

  getCaptureMute(): CaptureMuteSnapshot {
    return this.#mute.snapshot;
  }

  /** Rejects when the service can't follow. */
  setCaptureMute(patch: Partial<CaptureMuteState>, source?: string): Promise<CaptureMuteSnapshot> {
    return this.#mute.change(patch, source);
  }

  refreshCapturePreferences(): void {
    this.#capture.refreshPreferences();
  }

  isDictationActive(): boolean {
    return this.#capture.isDictating;
  }

  setDictationActive(isActive: boolean): void {
    this.#capture.setDictating(isActive);
  }

  /** Dictation then takes its sound from the session. */
  liveWorkerCapturesMicrophone(): boolean {
    return this.#records.isSessionActive && this.#mute.capturesMicrophone;
  }

  get onAudioLevel() {
    return this.#capture.onAudioLevel;
  }

  #suspend(): void {
    this.#suspendedAt = Date.now();
    runReports.suspended(true);
    this.#records.setHelperReady(false);
    this.#capture.suspend();
  }

  #resume(): void {
    runReports.suspended(false);
    // Whatever was recorded has ended meanwhile, so the service closes it once this device records it no more.
    if (Date.now() - this.#suspendedAt >= SESSION_BREAK_MS) this.#run.abandon('sleep');
    else this.#capture.resume();
    runReports.defaultDeviceChanged('input');
    runReports.defaultDeviceChanged('output');
  }
}
