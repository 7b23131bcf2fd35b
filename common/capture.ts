/**
 * What this device records while it listens: the records that the main process
 * and the pages exchange, and the few rules about them. Records are never
 * altered: a change makes a new one. Times are milliseconds since 1970.
 */

import { isEqual } from './equal.ts';

export type CapturePhase = 'idle' | 'starting' | 'recording' | 'stopping' | 'error';
export type LinkHealth = 'live' | 'unstable' | 'offline';

// Failures

export const CAPTURE_FAILURE_CODES = [
  'not_owner',
  'session_paused',
  'session_closed',
  'http_4xx',
  'http_5xx',
  'network',
  'timeout',
  'aborted',
  'unknown',
  'session_start_failed',
  'start_asr_failed',
  'capture_source_permission_denied',
  'capture_source_spawn_failed',
  'capture_source_start_failed',
  'capture_source_stdin_closed',
  'capture_source_parent_gone',
  'capture_source_executable_changed',
  'capture_source_interrupted',
  'capture_source_terminated',
  'capture_source_output_closed',
  'capture_source_guard_failed',
  'capture_source_stdin_failed',
  'capture_source_runtime_failed',
  'capture_source_system_audio_stalled',
  'capture_source_system_audio_changed',
  'capture_source_system_audio_unavailable',
  'capture_source_signaled',
  'capture_source_failed',
  'asr_provider_failed',
  'close_failed',
  'worker_exit',
] as const;
export type CaptureFailureCode = (typeof CAPTURE_FAILURE_CODES)[number];

export const normalizeCaptureFailureCode = (code: string): CaptureFailureCode =>
  CAPTURE_FAILURE_CODES.find((known) => known === code) ?? 'unknown';

// Status

interface CaptureRun {
  /** The chat of the session. */
  readonly chatId: number;
  readonly startedAt: number;
  /** Recorded pieces that the service doesn't hold yet. */
  readonly pendingUploads: number;
  readonly linkHealth: LinkHealth;
}

export type CaptureStatus =
  | { readonly phase: 'idle' | 'starting' }
  | ({ readonly phase: 'recording' | 'stopping' } & CaptureRun)
  | {
      readonly phase: 'error';
      /** A short hyphenated word, such as "listening-failed". */
      readonly reason: string;
      readonly error: string;
      readonly code: CaptureFailureCode;
    };

export const idleCaptureStatus: CaptureStatus = { phase: 'idle' };

export const captureStatusesEqual = (previous: CaptureStatus, next: CaptureStatus): boolean => isEqual(previous, next);

export const holdsCapture = (status: CaptureStatus): status is Extract<CaptureStatus, CaptureRun> =>
  status.phase === 'recording' || status.phase === 'stopping';

/** Whether this device records or begins to. The choice of microphone and sources is locked meanwhile. */
export const isCaptureBusy = (phase: CapturePhase): boolean => phase === 'starting' || phase === 'recording' || phase === 'stopping';

// Channels and mute

export const CAPTURE_CHANNELS = ['microphone', 'systemAudio'] as const;
export type CaptureChannel = (typeof CAPTURE_CHANNELS)[number];

/** True means muted. */
export type CaptureMuteState = Readonly<Record<CaptureChannel, boolean>>;
/** True means that the channel is recorded in this run. */
export type CaptureChannelAvailability = Readonly<Record<CaptureChannel, boolean>>;

export interface CaptureMuteSnapshot {
  readonly state: CaptureMuteState;
  readonly available: CaptureChannelAvailability;
  readonly paused: boolean;
}

/** "apm" is the native capture helper; "tone" a run without one. */
export type CaptureMode = 'none' | 'apm' | 'tone';

export const unmutedCaptureState: CaptureMuteState = { microphone: false, systemAudio: false };
export const idleCaptureChannelAvailability: CaptureChannelAvailability = { microphone: false, systemAudio: false };
export const idleCaptureMuteSnapshot: CaptureMuteSnapshot = {
  state: unmutedCaptureState,
  available: idleCaptureChannelAvailability,
  paused: false,
};

/** Toggles the microphone while this device records. */
export const CAPTURE_MUTE_ACCELERATOR = 'CommandOrControl+Alt+Shift+M';

/** Only the native helper honours the user's choice of sources. */
export const captureChannelAvailability = (mode: string, sources: CaptureChannelAvailability): CaptureChannelAvailability =>
  mode === 'apm' ? { microphone: sources.microphone, systemAudio: sources.systemAudio } : { microphone: true, systemAudio: false };

/** A tap whose state isn't known yet counts as active. */
export const withSystemTapState = (available: CaptureChannelAvailability, systemTapActive: boolean | null): CaptureChannelAvailability => ({
  microphone: available.microphone,
  systemAudio: available.systemAudio && systemTapActive !== false,
});

