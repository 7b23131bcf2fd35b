import * as v from 'valibot';
import type { CaptureLevels, CaptureMuteState } from '../../common/capture.ts';

/** What the capture helper tells of itself ten times a second. */
export interface MeterReading {
  /** Of 10 ms each. */
  readonly framesProcessed: number;
  /** Null where the helper doesn't count them. */
  readonly tapSamples: number | null;
  readonly micSamples: number | null;
  /** The computer's own sound can't be recorded any more. */
  readonly farFailed: boolean;
  readonly systemTapActive: boolean;
  readonly muteApplied: CaptureMuteState | null;
  readonly levels: CaptureLevels;
}

const flag = v.pipe(
  v.unknown(),
  v.transform((value) => value === 1),
);
const count = v.nullish(v.number(), null);
const level = v.tuple([v.number(), v.number()]);

const MeterLine = v.object({
  f: v.number(),
  tapSamples: count,
  micSamples: count,
  farFailed: v.optional(flag),
  tap: v.optional(flag),
  mute: v.optional(v.tuple([flag, flag])),
  mic: level,
  sys: level,
  aec: level,
  mix: level,
});

/** Answers null for a line that can't be read. */
export function parseMeterJson(text: string): MeterReading | null {
  const { success, output: line } = v.safeParse(v.pipe(v.string(), v.parseJson(), MeterLine), text);
  if (!success) return null;
  const { tap: systemTapActive = false, farFailed = false, mute } = line;
  const stage = ([rms, peak]: [number, number], active = true) => ({ rms, peak, active });
  return {
    framesProcessed: line.f,
    tapSamples: line.tapSamples,
    micSamples: line.micSamples,
    farFailed,
    systemTapActive,
    muteApplied: mute ? { microphone: mute[0], systemAudio: mute[1] } : null,
    levels: { micIn: stage(line.mic), systemIn: stage(line.sys, systemTapActive), micOut: stage(line.aec), mixOut: stage(line.mix) },
  };
}
