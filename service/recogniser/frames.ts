import { FRAME } from './voice.ts';

const SAMPLES_PER_MS = 16;
export const FRAME_MS = FRAME / SAMPLES_PER_MS;
export const framesIn = (ms: number): number => Math.round(ms / FRAME_MS);

/** The latest sound, in frames, with how likely somebody speaks in each. */
export class Frames {
  readonly #frames: Float32Array[] = [];
  readonly #voices: number[] = [];

  get length(): number {
    return this.#frames.length;
  }

  add(frame: Float32Array, voice: number): void {
    this.#frames.push(frame);
    this.#voices.push(voice);
  }

  dropFirst(count: number): void {
    this.#frames.splice(0, count);
    this.#voices.splice(0, count);
  }

  samples(from: number, to: number): Float32Array {
    const samples = new Float32Array((to - from) * FRAME);
    for (const [at, frame] of this.#frames.slice(from, to).entries()) samples.set(frame, at * FRAME);
    return samples;
  }

  /** Where the fewest words would be cut: the frame between two that least holds a voice, and how likely it does. */
  quietest(from: number, to: number): { readonly frame: number; readonly voice: number } {
    const voices = this.#voices.slice(from, to);
    const voice = Math.min(...voices);
    return { frame: from + voices.indexOf(voice), voice };
  }
}
