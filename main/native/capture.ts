import type { CaptureMuteState, InputDevice } from '../../common/capture.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import * as backend from '../../platform/native/backend.ts';
import type {
  AudioOutputProcess,
  DefaultAudioDevice,
  NativeCallback,
  NativeCaptureConfiguration,
  NativeCaptureEvent,
  NativeCapturePreferences,
  SystemAudioPermission,
} from '../../platform/native/capture/types.ts';

/** How the main process reaches the native module's sound: what it hands over, and the events that come back. */

export type { AudioOutputProcess, DefaultAudioDevice, InputDevice, SystemAudioPermission };

export type CaptureEvent =
  /** 16-bit samples, mono, 16,000 a second. */
  | { readonly kind: 'pcm'; readonly pcm: Uint8Array; readonly capturedAtMs: number }
  | { readonly kind: 'meter'; readonly meterJson: string }
  /** The peak of the last 120 ms; only while the level tap is on. */
  | { readonly kind: 'level'; readonly level: number }
  /** The device that is recorded; an empty uid when there is none. */
  | { readonly kind: 'inputDevice'; readonly uid: string; readonly name: string }
  | { readonly kind: 'defaultAudioDeviceChanged'; readonly direction: 'input' | 'output' }
  /** "running", "restarting" or "stopped". */
  | { readonly kind: 'state'; readonly state: string }
  | { readonly kind: 'microphoneReady' | 'systemAudioPcmReady' | 'systemAudioReady' }
  | { readonly kind: 'systemAudioUnavailable' | 'systemAudioChange'; readonly reason: string }
  | { readonly kind: 'systemAudioRecovery'; readonly detail: string }
  | { readonly kind: 'error'; readonly code: string; readonly systemAudioUnavailable?: string };

type OnCaptureEvent = (event: CaptureEvent) => void;

/** Answers nothing for an event that lacks what its kind needs. */
function toCaptureEvent(native: NativeCaptureEvent): CaptureEvent | undefined {
  const { kind, pcm, capturedAtMs, meterJson, level, inputDevice, state, systemAudioUnavailable, errorCode } = native;
  switch (kind) {
    case 'pcm':
      return pcm && capturedAtMs !== undefined ? { kind, pcm, capturedAtMs } : undefined;
    case 'meter':
      return meterJson === undefined ? undefined : { kind, meterJson };
    case 'level':
      return level === undefined ? undefined : { kind, level };
    case 'inputDevice':
      return inputDevice && { kind, uid: inputDevice.uid, name: inputDevice.name };
    case 'defaultAudioDeviceChanged':
      return state === 'input' || state === 'output' ? { kind, direction: state } : undefined;
    case 'state':
      return state === undefined ? undefined : { kind, state };
    case 'microphoneReady':
    case 'systemAudioPcmReady':
    case 'systemAudioReady':
      return { kind };
    case 'systemAudioUnavailable':
      return systemAudioUnavailable === undefined ? undefined : { kind, reason: systemAudioUnavailable };
    case 'systemAudioChange':
      return state === undefined ? undefined : { kind, reason: state };
    case 'systemAudioRecovery':
      return state === undefined ? undefined : { kind, detail: state };
    case 'error':
      return errorCode === undefined
        ? undefined
        : { kind, code: errorCode, ...(systemAudioUnavailable !== undefined && { systemAudioUnavailable }) };
    default:
      return undefined;
  }
}

const deliverTo =
  (onEvent: OnCaptureEvent): NativeCallback<NativeCaptureEvent> =>
  (failure, native) => {
    const event = failure || !native ? undefined : toCaptureEvent(native);
    if (event) onEvent(event);
  };

// Readings. A native failure passes to the caller.

/** Whether the helper program is there and can be run. */
export const isCaptureAvailable = (helperPath: string): boolean => backend.captureHelperAvailable(helperPath);
export const listInputDevices = (): readonly InputDevice[] => backend.listInputDevices();
export const readDefaultAudioDevice = (direction: 'input' | 'output'): DefaultAudioDevice | null =>
  backend.readDefaultAudioDevice(direction === 'input') ?? null;