/** Whether everything that could be recorded is muted. */
export function isCapturePaused(state: CaptureMuteState, available: CaptureChannelAvailability): boolean {
  const channels = CAPTURE_CHANNELS.filter((channel) => available[channel]);
  return channels.length > 0 && channels.every((channel) => state[channel]);
}

export const captureMuteSnapshot = (state: CaptureMuteState, available: CaptureChannelAvailability): CaptureMuteSnapshot => ({
  state,
  available,
  paused: isCapturePaused(state, available),
});

/** The change of the mute state in a page's request. Fields that aren't valid are left out. */
export function parseCaptureMutePatch(value: unknown): Partial<CaptureMuteState> {
  if (typeof value !== 'object' || value === null) return {};
  const fields = value as Readonly<Record<string, unknown>>;
  const patch: Partial<Record<CaptureChannel, boolean>> = {};
  for (const channel of CAPTURE_CHANNELS) {
    const muted = fields[channel];
    if (typeof muted === 'boolean') patch[channel] = muted;
  }
  return patch;
}

// Levels and diagnostics

/** One stage of the audio's way, over the last interval of the meter; amplitudes are linear. */
export interface CaptureLevelStage {
  readonly rms: number;
  readonly peak: number;
  readonly active: boolean;
}

export interface CaptureLevels {
  readonly micIn: CaptureLevelStage;
  readonly systemIn: CaptureLevelStage;
  /** The microphone without the echo of the loudspeakers. */
  readonly micOut: CaptureLevelStage;
  readonly mixOut: CaptureLevelStage;
}

export const silentStage: CaptureLevelStage = { rms: 0, peak: 0, active: false };
export const idleCaptureLevels: CaptureLevels = {
  micIn: silentStage,
  systemIn: silentStage,
  micOut: silentStage,
  mixOut: silentStage,
};

export const SYSTEM_AUDIO_UNAVAILABLE_REASONS = ['permission_denied', 'os_unsupported', 'start_failed'] as const;
export type SystemAudioUnavailableReason = (typeof SYSTEM_AUDIO_UNAVAILABLE_REASONS)[number];

export const normalizeSystemAudioUnavailableReason = (reason?: string | null): SystemAudioUnavailableReason =>
  SYSTEM_AUDIO_UNAVAILABLE_REASONS.find((known) => known === reason) ?? 'start_failed';

export interface InputDevice {
  readonly uid: string;
  readonly name: string;
  readonly isDefault: boolean;
}

/** The microphone that is recorded; its uid is empty when there is none. */
export interface ActiveInputDevice {
  readonly uid: string;
  readonly name: string;
  /** "fallback" when it isn't the one that the user has chosen. */
  readonly source: 'selected' | 'fallback';
}

export const activeInputDevice = (uid: string, name: string, chosenUid: string | null): ActiveInputDevice => ({
  uid,
  name,
  source: uid === '' || (chosenUid !== null && uid !== chosenUid) ? 'fallback' : 'selected',
});

export interface CaptureDiagnostics {
  readonly phase: CapturePhase;
  readonly chatId: number | null;
  readonly startedAt: number | null;
  readonly mute: CaptureMuteSnapshot;
  /** The mute that the capture helper reports as applied. */
  readonly muteApplied: CaptureMuteState | null;
  readonly captureMode: CaptureMode;
  readonly systemTapActive: boolean;
  /** Stays until system audio is ready. */
  readonly systemAudioUnavailable: SystemAudioUnavailableReason | null;
  readonly activeInputDevice: ActiveInputDevice | null;
  readonly sampleRate: number;
  readonly framesProcessed: number;
  readonly levels: CaptureLevels;
  readonly updatedAt: number;
}

export const idleCaptureDiagnostics: CaptureDiagnostics = {
  phase: 'idle',
  chatId: null,
  startedAt: null,
  mute: idleCaptureMuteSnapshot,
  muteApplied: null,
  captureMode: 'none',
  systemTapActive: false,
  systemAudioUnavailable: null,
  activeInputDevice: null,
  sampleRate: 16000,
  framesProcessed: 0,
  levels: idleCaptureLevels,
  updatedAt: 0,
};

// Clips

/** The clip that the user takes out of a running session. */
export interface AudioSegmentState {
  readonly phase: 'idle' | 'recording' | 'saving';
  /** Null unless recording. */
  readonly startedAt: number | null;
  /** Until the next try, or until the clip is dropped. */
  readonly saveFailed: boolean;
}

export const idleAudioSegmentState: AudioSegmentState = { phase: 'idle', startedAt: null, saveFailed: false };
