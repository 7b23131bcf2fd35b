import type { CaptureMuteState } from '../../../common/capture.ts';

/** What the capture helper is told over its process channel. It answers with `NativeCaptureEvent`s. */
export interface HelperOrder {
  readonly mute?: CaptureMuteState;
  readonly levelTap?: boolean;
  /** Whether to deliver the microphone by itself. */
  readonly microphoneTap?: boolean;
  /** Devices have come, gone or taken another's place. */
  readonly devicesChanged?: boolean;
  /** To hand over all that was heard until now. The event of the kind "finished" follows it. */
  readonly finish?: boolean;
}

/** How the capture helper ends. */
export const HelperExit = {
  /** Its channel was closed: it was told to end, or its parent is gone. */
  CHANNEL_CLOSED: 0,
  START_FAILED: 1,
  INTERRUPTED: 83,
  TERMINATED: 84,
  /** Nobody takes the sound any more. */
  OUTPUT_CLOSED: 85,
  CAPTURE_FAILED: 88,
  SYSTEM_AUDIO_UNAVAILABLE: 90,
} as const;
