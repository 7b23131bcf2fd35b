import { fork } from 'node:child_process';
import { expect, it } from 'vitest';
import { isEqual } from '../../../common/equal.ts';
import {
  type CaptureEvent,
  listAudioOutputProcesses,
  listInputDevices,
  readDefaultAudioDevice,
  startDiagnosticCapture,
} from '../../../main/native/capture.ts';
import { soundWatch } from '../../../platform/native/capture/sound-watch.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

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
    expect(events).toContainEqual({ kind: 'inputDevice', uid: 'microphone', name: 'Microphone' });
    const output = { uid: 'speakers', isDefault: true, transport: 'virt' };
    await until(() => listAudioOutputProcesses().some(({ outputs }) => isEqual(outputs, [output])), 'the player');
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

/** Records as the application does, and tells what it hears. */
function follow(configuration: Parameters<typeof startDiagnosticCapture>[1]) {
  const told: string[] = [];
  let meter = { mic: [0, 0], sys: [0, 0], f: 0 };
  const { stop } = startDiagnosticCapture(HELPER, configuration, (event) => {
    if (event.kind === 'meter') meter = JSON.parse(event.meterJson);
    if (event.kind === 'inputDevice') told.push(`${event.uid}: ${event.name}`);
    if (event.kind === 'systemAudioChange' || event.kind === 'systemAudioUnavailable') told.push(event.reason);
    if (event.kind === 'systemAudioReady') told.push(event.kind);
    if (event.kind === 'error') told.push(event.code);
  });
  return {
    stop,
    told,
    hears: (channel: 'mic' | 'sys', isLoud = true) =>
      until(() => (meter[channel][1] as number) > 0.1 === isLoud && meter.f > 0, `${isLoud ? 'sound' : 'silence'} in ${channel}`),
  };
}

it('records the chosen microphone through all changes of devices, and another one only while it is unplugged', async () => {
  const { server } = sound;
  const unplug = server.plugIn('headset', 'Gerät für Ohren');
  server.control('set-default-source', 'headset');
  const players = [server.play('headset-room')];
  const chosen = follow({ microphone: true, systemAudio: false, inputDeviceUid: 'headset' });
  await chosen.hears('mic');
  // The sound server moves a recording of the default device along.
  server.control('set-default-source', 'microphone');
  const { hears } = follow({ microphone: true, systemAudio: false });
  await hears('mic', false);
  await chosen.hears('mic');
  unplug();
  await chosen.hears('mic', false);
  await until(() => chosen.told.length === 2, 'the default microphone');
  players.push(server.play('microphone'));
  await chosen.hears('mic');
  await players.pop()?.stop();
  await chosen.hears('mic', false);
  server.control('load-module', 'module-remap-source', 'source_name=headset', 'master=headset-room.monitor');
  await chosen.hears('mic');
  await until(() => chosen.told.length === 3, 'the headset again');
  expect(chosen.told.map((device) => device.split(':')[0])).toEqual(['headset', 'microphone', 'headset']);
  expect(chosen.told.slice(0, 2)).toEqual(['headset: Gerät für Ohren', 'microphone: Microphone']);
  chosen.stop();
  await players[0]?.stop();
});

it('follows the default devices', async () => {
  const { server } = sound;
  const all = follow({ microphone: true, systemAudio: true });
  server.plugIn('desk');
  server.control('load-module', 'module-null-sink', 'sink_name=headphones');
  await all.hears('mic', false);
  const players = [server.play('desk-room'), server.play('headphones')];
  server.control('set-default-source', 'desk');
  server.control('set-default-sink', 'headphones');
  await all.hears('mic');
  await all.hears('sys');
  expect(all.told.sort()).toEqual(['default_output_changed', 'desk: desk', 'microphone: Microphone']);
  all.stop();
  for (const player of players) await player.stop();
  server.control('set-default-source', 'microphone');
  server.control('set-default-sink', 'speakers');
});

it('finds the new default microphone although the sound server hung in the middle of the change', async () => {
  const { server } = sound;
  server.plugIn('late');
  const { told, stop } = follow({ microphone: true, systemAudio: false });
  await until(() => told.length === 1, 'the first microphone');
  let hungAt = 0;
  const unfollow = soundWatch.follow(({ input }) => {
    if (hungAt > 0 || input?.uid !== 'late') return;
    server.hang();
    hungAt = Date.now();
  });
  server.control('set-default-source', 'late');
  // The helper's questions give up after five seconds.
  await until(() => hungAt > 0 && Date.now() - hungAt > 5500, 'the end of its questions');
  expect(told.at(-1)).toBe(': ');
  server.recover();
  await until(() => told.at(-1) === 'late: late', 'the other microphone');
  unfollow();
  stop();
  server.control('set-default-source', 'microphone');
});

it('lists the devices, without those that repeat an output', async () => {
  const unfollow = soundWatch.follow(() => {});
  const microphone = { uid: 'microphone', name: 'Microphone', isDefault: true };
  await until(() => listInputDevices().some((device) => isEqual(device, microphone)), 'the microphone');
  expect(listInputDevices().map(({ uid }) => uid)).not.toContain('speakers.monitor');
  expect(readDefaultAudioDevice('output')).toMatchObject({ uid: 'speakers', volume: 1, muted: false });
  const player = sound.server.play('systemAudio');
  await until(() => listAudioOutputProcesses().some(({ bundleId }) => bundleId === 'pacat'), 'the player');
  await player.stop();
  unfollow();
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
