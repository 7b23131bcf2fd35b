import type { ActiveInputDevice, SystemAudioUnavailableReason } from './capture.ts';

/** A test that lets the user see for a few seconds whether a source delivers sound. */

export type LevelProbeTarget = 'microphone' | 'system-audio';
export type LevelProbeStart = { readonly ok: true } | { readonly ok: false; readonly reason: 'recording' | 'unsupported' };
export type LevelProbeSample =
  | {
      readonly kind: 'level';
      readonly target: LevelProbeTarget;
      readonly micRms: number;
      readonly micPeak: number;
      readonly systemTapActive: boolean;
      readonly systemAudioUnavailable: SystemAudioUnavailableReason | null;
      readonly framesProcessed: number;
      readonly activeInputDevice: ActiveInputDevice | null;
    }
  | { readonly kind: 'stopped'; readonly target: LevelProbeTarget };
