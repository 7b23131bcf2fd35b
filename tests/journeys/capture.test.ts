import { afterAll, beforeAll, expect, it } from 'vitest';
import {
  type CaptureEvent,
  listAudioOutputProcesses,
  listInputDevices,
  readDefaultAudioDevice,
  startDiagnosticCapture,
} from '../../main/native/capture.ts';
import { buildDirectory } from '../../scripts/build.mjs';
import { TestSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

const HELPER = `${buildDirectory}/capture-helper`;

let sound: TestSound;
beforeAll(async () => {
  sound = await TestSound.start();
  Object.assign(process.env, sound.env);
});
afterAll(async () => {
  delete process.env.PULSE_SERVER;
  await sound.close();
});

it('hears microphone and system audio, each until it is muted', async () => {
  const events: CaptureEvent[] = [];
  const capture = startDiagnosticCapture(HELPER, { microphone: true, systemAudio: true }, (event) => events.push(event));
  const players = [sound.play('microphone'), sound.play('systemAudio')];
  const meter = () => {
    const last = events.findLast(({ kind }) => kind === 'meter');
    return last?.kind === 'meter' ? JSON.parse(last.meterJson) : undefined;
  };
  const loud = (level: [number, number]) => level[1] > 0.1;
  try {
    await until(() => loud(meter()?.mic) && loud(meter().sys) && meter().tap === 1, 'both sounds');
    expect(events).toContainEqual({ kind: 'inputDevice', uid: '', name: 'Microphone' });
    expect((await listAudioOutputProcesses()).flatMap(({ outputs }) => outputs)).toContainEqual({
      uid: 'speakers',
      isDefault: true,
      transport: 'virt',
    });
    capture.setMute({ microphone: true, systemAudio: false });
    await until(() => !loud(meter().mic) && loud(meter().mix), 'system audio alone');
    capture.setMute({ microphone: true, systemAudio: true });
    await until(() => !loud(meter().mix), 'silence');
    const pcm = events.flatMap((event) => (event.kind === 'pcm' ? [event.pcm.length] : []));
    expect(new Set(pcm)).toEqual(new Set([3840]));
  } finally {
    capture.stop();
    await Promise.all(players.map((player) => player.stop()));
  }
});

it('lists the devices, without those that repeat an output', async () => {
  expect(await listInputDevices()).toEqual([{ uid: 'microphone', name: 'Microphone', isDefault: true }]);
  expect(await readDefaultAudioDevice('output')).toMatchObject({ uid: 'speakers', volume: 1, muted: false });
});

it('says that there is no sound server', async () => {
  process.env.PULSE_SERVER = 'unix:/nowhere';
  const events: CaptureEvent[] = [];
  startDiagnosticCapture(HELPER, { microphone: true, systemAudio: true }, (event) => events.push(event));
  await until(() => events.length === 2, 'the end');
  expect(events).toEqual([
    { kind: 'error', code: 'start_failed' },
    { kind: 'state', state: 'stopped' },
  ]);
  Object.assign(process.env, sound.env);
});
