import { fork } from 'node:child_process';
import { expect, it } from 'vitest';
import {
  type CaptureEvent,
  listAudioOutputProcesses,
  listInputDevices,
  readDefaultAudioDevice,
  startDiagnosticCapture,
} from '../../main/native/capture.ts';
import { buildDirectory } from '../../scripts/build.mjs';
import { prepareSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

const HELPER = `${buildDirectory}/capture-helper`;

const sound = prepareSound();

it('hears microphone and system audio, each until it is muted', async () => {
  const events: CaptureEvent[] = [];
  const capture = startDiagnosticCapture(HELPER, { microphone: true, systemAudio: true }, (event) => events.push(event));
  const players = [sound.server.play('microphone'), sound.server.play('systemAudio')];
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

it('follows the default microphone, and takes it when the chosen one is unplugged', async () => {
  const add = (name: string) =>
    sound.server.control(
      'load-module',
      'module-remap-source',
      `source_name=${name}`,
      'master=room.monitor',
      `source_properties=device.description=${name}`,
    );
  const opened: string[] = [];
  const follow = (event: CaptureEvent) => {
    if (event.kind === 'inputDevice') opened.push(`${event.uid}:${event.name}`);
    if (event.kind === 'microphoneReady' || event.kind === 'error') opened.push(event.kind);
  };
  const headset = add('headset').trim();
  const chosen = startDiagnosticCapture(HELPER, { microphone: true, systemAudio: false, inputDeviceUid: 'headset' }, follow);
  await until(() => opened.length === 2, 'the headset');
  sound.server.control('unload-module', headset);
  await until(() => opened.length === 4, 'the default microphone');
  chosen.stop();
  const standard = startDiagnosticCapture(HELPER, { microphone: true, systemAudio: false }, follow);
  await until(() => opened.length === 6, 'the default microphone');
  add('desk');
  sound.server.control('set-default-source', 'desk');
  await until(() => opened.length === 8, 'the new default');
  standard.stop();
  sound.server.control('set-default-source', 'microphone');
  expect(opened.filter((event) => event !== 'microphoneReady')).toEqual(['headset:headset', ':Microphone', ':Microphone', ':desk']);
});

it('lists the devices, without those that repeat an output', async () => {
  expect(await listInputDevices()).toContainEqual({ uid: 'microphone', name: 'Microphone', isDefault: true });
  expect((await listInputDevices()).map(({ uid }) => uid)).not.toContain('speakers.monitor');
  expect(await readDefaultAudioDevice('output')).toMatchObject({ uid: 'speakers', volume: 1, muted: false });
});

it('records nothing for a parent that was gone before it came up', async () => {
  const helper = fork(HELPER, [JSON.stringify({ microphone: true, systemAudio: true })], { execArgv: [], serialization: 'advanced' });
  try {
    helper.disconnect();
    await until(() => helper.exitCode === 0, 'the end');
  } finally {
    helper.kill();
  }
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
  Object.assign(process.env, sound.server.env);
});
