import { type ChildProcess, spawn } from 'node:child_process';
import type { CaptureChannel } from '../../../common/capture.ts';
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

const configuration = JSON.parse(process.argv[2] ?? '{}') as NativeCaptureConfiguration;

const send = (event: NativeCaptureEvent) => process.connected && process.send?.(event);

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
    send({ kind: 'pcm', pcm: new Uint8Array(frame.buffer), capturedAtMs: Date.now() });
    if (hasLevelTap) send({ kind: 'level', level: frame.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0) / 32_768 });
    frame = new Int16Array(FRAME_SAMPLES);
    filled = 0;
  }
}

const mixer = new Mixer({ pcm: deliver, meter: (meterJson) => send({ kind: 'meter', meterJson }) });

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
  });
  recorder.on('error', () => {});
  recorder.on('close', () => {
    if (recorders.get(channel) !== recorder) return;
    recorders.delete(channel);
    mixer.close(channel, true);
    onEnd(hasSound);
  });
}

/** Where there is no microphone, the system names an output's echo as its default input: that is none. */
async function recordMicrophone(): Promise<boolean> {
  const devices = await listInputDevices();
  const chosen = devices.find(({ uid }) => uid === configuration.inputDeviceUid);
  const device = chosen ?? devices.find(({ isDefault }) => isDefault);
  if (!device) return false;
  send({ kind: 'inputDevice', inputDevice: { uid: chosen ? chosen.uid : '', name: device.name } });
  record('microphone', device.uid, (hadSound) => {
    // An unplugged device gives way to the default one.
    if (hadSound)
      recordMicrophone().then(
        (isRecording) => isRecording || lose('microphone'),
        () => lose('microphone'),
      );
    else lose('microphone');
  });
  return true;
}

function recordSystemAudio(): void {
  record('systemAudio', '@DEFAULT_MONITOR@', () => {
    send({ kind: 'systemAudioUnavailable', systemAudioUnavailable: 'start_failed' });
    lose('systemAudio');
  });
}

/** One channel goes on without the other. */
function lose(channel: CaptureChannel): void {
  if (channel === 'microphone') end(HelperExit.CAPTURE_FAILED);
  else if (!recorders.has('microphone')) end(HelperExit.SYSTEM_AUDIO_UNAVAILABLE);
}

/** Follows the system's default devices. */
function followDefaults(known: { input: string; output: string }): void {
  const watcher = spawn('pactl', ['subscribe'], { stdio: ['ignore', 'pipe', 'ignore'], env: { ...process.env, LC_ALL: 'C.UTF-8' } });
  watchers.push(watcher);
  watcher.on('error', () => {});
  const look = async () => {
    const now = await readDefaults();
    const { input, output } = known;
    known = now;
    if (now.input !== input) {
      send({ kind: 'defaultAudioDeviceChanged', state: 'input' });
      if (configuration.microphone && !configuration.inputDeviceUid) await recordMicrophone();
    }
    if (now.output !== output) {
      send({ kind: 'defaultAudioDeviceChanged', state: 'output' });
      if (!configuration.systemAudio) return;
      send({ kind: 'systemAudioChange', state: 'default_output_changed' });
      recordSystemAudio();
      send({ kind: 'systemAudioReady' });
    }
  };
  watcher.stdout.on('data', (lines: Buffer) => {
    // What can't be read now is looked at again with the next change.
    if (lines.includes('server')) look().catch(() => {});
  });
}
const watchers: ChildProcess[] = [];

function end(code: number): void {
  process.exit(code);
}

async function start(): Promise<void> {
  const defaults = await readDefaults();
  const hasMicrophone = configuration.microphone && (await recordMicrophone());
  if (configuration.systemAudio) recordSystemAudio();
  if (!hasMicrophone && !configuration.systemAudio) throw new Error('There is nothing to record');
  followDefaults(defaults);
  send({ kind: 'state', state: 'running' });
}

process.on('exit', () => {
  for (const child of [...recorders.values(), ...watchers]) child.kill();
});
process.on('disconnect', () => end(HelperExit.CHANNEL_CLOSED));
process.on('SIGINT', () => end(HelperExit.INTERRUPTED));
process.on('SIGTERM', () => end(HelperExit.TERMINATED));
process.on('message', ({ mute, levelTap }: HelperOrder) => {
  if (mute) mixer.setMute(mute);
  if (levelTap !== undefined) hasLevelTap = levelTap;
});
start().catch((failure: Error) => {
  console.error(failure.message);
  end(HelperExit.START_FAILED);
});
