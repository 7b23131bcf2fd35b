import {
  type ActiveInputDevice,
  activeInputDevice,
  type CaptureFailureCode,
  type CaptureLevels,
  type CaptureMuteState,
  idleCaptureLevels,
  normalizeSystemAudioUnavailableReason,
  type SystemAudioUnavailableReason,
  unmutedCaptureState,
} from '../../common/capture.ts';
import { encodeWav } from '../../common/wav.ts';
import { type CaptureEvent, type DiagnosticCapture, startDiagnosticCapture } from '../native/capture.ts';
import { resolveCaptureHelperPath } from './capture-helper.ts';
import { type MeterReading, parseMeterJson } from './meter.ts';

const BYTES_PER_SECOND = 32_000;
const CHUNK_BYTES = 3 * BYTES_PER_SECOND;
/** 120 ms. */
const RAW_PCM_FRAME_BYTES = 3840;
const TELEMETRY_INTERVAL_MS = 100;
const TELEMETRY_FRAME_MS = 10;

export interface CaptureChunk {
  /** A complete WAV file. */
  readonly bytes: Uint8Array;
  readonly durationMs: number;
  /** Whole seconds since 1970. */
  readonly startAt: number;
  readonly endAt: number;
  readonly endAtMs: number;
}

export interface CaptureSourceTelemetry {
  readonly systemTapActive: boolean;
  readonly systemAudioUnavailable: SystemAudioUnavailableReason | null;
  readonly helperPid: null;
  readonly framesProcessed: number;
  readonly levels: CaptureLevels;
  readonly activeInputDevice: ActiveInputDevice | null;
  readonly muteApplied: CaptureMuteState | null;
}

/** Its message is the native error code. */
export class CaptureSourceError extends Error {
  override readonly name = 'CaptureSourceError';
  readonly reason: 'microphone-permission-denied' | 'capture-failed';
  readonly failureCode: CaptureFailureCode;

  constructor(code: string) {
    super(code);
    const isRefused = code === 'permission_denied';
    this.reason = isRefused ? 'microphone-permission-denied' : 'capture-failed';
    this.failureCode = isRefused ? 'capture_source_permission_denied' : 'capture_source_start_failed';
  }
}

export interface CaptureSourceOptions {
  readonly microphoneEnabled: boolean;
  readonly systemAudioEnabled: boolean;
  /** Null for the system's default. */
  readonly inputDeviceUid: string | null;
}

type OnChunk = (chunk: CaptureChunk) => void;
type OnTelemetry = (telemetry: CaptureSourceTelemetry) => void;
type OnFailure = (failure: CaptureSourceError) => void;
type OnPcmFrame = (pcm: Uint8Array) => void;

/** A recording of its own, beside the listening session: sound in pieces, and what the helper tells of itself. */
export function createNativeCaptureSource(options: CaptureSourceOptions, startCapture = startDiagnosticCapture): NativeCaptureSource {
  return new NativeCaptureSource(options, startCapture);
}

class NativeCaptureSource {
  readonly #options: CaptureSourceOptions;
  readonly #startCapture: typeof startDiagnosticCapture;
  #capture: DiagnosticCapture | undefined;
  #timer: NodeJS.Timeout | undefined;
  #onChunk: OnChunk = () => {};
  #onPcmFrame: OnPcmFrame = () => {};
  #mute = unmutedCaptureState;
  #chunk: Uint8Array = new Uint8Array();
  #frame: Uint8Array = new Uint8Array();
  #chunkStartAt = 0;
  #reading: MeterReading | undefined;
  #pcmMs = 0;
  #inputDevice: ActiveInputDevice | null = null;
  #systemAudioUnavailable: SystemAudioUnavailableReason | null = null;

  constructor(options: CaptureSourceOptions, startCapture: typeof startDiagnosticCapture) {
    this.#options = options;
    this.#startCapture = startCapture;
  }

