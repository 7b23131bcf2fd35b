import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureEvent, startDiagnosticCapture } from '../native/capture.ts';
import { captureSourceExitContext } from './capture-exit.ts';
import { type CaptureSourceTelemetry, createNativeCaptureSource } from './capture-source.ts';
import { parseMeterJson } from './meter.ts';
import { runCaptureSelfTest } from './self-test.ts';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const METER = { f: 200, farFailed: 0, tap: 1, mic: [0.1, 0.2], sys: [0, 0], aec: [0, 0], mix: [0, 0] };
const meter = (changes = {}): CaptureEvent => ({ kind: 'meter', meterJson: JSON.stringify({ ...METER, ...changes }) });
const pcm = (bytes: number): CaptureEvent => ({ kind: 'pcm', pcm: new Uint8Array(bytes), capturedAtMs: 0 });

/** A capture helper that is driven by hand. */
function fakeHelper() {
  const helper = { tell: (_: CaptureEvent) => {}, setMute: vi.fn(), setLevelTap: vi.fn(), stop: vi.fn() };
  const startCapture: typeof startDiagnosticCapture = (_, __, onEvent) => {
    helper.tell = onEvent;
    return helper;
  };
  return { helper, startCapture };
}

it.each([
  ['{', null],
  [JSON.stringify({ ...METER, mic: undefined }), null],
  [JSON.stringify({ ...METER, mute: [0, 1], micSamples: 5 }), { muteApplied: { microphone: false, systemAudio: true }, micSamples: 5 }],
  [
    JSON.stringify({ ...METER, tap: 0 }),
    { systemTapActive: false, tapSamples: null, muteApplied: null, levels: { systemIn: { active: false } } },
  ],
])('reads the meter line %s', (line, reading) =>
  reading ? expect(parseMeterJson(line)).toMatchObject(reading) : expect(parseMeterJson(line)).toBeNull(),
);

it('cuts the sound into pieces of whole three seconds, and hands on the rest at the end', () => {
  const { helper, startCapture } = fakeHelper();
  const source = createNativeCaptureSource({ microphoneEnabled: true, systemAudioEnabled: true, inputDeviceUid: null }, startCapture);
  const chunks: number[] = [];
  const frames: number[] = [];
  const begin = () =>
    source.start(
      ({ bytes, durationMs, startAt, endAt }) => chunks.push(bytes.length, durationMs, startAt, endAt),
      undefined,
      undefined,
      (frame) => frames.push(frame.length),
    );
  begin();
  vi.setSystemTime(6000);
  helper.tell(pcm(192_000));
  vi.setSystemTime(9000);
  helper.tell(pcm(100_000));
  source.stop();
  helper.tell(pcm(96_000));
  expect(chunks).toEqual([192_044, 6000, 0, 6, 96_044, 3000, 6, 9, 4044, 125, 9, 9]);
  expect([frames.length, frames.at(-1)]).toEqual([77, 292_000 % 3840]);
});

it('tells ten times a second what the helper is at', () => {
  const { helper, startCapture } = fakeHelper();
  const source = createNativeCaptureSource({ microphoneEnabled: true, systemAudioEnabled: true, inputDeviceUid: 'usb' }, startCapture);
  let latest: CaptureSourceTelemetry | undefined;
  const failures: unknown[] = [];
  source.setChannelMute({ microphone: true, systemAudio: false });
  source.start(
    () => {},
    (telemetry) => (latest = telemetry),
    ({ message, reason, failureCode }) => failures.push([message, reason, failureCode]),
  );
  expect(helper.setMute).toHaveBeenCalledWith({ microphone: true, systemAudio: false });
  const after = (...events: CaptureEvent[]) => {
    events.forEach(helper.tell);
    vi.advanceTimersByTime(100);
    return latest;
  };
  expect(after(pcm(48_000), meter({ f: 0 }))).toMatchObject({ framesProcessed: 150, levels: { micIn: { active: false } } });
  expect(after(meter(), { kind: 'inputDevice', uid: '', name: 'Built in' })).toMatchObject({
    framesProcessed: 200,
    systemTapActive: true,
    activeInputDevice: { source: 'fallback' },
  });
  const refused = { kind: 'error', code: 'system_audio_unavailable', systemAudioUnavailable: 'os_unsupported' } as const;
  expect(after(refused, meter())).toMatchObject({ systemTapActive: false, systemAudioUnavailable: 'os_unsupported' });
  expect(after({ kind: 'systemAudioReady' })).toMatchObject({ systemTapActive: true, systemAudioUnavailable: null });
  after({ kind: 'error', code: 'permission_denied' });
  expect(failures).toEqual([
    ['system_audio_unavailable', 'capture-failed', 'capture_source_start_failed'],
    ['permission_denied', 'microphone-permission-denied', 'capture_source_permission_denied'],
  ]);
  source.stop();
});

it.each([
  ['capture_source_stdin_closed', { exitReason: 'stdin_closed', nativeExitCode: 0 }],
  ['capture_source_signaled', { exitActor: 'unknown_signal_sender', nativeExitCode: null }],
] as const)('knows what ended the helper: %s', (code, context) => expect(captureSourceExitContext(code)).toMatchObject(context));

it('knows that some failures are not the helper’s', () => expect(captureSourceExitContext('not_owner')).toBeNull());

/** Runs the self-test on a helper that sends so many bytes in the two seconds, and so many meter lines. */
async function selfTest(bytes: number, lines: number, ...others: CaptureEvent[]) {
  const { helper, startCapture } = fakeHelper();
  const result = runCaptureSelfTest({ helperPath: '/helper', startCapture });
  vi.advanceTimersByTime(300);
  if (bytes > 0) helper.tell(pcm(bytes));
  for (let line = 0; line < lines; line++) helper.tell(meter());
  others.forEach(helper.tell);
  await vi.runAllTimersAsync();
  expect(helper.stop).toHaveBeenCalledOnce();
  return result;
}

it.each([
  [57_600, 10, []],
  [57_596, 10, ['pcm-rate']],
  [70_404, 9, ['pcm-rate', 'meter-cadence']],
])('grades %i bytes and %i meter lines', async (bytes, lines, failing) => {
  const { gates, passed, durationMs } = await selfTest(bytes, lines);
  expect(gates.flatMap(({ id, pass }) => (pass ? [] : [id]))).toEqual(failing);
  expect([passed, durationMs]).toEqual([failing.length === 0, 2300]);
});

it('tells what kept the helper from recording', async () => {
  const { gates, durationMs, helperLog } = await selfTest(
    0,
    0,
    { kind: 'error', code: 'start_failed' },
    { kind: 'state', state: 'stopped' },
  );
  expect(gates.find(({ id }) => id === 'helper-streams')).toMatchObject({ pass: false, detail: 'start_failed' });
  expect([durationMs, helperLog]).toEqual([10_500, ['start_failed', 'stopped']]);
  expect(await runCaptureSelfTest({ helperPath: null })).toMatchObject({ mode: 'none', passed: false, gates: [{ id: 'helper-resolved' }] });
});
