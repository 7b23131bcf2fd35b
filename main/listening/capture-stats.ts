/** After a longer gap between readings, it isn't known what the source has done meanwhile. */
const MAX_METER_GAP_MS = 2000;
const PRODUCER_STALL_MS = 4000;

/** "no_packets" is what Windows does while nothing plays. */
export type ProducerState = 'unknown' | 'receiving' | 'stalled' | 'no_packets' | 'off';

/** Follows by its count of samples whether one source keeps delivering. */
export class ProducerProgress {
  #last: { readonly samples: number | null; readonly at: number } | undefined;
  #advancedAt = 0;
  #state: ProducerState = 'unknown';
  /** In all its life. */
  stalledMs = 0;

  reset(state: ProducerState = 'unknown'): void {
    this.#last = undefined;
    this.#state = state;
  }

  observe(samples: number | null, hasFailed: boolean, noProgressState: ProducerState, now: number): void {
    const elapsed = now - (this.#last?.at ?? now);
    const before = this.#last?.samples ?? null;
    const isComparable = before !== null && samples !== null && samples >= before && elapsed >= 0 && elapsed <= MAX_METER_GAP_MS;
    if (!isComparable) {
      this.#advancedAt = now;
      this.#state = 'unknown';
    } else {
      if (this.#state === 'stalled') this.stalledMs += elapsed;
      if (samples > before) {
        this.#advancedAt = now;
        this.#state = 'receiving';
      } else if (now - this.#advancedAt >= PRODUCER_STALL_MS && this.#state !== 'stalled') {
        this.#state = noProgressState;
        if (noProgressState === 'stalled') this.stalledMs += now - this.#advancedAt;
      }
    }
    if (hasFailed) this.#state = 'stalled';
    this.#last = { samples, at: now };
  }

  currentState(now: number): ProducerState {
    return this.#last && now - this.#last.at > MAX_METER_GAP_MS ? 'unknown' : this.#state;
  }
}

export interface CaptureStatsSample {
  readonly micSamples: number | null;
  readonly tapSamples: number | null;
  readonly farFailed: boolean;
  /** Whether the source should deliver now. */
  readonly micExpected: boolean;
  readonly systemExpected: boolean;
}

/** Named as the reports name it. */
export interface CaptureStatsSnapshot {
  readonly sleep_count: number;
  readonly sleep_ms: number;
  readonly mic_capture_state: ProducerState;
  readonly system_audio_capture_state: ProducerState;
  readonly mic_stalled_ms: number;
  readonly system_audio_confirmed_stalled_ms: number;
}

/** Whether both sources kept delivering in one run, and how long the computer slept in it. */
export class ListeningCaptureStats {
  readonly #systemNoProgressState: ProducerState;
  readonly #mic = new ProducerProgress();
  readonly #system = new ProducerProgress();
  #sleepCount = 0;
  #sleepMs = 0;
  #suspendedAt: number | null = null;

  constructor(platform: string) {
    this.#systemNoProgressState = platform === 'win32' ? 'no_packets' : 'stalled';
  }

  get suspended(): boolean {
    return this.#suspendedAt !== null;
  }

  setSuspended(isSuspended: boolean, now: number): void {
    if (isSuspended === this.suspended) return;
    this.#sleepMs += this.#sleepingMs(now);
    this.#suspendedAt = isSuspended ? now : null;
    if (!isSuspended) return;
    this.#sleepCount++;
    this.resetProgress();
  }

  resetProgress(): void {
    this.#mic.reset();
    this.#system.reset();
  }

  observe({ micSamples, tapSamples, farFailed, micExpected, systemExpected }: CaptureStatsSample, now: number): void {
    if (this.suspended) return;
    if (micExpected) this.#mic.observe(micSamples, false, 'stalled', now);
    else this.#mic.reset('off');
    if (systemExpected) this.#system.observe(tapSamples, farFailed, this.#systemNoProgressState, now);
    else this.#system.reset('off');
  }

  snapshot(now: number): CaptureStatsSnapshot {
    return {
      sleep_count: this.#sleepCount,
      sleep_ms: this.#sleepMs + this.#sleepingMs(now),
      mic_capture_state: this.#mic.currentState(now),
      system_audio_capture_state: this.#system.currentState(now),
      mic_stalled_ms: this.#mic.stalledMs,
      system_audio_confirmed_stalled_ms: this.#system.stalledMs,
    };
  }

  #sleepingMs(now: number): number {
    return this.#suspendedAt === null ? 0 : Math.max(0, now - this.#suspendedAt);
  }
}
