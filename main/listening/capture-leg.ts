import type { CaptureLevelStage } from '../../common/capture.ts';

/** What one source of sound has delivered, second by second. All times are milliseconds, all loudness in the statistics is in dB. */

const SIGNAL_RMS_DB = -45;
const SILENT_PEAK_DB = -70;
const FLOOR_DB = -120;
const ABNORMAL_SETTLE_MS = 5000;
const NORMAL_SETTLE_MS = 30_000;

/** "stalled" brings no samples, "off" isn't recorded; both are only said of system audio. */
export type LegState = 'signal' | 'quiet' | 'silent' | 'stalled' | 'off';
export type Level = Pick<CaptureLevelStage, 'rms' | 'peak'>;

export const toDb = (level: number): number => (level > 0 ? Math.max(FLOOR_DB, 20 * Math.log10(level)) : FLOOR_DB);

export const isAbnormal = (state: LegState): state is 'silent' | 'stalled' => state === 'silent' || state === 'stalled';

/** How long a new state must hold before it counts. */
export function settleMs(from: LegState, to: LegState): number {
  if (to === 'off') return 0;
  return isAbnormal(to) || isAbnormal(from) || from === 'off' ? ABNORMAL_SETTLE_MS : NORMAL_SETTLE_MS;
}

/** Such as "59s" and "62m03s". */
export function formatDuration(milliseconds: number): string {
  const seconds = Math.round(milliseconds / 1000);
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m${String(seconds % 60).padStart(2, '0')}s`;
}

/** Mean and spread of loudness, without keeping the values. */
export class LevelStats {
  #count = 0;
  #mean = 0;
  /** The sum of the squared distances from the mean. */
  #spread = 0;
  #peak = FLOOR_DB;

  add(rms: number, peak: number): void {
    this.#count++;
    const distance = rms - this.#mean;
    this.#mean += distance / this.#count;
    this.#spread += distance * (rms - this.#mean);
    this.#peak = Math.max(this.#peak, peak);
  }

  merge(other: LevelStats): void {
    if (other.#count === 0) return;
    const count = this.#count + other.#count;
    const distance = other.#mean - this.#mean;
    this.#spread += other.#spread + (distance ** 2 * this.#count * other.#count) / count;
    this.#mean += (distance * other.#count) / count;
    this.#count = count;
    this.#peak = Math.max(this.#peak, other.#peak);
  }

  describe(): string {
    if (this.#count === 0) return 'no meter';
    const deviation = this.#count > 1 ? Math.sqrt(this.#spread / this.#count) : 0;
    return `mean ${this.#mean.toFixed(1)}dB sd ${deviation.toFixed(1)} peak ${this.#peak.toFixed(1)}dB`;
  }
}

/** The state in force, and the one that may take its place. */
interface Stretch {
  readonly state: LegState;
  readonly since: number;
  readonly stats: LevelStats;
}

export class Leg {
  readonly #name: 'mic' | 'system';
  /** Milliseconds of each state in the whole run. */
  readonly totals: Partial<Record<LegState, number>> = {};
  #settled: Stretch | undefined;
  #pending: Stretch | undefined;
  // Since the last summary
  #window = new LevelStats();
  #windowTimes = new Map<LegState, number>();
  // The open second
  #second = new LevelStats();
  #power = 0;
  #count = 0;
  #peak = 0;

  constructor(name: 'mic' | 'system') {
    this.#name = name;
  }

  get state(): LegState | undefined {
    return this.#settled?.state;
  }

  add({ rms, peak }: Level): void {
    for (const stats of [this.#second, this.#window]) stats.add(toDb(rms), toDb(peak));
    this.#power += rms ** 2;
    this.#count++;
    this.#peak = Math.max(this.#peak, peak);
  }

  /** What the levels of the open second make of it. */
  levelClass(): 'signal' | 'quiet' | 'silent' {
    if (toDb(this.#peak) < SILENT_PEAK_DB) return 'silent';
    return toDb(Math.sqrt(this.#power / Math.max(1, this.#count))) >= SIGNAL_RMS_DB ? 'signal' : 'quiet';
  }

  /** Ends the open second, and answers a line for the log when another state is in force from now on. */
  close(state: LegState, startedAt: number, endedAt: number): string | undefined {
    const length = endedAt - startedAt;
    this.totals[state] = (this.totals[state] ?? 0) + length;
    this.#windowTimes.set(state, (this.#windowTimes.get(state) ?? 0) + length);
    const stats = this.#second;
    this.#second = new LevelStats();
    this.#power = this.#count = this.#peak = 0;

    const settled = this.#settled;
    if (!settled) {
      this.#settled = { state, since: startedAt, stats };
      return `${this.#name} ${state}`;
    }
    if (this.#pending && this.#pending.state !== state) {
      settled.stats.merge(this.#pending.stats);
      this.#pending = undefined;
    }
    if (state === settled.state) {
      settled.stats.merge(stats);
      return undefined;
    }
    this.#pending ??= { state, since: startedAt, stats: new LevelStats() };
    this.#pending.stats.merge(stats);
    if (endedAt - this.#pending.since < settleMs(settled.state, state)) return undefined;
    const lasted = formatDuration(this.#pending.since - settled.since);
    this.#settled = this.#pending;
    this.#pending = undefined;
    return `${this.#name} ${settled.state}→${state} after ${lasted} (${settled.stats.describe()})`;
  }

  /** Loudness and shares of the states since the last summary. */
  summarize(): string {
    const times = [...this.#windowTimes].sort(([, a], [, b]) => b - a);
    const total = Math.max(
      1,
      times.reduce((sum, [, time]) => sum + time, 0),
    );
    const shares = times.map(([state, time]) => `${state} ${Math.round((time / total) * 100)}%`);
    const summary = [this.#name, this.#window.describe(), ...shares].join(' ');
    this.#window = new LevelStats();
    this.#windowTimes = new Map();
    return summary;
  }
}
