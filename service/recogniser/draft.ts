import { FRAME_MS, type Frames, framesIn } from './frames.ts';
import type { Piece } from './piece.ts';
import type { Word } from './word-times.ts';

/** From then on, drafts leave whole sentences alone. */
const WINDOW = framesIn(4000);
/** A word that ends so late may be half of one. A pause behind it shows that it is whole. */
const UNSURE_MS = 120;
const PAUSE = framesIn(96);
/** Of the last two words, one that is so short is a guess. */
const SHORTEST_MS = 40;
/** More likely than not, somebody speaks. */
const VOICE = 0.5;

const tokensOf = (words: readonly Word[]) => words.flatMap(({ tokens }) => tokens.map(({ token }) => token));
const textOf = (words: readonly Word[]) => words.map(({ text }) => text).join(' ');

/** What is being said: it is written again and again, until the speaker pauses. */
export class Draft {
  text = '';
  /** The sentences that are left alone, and the frame behind them. */
  #done: readonly Word[] = [];
  #begin = 0;
  #words: readonly Word[];

  /** Words that are known already. */
  constructor(words: readonly Word[] = []) {
    this.#words = words;
    this.text = textOf(words);
  }

  get tokens(): number[] {
    return tokensOf([...this.#done, ...this.#words]);
  }

  /** Takes in what has been said since. `quiet` are the frames since the last voice. */
  async write(frames: Frames, quiet: number, write: (samples: Float32Array, guess: readonly number[]) => Promise<Piece>): Promise<void> {
    const [from, to] = [this.#begin, frames.length];
    const { words } = await write(frames.samples(from, to), tokensOf(this.#words));
    this.#words = words;
    this.text = textOf([...this.#done, ...(quiet >= PAUSE ? words : certainOf(words, (to - from) * FRAME_MS))]);
    const end = to - from > WINDOW ? endOfSentence(words, frames, from, to) : undefined;
    // Where nobody paused, the model only supposes an end.
    if (!end || end.voice > VOICE) return;
    this.#done = [...this.#done, ...words.slice(0, end.count)];
    this.#words = words.slice(end.count);
    this.#begin = end.frame;
  }
}

/** A place between two words: how many stand before it, the quietest frame there, and how likely somebody speaks in it. */
export interface Gap {
  readonly count: number;
  readonly frame: number;
  readonly voice: number;
}

/** The place behind the first words of a piece of sound. */
export function gapBehind(count: number, words: readonly Word[], frames: Frames, from: number, to: number): Gap {
  const [before, after] = [words[count - 1], words[count]];
  const first = Math.max(from + 1, from + framesIn((before?.endMs ?? 0) - 100));
  const last = Math.max(first, Math.min(from + framesIn((after?.startMs ?? Infinity) + 150), to - 1));
  return { count, ...frames.quietest(first, last + 1) };
}

/** The last end of a sentence with some words behind it. */
export function endOfSentence(words: readonly Word[], frames: Frames, from: number, to: number): Gap | undefined {
  const last = words.findLastIndex(({ text }, at) => /[.?!]$/.test(text) && at < words.length - 2);
  return last < 0 ? undefined : gapBehind(last + 1, words, frames, from, to);
}

/** Of half a word, the model makes another one, or says the last ones again and again. */
function certainOf(words: readonly Word[], lengthMs: number): readonly Word[] {
  const whole = words.filter(
    ({ startMs, endMs }, at) => endMs <= lengthMs - UNSURE_MS && (endMs - startMs > SHORTEST_MS || at < words.length - 2),
  );
  const certain = withoutEchoes(whole);
  const last = certain.at(-1);
  return last ? [...certain.slice(0, -1), { ...last, text: last.text.replace(/[.,?!]+$/, '') }] : [];
}

/** "The new office, the new office": the model doesn't know how the sound goes on. */
function withoutEchoes(words: readonly Word[]): readonly Word[] {
  const plain = words.map(({ text }) => text.toLowerCase().replace(/[^\p{L}\p{N}']/gu, ''));
  let end = words.length;
  for (let length = Math.floor(end / 2); length > 0; length--) {
    const isEcho = () => end >= 2 * length && plain.slice(end - length, end).every((word, at) => word === plain[end - 2 * length + at]);
    while (isEcho()) end -= length;
  }
  return words.slice(0, end);
}
