import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { InferenceSession, Tensor } from 'onnxruntime-node';
import { withOutputs } from './model-outputs.ts';
import { VOCABULARY } from './tokens.ts';
import type { Turn } from './turns.ts';

/** One thread: other work of the computer goes on, and no thread spins while it waits. */
export const SESSION: InferenceSession.SessionOptions = {
  intraOpNumThreads: 1,
  interOpNumThreads: 1,
  extra: { session: { intra_op: { allow_spinning: '0' } } },
};

const LAYERS = 6;
const HEADS = 8;
const WIDTH = 36;

/** Of all heads, those that look where the word is being said: found by comparing them with speech of known times. */
const LOOKING: Readonly<Record<number, readonly number[]>> = { 3: [5, 6], 4: [1, 3, 7], 5: [7] };
const LOOKS = Object.entries(LOOKING).map(([layer, heads]) => ({
  name: `/model/decoder/layers.${layer}/encoder_attn/Softmax_output_0`,
  heads,
}));

const keysOf = (side: string) =>
  Array.from({ length: LAYERS }, (_, layer) => ['key', 'value'].map((part) => `${layer}.${side}.${part}`)).flat();
/** What it remembers of its own words, and of the sound. */
const WORDS = keysOf('decoder');
const SOUND = keysOf('encoder');

/** What the model knows at a place of its text. */
export class Memory {
  readonly #tensors: ReadonlyMap<string, Tensor>;

  constructor(tensors: ReadonlyMap<string, Tensor>) {
    this.#tensors = tensors;
  }

  /** Of how many tokens. */
  get length(): number {
    return this.#tensors.get(WORDS[0] as string)?.dims[2] ?? 0;
  }

  get(key: string): Tensor | undefined {
    return this.#tensors.get(key);
  }

  /** As it was when there were only so many tokens. */
  upTo(length: number): Memory {
    if (length >= this.length) return this;
    const shorter = WORDS.map((key) => [key, firstOf(this.#tensors.get(key) as Tensor, length)] as const);
    return new Memory(new Map([...this.#tensors, ...shorter]));
  }
}

function firstOf({ data, dims }: Tensor, length: number): Tensor {
  const [, , whole = 0] = dims;
  const part = new Float32Array(HEADS * length * WIDTH);
  for (let head = 0; head < HEADS; head++) {
    const begin = head * whole * WIDTH;
    part.set((data as Float32Array).subarray(begin, begin + length * WIDTH), head * length * WIDTH);
  }
  return new Tensor('float32', part, [1, HEADS, length, WIDTH]);
}

/** What follows each of some tokens. */
export interface Step {
  readonly memory: Memory;
  /** How likely each token is to follow the one at this place. */
  readonly logits: (place: number) => Float32Array;
  /** How much the model looked at each moment of the sound for it. */
  readonly looks: (place: number) => Float32Array;
}

/** Writes down English speech, token by token. All sounds share it. */
export class Model {
  readonly #encoder: InferenceSession;
  readonly #decoder: InferenceSession;

  private constructor(encoder: InferenceSession, decoder: InferenceSession) {
    this.#encoder = encoder;
    this.#decoder = decoder;
  }

  static async load(folder: string): Promise<Model> {
    const names = LOOKS.map(({ name }) => name);
    const decoder = withOutputs(readFileSync(join(folder, 'decoder_model_merged.onnx')), names);
    return new Model(
      await InferenceSession.create(join(folder, 'encoder_model.onnx'), SESSION),
      await InferenceSession.create(decoder, SESSION),
    );
  }

  /** Listens to samples between -1 and 1. */
  async hear(samples: Float32Array, turn: Turn): Promise<Tensor> {
    const input = new Tensor('float32', samples, [1, samples.length]);
    const { last_hidden_state: sound } = await turn(() => this.#encoder.run({ input_values: input }));
    return sound as Tensor;
  }

  /** Goes on behind what the memory holds. */
  async read(tokens: readonly number[], sound: Tensor, memory: Memory | undefined, turn: Turn): Promise<Step> {
    const feeds: Record<string, Tensor> = {
      input_ids: new Tensor('int64', BigInt64Array.from(tokens, BigInt), [1, tokens.length]),
      encoder_hidden_states: sound,
      use_cache_branch: new Tensor('bool', [memory !== undefined], [1]),
    };
    for (const key of [...WORDS, ...SOUND]) {
      feeds[`past_key_values.${key}`] = memory?.get(key) ?? new Tensor('float32', new Float32Array(), [0, HEADS, 1, WIDTH]);
    }
    const changed = memory ? WORDS : [...WORDS, ...SOUND];
    const wanted = ['logits', ...changed.map((key) => `present.${key}`), ...LOOKS.map(({ name }) => name)];
    const answer = await turn(() => this.#decoder.run(feeds, wanted));
    const valuesOf = (name: string) => answer[name]?.data as Float32Array;
    const news = changed.map((key) => [key, answer[`present.${key}`] as Tensor] as const);
    const kept = memory ? SOUND.map((key) => [key, memory.get(key) as Tensor] as const) : [];
    const logits = valuesOf('logits');
    return {
      memory: new Memory(new Map([...kept, ...news])),
      logits: (place) => logits.subarray(place * VOCABULARY, (place + 1) * VOCABULARY),
      looks(place) {
        const [, , , length = 0] = answer[LOOKS[0]?.name ?? '']?.dims ?? [];
        const all = new Float32Array(length);
        for (const { name, heads } of LOOKS) {
          const values = valuesOf(name);
          for (const head of heads) {
            const begin = (head * tokens.length + place) * length;
            for (let at = 0; at < length; at++) all[at] = (all[at] as number) + (values[begin + at] as number);
          }
        }
        return all;
      },
    };
  }
}
