import { CAPTURE_CHANNELS, type CaptureChannel, type CaptureMuteState, unmutedCaptureState } from '../../../common/capture.ts';
import { PCM_SAMPLE_RATE, type SourceLoudness } from './types.ts';

/** How far one channel may be ahead of the other for good. */
const MAX_LEAD = PCM_SAMPLE_RATE / 5;
/** A busy machine brings one channel late, and its speech must get no gap. After this it counts as silent. */
const PATIENCE_MS = 1000;
const METER_INTERVAL = PCM_SAMPLE_RATE / 10;
const FRAME = PCM_SAMPLE_RATE / 100;
const FULL_SCALE = 32_768;

export interface MixerOutput {
  pcm(samples: Int16Array): void;
  /** Ten times in each second of sound. */
  meter(json: string): void;
}

/** The loudness of what went through a channel since it was last asked. */
class Loudness {
  #squares = 0;
  #peak = 0;
  #count = 0;

  add(sample: number): void {
    this.#squares += sample * sample;
    this.#peak = Math.max(this.#peak, Math.abs(sample));
    this.#count++;
  }

  /** Root mean square and peak, from 0 to 1. */
  take(): [number, number] {
    const result: [number, number] = [Math.sqrt(this.#squares / Math.max(1, this.#count)) / FULL_SCALE, this.#peak / FULL_SCALE];
    this.#squares = this.#peak = this.#count = 0;
    return result;
  }
}

class Channel {
  /** From the first sound on: that of an output can take seconds. */
  isOpen = false;
  hasFailed = false;
  received = 0;
  readonly loudness = new Loudness();
  /** Measures the same for `takeLoudness`, which is asked at other times. */
  readonly keptLoudness = new Loudness();
  #samples = new Int16Array(0);
  /** A chunk may end in the middle of a sample. */
  #rest = Buffer.alloc(0);

  get length(): number {
    return this.#samples.length;
  }

  add(chunk: Buffer, isMuted: boolean): void {
    this.isOpen = true;
    this.hasFailed = false;
    const bytes = Buffer.concat([this.#rest, chunk]);
    const count = Math.floor(bytes.length / 2);
    this.#rest = bytes.subarray(count * 2);
    const samples = new Int16Array(this.#samples.length + count);
    samples.set(this.#samples);
    if (!isMuted) for (let i = 0; i < count; i++) samples[this.#samples.length + i] = bytes.readInt16LE(i * 2);
    this.#samples = samples;
    this.received += count;
  }

  take(count: number): Int16Array {
    const samples = this.#samples.subarray(0, count);
    this.#samples = this.#samples.subarray(samples.length);
    return samples;
  }

  clear(): void {
    this.#samples = new Int16Array(0);
    this.#rest = Buffer.alloc(0);
  }
}

/** Joins microphone and system audio to one signal and measures both. A muted channel is silent before anything sees it. */
export class Mixer {
  readonly #output: MixerOutput;
  readonly #channels: Readonly<Record<CaptureChannel, Channel>> = { microphone: new Channel(), systemAudio: new Channel() };
  readonly #mixed = new Loudness();
  #mute = unmutedCaptureState;
  #processed = 0;
  /** Since when one channel is too far behind. */
  #lateSince: number | undefined;

  constructor(output: MixerOutput) {
    this.#output = output;
  }

  close(name: CaptureChannel, hasFailed: boolean): void {
    const channel = this.#channels[name];
    channel.isOpen = false;
    channel.hasFailed = hasFailed;
    channel.clear();
  }

  setMute(state: CaptureMuteState): void {
    this.#mute = state;
  }

  add(name: CaptureChannel, chunk: Buffer): void {
    this.#channels[name].add(chunk, this.#mute[name]);
  }

  /** Passes on what can be mixed at this time, in milliseconds of a clock that is never set. */
  mix(now: number): void {
    const lengths = Object.values(this.#channels)
      .filter(({ isOpen }) => isOpen)
      .map(({ length }) => length);
    if (lengths.length === 0) return;
    const [shortest, longest] = [Math.min(...lengths), Math.max(...lengths)];
    this.#lateSince = longest - shortest < MAX_LEAD ? undefined : (this.#lateSince ?? now);
    let count = now - (this.#lateSince ?? now) >= PATIENCE_MS ? longest - MAX_LEAD : shortest;
    while (count > 0) {
      const slice = Math.min(count, METER_INTERVAL - (this.#processed % METER_INTERVAL));
      this.#pass(slice);
      count -= slice;
    }
  }

  /** How loud microphone and system audio were in what was mixed since this was last asked, from 0 to 1. */
  takeLoudness(): SourceLoudness {
    const { microphone, systemAudio } = this.#channels;
    return [microphone.keptLoudness.take()[0], systemAudio.keptLoudness.take()[0]];
  }

  #pass(count: number): void {
    const mixed = new Int16Array(count);
    const sources = CAPTURE_CHANNELS.map((name) => {
      const { loudness, keptLoudness } = this.#channels[name];
      return { samples: this.#channels[name].take(count), loudness, keptLoudness };
    });
    for (let i = 0; i < count; i++) {
      let sum = 0;
      for (const { samples, loudness, keptLoudness } of sources) {
        const sample = samples[i] ?? 0;
        loudness.add(sample);
        keptLoudness.add(sample);
        sum += sample;
      }
      mixed[i] = Math.max(-FULL_SCALE, Math.min(FULL_SCALE - 1, sum));
      this.#mixed.add(mixed[i] as number);
    }
    this.#processed += count;
    this.#output.pcm(mixed);
    if (this.#processed % METER_INTERVAL === 0) this.#output.meter(this.#measure());
  }

  #measure(): string {
    const { microphone, systemAudio } = this.#channels;
    const mic = microphone.loudness.take();
    return JSON.stringify({
      f: this.#processed / FRAME,
      micSamples: microphone.received,
      tapSamples: systemAudio.received,
      farFailed: Number(systemAudio.hasFailed),
      tap: Number(systemAudio.isOpen),
      mute: [Number(this.#mute.microphone), Number(this.#mute.systemAudio)],
      mic,
      sys: systemAudio.loudness.take(),
      // The sound server cancels echoes where the user has set that up, so there is nothing left to process.
      aec: mic,
      mix: this.#mixed.take(),
    });
  }
}
