import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { idleCaptureLevels } from '../../common/capture.ts';
import type { LevelProbeSample, LevelProbeStart } from '../../common/level-probe.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerAudioDevicesIpc } from './audio-devices.ts';
import type { CaptureSourceOptions, CaptureSourceTelemetry } from './capture-source.ts';
import { LevelProbe } from './level-probe.ts';
import { loadSelectedInputDevice, type SelectedInputDevice } from './selected-input-device.ts';
import { describeDevices, describeMeetingAudioOutput } from './sound-words.ts';

let directory = '';
const file = () => join(directory, 'zelu-input-device.json');

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-devices-'));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  rmSync(directory, { recursive: true });
  vi.useRealTimers();
});

const LEVEL: CaptureSourceTelemetry = {
  systemTapActive: false,
  systemAudioUnavailable: null,
  helperPid: null,
  framesProcessed: 10,
  levels: { ...idleCaptureLevels, micIn: { rms: 0.1, peak: 0.2, active: true } },
  activeInputDevice: null,
  muteApplied: null,
};

/** The requests as pages send them, on sources that are driven by hand. */
function open(choice: SelectedInputDevice) {
  const handlers = new Map<string, (payload: unknown) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  const samples: LevelProbeSample[] = [];
  const sources: { options: CaptureSourceOptions; tell: () => void; fail: () => void; stop: () => void }[] = [];
  const state = { isBusy: false, isSupported: true };
  const probe = new LevelProbe((options) => {
    if (!state.isSupported) return null;
    const source = { options, tell: () => {}, fail: () => {}, stop: vi.fn() };
    sources.push(source);
    return {
      start: (_, onTelemetry, onFailure) => {
        source.tell = () => onTelemetry?.(LEVEL);
        source.fail = () => onFailure?.(new Error('refused') as never);
      },
      stop: source.stop,
    };
  });
  registerAudioDevicesIpc(requests, {
    choice,
    probe,
    pages: { broadcast: ((_: string, sample: LevelProbeSample) => void samples.push(sample)) as never },
    isCaptureBusy: () => state.isBusy,
  });
  const ask = (name: string, payload?: unknown) => handlers.get(`audioDevices.${name}`)?.(payload);
  const start = (target?: string, uid?: unknown) => ask('startLevelProbe', { uid, target }) as LevelProbeStart;
  return { ask, start, samples, sources, state, probe };
}

it('stores choices in their order, readable by the owner alone, and keeps the old one when that fails', async () => {
  const choice = loadSelectedInputDevice(directory);
  const { ask } = open(choice);
  expect(ask('getSelected')).toBeNull();
  await Promise.all([ask('setSelected', 'desk'), ask('setSelected', ' headset ')]);
  expect([ask('getSelected'), readFileSync(file(), 'utf8'), statSync(file()).mode & 0o777]).toEqual([
    'headset',
    '{"uid":"headset"}',
    0o600,
  ]);
  expect(loadSelectedInputDevice(directory).getSelectedInputDeviceUid()).toBe('headset');

  rmSync(file());
  mkdirSync(file());
  await expect(ask('setSelected', 'desk')).rejects.toThrow();
  expect(ask('getSelected')).toBe('headset');
  rmSync(file(), { recursive: true });
  await ask('setSelected', 7);
  expect([ask('getSelected'), readFileSync(file(), 'utf8')]).toEqual([null, '{"uid":null}']);
});

it.each(['{"uid":"  "}', '{"uid":7}', '{}', 'null', '{'])('takes the system’s default for %s', async (stored) => {
  writeFileSync(file(), stored);
  expect(loadSelectedInputDevice(directory).getSelectedInputDeviceUid()).toBeNull();
});

it('probes for five seconds, and lets a new probe take the place of one without a word', async () => {
  const { ask, start, samples, sources, probe } = open(loadSelectedInputDevice(directory));
  expect(start('speaker', ' desk ')).toEqual({ ok: true });
  sources[0]?.tell();
  expect(start('system-audio')).toEqual({ ok: true });
  expect(sources.map(({ options }) => options)).toEqual([
    { microphoneEnabled: true, systemAudioEnabled: false, inputDeviceUid: 'desk' },
    { microphoneEnabled: false, systemAudioEnabled: true, inputDeviceUid: null },
  ]);
  expect(sources[0]?.stop).toHaveBeenCalledOnce();
  sources[0]?.tell();
  sources[0]?.fail();
  probe.stop('microphone');
  vi.advanceTimersByTime(4999);
  sources[1]?.tell();
  vi.advanceTimersByTime(1);
  sources[1]?.tell();
  ask('stopLevelProbe');
  expect(samples).toMatchObject([
    { kind: 'level', target: 'microphone', micRms: 0.1, micPeak: 0.2 },
    { kind: 'level', target: 'system-audio' },
    { kind: 'stopped', target: 'system-audio' },
  ]);
});

it('says why it doesn’t probe, and ends a probe that fails', async () => {
  const { start, samples, sources, state } = open(loadSelectedInputDevice(directory));
  start();
  state.isSupported = false;
  expect(start()).toEqual({ ok: false, reason: 'unsupported' });
  sources[0]?.tell();
  sources[0]?.fail();
  expect(samples.map(({ kind }) => kind)).toEqual(['level', 'stopped']);
  state.isBusy = true;
  expect(start()).toEqual({ ok: false, reason: 'recording' });
});

it('describes outputs without naming them', () => {
  const outputs = [
    { transport: 'bltn', isDefault: true, uid: 'serial-7' },
    { transport: 'blea', isDefault: false, uid: '' },
    { transport: 'new!', isDefault: false, uid: '' },
  ];
  expect(describeDevices(outputs)).toMatch(/^built_in\(default\)#[0-9a-f]{8},bluetooth#default,other#default$/);
  expect(describeMeetingAudioOutput(null, 'Huddle')).toEqual({ output: 'unknown', line: 'Huddle output=unknown' });
});
