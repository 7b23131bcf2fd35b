import { join } from 'node:path';
import { InferenceSession, Tensor } from 'onnxruntime-node';
import { partsOf } from './model-parts.ts';
import { VOCABULARY } from './tokens.ts';
import type { Turn } from './turns.ts';

const THREADS = { intra_op: { allow_spinning: '0' } };
/** One thread: other work of the computer goes on, and no thread spins while it waits. */
export const SESSION: InferenceSession.SessionOptions = {
  intraOpNumThreads: 1,
  interOpNumThreads: 1,
  extra: { session: THREADS },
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
const given = (key: string) => `past_key_values.${key}`;
const made = (key: string) => `present.${key}`;

/** Takes over what a model has made, for the next one to be given. */
const handOn = (keys: readonly string[], answer: InferenceSession.OnnxValueMapType) =>
  Object.fromEntries(keys.map((key) => [given(key), answer[made(key)] as Tensor]));

/** A sound as it is looked at for each token. */
export type Sound = Readonly<Record<string, Tensor>>;

const noWords = () => new Tensor('float32', new Float32Array(), [1, HEADS, 0, WIDTH]);

/** What the model knows at a place of its text. */
export class Memory {
  readonly tensors: Readonly<Record<string, Tensor>>;

  constructor(tensors: Readonly<Record<string, Tensor>> = Object.fromEntries(WORDS.map((key) => [given(key), noWords()]))) {
    this.tensors = tensors;
  }

  /** Of how many tokens. */
  get length(): number {
    return Object.values(this.tensors)[0]?.dims[2] ?? 0;
  }

  /** As it was when there were only so many tokens. */
  upTo(length: number): Memory {
    if (length >= this.length) return this;
    return new Memory(Object.fromEntries(Object.entries(this.tensors).map(([key, tensor]) => [key, firstOf(tensor, length)])));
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
  readonly #sound: InferenceSession;
  readonly #decoder: InferenceSession;

  private constructor(encoder: InferenceSession, sound: InferenceSession, decoder: InferenceSession) {
    this.#encoder = encoder;
    this.#sound = sound;
    this.#decoder = decoder;
  }

  static async load(folder: string): Promise<Model> {
    const [sound, decoder] = partsOf(join(folder, 'decoder_model_merged.onnx'), [
      // It also asks its words for their shape, but only for what they have in common with the sound.
      { branch: 'else_branch', outputs: SOUND.map(made), shape: 'encoder_hidden_states' },
      { branch: 'then_branch', outputs: ['logits', ...WORDS.map(made), ...LOOKS.map(({ name }) => name)] },
    ]) as [Uint8Array, Uint8Array];
    const options = { ...SESSION, extra: { session: { ...THREADS, model_external_initializers_file_folder_path: folder } } };
    return new Model(
      await InferenceSession.create(join(folder, 'encoder_model.onnx'), SESSION),
      await InferenceSession.create(sound, options),
      await InferenceSession.create(decoder, options),
    );
  }

  /** Listens to samples between -1 and 1. */
  async hear(samples: Float32Array, turn: Turn): Promise<Sound> {
    const input = new Tensor('float32', samples, [1, samples.length]);
    const { last_hidden_state: heard } = await turn(() => this.#encoder.run({ input_values: input }));
    return handOn(SOUND, await turn(() => this.#sound.run({ encoder_hidden_states: heard as Tensor })));
  }

  /** Goes on behind what the memory holds. */
  async read(tokens: readonly number[], sound: Sound, memory: Memory, turn: Turn): Promise<Step> {
    const input = new Tensor('int64', BigInt64Array.from(tokens, BigInt), [1, tokens.length]);
    const answer = await turn(() => this.#decoder.run({ input_ids: input, ...sound, ...memory.tensors }));
    const valuesOf = (name: string) => answer[name]?.data as Float32Array;
    const logits = valuesOf('logits');
    return {
      memory: new Memory(handOn(WORDS, answer)),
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
