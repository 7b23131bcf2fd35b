import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import * as v from 'valibot';
import type { InputDevice } from '../../../common/capture.ts';
import { programEnvironment } from '../../desktop/program-environment.ts';
import { findProgram } from '../../programs.mjs';
import type { AudioOutputProcess, DefaultAudioDevice } from './types.ts';

/** What the system's sound server says about devices and about who plays and records. All of this fails where there is none. */

const TIMEOUT_MS = 5000;
const FULL_VOLUME = 65_536;
/** What the server's program writes in JSON in place of a text with letters that ASCII lacks. */
const LOST_TEXT = '(null)';

/** For programs whose words are read here: they come in English, whatever the user speaks. */
export const soundServerEnvironment = (): NodeJS.ProcessEnv => ({ ...programEnvironment(), LC_ALL: 'C.UTF-8', LANGUAGE: '' });

const runProgram = promisify(execFile);

async function run(...words: string[]): Promise<string> {
  const { stdout } = await runProgram('pactl', words, { env: soundServerEnvironment(), timeout: TIMEOUT_MS, maxBuffer: 2 ** 24 });
  return stdout;
}

const parse = <T>(schema: v.GenericSchema<unknown, T>, json: string): T => v.parse(schema, JSON.parse(json));

const text = v.fallback(v.string(), '');
const Properties = v.fallback(v.record(v.string(), v.unknown()), {});

const Device = v.object({
  index: v.number(),
  name: v.string(),
  description: text,
  mute: v.fallback(v.boolean(), false),
  volume: v.fallback(v.record(v.string(), v.object({ value: v.number() })), {}),
  /** Of an input: the output whose sound it repeats; empty for a real one. */
  monitor_source: text,
  properties: Properties,
});
type Device = v.InferOutput<typeof Device>;
const Defaults = v.object({ default_source_name: text, default_sink_name: text });
const Playing = v.object({ sink: v.number(), corked: v.fallback(v.boolean(), false), properties: Properties });
const Recording = v.object({ index: v.number(), source: v.number(), corked: v.fallback(v.boolean(), false), properties: Properties });

const TRANSPORTS: Readonly<Record<string, string>> = { usb: 'usb ', pci: 'bltn', bluetooth: 'blue' };
const UNKNOWN_TRANSPORT = 'virt';

/** `list` is the same in plain text. It has the names that JSON lacks, which it needs only for them. */
function parseDevices(json: string, list: string): Device[] {
  const devices = parse(v.array(Device), json);
  const found = list.matchAll(/^\tName: (.*)\n\tDescription: (.*)$/gm);
  const names = new Map([...found].map(([, name, description]) => [name, description]));
  return devices.map((device) => (device.description === LOST_TEXT ? { ...device, description: names.get(device.name) ?? '' } : device));
}

const nameOf = ({ name, description }: Device) => description.trim() || name;

/** Microphones and the like, without those that only repeat what the computer plays. */
const toInputDevices = (sources: readonly Device[], defaultInput: string): InputDevice[] =>
  sources
    .filter(({ monitor_source }) => monitor_source === '')
    .map((device) => ({ uid: device.name, name: nameOf(device), isDefault: device.name === defaultInput }));

function toDefaultDevice(devices: readonly Device[], uid: string): DefaultAudioDevice | undefined {
  const device = devices.find(({ name }) => name === uid);
  if (!device) return undefined;
  const volumes = Object.values(device.volume).map(({ value }) => Math.min(1, value / FULL_VOLUME));
  return { uid, name: nameOf(device), muted: device.mute, ...(volumes.length > 0 && { volume: Math.max(...volumes) }) };
}

function toOutputProcesses(
  streams: readonly v.InferOutput<typeof Playing>[],
  sinks: readonly Device[],
  defaultOutput: string,
): AudioOutputProcess[] {
  const processes = new Map<string, { bundleId: string; outputs: AudioOutputProcess['outputs'][number][] }>();
  for (const { sink, corked, properties } of streams) {
    const device = sinks.find(({ index }) => index === sink);
    if (corked || !device) continue;
    const bundleId = String(properties['application.process.binary'] ?? '');
    const key = String(properties['application.process.id'] ?? bundleId);
    const process = processes.get(key) ?? { bundleId, outputs: [] };
    processes.set(key, process);
    if (process.outputs.some(({ uid }) => uid === device.name)) continue;
    const transport = TRANSPORTS[String(device.properties['device.bus'])] ?? UNKNOWN_TRANSPORT;
    process.outputs.push({ uid: device.name, isDefault: device.name === defaultOutput, transport });
  }
  return [...processes.values()];
}