export const listAudioOutputProcesses = (): readonly AudioOutputProcess[] => backend.listAudioOutputProcesses();
/** Never asks the user. */
export const preflightSystemAudioPermission = (): SystemAudioPermission => backend.preflightSystemAudioPermission();

// The capture host

export interface CapturePreferences {
  readonly microphone: boolean;
  readonly systemAudio: boolean;
  /** Null for the system's default. */
  readonly inputDeviceUid: string | null;
  readonly voiceProcessing: boolean;
}

/** The one long-lived capture of the native runtime, which listening records through. */
export interface CaptureHost {
  setPreferences(preferences: CapturePreferences): void;
  /** True mutes a channel. */
  setMute(state: CaptureMuteState): void;
  /** "level" events come only while it is on. */
  setLevelTap(enabled: boolean): void;
  /** The system goes to sleep. */
  suspend(): void;
  resume(): void;
  /** "interrupted" when a session is abandoned. */
  notifyInterruption(reason: string): void;
  startAudioSegment(): void;
  /** The clip as a WAV file, or null when there is none. */
  stopAudioSegment(): Uint8Array | null;
}

/** The runtime's part in it. */
interface CaptureRuntime {
  initializeCapture(
    helperPath: string,
    preferences: NativeCapturePreferences,
    callback: NativeCallback<NativeCaptureEvent>,
  ): {
    setPreferences(preferences: NativeCapturePreferences): void;
    setMute(microphone: boolean, systemAudio: boolean): void;
    setLevelTap(enabled: boolean): void;
    suspend(): void;
    resume(): void;
    notifyInterruption(reason: string): void;
    startAudioSegment(): void;
    stopAudioSegment(): Uint8Array | undefined;
  };
}

const toNative = ({ inputDeviceUid, ...preferences }: CapturePreferences): NativeCapturePreferences => ({
  ...preferences,
  ...(inputDeviceUid !== null && { inputDeviceUid }),
});

export function initializeCaptureHost(
  runtime: CaptureRuntime,
  helperPath: string,
  preferences: CapturePreferences,
  onEvent: OnCaptureEvent,
): CaptureHost {
  const host = runtime.initializeCapture(helperPath, toNative(preferences), deliverTo(onEvent));
  return {
    setPreferences: (preferences) => host.setPreferences(toNative(preferences)),
    setMute: ({ microphone, systemAudio }) => host.setMute(microphone, systemAudio),
    setLevelTap: (enabled) => host.setLevelTap(enabled),
    suspend: () => host.suspend(),
    resume: () => host.resume(),
    notifyInterruption: (reason) => host.notifyInterruption(reason),
    startAudioSegment: () => host.startAudioSegment(),
    stopAudioSegment: () => host.stopAudioSegment() ?? null,
  };
}

// Captures of their own, for level probes and the self-test

export interface DiagnosticCapture {
  setMute(state: CaptureMuteState): void;
  setLevelTap(enabled: boolean): void;
  readonly stop: Disposer;
}

/** A missing helper is told by an event, after this has returned. */
export function startDiagnosticCapture(
  helperPath: string,
  configuration: NativeCaptureConfiguration,
  onEvent: OnCaptureEvent,
): DiagnosticCapture {
  const session = new backend.CaptureSession();
  if (!backend.captureHelperAvailable(helperPath)) {
    queueMicrotask(() => onEvent({ kind: 'error', code: 'unsupported_platform' }));
    return { setMute: () => {}, setLevelTap: () => {}, stop: () => {} };
  }
  session.start(helperPath, configuration, deliverTo(onEvent));
  return {
    setMute: ({ microphone, systemAudio }) => session.setMute(microphone, systemAudio),
    setLevelTap: (enabled) => session.setLevelTap(enabled),
    stop: () => session.stop(),
  };
}
