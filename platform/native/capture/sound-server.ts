import { execFile } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { promisify } from 'node:util';
import * as v from 'valibot';
import { programEnvironment } from '../../desktop/program-environment.ts';
import type { AudioOutputProcess, DefaultAudioDevice, InputDevice } from './types.ts';

/** What the system's sound server says about devices and about who plays sound. All of this fails where there is none. */

const TIMEOUT_MS = 5000;
const FULL_VOLUME = 65_536;

const runProgram = promisify(execFile);

async function ask<T>(schema: v.GenericSchema<unknown, T>, ...words: string[]): Promise<T> {
  const { stdout } = await runProgram('pactl', ['-f', 'json', ...words], {
    env: { ...programEnvironment(), LC_ALL: 'C.UTF-8' },
    timeout: TIMEOUT_MS,
    maxBuffer: 2 ** 24,
  });
  return v.parse(schema, JSON.parse(stdout));
}

const text = v.fallback(v.string(), '');
const Properties = v.fallback(v.record(v.string(), v.unknown()), {});

const Device = v.object({
  name: v.string(),
  description: text,
  mute: v.fallback(v.boolean(), false),
  volume: v.fallback(v.record(v.string(), v.object({ value: v.number() })), {}),
  /** The output whose sound this input repeats; empty for a real one. */
  monitor_source: text,
  properties: Properties,
});
const Defaults = v.object({ default_source_name: text, default_sink_name: text });

const Output = v.object({
  index: v.number(),
  name: v.string(),
  properties: Properties,
});
const Playing = v.object({ sink: v.number(), corked: v.fallback(v.boolean(), false), properties: Properties });

const TRANSPORTS: Readonly<Record<string, string>> = { usb: 'usb ', pci: 'bltn', bluetooth: 'blue' };
const UNKNOWN_TRANSPORT = 'virt';

/** The names of the default devices. The input may be one that only repeats an output. */
export async function readDefaults(): Promise<{ readonly input: string; readonly output: string }> {
  const { default_source_name: input, default_sink_name: output } = await ask(Defaults, 'info');
  return { input, output };
}

/** Microphones and the like, without those that only repeat what the computer plays. */
export async function listInputDevices(): Promise<InputDevice[]> {
  const [devices, { input }] = await Promise.all([ask(v.array(Device), 'list', 'sources'), readDefaults()]);
  return devices
    .filter(({ monitor_source }) => monitor_source === '')
    .map(({ name, description }) => ({ uid: name, name: description || name, isDefault: name === input }));
}

export async function readDefaultAudioDevice(isInput: boolean): Promise<DefaultAudioDevice | undefined> {
  const [devices, { input, output }] = await Promise.all([ask(v.array(Device), 'list', isInput ? 'sources' : 'sinks'), readDefaults()]);
  const device = devices.find(({ name }) => name === (isInput ? input : output));
  if (!device) return undefined;
  const volumes = Object.values(device.volume).map(({ value }) => Math.min(1, value / FULL_VOLUME));
  return {
    uid: device.name,
    name: device.description || device.name,
    muted: device.mute,
    ...(volumes.length > 0 && { volume: Math.max(...volumes) }),
  };
}

export async function listAudioOutputProcesses(): Promise<AudioOutputProcess[]> {
  const [streams, outputs, { output }] = await Promise.all([
    ask(v.array(Playing), 'list', 'sink-inputs'),
    ask(v.array(Output), 'list', 'sinks'),
    readDefaults(),
  ]);
  const processes = new Map<string, { bundleId: string; outputs: AudioOutputProcess['outputs'][number][] }>();
  for (const { sink, corked, properties } of streams) {
    const device = outputs.find(({ index }) => index === sink);
    if (corked || !device) continue;
    const bundleId = String(properties['application.id'] ?? properties['application.process.binary'] ?? '');
    const key = String(properties['application.process.id'] ?? bundleId);
    const process = processes.get(key) ?? { bundleId, outputs: [] };
    processes.set(key, process);
    if (process.outputs.some(({ uid }) => uid === device.name)) continue;
    const transport = TRANSPORTS[String(device.properties['device.bus'])] ?? UNKNOWN_TRANSPORT;
    process.outputs.push({ uid: device.name, isDefault: device.name === output, transport });
  }
  return [...processes.values()];
}

/** Whether the programs are installed that record from a sound server. */
export function canRecord(): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((directory) => {
    try {
      accessSync(join(directory, 'parec'), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
