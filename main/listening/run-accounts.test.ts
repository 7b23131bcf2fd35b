import { expect, it } from 'vitest';
import { ListeningCaptureStats, ProducerProgress } from './capture-stats.ts';
import { ListeningRunTelemetry } from './run-telemetry.ts';

it('counts time once that was both paused and without recognition', () => {
  const run = new ListeningRunTelemetry();
  run.setPaused(true, 0);
  expect(run.end(0)).toBeNull();
  const runId = run.begin(0);
  run.setPaused(true, 10_000);
  run.setPaused(true, 12_000);
  run.setOutage(true, 15_000);
  run.setPaused(false, 20_000);
  // A clock that goes back takes nothing away.
  run.setSystemAudioDown(true, 19_000);
  run.setOutage(false, 30_000);
  run.setSystemAudioDown(false, 30_000);
  const totals = { durationMs: 60_000, pausedMs: 10_000, outageMs: 15_000, activeMs: 40_000, systemAudioDowntimeMs: 10_000 };
  expect(run.end(60_000)).toEqual({ runId, ...totals });
  expect(run.currentRunId()).toBeNull();
});

/** Each step: the time, the count of samples, and what is known then. */
it.each<[string, [at: number, samples: number | null, state: string, stalledMs: number][]]>([
  [
    'a source that falls silent and comes back',
    [
      [0, 0, 'unknown', 0],
      [1000, 5, 'receiving', 0],
      [2900, 5, 'receiving', 0],
      [4800, 5, 'receiving', 0],
      [5000, 5, 'stalled', 4000],
      [5100, 5, 'stalled', 4100],
      [5200, 6, 'receiving', 4200],
    ],
  ],
  [
    'a helper that counts anew',
    [
      [0, 9, 'unknown', 0],
      [1000, 10, 'receiving', 0],
      [1100, 2, 'unknown', 0],
      [1200, 3, 'receiving', 0],
    ],
  ],
  [
    'a late reading',
    [
      [0, 1, 'unknown', 0],
      [1000, 2, 'receiving', 0],
      [3500, 2, 'unknown', 0],
    ],
  ],
  [
    'a helper that counts nothing',
    [
      [0, null, 'unknown', 0],
      [100, null, 'unknown', 0],
    ],
  ],
])('follows %s', (_, steps) => {
  const progress = new ProducerProgress();
  for (const [at, samples, state, stalledMs] of steps) {
    progress.observe(samples, false, 'stalled', at);
    expect([at, progress.currentState(at), progress.stalledMs]).toEqual([at, state, stalledMs]);
  }
  const last = steps.at(-1)?.[0] ?? 0;
  expect(progress.currentState(last + 2001)).toBe('unknown');
});

it('tells what each source is at, but nothing of the time in which the computer slept', () => {
  const stats = new ListeningCaptureStats('win32');
  const observe = (at: number, changes = {}) =>
    stats.observe({ micSamples: at, tapSamples: 1, farFailed: false, micExpected: true, systemExpected: true, ...changes }, at);
  for (let at = 0; at <= 4000; at += 1000) observe(at);
  expect(stats.snapshot(4000)).toMatchObject({
    mic_capture_state: 'receiving',
    system_audio_capture_state: 'no_packets',
    system_audio_confirmed_stalled_ms: 0,
  });
  observe(4100, { tapSamples: 2, farFailed: true, micExpected: false });
  expect(stats.snapshot(4100)).toMatchObject({ mic_capture_state: 'off', system_audio_capture_state: 'stalled' });
  stats.setSuspended(true, 5000);
  observe(6000);
  expect(stats.snapshot(8000)).toMatchObject({ sleep_count: 1, sleep_ms: 3000, mic_capture_state: 'unknown' });
  stats.setSuspended(false, 9000);
  expect(stats.snapshot(20_000)).toMatchObject({ sleep_count: 1, sleep_ms: 4000, mic_capture_state: 'unknown' });
});
