/*
 * Turns the successive states of an audio clip into a start report and, once its fate is known, a
 * stop report. Every state must go through follow in order, since it compares each phase with the
 * one before. The end of a recording is held back while the clip is being saved.
 */
import type { AudioSegmentState } from '../../common/capture.ts';

export type RecordingReport =
  | { readonly event: 'started' }
  | {
      readonly event: 'stopped';
      readonly properties: {
        readonly duration_ms: number;
        readonly stop_reason: 'user' | 'listening_ended';
        readonly outcome: 'success' | 'error' | 'cancelled';
      };
    };

/** What is to be reported of clips. The end of one waits until it is saved or isn't; what becomes of it later is no new clip. */
export class RecordingReports {
  #phase: AudioSegmentState['phase'] = 'idle';
  #startedAt = 0;
  #isStoppedByUser = false;
  #stopped: { readonly duration: number; readonly isCaptured: boolean } | undefined;

  stopByUser(): void {
    this.#isStoppedByUser = true;
  }

  follow({ phase, startedAt, saveFailed }: AudioSegmentState, now: number): RecordingReport | undefined {
    const last = this.#phase;
    this.#phase = phase;
    if (phase === 'recording') {
      if (last === 'recording') return undefined;
      this.#startedAt = startedAt ?? now;
      // Cleared at the start, so stopByUser counts only if it is called after this and before the
      // stop report.
      this.#isStoppedByUser = false;
      this.#stopped = undefined;
      return { event: 'started' };
    }
    // Going straight from recording to idle means that nothing was captured, which is reported as
    // cancelled.
    if (last === 'recording') this.#stopped = { duration: Math.max(0, now - this.#startedAt), isCaptured: phase === 'saving' };
    const stopped = this.#stopped;
    if (phase === 'saving' || !stopped) return undefined;
    this.#stopped = undefined;
    const outcome = stopped.isCaptured ? 'success' : 'cancelled';
    return {
      event: 'stopped',
      properties: {
        duration_ms: stopped.duration,
        stop_reason: this.#isStoppedByUser ? 'user' : 'listening_ended',
        outcome: saveFailed ? 'error' : outcome,
      },
    };
  }
}
