import type { CaptureMuteState } from '../../common/capture.ts';
import { formatDuration, isAbnormal, Leg, type LegState, type Level } from './capture-leg.ts';
import { shortId } from './sound-words.ts';

const SUMMARY_INTERVAL_MS = 300_000;
const MEETING_SILENCE_REPORT_MS = 60_000;
const SECOND_MS = 1000;
/** A longer gap between two readings, as after sleep, is left out of all totals. */
const MAX_SECOND_MS = 5000;
/** A reading stands for the time before it. */
const METER_INTERVAL_MS = 100;

export interface CaptureHealthSample {
  readonly mic: Level;
  readonly system: Level;
  readonly tapActive: boolean;
  /** How many samples the computer's own sound has brought so far. */
  readonly tapSamples: number | null;
  readonly mute: CaptureMuteState | null;
}

/** All in milliseconds, except for the two counts. */
export interface CaptureHealthTotals {
  readonly micSilentMs: number;
  readonly micMutedMs: number;
  readonly systemSilentMs: number;
  readonly systemSilentInMeetingMs: number;
  readonly systemLongestSilentInMeetingMs: number;
  readonly systemStalledMs: number;
  readonly systemMutedMs: number;
  readonly systemAudioRebuilds: number;
  readonly inputDeviceChanges: number;
}

export interface MeetingSilence {
  readonly silentMs: number;
  readonly systemState: 'silent' | 'stalled';
  readonly micState: LegState;
  readonly meetingApp: string;
}

export interface CaptureHealthOptions {
  readonly log: (line: string) => void;
  /** Called once for each stretch in which no sound of the meeting has come for a minute. */
  readonly onMeetingSilence: (silence: MeetingSilence) => void;
  readonly onSystemSilent: (state: 'silent' | 'stalled') => void;
}

/** What a run starts from. */
const freshCounts = () => ({
  silentInMeetingMs: 0,
  longestSilentInMeetingMs: 0,
  micMutedMs: 0,
  systemMutedMs: 0,
  rebuilds: 0,
  inputDeviceChanges: 0,
});

interface OpenSecond {
  readonly startedAt: number;
  readonly tapSamples: number | null;
  readings: number;
  micMuted: number;
  systemMuted: number;
}

/** Keeps account of what microphone and system audio have really delivered in a run, and tells the log of each change. */
export class CaptureHealth {
  readonly #options: CaptureHealthOptions;
  #isRunning = false;
  #mic = new Leg('mic');
  #system = new Leg('system');
  #second: OpenSecond | undefined;
  #latest: Pick<CaptureHealthSample, 'tapActive' | 'tapSamples'> = { tapActive: false, tapSamples: null };
  #lastSampleAt = 0;
  #summaryAt = 0;
  #counts = freshCounts();
  #meetingApp: string | null = null;
  #meetingSilence = { ms: 0, isReported: false };
  #inputDeviceUid: string | undefined;

  constructor(options: CaptureHealthOptions) {
    this.#options = options;
  }

  begin(now: number): void {
    this.#isRunning = true;
    this.#mic = new Leg('mic');
    this.#system = new Leg('system');
    this.#second = undefined;
    this.#lastSampleAt = 0;
    this.#summaryAt = now;
    this.#counts = freshCounts();
    this.#meetingSilence = { ms: 0, isReported: false };
    this.#log(`run started ${this.#about}`);
  }

