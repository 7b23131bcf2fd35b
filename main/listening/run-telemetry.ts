import { randomUUID } from 'node:crypto';

/** Whole milliseconds. */
export interface ListeningRunTotals {
  readonly runId: string;
  readonly durationMs: number;
  /** Neither paused nor without recognition. */
  readonly activeMs: number;
  readonly pausedMs: number;
  readonly outageMs: number;
  readonly systemAudioDowntimeMs: number;
}

type Flag = 'paused' | 'outage' | 'systemAudioDown';
const nothing = () => ({ paused: 0, outage: 0, systemAudioDown: 0, inactive: 0 });

/** Measures one run after the other: how long each was, and how much of it was lost in which way. */
export class ListeningRunTelemetry {
  #runId: string | null = null;
  #startedAt = 0;
  /** Up to here, all time is in the totals. */
  #settledAt = 0;
  #flags: Record<Flag, boolean> = { paused: false, outage: false, systemAudioDown: false };
  #totals = nothing();

  /** Answers the run's identifier. A run that was still open is forgotten. */
  begin(now: number): string {
    this.#runId = randomUUID();
    this.#startedAt = this.#settledAt = now;
    this.#flags = { paused: false, outage: false, systemAudioDown: false };
    this.#totals = nothing();
    return this.#runId;
  }

  currentRunId(): string | null {
    return this.#runId;
  }

  setPaused(isPaused: boolean, now: number): void {
    this.#set('paused', isPaused, now);
  }

  setOutage(isOutage: boolean, now: number): void {
    this.#set('outage', isOutage, now);
  }

  setSystemAudioDown(isDown: boolean, now: number): void {
    this.#set('systemAudioDown', isDown, now);
  }

  /** Answers nothing when no run was open. */
  end(now: number): ListeningRunTotals | null {
    if (this.#runId === null) return null;
    this.#settle(now);
    const runId = this.#runId;
    this.#runId = null;
    const durationMs = Math.max(0, Math.round(now - this.#startedAt));
    const { paused, outage, systemAudioDown, inactive } = this.#totals;
    const within = (time: number) => Math.min(durationMs, Math.round(time));
    return {
      runId,
      durationMs,
      activeMs: Math.max(0, Math.round(durationMs - inactive)),
      pausedMs: within(paused),
      outageMs: within(outage),
      systemAudioDowntimeMs: within(systemAudioDown),
    };
  }

  #set(flag: Flag, value: boolean, now: number): void {
    if (this.#runId === null || this.#flags[flag] === value) return;
    this.#settle(now);
    this.#flags[flag] = value;
  }

  #settle(now: number): void {
    const elapsed = Math.max(0, now - this.#settledAt);
    this.#settledAt = Math.max(now, this.#settledAt);
    const { paused, outage } = this.#flags;
    for (const flag of ['paused', 'outage', 'systemAudioDown'] as const) if (this.#flags[flag]) this.#totals[flag] += elapsed;
    if (paused || outage) this.#totals.inactive += elapsed;
  }
}