/** A program that is recording from a microphone. */
export interface RecordingProgram {
  readonly processId: number;
  /** What it calls itself, and the file that it runs; both may be empty. */
  readonly name: string;
  readonly executable: string;
}

const PROGRAM_NAME_LENGTH = 80;

/** Programs name themselves, so anything may stand there. It becomes one short line. */
const toProgramName = (value: unknown): string =>
  value === LOST_TEXT
    ? ''
    : String(value ?? '')
        .replace(/[\s\p{Cc}]+/gu, ' ')
        .trim()
        .slice(0, PROGRAM_NAME_LENGTH);

/** Programs that record what the computer plays are left out, and so are those that pause. */
function toRecordingPrograms(recordings: readonly v.InferOutput<typeof Recording>[], sources: readonly Device[]): RecordingProgram[] {
  const programs = new Map<number, RecordingProgram>();
  for (const { source, corked, properties } of recordings) {
    const processId = Number(properties['application.process.id']);
    const isMicrophone = sources.some(({ index, monitor_source }) => index === source && monitor_source === '');
    if (corked || !isMicrophone || !(processId > 0) || programs.has(processId)) continue;
    const name = toProgramName(properties['application.name']);
    programs.set(processId, { processId, name, executable: toProgramName(properties['application.process.binary']) });
  }
  return [...programs.values()];
}

export interface SoundState {
  readonly inputs: readonly InputDevice[];
  /** The default devices. The input may be one that only repeats an output. */
  readonly input: DefaultAudioDevice | undefined;
  readonly output: DefaultAudioDevice | undefined;
  /** The programs that are playing sound. */
  readonly players: readonly AudioOutputProcess[];
  readonly recorders: readonly RecordingProgram[];
}

/** What the server's program is asked for a reading. */
export const STATE_QUESTIONS = [
  '-f json info',
  '-f json list sources',
  'list sources',
  '-f json list sinks',
  'list sinks',
  '-f json list sink-inputs',
  '-f json list source-outputs',
] as const;

/** Takes the answers in the order of the questions. */
export function parseSoundState(answers: readonly string[]): SoundState {
  const [info = '', sourceJson = '', sourceList = '', sinkJson = '', sinkList = '', streams = '', recordings = ''] = answers;
  const { default_source_name: input, default_sink_name: output } = parse(Defaults, info);
  const sources = parseDevices(sourceJson, sourceList);
  const sinks = parseDevices(sinkJson, sinkList);
  return {
    inputs: toInputDevices(sources, input),
    input: toDefaultDevice(sources, input),
    output: toDefaultDevice(sinks, output),
    players: toOutputProcesses(parse(v.array(Playing), streams), sinks, output),
    recorders: toRecordingPrograms(parse(v.array(Recording), recordings), sources),
  };
}

/** What there is to record, and where running recordings take their sound from. */
export interface RecordableSound {
  readonly inputs: readonly InputDevice[];
  /** The device that repeats what the default output plays. */
  readonly systemAudio: string | undefined;
  readonly recordings: readonly { readonly index: number; readonly processId: number; readonly device: string | undefined }[];
}

export async function readRecordableSound(): Promise<RecordableSound> {
  const [info, json, list, recordings] = await Promise.all([
    run('-f', 'json', 'info'),
    run('-f', 'json', 'list', 'sources'),
    run('list', 'sources'),
    run('-f', 'json', 'list', 'source-outputs'),
  ]);
  const { default_source_name: input, default_sink_name: output } = parse(Defaults, info);
  const sources = parseDevices(json, list);
  return {
    inputs: toInputDevices(sources, input),
    systemAudio: sources.find(({ monitor_source }) => monitor_source !== '' && monitor_source === output)?.name,
    recordings: parse(v.array(Recording), recordings).map(({ index, source, properties }) => ({
      index,
      processId: Number(properties['application.process.id']),
      device: sources.find((device) => device.index === source)?.name,
    })),
  };
}

export async function moveRecording(index: number, device: string): Promise<void> {
  await run('move-source-output', String(index), device);
}

/** Whether the program is installed that records from a sound server, and the one that tells of it. */
export const canRecord = (): boolean => findProgram('parec') !== undefined;
export const canWatchSound = (): boolean => findProgram('pactl') !== undefined;