  observe({ mic, system, mute, tapActive, tapSamples }: CaptureHealthSample, now: number): void {
    if (!this.#isRunning) return;
    const gap = now - this.#lastSampleAt;
    if (this.#second && gap > MAX_SECOND_MS) {
      this.#closeSecond(this.#lastSampleAt);
      this.#second = undefined;
      this.#log(`meter gap ${formatDuration(gap)}`);
    }
    this.#second ??= openSecond(now - METER_INTERVAL_MS, tapSamples);
    this.#lastSampleAt = now;
    this.#latest = { tapActive, tapSamples };
    this.#mic.add(mic);
    this.#system.add(system);
    this.#second.readings++;
    if (mute?.microphone) this.#second.micMuted++;
    if (mute?.systemAudio) this.#second.systemMuted++;
    if (now - this.#second.startedAt >= SECOND_MS) this.#closeSecond(now);
  }

  /** Answers nothing when no run was open. */
  end(now: number): CaptureHealthTotals | null {
    if (!this.#isRunning) return null;
    this.#closeSecond(Math.max(now, this.#lastSampleAt));
    this.#writeSummary('run ended');
    this.#isRunning = false;
    const { silentInMeetingMs, longestSilentInMeetingMs, micMutedMs, systemMutedMs, rebuilds, inputDeviceChanges } = this.#counts;
    return {
      micSilentMs: Math.round(this.#mic.totals.silent ?? 0),
      micMutedMs: Math.round(micMutedMs),
      systemSilentMs: Math.round(this.#system.totals.silent ?? 0),
      systemSilentInMeetingMs: Math.round(silentInMeetingMs),
      systemLongestSilentInMeetingMs: Math.round(longestSilentInMeetingMs),
      systemStalledMs: Math.round(this.#system.totals.stalled ?? 0),
      systemMutedMs: Math.round(systemMutedMs),
      systemAudioRebuilds: rebuilds,
      inputDeviceChanges,
    };
  }

  /** The application of the meeting that is under way. */
  meeting(): string | null {
    return this.#meetingApp;
  }

  noteMeeting(appName: string | null): void {
    if (appName === this.#meetingApp) return;
    this.#meetingApp = appName;
    this.#meetingSilence = { ms: 0, isReported: false };
    if (this.#isRunning) this.#log(this.#about);
  }

  noteSystemAudioChange(reason: string): void {
    if (!this.#isRunning) return;
    this.#counts.rebuilds++;
    this.#log(`system audio rebuild reason=${reason}`);
  }

  noteSystemAudioAvailability(isAvailable: boolean, reason = 'unknown'): void {
    if (this.#isRunning) this.#log(isAvailable ? 'system audio ready' : `system audio unavailable reason=${reason}`);
  }

  noteInputDevice(uid: string): void {
    if (uid === this.#inputDeviceUid) return;
    if (this.#inputDeviceUid !== undefined && this.#isRunning) this.#counts.inputDeviceChanges++;
    this.#inputDeviceUid = uid;
    if (this.#isRunning) this.#log(`input device=${shortId(uid)}`);
  }

  get #about(): string {
    return `meeting=${this.#meetingApp ?? 'none'}`;
  }

  #log(line: string): void {
    this.#options.log(line);
  }

  #closeSecond(now: number): void {
    const second = this.#second;
    if (!second || second.readings === 0) return;
    const { startedAt, readings, micMuted, systemMuted } = second;
    const elapsed = Math.min(now - startedAt, MAX_SECOND_MS);
    const endedAt = startedAt + elapsed;
    const state = this.#systemState(second);
    this.#counts.micMutedMs += (elapsed * micMuted) / readings;
    this.#counts.systemMutedMs += (elapsed * systemMuted) / readings;
    const systemLine = this.#system.close(state, startedAt, endedAt);
    const micLine = this.#mic.close(this.#mic.levelClass(), startedAt, endedAt);
    for (const line of [micLine, systemLine]) if (line) this.#log(`${line} ${this.#about}`);
    const settled = this.#system.state;
    if (systemLine && settled && isAbnormal(settled)) this.#options.onSystemSilent(settled);
    this.#trackMeetingSilence(state, elapsed);
    this.#second = openSecond(now, this.#latest.tapSamples);
    if (now - this.#summaryAt >= SUMMARY_INTERVAL_MS) this.#writeSummary('summary');
  }

  #systemState({ tapSamples }: OpenSecond): LegState {
    if (!this.#latest.tapActive) return 'off';
    return tapSamples !== null && tapSamples === this.#latest.tapSamples ? 'stalled' : this.#system.levelClass();
  }

  #trackMeetingSilence(systemState: LegState, elapsed: number): void {
    const silence = this.#meetingSilence;
    if (this.#meetingApp === null || !isAbnormal(systemState)) {
      this.#meetingSilence = { ms: 0, isReported: false };
      return;
    }
    silence.ms += elapsed;
    this.#counts.silentInMeetingMs += elapsed;
    this.#counts.longestSilentInMeetingMs = Math.max(this.#counts.longestSilentInMeetingMs, silence.ms);
    if (silence.isReported || silence.ms < MEETING_SILENCE_REPORT_MS) return;
    silence.isReported = true;
    this.#log(`system ${systemState} for ${formatDuration(silence.ms)} during ${this.#about}`);
    this.#options.onMeetingSilence({
      silentMs: Math.round(silence.ms),
      systemState,
      micState: this.#mic.state ?? 'silent',
      meetingApp: this.#meetingApp,
    });
  }

  #writeSummary(label: string): void {
    this.#summaryAt = this.#lastSampleAt;
    this.#log(`${label} ${this.#mic.summarize()} | ${this.#system.summarize()} ${this.#about} rebuilds=${this.#counts.rebuilds}`);
  }
}

const openSecond = (startedAt: number, tapSamples: number | null): OpenSecond => ({
  startedAt,
  tapSamples,
  readings: 0,
  micMuted: 0,
  systemMuted: 0,
});