  /** Does nothing while it runs. A failure ends nothing by itself. */
  start(onChunk: OnChunk, onTelemetry?: OnTelemetry, onFailure: OnFailure = () => {}, onPcmFrame: OnPcmFrame = () => {}): void {
    if (this.#capture) return;
    this.#onChunk = onChunk;
    this.#onPcmFrame = onPcmFrame;
    this.#systemAudioUnavailable = null;
    this.#chunkStartAt = seconds(Date.now());
    const { microphoneEnabled: microphone, systemAudioEnabled: systemAudio, inputDeviceUid } = this.#options;
    const configuration = { microphone, systemAudio, ...(inputDeviceUid !== null && { inputDeviceUid }) };
    let isRunning = true;
    const { stop, ...capture } = this.#startCapture(
      resolveCaptureHelperPath() ?? '',
      configuration,
      (event) => isRunning && this.#receive(event, onFailure),
    );
    this.#capture = {
      ...capture,
      stop() {
        isRunning = false;
        stop();
      },
    };
    this.#capture.setMute(this.#mute);
    if (onTelemetry) this.#timer = setInterval(() => onTelemetry(this.#telemetry()), TELEMETRY_INTERVAL_MS);
  }

  /** Hands on what doesn't fill a frame yet. */
  flushPcm(): void {
    const rest = this.#frame;
    this.#frame = new Uint8Array();
    if (rest.length > 0) this.#onPcmFrame(rest);
  }

  setChannelMute(state: CaptureMuteState): void {
    this.#mute = state;
    this.#capture?.setMute(state);
  }

  stop(): void {
    const capture = this.#capture;
    if (!capture) return;
    this.#capture = undefined;
    clearInterval(this.#timer);
    capture.stop();
    this.flushPcm();
    const rest = this.#chunk;
    this.#chunk = new Uint8Array();
    if (rest.length > 0) this.#passChunk(rest);
  }

  #receive(event: CaptureEvent, onFailure: OnFailure): void {
    switch (event.kind) {
      case 'pcm':
        return this.#receivePcm(event.pcm);
      case 'meter':
        this.#reading = parseMeterJson(event.meterJson) ?? this.#reading;
        return;
      case 'inputDevice':
        this.#inputDevice = activeInputDevice(event.uid, event.name, this.#options.inputDeviceUid);
        return;
      case 'systemAudioUnavailable':
        this.#systemAudioUnavailable = normalizeSystemAudioUnavailableReason(event.reason);
        return;
      case 'systemAudioReady':
        this.#systemAudioUnavailable = null;
        return;
      case 'error':
        if (event.code === 'system_audio_unavailable')
          this.#systemAudioUnavailable = normalizeSystemAudioUnavailableReason(event.systemAudioUnavailable);
        onFailure(new CaptureSourceError(event.code));
    }
  }

  #receivePcm(pcm: Uint8Array): void {
    this.#pcmMs += durationOf(pcm);
    this.#frame = Buffer.concat([this.#frame, pcm]);
    while (this.#frame.length >= RAW_PCM_FRAME_BYTES) {
      const frame = new Uint8Array(this.#frame.subarray(0, RAW_PCM_FRAME_BYTES));
      this.#frame = this.#frame.subarray(RAW_PCM_FRAME_BYTES);
      this.#onPcmFrame(frame);
    }
    this.#chunk = Buffer.concat([this.#chunk, pcm]);
    const whole = this.#chunk.length - (this.#chunk.length % CHUNK_BYTES);
    if (whole === 0) return;
    const chunk = this.#chunk.subarray(0, whole);
    this.#chunk = this.#chunk.subarray(whole);
    this.#passChunk(chunk);
  }

  #passChunk(pcm: Uint8Array): void {
    const endAtMs = Date.now();
    const startAt = this.#chunkStartAt;
    const endAt = seconds(endAtMs);
    this.#chunkStartAt = endAt;
    this.#onChunk({ bytes: encodeWav(pcm), durationMs: durationOf(pcm), startAt, endAt, endAtMs });
  }

  #telemetry(): CaptureSourceTelemetry {
    const { framesProcessed = 0, systemTapActive = false, levels = idleCaptureLevels, muteApplied = null } = this.#reading ?? {};
    return {
      systemTapActive: this.#options.systemAudioEnabled && this.#systemAudioUnavailable === null && systemTapActive,
      systemAudioUnavailable: this.#systemAudioUnavailable,
      helperPid: null,
      framesProcessed: framesProcessed || Math.round(this.#pcmMs / TELEMETRY_FRAME_MS),
      levels: framesProcessed > 0 ? levels : idleCaptureLevels,
      activeInputDevice: this.#inputDevice,
      muteApplied,
    };
  }
}

const seconds = (milliseconds: number) => Math.round(milliseconds / 1000);
const durationOf = (pcm: Uint8Array) => (Math.floor(pcm.length / 2) / (BYTES_PER_SECOND / 2)) * 1000;
