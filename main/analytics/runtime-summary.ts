import type { Properties } from '../../common/analytics/properties.ts';
import type { ProcessMetric, ThermalState } from '../../platform/desktop/api.ts';

/** How a stretch of Zelu's running time was spent, and what it has used of the computer. */

const KIBIBYTE_BYTES = 1024;
const THERMAL_STATE_RANK: Readonly<Partial<Record<string, number>>> = { unknown: 0, nominal: 1, fair: 2, serious: 3, critical: 4 };
const rankOf = (state: ThermalState) => THERMAL_STATE_RANK[state] ?? -1;

export type SampleReason = 'interval' | 'app_quit';

export interface RuntimeDependencies {
  /** Sends one summary. */
  readonly capture: (properties: Properties) => void;
  readonly now: () => number;
  /** With those that are hidden. */
  readonly readPageWindowCount: () => number;
  readonly readProcessMetrics: () => readonly ProcessMetric[];
  readonly supportsBatteryStateEvents: () => boolean;
  readonly supportsIdleWakeups: boolean;
}

export interface RuntimeState {
  readonly windowVisible: boolean;
  readonly listeningActive: boolean;
  readonly onBattery: boolean;
  readonly suspended: boolean;
  readonly locked: boolean;
  readonly thermalState: ThermalState;
}

const NO_TIME = { awakeMs: 0, suspendedMs: 0, lockedMs: 0, visibleMs: 0, hiddenMs: 0, onBatteryMs: 0, listeningMs: 0 };

const positive = (value: number) => (Number.isFinite(value) ? Math.max(0, value) : 0);

export class DesktopRuntimeAccumulator {
  readonly #dependencies: RuntimeDependencies;
  #state: RuntimeState;
  #thermalStateMax: ThermalState;
  #times = { ...NO_TIME };
  /** Up to when time has been counted. */
  #lastUpdatedAt: number;
  /** The processor time of each process when the sample window began. */
  #cpuBaseline: ReadonlyMap<string, number>;

  constructor(dependencies: RuntimeDependencies, initialState: RuntimeState) {
    this.#dependencies = dependencies;
    this.#state = initialState;
    this.#thermalStateMax = initialState.thermalState;
    this.#lastUpdatedAt = dependencies.now();
    this.#cpuBaseline = this.#readProcesses().cpuSeconds;
  }

  readonly setWindowVisible = (windowVisible: boolean) => this.#set({ windowVisible });
  readonly setListeningActive = (listeningActive: boolean) => this.#set({ listeningActive });
  readonly setOnBattery = (onBattery: boolean) => this.#set({ onBattery });
  readonly setSuspended = (suspended: boolean) => this.#set({ suspended });
  readonly setLocked = (locked: boolean) => this.#set({ locked });

  readonly noteThermalState = (thermalState: ThermalState): void => {
    this.#set({ thermalState });
    if (rankOf(thermalState) > rankOf(this.#thermalStateMax)) this.#thermalStateMax = thermalState;
  };

  /** Sends what has been counted, and begins the next sample window. One without any time goes on. */
  flush(reason: SampleReason): void {
    this.#advance();
    const { awakeMs, suspendedMs, lockedMs, visibleMs, hiddenMs, onBatteryMs, listeningMs } = this.#times;
    if (awakeMs + suspendedMs === 0) return;
    const { capture, readPageWindowCount, supportsBatteryStateEvents, supportsIdleWakeups } = this.#dependencies;
    const processes = this.#readProcesses();
    capture({
      schema_version: 1,
      sample_reason: reason,
      sample_window_ms: Math.round(awakeMs + suspendedMs),
      awake_ms: Math.round(awakeMs),
      suspended_ms: Math.round(suspendedMs),
      locked_ms: Math.round(lockedMs),
      main_window_visible_ms: Math.round(visibleMs),
      main_window_hidden_ms: Math.round(hiddenMs),
      ...(supportsBatteryStateEvents() && { on_battery_ms: Math.round(onBatteryMs) }),
      local_listening_ms: Math.round(listeningMs),
      ...(processes.cpuSeconds.size > 0 && { cpu_time_ms: this.#cpuTimeSinceBaseline(processes.cpuSeconds) }),
      ...(supportsIdleWakeups && { idle_wakeups_count: Math.round((processes.idleWakeupsPerSecond * awakeMs) / 1000) }),
      working_set_bytes: processes.workingSetBytes,
      peak_working_set_bytes: processes.peakWorkingSetBytes,
      process_count: processes.count,
      browser_window_count: Math.round(positive(readPageWindowCount())),
      thermal_state_max: this.#thermalStateMax,
    });
    this.#cpuBaseline = processes.cpuSeconds;
    this.#times = { ...NO_TIME };
    this.#thermalStateMax = this.#state.thermalState;
  }

  /** The time until now belongs to the old state. */
  #set(change: Partial<RuntimeState>): void {
    this.#advance();
    this.#state = { ...this.#state, ...change };
  }

  #advance(): void {
    const now = this.#dependencies.now();
    const elapsed = positive(now - this.#lastUpdatedAt);
    this.#lastUpdatedAt = now;
    const times = this.#times;
    const { suspended, windowVisible, listeningActive, onBattery, locked } = this.#state;
    if (suspended) {
      times.suspendedMs += elapsed;
      return;
    }
    times.awakeMs += elapsed;
    times[windowVisible ? 'visibleMs' : 'hiddenMs'] += elapsed;
    if (listeningActive) times.listeningMs += elapsed;
    if (onBattery) times.onBatteryMs += elapsed;
    if (locked) times.lockedMs += elapsed;
  }

  #readProcesses() {
    const metrics = this.#dependencies.readProcessMetrics();
    const sum = (read: (metric: ProcessMetric) => number) => metrics.reduce((total, metric) => total + positive(read(metric)), 0);
    return {
      count: metrics.length,
      // The system gives the number of a process that has ended to another one.
      cpuSeconds: new Map(
        metrics.flatMap(({ pid, creationTime, cumulativeCpuSeconds: seconds }) =>
          seconds !== undefined && Number.isFinite(seconds) ? [[`${pid}:${creationTime}`, positive(seconds)] as const] : [],
        ),
      ),
      idleWakeupsPerSecond: sum((metric) => metric.idleWakeupsPerSecond),
      workingSetBytes: Math.round(sum((metric) => metric.workingSetKib) * KIBIBYTE_BYTES),
      peakWorkingSetBytes: Math.round(sum((metric) => metric.peakWorkingSetKib) * KIBIBYTE_BYTES),
    };
  }

  #cpuTimeSinceBaseline(current: ReadonlyMap<string, number>): number {
    let seconds = 0;
    for (const [key, now] of current) seconds += Math.max(0, now - (this.#cpuBaseline.get(key) ?? 0));
    return Math.round(seconds * 1000);
  }
}
