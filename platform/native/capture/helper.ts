import { type ChildProcess, spawn } from 'node:child_process';
import type { CaptureChannel } from '../../../common/capture.ts';
import { Retry } from '../../../common/concurrency/retry.ts';
import { SerialQueue } from '../../../common/concurrency/serial-queue.ts';
import { Frames, peakOf } from './frames.ts';
import { HelperExit, type HelperOrder } from './helper-protocol.ts';
import { Mixer } from './mixer.ts';
import { moveRecording, readRecordableSound, soundServerEnvironment } from './sound-server.ts';
import { type NativeCaptureConfiguration, type NativeCaptureEvent, PCM_SAMPLE_RATE } from './types.ts';

/**
 * The capture helper: a program of its own that records the microphone and what the computer plays,
 * so that no sound goes through the main process but the mixed one. It ends with its parent.
 */

/** How much sound the server may gather before it hands it over. */
const LATENCY_MS = 40;
const MIX_DELAY_MS = 20;
/** A sound server that ends is usually back in a moment, and so is a headset that changes its mode. */
const PATIENCE_MS = 5000;
const RETRY_MS = 250;
/** A microphone that brings no samples for so many seconds counts as none. */
const DEAF_SECONDS = 4;
/** What was said until now has come by then, through the sound server and the recorder. */
const REST_MS = 3 * LATENCY_MS;

const configuration = JSON.parse(process.argv[2] ?? '{}') as NativeCaptureConfiguration;

const onSent = (failure: Error | null) => failure && end(HelperExit.OUTPUT_CLOSED);
const send = (event: NativeCaptureEvent) => process.connected && process.send?.(event, undefined, undefined, onSent);

// The mixed sound

/** The channels that have just begun to bring sound. Their events follow the first frame that holds it. */
const sounding: string[] = [];

const mixed = new Frames((pcm) => {
  send({ kind: 'pcm', pcm, capturedAtMs: Date.now(), loudness: mixer.takeLoudness() });
  for (const kind of sounding.splice(0)) send({ kind });
});

const mixer = new Mixer({
  pcm: ({ buffer, byteOffset, byteLength }) => mixed.add(new Uint8Array(buffer, byteOffset, byteLength)),
  meter: (meterJson) => send({ kind: 'meter', meterJson }),
});

let isMixing = false;

/** When this process was held up, seconds of sound wait in both recorders: both are read before they are mixed. */
function mixSoon(): void {
  if (isMixing) return;
  isMixing = true;
  setTimeout(() => {
    isMixing = false;
    mixer.mix(performance.now());
  }, MIX_DELAY_MS);
}

// The microphone by itself, for dictation: muting is for what is recorded

let hasLevelTap = false;
let hasMicrophoneTap = false;

const spoken = new Frames((pcm) => {
  if (hasMicrophoneTap) send({ kind: 'microphone', pcm });
  if (hasLevelTap) send({ kind: 'level', level: peakOf(pcm) });
});

// The recorders

const recorders = new Map<CaptureChannel, ChildProcess>();

function record(channel: CaptureChannel, device: string): void {
  const format = ['--raw', '--format=s16le', `--rate=${PCM_SAMPLE_RATE}`, '--channels=1', `--latency-msec=${LATENCY_MS}`];
  const isChosen = channel === 'microphone' && configuration.inputDeviceUid !== undefined;
  const words = [...format, ...(isChosen ? ['--verbose'] : []), '--client-name=Zelu', `--device=${device}`];
  const recorder = spawn('parec', words, { stdio: ['ignore', 'pipe', 'pipe'], env: soundServerEnvironment() });
  recorders.set(channel, recorder);
  let hasSound = false;
  /** With a new default microphone, the sound server moves the recording there, even from a chosen one. */
  let movedTo = device;
  let hasMoved = false;
  recorder.stderr.setEncoding('utf8').on('data', (news: string) => {
    const newDevice = [...news.matchAll(/^Stream moved to device (\S+)/gm)].at(-1)?.[1];
    if (newDevice === undefined) return;
    movedTo = newDevice;
    hasMoved = true;
    if (newDevice !== microphone?.uid) arrangeAgain();
  });
  if (channel === 'microphone') spoken.clear();
  const hear = (chunk: Buffer) => {
    if (recorders.get(channel) !== recorder) return;
    if (!hasSound) sounding.push(channel === 'microphone' ? 'microphoneReady' : 'systemAudioPcmReady');
    hasSound = true;
    if (missingSince.delete(channel) && channel === 'systemAudio') send({ kind: 'systemAudioReady' });
    // Nobody is to hear what the other microphone does.
    if (isChosen && (hasMoved || movedTo !== microphone?.uid)) chunk.fill(0);
    hasMoved = false;
    mixer.add(channel, chunk);
    if (channel === 'microphone') {
      spoken.add(chunk);
      quietSeconds = 0;
      tellMicrophone();
    }
    mixSoon();
  };
  // After what the recorder has said of it, which has come at the same time when this process was held up.
  recorder.stdout.on('data', (chunk: Buffer) => setImmediate(hear, chunk));
  recorder.on('error', () => {});
  recorder.on('close', () => {
    if (recorders.get(channel) !== recorder) return;
    recorders.delete(channel);
    mixer.close(channel, true);
    if (recorders.size === 0) {
      mixed.flush();
      send({ kind: 'paused' });
    }
    miss(channel);
  });
}

