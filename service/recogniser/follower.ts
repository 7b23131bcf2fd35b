import { Draft, endOfSentence, type Gap, gapBehind } from './draft.ts';
import { FRAME_MS, Frames, framesIn } from './frames.ts';
import type { Heard, Utterance } from './heard.ts';
import type { Model } from './model.ts';
import { heardWords, type Known, type Piece, write } from './piece.ts';
import type { Terms } from './terms.ts';
import type { Turn } from './turns.ts';
import { FRAME, type VoiceModel } from './voice.ts';
import type { Word } from './word-times.ts';

const SAMPLES_PER_MS = 16;

/** How likely somebody speaks who begins to, and who still does. */
const BEGINS = 0.5;
const GOES_ON = 0.35;
/** Words may begin so much before the voice is noticed, and end so much behind it. */
const AROUND = framesIn(128);
/** Whoever pauses for longer has ended. */
const PAUSE = framesIn(480);
/** Whoever doesn't is cut off at the last end of a sentence. */
const LONGEST = framesIn(20_000);
/** How often a draft is written, and at the beginning of which pause at once. */
const DRAFT = framesIn(512);
const SHORT_PAUSE = framesIn(128);

export interface Models {
  readonly model: Model;
  readonly voiceModel: VoiceModel;
}

/** Follows one sound, and writes down what is said in it. */
export class Follower {
  /** The user's own terms. They may change. */
  terms: Terms | undefined;
  readonly #models: Models;
  readonly #turn: Turn;
  readonly #hasDrafts: boolean;
  readonly #voiceOf: (frame: Float32Array) => Promise<number>;
  /** What isn't done with: what is being said, or the last moment. */
  #frames = new Frames();
  #beginMs = 0;
  /** Less than a frame. */
  #rest = new Float32Array();
  #isSpeech = false;
  /** How many frames ago somebody spoke, and how many there were at the last draft. */
  #quiet = 0;
  #drafted = 0;
  #draft = new Draft();

  constructor(models: Models, turn: Turn, { hasDrafts }: { readonly hasDrafts: boolean }) {
    this.#models = models;
    this.#turn = turn;
    this.#hasDrafts = hasDrafts;
    this.#voiceOf = models.voiceModel.open(turn);
  }

