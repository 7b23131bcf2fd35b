import { type ChildProcess, spawn } from 'node:child_process';
import type { CaptureChannel } from '../../../common/capture.ts';
import { SerialQueue } from '../../../common/serial-queue.ts';
import { HelperExit, type HelperOrder } from './helper-protocol.ts';
import { Mixer } from './mixer.ts';
import { listInputDevices, readDefaults } from './sound-server.ts';
import { type NativeCaptureConfiguration, type NativeCaptureEvent, PCM_SAMPLE_RATE } from './types.ts';

/**
 * The capture helper: a program of its own that records the microphone and what the computer plays,
 * so that no sound goes through the main process but the mixed one. It ends with its parent.
 */

const FRAME_SAMPLES = PCM_SAMPLE_RATE * 0.12;
/** How much sound the server may gather before it hands it over. */
const LATENCY_MS = 40;
const MIX_DELAY_MS = 20;

const configuration = JSON.parse(process.argv[2] ?? '{}') as NativeCaptureConfiguration;

const onSent = (failure: Error | null) => failure && end(HelperExit.OUTPUT_CLOSED);
const send = (event: NativeCaptureEvent) => process.connected && process.send?.(event, undefined, undefined, onSent);

// The mixed sound, in frames of 120 ms

let hasLevelTap = false;
let frame = new Int16Array(FRAME_SAMPLES);
let filled = 0;

function deliver(samples: Int16Array): void {
  for (let at = 0; at < samples.length; ) {
    const part = samples.subarray(at, at + FRAME_SAMPLES - filled);
    frame.set(part, filled);
    filled += part.length;
    at += part.length;
    if (filled < FRAME_SAMPLES) return;
    send({ kind: 'pcm', pcm: new Uint8Array(frame.buffer), capturedAtMs: Date.now(), loudness: mixer.takeLoudness() });
    if (hasLevelTap) send({ kind: 'level', level: frame.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0) / 32_768 });
    frame = new Int16Array(FRAME_SAMPLES);
    filled = 0;
  }
}

const mixer = new Mixer({ pcm: deliver, meter: (meterJson) => send({ kind: 'meter', meterJson }) });

let isMixing = false;

/** When this process was held up, seconds of sound wait in both recorders: both are read before they are mixed. */
function mixSoon(): void {
  if (isMixing) return;
  isMixing = true;
  setTimeout(() => {
    isMixing = false;
    mixer.mix();
  }, MIX_DELAY_MS);
}

// The recorders

const recorders = new Map<CaptureChannel, ChildProcess>();

/** Records a device. `onEnd` hears of an end that nobody asked for, and whether any sound had come. */
function record(channel: CaptureChannel, device: string, onEnd: (hadSound: boolean) => void): void {
  recorders.get(channel)?.kill();
  const format = ['--raw', '--format=s16le', `--rate=${PCM_SAMPLE_RATE}`, '--channels=1', `--latency-msec=${LATENCY_MS}`];
  const recorder = spawn('parec', [...format, '--client-name=Zelu', `--device=${device}`], { stdio: ['ignore', 'pipe', 'ignore'] });
  recorders.set(channel, recorder);
  mixer.open(channel);
  let hasSound = false;
  recorder.stdout.on('data', (chunk: Buffer) => {
    if (recorders.get(channel) !== recorder) return;
    if (!hasSound) send({ kind: channel === 'microphone' ? 'microphoneReady' : 'systemAudioPcmReady' });
    hasSound = true;
    mixer.add(channel, chunk);
    mixSoon();
  });
  recorder.on('error', () => {});
  recorder.on('close', () => {
    if (recorders.get(channel) !== recorder) return;
    recorders.delete(channel);
    mixer.close(channel, true);
    onEnd(hasSound);
  });
}

/** The device that is recorded. */
let microphone = '';

