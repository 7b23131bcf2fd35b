import { expect, it } from 'vitest';
import type { ProcessMetric } from '../../platform/desktop/api.ts';
import { DesktopRuntimeAccumulator, type RuntimeDependencies } from './runtime-summary.ts';

function setUp(dependencies: Partial<RuntimeDependencies> = {}) {
  const clock = { now: 1000 };
  const processes: { list: ProcessMetric[] } = { list: [metric({})] };
  const summaries: Record<string, unknown>[] = [];
  const accumulator = new DesktopRuntimeAccumulator(
    {
      capture: (summary) => summaries.push(summary),
      now: () => clock.now,
      readPageWindowCount: () => 2,
      readProcessMetrics: () => processes.list,
      supportsBatteryStateEvents: () => true,
      supportsIdleWakeups: true,
      ...dependencies,
    },
    { windowVisible: true, listeningActive: false, onBattery: false, suspended: false, locked: false, thermalState: 'nominal' },
  );
  const pass = (ms: number) => (clock.now += ms);
  return { accumulator, processes, summaries, pass };
}

const metric = (changes: Partial<ProcessMetric>): ProcessMetric => ({
  pid: 1,
  creationTime: 1,
  cumulativeCpuSeconds: 10,
  idleWakeupsPerSecond: 3,
  workingSetKib: 100,
  peakWorkingSetKib: 200,
  ...changes,
});

it('counts the time under the state that held while it passed', () => {
  const { accumulator, summaries, pass } = setUp();
  pass(1000);
  accumulator.setWindowVisible(false);
  accumulator.setListeningActive(true);
  pass(500);
  accumulator.setOnBattery(true);
  accumulator.setLocked(true);
  pass(250);
  accumulator.setSuspended(true);
  pass(60_000);
  accumulator.setSuspended(false);
  pass(-5000);
  accumulator.flush('interval');
  expect(summaries).toEqual([
    {
      ...{ schema_version: 1, sample_reason: 'interval', sample_window_ms: 61_750, awake_ms: 1750, suspended_ms: 60_000, locked_ms: 250 },
      ...{ main_window_visible_ms: 1000, main_window_hidden_ms: 750, on_battery_ms: 250, local_listening_ms: 750 },
      ...{ cpu_time_ms: 0, idle_wakeups_count: 5, working_set_bytes: 102_400, peak_working_set_bytes: 204_800 },
      ...{ process_count: 1, browser_window_count: 2, thermal_state_max: 'nominal' },
    },
  ]);
  accumulator.flush('app_quit');
  expect(summaries).toHaveLength(1);
});

it('counts the processor time of each process since the last report', () => {
  const { accumulator, processes, summaries, pass } = setUp();
  const report = (...list: ProcessMetric[]) => {
    processes.list = list;
    pass(1000);
    accumulator.flush('interval');
    return summaries.at(-1)?.cpu_time_ms;
  };
  expect(report(metric({ cumulativeCpuSeconds: 12 }), metric({ pid: 2, cumulativeCpuSeconds: 0.5 }))).toBe(2500);
  // The system has given the number to another process.
  expect(report(metric({ creationTime: 9, cumulativeCpuSeconds: 1 }))).toBe(1000);
  expect(report({ ...metric({}), cumulativeCpuSeconds: Number.NaN })).toBeUndefined();
});

it('tells the highest heat of each stretch', () => {
  const { accumulator, summaries, pass } = setUp({ supportsBatteryStateEvents: () => false, supportsIdleWakeups: false });
  for (const state of ['serious', 'fair', 'nominal'] as const) accumulator.noteThermalState(state);
  for (let each = 0; each < 2; each++) {
    pass(10);
    accumulator.flush('interval');
  }
  expect(summaries.map(({ thermal_state_max }) => thermal_state_max)).toEqual(['serious', 'nominal']);
  expect(summaries[0]).not.toHaveProperty('on_battery_ms');
  expect(summaries[0]).not.toHaveProperty('idle_wakeups_count');
});
