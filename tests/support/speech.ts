import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CaptureChannel } from '../../common/capture.ts';
import { WAV_HEADER_BYTES } from '../../common/wav.ts';
import type { Speech } from '../../service/listening/transcripts.ts';
import type { Journey } from './journey.ts';
import type { TestSound } from './sound.ts';
import { until } from './wait.ts';

const BYTES_PER_MS = 32;

/** Somebody who says this: 16-bit samples, mono, 16,000 a second. */
export function speak(words: string, voice = 'rms'): Uint8Array {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-speech-'));
  try {
    const file = join(directory, 'speech.wav');
    execFileSync('flite', ['-voice', voice, '-t', words, '-o', file]);
    return readFileSync(file).subarray(WAV_HEADER_BYTES);
  } finally {
    rmSync(directory, { recursive: true });
  }
}

export const silence = (milliseconds: number): Uint8Array => new Uint8Array(milliseconds * BYTES_PER_MS);

/** Sentences that are always understood, each with its last word. */
export const SENTENCES = [
  ['Our meeting is on Friday', 'friday'],
  ['We will send the report on Tuesday', 'tuesday'],
  ['Please call me on Monday morning', 'morning'],
  ['She will write the letter to the company', 'company'],
  ['They have painted the whole garden', 'garden'],
] as const;

const isLoud = (sample: number) => Math.abs(sample) > 500;

/** How long a sound is silent at its end, in milliseconds. */
export function silentEnd(pcm: Uint8Array): number {
  const samples = new Int16Array(pcm.slice().buffer);
  return (samples.length - samples.findLastIndex(isLoud)) / 16;
}

/** A sound without the silence around it. */
export function withoutSilence(pcm: Uint8Array): Uint8Array {
  const samples = new Int16Array(pcm.slice().buffer);
  return pcm.subarray(samples.findIndex(isLoud) * 2, (samples.findLastIndex(isLoud) + 1) * 2);
}

/** People answer each other as fast as that. */
const GAP_MS = 200;
const VOICES = { microphone: 'rms', systemAudio: 'slt' } as const;
const OTHER = { microphone: 'systemAudio', systemAudio: 'microphone' } as const;

/** A call in which nobody pauses, unless told otherwise: what the microphone hears, and what comes from the loudspeakers. */
export function callOf(
  turns: readonly (readonly [side: CaptureChannel, words: string])[],
  gapMs = GAP_MS,
): Record<CaptureChannel, Uint8Array> {
  const sides = { microphone: [silence(1000)], systemAudio: [silence(1000)] };
  for (const [side, words] of turns) {
    const pcm = withoutSilence(speak(words, VOICES[side]));
    sides[side].push(pcm, silence(gapMs));
    sides[OTHER[side]].push(new Uint8Array(pcm.length), silence(gapMs));
  }
  return { microphone: Buffer.concat(sides.microphone), systemAudio: Buffer.concat(sides.systemAudio) };
}

/** The recogniser's processes that another one has started. */
export const recognisersOf = (parent = process.pid): number[] =>
  execFileSync('pgrep', ['-P', String(parent), '-f', 'recogniser.js'], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map(Number);

/** Speaks in a session until the recogniser has loaded: before that, nothing is drafted. */
export async function loadRecogniser({ service }: Journey, { server }: { readonly server: TestSound }, listening = 1): Promise<void> {
  await server.say('microphone', 'They have painted the whole garden');
  const said = () => service.control<Speech[]>('transcript', { account: 1, listening });
  await until(async () => (await said()).length > 0, 'the recogniser', 60_000);
}