/** The chosen device while it is there, else the default one. Where the system's default only repeats an output, there is none. */
async function findMicrophone() {
  const devices = await listInputDevices();
  return devices.find(({ uid }) => uid === configuration.inputDeviceUid) ?? devices.find(({ isDefault }) => isDefault);
}

async function recordMicrophone(): Promise<boolean> {
  const device = await findMicrophone();
  if (!device) return false;
  const { uid, name } = device;
  microphone = uid;
  send({ kind: 'inputDevice', inputDevice: { uid: uid === configuration.inputDeviceUid ? uid : '', name } });
  record('microphone', uid, async (hadSound) => {
    const isRecording = hadSound && (await recordMicrophone().catch(() => false));
    if (!isRecording) lose('microphone');
  });
  return true;
}

function recordSystemAudio(): void {
  record('systemAudio', '@DEFAULT_MONITOR@', () => {
    send({ kind: 'systemAudioUnavailable', systemAudioUnavailable: 'start_failed' });
    lose('systemAudio');
  });
}

let isRunning = false;

/** The microphone goes on without system audio. Whether a recorder comes up at all is for the start to say. */
function lose(channel: CaptureChannel): void {
  if (!isRunning) return;
  if (channel === 'microphone') end(HelperExit.CAPTURE_FAILED);
  else if (!recorders.has('microphone')) end(HelperExit.SYSTEM_AUDIO_UNAVAILABLE);
}

const changes = new SerialQueue();
let watcher: ChildProcess | undefined;

/** Follows which devices there are, and which of them are the default ones. */
function followDevices(known: { input: string; output: string }): void {
  const look = async () => {
    const { input, output } = known;
    known = await readDefaults();
    if (known.input !== input) send({ kind: 'defaultAudioDeviceChanged', state: 'input' });
    if (known.output !== output) send({ kind: 'defaultAudioDeviceChanged', state: 'output' });
    if (configuration.microphone) {
      const device = await findMicrophone();
      if (device && device.uid !== microphone) await recordMicrophone();
    }
    if (configuration.systemAudio && known.output !== output) {
      send({ kind: 'systemAudioChange', state: 'default_output_changed' });
      recordSystemAudio();
      send({ kind: 'systemAudioReady' });
    }
  };
  watcher = spawn('pactl', ['subscribe'], { stdio: ['ignore', 'pipe', 'ignore'], env: { ...process.env, LC_ALL: 'C.UTF-8' } });
  watcher.on('error', () => {});
  watcher.stdout?.on('data', (lines: Buffer) => {
    // What can't be read now is looked at again with the next change.
    if (/ on (server|source) #/.test(lines.toString())) changes.run(look).catch(() => {});
  });
}

function end(code: number): void {
  process.exit(code);
}

async function start(): Promise<void> {
  if (configuration.systemAudio) recordSystemAudio();
  const [defaults, hasMicrophone] = await Promise.all([readDefaults(), configuration.microphone && recordMicrophone()]);
  if (!recorders.has(hasMicrophone ? 'microphone' : 'systemAudio')) throw new Error('there is nothing to record');
  isRunning = true;
  followDevices(defaults);
  send({ kind: 'state', state: 'running' });
}

process.on('exit', () => {
  for (const child of [...recorders.values(), watcher]) child?.kill();
});
process.on('disconnect', () => end(HelperExit.CHANNEL_CLOSED));
process.on('SIGINT', () => end(HelperExit.INTERRUPTED));
process.on('SIGTERM', () => end(HelperExit.TERMINATED));
process.on('message', ({ mute, levelTap }: HelperOrder) => {
  if (mute) mixer.setMute(mute);
  if (levelTap !== undefined) hasLevelTap = levelTap;
});
// Before anybody listened here, the end of the parent went unheard.
if (!process.connected) end(HelperExit.CHANNEL_CLOSED);
start().catch((failure: Error) => {
  console.error(`Zelu can't record: ${failure.message.trim()}`);
  end(HelperExit.START_FAILED);
});
