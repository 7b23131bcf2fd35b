import { InferenceSession, Tensor } from 'onnxruntime-node';
import { SESSION } from './model.ts';
import type { Turn } from './turns.ts';

/** How many samples are looked at together. */
export const FRAME = 512;
/** So many of the last frame are looked at again. */
const CONTEXT = 64;
const STATE = [2, 1, 128];
const RATE = new Tensor('int64', BigInt64Array.of(16_000n), []);

/** Notices speech. */
export class VoiceModel {
  readonly #session: InferenceSession;

  private constructor(session: InferenceSession) {
    this.#session = session;
  }

  static async load(file: string): Promise<VoiceModel> {
    return new VoiceModel(await InferenceSession.create(file, SESSION));
  }

  /** Begins to follow a sound: answers how likely somebody speaks in each frame, from 0 to 1. */
  open(turn: Turn): (frame: Float32Array) => Promise<number> {
    let state = new Tensor('float32', new Float32Array(STATE.reduce((one, other) => one * other)), STATE);
    let before = new Float32Array(CONTEXT);
    return async (frame) => {
      const samples = new Float32Array(CONTEXT + FRAME);
      samples.set(before);
      samples.set(frame, CONTEXT);
      before = samples.slice(FRAME);
      const input = new Tensor('float32', samples, [1, samples.length]);
      const answer = await turn(() => this.#session.run({ input, state, sr: RATE }));
      const { output, stateN } = answer as Record<'output' | 'stateN', Tensor>;
      state = stateN as typeof state;
      return (output.data as Float32Array)[0] as number;
    };
  }
}
