/** What the native module's capture functions take and deliver. */

export interface NativeCapturePreferences {
  readonly microphone: boolean;
  readonly systemAudio: boolean;
  /** The system's default input where none is named. */
  readonly inputDeviceUid?: string;
  readonly voiceProcessing: boolean;
}

export type NativeCaptureConfiguration = Omit<NativeCapturePreferences, 'voiceProcessing'>;

export type SourceLoudness = readonly [microphone: number, systemAudio: number];

/** One record for all kinds; each kind sets fields of its own. */
export interface NativeCaptureEvent {
  readonly kind: string;
  /** 16-bit samples, mono, 16,000 a second: of the kind "pcm" what is recorded, of the kind "microphone" that alone. */
  readonly pcm?: Uint8Array;
  readonly capturedAtMs?: number;
  /** Of microphone and system audio in these samples, from 0 to 1. */
  readonly loudness?: SourceLoudness;
  readonly meterJson?: string;
  readonly level?: number;
  readonly inputDevice?: { readonly uid: string; readonly name: string };
  readonly state?: string;
  readonly systemAudioUnavailable?: string;
  readonly errorCode?: string;
}

export type NativeCallback<T> = (failure: Error | null, event: T | null) => void;

export interface DefaultAudioDevice {
  readonly uid: string;
  readonly name: string;
  /** From 0 to 1. */
  readonly volume?: number;
  readonly muted: boolean;
}

/** A program that is playing sound now. */
export interface AudioOutputProcess {
  /** Empty when unknown. */
  readonly bundleId: string;
  readonly outputs: readonly {
    readonly uid: string;
    readonly isDefault: boolean;
    /** Four characters, such as "bltn" or "usb ". */
    readonly transport: string;
  }[];
}

export type SystemAudioPermission = 'granted' | 'denied' | 'notDetermined' | 'unsupported';

export const PCM_SAMPLE_RATE = 16_000;
export const PCM_BYTES_PER_MS = (PCM_SAMPLE_RATE * 2) / 1000;