  /** Takes the sound that follows: 16-bit samples, mono, 16,000 a second. What ends with it needs no draft. */
  async hear(pcm: Uint8Array, isEnd = false): Promise<Heard> {
    const news = new Int16Array(Uint8Array.from(pcm).buffer, 0, Math.floor(pcm.length / 2));
    const samples = new Float32Array(this.#rest.length + news.length);
    samples.set(this.#rest);
    for (const [at, sample] of news.entries()) samples[this.#rest.length + at] = sample / 32_768;
    const utterances: Utterance[] = [];
    let at = 0;
    for (; at + FRAME <= samples.length; at += FRAME) utterances.push(...(await this.#hear(samples.slice(at, at + FRAME))));
    this.#rest = samples.slice(at);
    if (this.#hasDrafts && !isEnd && this.#isDraftDue()) {
      await this.#draft.write(this.#frames, this.#quiet, (samples, guess) => this.#write(samples, { guess, isDraft: true }));
      this.#drafted = this.#frames.length;
    }
    return { utterances, draft: this.#draft.text, settledMs: this.#beginMs };
  }

  /** Ends the last utterance: what follows doesn't belong to it. */
  async finish(): Promise<Heard> {
    const last = new Float32Array(FRAME);
    last.set(this.#rest);
    const endMs = this.#beginMs + this.#frames.length * FRAME_MS + this.#rest.length / SAMPLES_PER_MS;
    const utterances = this.#isSpeech ? await this.#hear(last) : [];
    if (this.#isSpeech) utterances.push(...(await this.#end()));
    this.#frames = new Frames();
    this.#rest = new Float32Array();
    this.#beginMs = endMs;
    return { utterances, draft: '', settledMs: endMs };
  }

  #write(samples: Float32Array, known: Known) {
    return write(samples, this.#models.model, this.#turn, known);
  }

  async #hear(frame: Float32Array): Promise<Utterance[]> {
    const voice = await this.#voiceOf(frame);
    this.#frames.add(frame, voice);
    if (!this.#isSpeech) {
      if (voice > BEGINS) this.#isSpeech = true;
      else if (this.#frames.length > AROUND) this.#drop(1);
      return [];
    }
    this.#quiet = voice < GOES_ON ? this.#quiet + 1 : 0;
    if (this.#quiet >= PAUSE) return this.#end();
    return this.#frames.length >= LONGEST ? this.#cut() : [];
  }

  #isDraftDue(): boolean {
    const since = this.#frames.length - this.#drafted;
    return this.#isSpeech && (since >= DRAFT || (this.#quiet >= SHORT_PAUSE && since > this.#quiet));
  }

  #drop(count: number): void {
    this.#frames.dropFirst(count);
    this.#beginMs += count * FRAME_MS;
  }

  /** Writes all that was said once more: the more of a talk the model hears at once, the better it understands. */
  async #end(): Promise<Utterance[]> {
    const { length } = this.#frames;
    const piece = await this.#writeAll(Math.min(length, length - this.#quiet + AROUND));
    const words = heardWords(piece, this.#beginMs);
    this.#drop(length);
    this.#isSpeech = false;
    this.#begin(new Draft());
    return words.length > 0 ? [words] : [];
  }

  /** The same for somebody who doesn't pause. What stands behind the cut stays in the draft, and begins the next utterance. */
  async #cut(): Promise<Utterance[]> {
    const { length } = this.#frames;
    const piece = await this.#writeAll(length);
    const { frame, count } = cutOf(piece.words, this.#frames);
    const words = heardWords({ ...piece, words: piece.words.slice(0, count) }, this.#beginMs);
    this.#drop(frame);
    this.#begin(new Draft(piece.words.slice(count)));
    return words.length > 0 ? [words] : [];
  }

  /** Now and then, the model writes a long piece without a single full stop. In shorter ones it has them. */
  async #writeAll(length: number): Promise<Piece> {
    const { terms } = this;
    const whole = await this.#write(this.#frames.samples(0, length), { guess: this.#draft.tokens, terms });
    const middle = hasEnds(whole.words) ? undefined : gapsOf(whole.words, this.#frames, length / 3, (2 * length) / 3)[0];
    if (!middle) return whole;
    const first = await this.#write(this.#frames.samples(0, middle.frame), { terms });
    const second = await this.#write(this.#frames.samples(middle.frame, length), { terms });
    const since = middle.frame * FRAME_MS;
    const later = second.words.map((word) => ({ ...word, startMs: since + word.startMs, endMs: since + word.endMs }));
    return { words: [...first.words, ...later], isUnderstood: first.isUnderstood && second.isUnderstood };
  }

  #begin(draft: Draft): void {
    this.#draft = draft;
    this.#drafted = 0;
    this.#quiet = Math.min(this.#quiet, this.#frames.length);
  }
}

/** Who says so many words has ended a sentence among them. */
const LONG_SENTENCE = 20;
const hasEnds = (words: readonly Word[]) => words.length < LONG_SENTENCE || words.slice(0, -1).some(({ text }) => /[.?!]$/.test(text));

/** The gaps between words in a part of the frames, the quietest first. */
const gapsOf = (words: readonly Word[], frames: Frames, from: number, to: number): Gap[] =>
  words
    .slice(1)
    .map((_, at) => gapBehind(at + 1, words, frames, 0, frames.length))
    .filter(({ frame }) => frame > from && frame < to)
    .sort((one, other) => one.voice - other.voice);

/** Behind the last sentence, or else where the fewest words suffer. */
function cutOf(words: readonly Word[], frames: Frames): Gap {
  const { length } = frames;
  const end = endOfSentence(words, frames, 0, length);
  if (end && end.frame > length / 3) return end;
  return gapsOf(words, frames, length / 2, length)[0] ?? { count: words.length, frame: length, voice: 0 };
}
