import { PCM_BYTES_PER_MS } from './types.ts';

const FRAME_BYTES = 120 * PCM_BYTES_PER_MS;

/** Cuts sound that comes in pieces of any length into frames of 120 ms. */
export class Frames {
  readonly #deliver: (frame: Uint8Array) => void;
  #frame = new Uint8Array(FRAME_BYTES);
  #filled = 0;

  constructor(deliver: (frame: Uint8Array) => void) {
    this.#deliver = deliver;
  }

  add(pcm: Uint8Array): void {
    for (let at = 0; at < pcm.length; ) {
      const part = pcm.subarray(at, at + FRAME_BYTES - this.#filled);
      this.#frame.set(part, this.#filled);
      this.#filled += part.length;
      at += part.length;
      if (this.#filled < FRAME_BYTES) return;
      const frame = this.#frame;
      this.clear();
      this.#deliver(frame);
    }
  }

  /** Drops the sound that doesn't fill a frame yet: what comes next belongs to another recording. */
  clear(): void {
    this.#frame = new Uint8Array(FRAME_BYTES);
    this.#filled = 0;
  }
}

/** The highest amplitude of a frame, from 0 to 1. */
export const peakOf = (frame: Uint8Array): number =>
  new Int16Array(frame.buffer, frame.byteOffset, frame.length / 2).reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0) / 32_768;
