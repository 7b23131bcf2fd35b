import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { silence, speak, withoutSilence } from '../speech.ts';

/** Talk by people who have never seen Zelu, to measure how well it hears: nothing may be tuned on it. */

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

/** The meeting as a microphone in the middle of the table would hear it. */
export const soundOf = (meeting: readonly Turn[]): Uint8Array =>
  Buffer.concat([
    silence(500),
    ...meeting.flatMap(({ speaker, pause, text }) => [silence(pause), withoutSilence(speak(text, VOICES[speaker]))]),
  ]);