function stopRecording(channel: CaptureChannel): void {
  const recorder = recorders.get(channel);
  recorders.delete(channel);
  recorder?.kill();
  mixer.close(channel, false);
}

// Where they record

/** Since when a channel brings no sound although it should. */
const missingSince = new Map<CaptureChannel, number>();

function miss(channel: CaptureChannel): void {
  const isNew = !missingSince.has(channel);
  const since = missingSince.get(channel) ?? Date.now();
  missingSince.set(channel, since);
  if (isNew && channel === 'systemAudio') send({ kind: 'systemAudioUnavailable', systemAudioUnavailable: 'start_failed' });
  if (Date.now() - since < PATIENCE_MS) retrySoon();
  // The microphone goes on without system audio.
  else if (channel === 'microphone') end(HelperExit.CAPTURE_FAILED);
  else if (!recorders.has('microphone')) end(HelperExit.SYSTEM_AUDIO_UNAVAILABLE);
}

const arrangements = new SerialQueue();
let willRetry = false;

function retrySoon(): void {
  if (willRetry) return;
  willRetry = true;
  setTimeout(() => {
    willRetry = false;
    arrangeAgain();
  }, RETRY_MS);
}

/** A sound server that answers too late may have no more news that would cause the next attempt. */
const laterAttempt = new Retry();

function arrangeAgain(): void {
  arrangements.run(arrange).then(
    () => laterAttempt.reset(),
    () => {
      for (const channel of [...missingSince.keys()]) miss(channel);
      laterAttempt.plan(arrangeAgain);
    },
  );
}

// Which microphone is heard

const NO_DEVICE = { uid: '', name: '' };
/** The one to record. */
let microphone: { readonly uid: string; readonly name: string } | undefined;
/** The uid that the last event named. */
let toldMicrophone: string | undefined;
/** Counted, since time also passes while this process is held up, and then the sound is only late. */
let quietSeconds = 0;

function tellMicrophone(): void {
  if (!microphone) return;
  const inputDevice = quietSeconds < DEAF_SECONDS ? microphone : NO_DEVICE;
  if (inputDevice.uid === toldMicrophone) return;
  toldMicrophone = inputDevice.uid;
  send({ kind: 'inputDevice', inputDevice });
}

setInterval(() => {
  quietSeconds++;
  tellMicrophone();
}, 1000);

/**
 * Brings each recording to where it belongs: the sound server moves them without a word when devices come and go,
 * and leaves the one of system audio behind when the default output changes.
 */
async function arrange(): Promise<void> {
  const { inputs, systemAudio, recordings } = await readRecordableSound();
  /** Answers whether a running recording was moved. */
  const place = async (channel: CaptureChannel, device: string): Promise<boolean> => {
    const recorder = recorders.get(channel);
    if (!recorder) {
      record(channel, device);
      return false;
    }
    const recording = recordings.find(({ processId }) => processId === recorder.pid);
    // The recorder is about to begin, perhaps with a device that was replaced meanwhile.
    if (!recording) retrySoon();
    if (!recording || recording.device === device) return false;
    await moveRecording(recording.index, device);
    return true;
  };
  if (configuration.microphone) {
    // There is no microphone where the system's default only repeats an output.
    const device = inputs.find(({ uid }) => uid === configuration.inputDeviceUid) ?? inputs.find(({ isDefault }) => isDefault);
    if (device) await place('microphone', device.uid);
    else stopRecording('microphone');
    microphone = device ? { uid: device.uid, name: device.name } : NO_DEVICE;
    tellMicrophone();
  }
  if (configuration.systemAudio && systemAudio !== undefined && (await place('systemAudio', systemAudio)))
    send({ kind: 'systemAudioChange', state: 'default_output_changed' });
  if (isRunning && recorders.size === 0) miss(configuration.microphone ? 'microphone' : 'systemAudio');
  // Without a microphone, its silence is no fault.
  else if (microphone === NO_DEVICE) missingSince.delete('microphone');
}

function end(code: number): void {
  process.exit(code);
}

let isRunning = false;

async function start(): Promise<void> {
  await arrange();
  if (recorders.size === 0) throw new Error('there is nothing to record');
  isRunning = true;
  send({ kind: 'state', state: 'running' });
}

/** Hands over all that was said until now. */
function finish(): void {
  setTimeout(() => {
    mixer.flush();
    mixed.flush();
    send({ kind: 'finished' });
  }, REST_MS);
}

process.on('exit', () => {
  for (const recorder of recorders.values()) recorder.kill();
});
process.on('disconnect', () => end(HelperExit.CHANNEL_CLOSED));
process.on('SIGINT', () => end(HelperExit.INTERRUPTED));
process.on('SIGTERM', () => end(HelperExit.TERMINATED));
process.on('message', ({ mute, levelTap, microphoneTap, devicesChanged, finish: isLast }: HelperOrder) => {
  if (mute) mixer.setMute(mute);
  if (levelTap !== undefined) hasLevelTap = levelTap;
  if (microphoneTap !== undefined) hasMicrophoneTap = microphoneTap;
  if (devicesChanged) arrangeAgain();
  if (isLast) finish();
});
// The parent may have ended before this process listened for its end.
if (!process.connected) end(HelperExit.CHANNEL_CLOSED);
arrangements.run(start).catch((failure: Error) => {
  console.error(`Zelu can't record: ${failure.message.trim()}`);
  end(HelperExit.START_FAILED);
});
