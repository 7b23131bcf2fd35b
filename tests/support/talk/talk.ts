import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CaptureChannel } from '../../../common/capture.ts';
import { silence, speak, withoutSilence } from '../speech.ts';

/** Talk by people who have never seen Zelu, to measure how well it hears: nothing may be tuned on it. */

const BYTES_PER_MS = 32;

const read = (name: string) => readFileSync(join(import.meta.dirname, name), 'utf8');

interface Turn {
  /** Of the voices. */
  readonly speaker: number;
  /** How long the speaker waited, in milliseconds. */
  readonly pause: number;
  readonly text: string;
}

export const MEETINGS: readonly (readonly Turn[])[] = ['ice-rink', 'book-bus', 'piano-workshop', 'campsite'].map((name) =>
  [...read(`${name}.txt`).matchAll(/^(\d) (\d+) (.+)$/gm)].map(([, speaker, pause, text = '']) => ({
    speaker: Number(speaker) - 1,
    pause: Number(pause),
    text,
  })),
);

interface Names {
  readonly terms: readonly { readonly term: string; readonly sentence: string }[];
  /** Sentences that hold none, but sound like some. */
  readonly without: readonly string[];
}

/** Names that nobody has heard before. */
export const NAMES: Names = JSON.parse(read('terms.json'));

/** What is said in the recordings of Debian's package `asterisk-core-sounds-en-g722`, by their names. */
export const ANNOUNCEMENTS: readonly (readonly [name: string, text: string])[] = [
  ...read('announcements.txt').matchAll(/^(\S+): (.+)$/gm),
].map(([, name = '', text = '']) => [name, text]);

export const VOICES = ['slt', 'rms', 'awb'] as const;

export const saidIn = (meeting: readonly Turn[]): string => meeting.map(({ text }) => text).join(' ');

/** A call, as both sides together sound, with the first speaker at the microphone. */
export interface Call {
  readonly pcm: Uint8Array;
  /** How long each side spoke between two times. */
  readonly loudness: (fromMs: number, toMs: number) => Record<CaptureChannel, number>;
}

export function callOf(meeting: readonly Turn[]): Call {
  const parts = [silence(500)];
  let endMs = 500;
  const spoken = meeting.map(({ speaker, pause, text }) => {
    const pcm = withoutSilence(speak(text, VOICES[speaker]));
    parts.push(silence(pause), pcm);
    const startMs = endMs + pause;
    endMs = startMs + pcm.length / BYTES_PER_MS;
    return { side: speaker === 0 ? 'microphone' : 'systemAudio', startMs, endMs } as const;
  });
  const loudness: Call['loudness'] = (fromMs, toMs) => {
    const sides = { microphone: 0, systemAudio: 0 };
    for (const { side, startMs, endMs } of spoken) sides[side] += Math.max(0, Math.min(toMs, endMs) - Math.max(fromMs, startMs));
    return sides;
  };
  return { pcm: Buffer.concat(parts), loudness };
}
