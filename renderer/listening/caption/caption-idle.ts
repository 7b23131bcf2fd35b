import type { ParseKeys } from 'i18next';

/** What the caption says while no words are heard. */

export interface CaptureSources {
  readonly microphoneAvailable: boolean;
  readonly microphoneMuted: boolean;
  readonly systemAudioAvailable: boolean;
  readonly systemAudioMuted: boolean;
}

export interface CaptionIdle {
  readonly labelKey: ParseKeys;
  /** Nothing is recorded. */
  readonly captureOff: boolean;
}

export function liveCaptionIdle(capture: CaptureSources): CaptionIdle {
  const microphoneOff = capture.microphoneAvailable && capture.microphoneMuted;
  const systemAudioOff = capture.systemAudioAvailable && capture.systemAudioMuted;
  const hears = (capture.microphoneAvailable && !microphoneOff) || (capture.systemAudioAvailable && !systemAudioOff);
  if ((microphoneOff || systemAudioOff) && !hears) return { labelKey: 'listening.workspace.captionPaused', captureOff: true };
  if (systemAudioOff) return { labelKey: 'listening.workspace.captionListeningMicrophone', captureOff: false };
  if (microphoneOff) return { labelKey: 'listening.workspace.captionListeningSystemAudio', captureOff: false };
  return { labelKey: 'listening.workspace.transcriptListening', captureOff: false };
}
