import { randomUUID } from 'node:crypto';
import { closeSync, openSync, readFileSync, unlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import koffi from 'koffi';
import type { Heard, HeardWord, Utterance } from './heard.ts';
import type { TaughtWord } from './vocabulary.ts';

const SAMPLES_PER_MS = 16;
const BYTES_PER_SAMPLE = 2;
const STEP_BYTES = 200 * SAMPLES_PER_MS * BYTES_PER_SAMPLE;
/** The library counts time in frames. */
const FRAME_MS = 10;
/** The longer an utterance, the longer it takes to close: from then on, it ends at the next gap between two words. */
const LONG_MS = 15_000;
const GAP_MS = 150;
/** Whoever speaks without any gap is interrupted. */
const LONGEST_MS = 25_000;
/** Speech is noticed a little after it has begun. */
const ONSET_MS = 300;

const ENGLISH = 'en-us.lm.bin';
/** How much the taught words weigh beside all English sentences. More of it, and they are heard where nobody says them. */
const TAUGHT_WEIGHT = 0.02;

/** Pauses and noises stand in brackets. */
const isSpoken = ({ text }: HeardWord) => !/^[<[]/.test(text);
/** A word with several pronunciations says which one it was: "the(2)". */
const PRONUNCIATION = /\(\d+\)$/;

/** The library's functions, as its header declares them. */
function load(path: string) {
  const library = koffi.load(path);
  return {
    settings: library.func('void *ps_args()'),
    parse: library.func('void *cmd_ln_parse_r(void *settings, void *definitions, int count, str *words, int isStrict)'),
    init: library.func('void *ps_init(void *settings)'),
    logarithms: library.func('void *ps_get_logmath(void *decoder)'),
    readModel: library.func('void *ngram_model_read(void *settings, const char *file, int type, void *logarithms)'),
    joinModels: library.func(
      'void *ngram_model_set_init(void *settings, void **models, const char **names, const float *weights, int count)',
    ),
    weighModels: library.func('void *ngram_model_set_interp(void *models, const char **names, const float *weights)'),
    setModel: library.func('int ps_set_lm(void *decoder, const char *name, void *model)'),
    selectModel: library.func('int ps_set_search(void *decoder, const char *name)'),
    start: library.func('int ps_start_utt(void *decoder)'),
    process: library.func('int ps_process_raw(void *decoder, const uint8_t *samples, size_t count, int withoutSearch, int isWhole)'),
    isSpeech: library.func('uint8_t ps_get_in_speech(void *decoder)'),
    end: library.func('int ps_end_utt(void *decoder)'),
    text: library.func('const char *ps_get_hyp(void *decoder, void *score)'),
    firstWord: library.func('void *ps_seg_iter(void *decoder)'),
    nextWord: library.func('void *ps_seg_next(void *word)'),
    word: library.func('const char *ps_seg_word(void *word)'),
    frames: library.func('void ps_seg_frames(void *word, _Out_ int *first, _Out_ int *last)'),
    certainty: library.func('int ps_seg_prob(void *word, void *sound, void *language, void *order)'),
  };
}

/** Texts for the library, which takes them by their paths. Without names, none stays on the disk when this process is killed. */
class NamelessFiles {
  readonly #descriptors: number[] = [];

  /** Answers the path, which only this process can use. */
  write(text: string): string {
    const name = join(tmpdir(), `zelu-recogniser-${randomUUID()}`);
    const descriptor = openSync(name, 'wx+', 0o600);
    unlinkSync(name);
    this.#descriptors.push(descriptor);
    writeFileSync(descriptor, text);
    return `/proc/self/fd/${descriptor}`;
  }

  close(): void {
    for (const descriptor of this.#descriptors) closeSync(descriptor);
  }
}

/** Turns sound into words, in this process: it is busy meanwhile. */
export class Decoder {
  readonly #library: ReturnType<typeof load>;
  readonly #decoder: unknown;
  /** How much has come, in milliseconds. */
  #heardMs = 0;
  #settledMs = 0;
  #startedMs = 0;
  #isSpeech = false;

  /** `taught` are the words that it is to know beside English. */
  constructor(libraryPath: string, model: string, taught: readonly TaughtWord[] = []) {
    this.#library = load(libraryPath);
    const files = new NamelessFiles();
    try {
      this.#decoder = this.#open(files, model, taught);
    } finally {
      files.close();
    }
    this.#library.start(this.#decoder);
  }

  #open(files: NamelessFiles, model: string, taught: readonly TaughtWord[]): unknown {
    const { parse, settings: definitions, init, logarithms, readModel, joinModels, weighModels, setModel, selectModel } = this.#library;
    const english = readFileSync(join(model, 'cmudict-en-us.dict'), 'utf8').trimEnd();
    const settings = {
      '-hmm': join(model, 'en-us'),
      '-dict': files.write(`${[english, ...taught.map(({ word, phones }) => `${word} ${phones}`)].join('\n')}\n`),
      '-logfn': '/dev/null',
      // Without it, a few more words are understood.
      '-remove_noise': 'no',
    };
    const words = ['recogniser', ...Object.entries(settings).flat()];
    const configuration = parse(null, definitions(), words.length, words, 1);
    const decoder = init(configuration);
    const read = (file: string) => readModel(configuration, file, 0, logarithms(decoder));
    let sentences = decoder && read(join(model, ENGLISH));
    if (!sentences) throw new Error(`The language model can't be used: ${model}`);
    const own = taught.length > 0 && read(files.write(toLanguageModel(taught)));
    if (own) {
      const names = ['english', 'taught'];
      const weights = [1 - TAUGHT_WEIGHT, TAUGHT_WEIGHT];
      sentences = joinModels(configuration, [sentences, own], names, weights, names.length);
      weighModels(sentences, names, weights);
    }
    setModel(decoder, 'words', sentences);
    selectModel(decoder, 'words');
    return decoder;
  }

  /** Takes the sound that follows: 16-bit samples, mono, 16,000 a second. */
  hear(pcm: Uint8Array): Heard {
    const utterances: Utterance[] = [];
    let heard: Heard = { utterances, draft: '', settledMs: this.#settledMs };
    // However much comes at once, no pause in it is missed.
    for (let at = 0; at < pcm.length; at += STEP_BYTES) {
      heard = this.#hear(pcm.subarray(at, at + STEP_BYTES));
      utterances.push(...heard.utterances);
    }
    return { ...heard, utterances };
  }

  #hear(pcm: Uint8Array): Heard {
    const { process, isSpeech, text } = this.#library;
    const count = Math.floor(pcm.length / BYTES_PER_SAMPLE);
    process(this.#decoder, pcm, count, 0, 0);
    this.#heardMs += count / SAMPLES_PER_MS;
    const wasSpeech = this.#isSpeech;
    this.#isSpeech = isSpeech(this.#decoder) !== 0;
    if (wasSpeech && !this.#isSpeech) return this.#end(this.#heardMs - ONSET_MS);
    if (!this.#isSpeech) this.#settledMs = Math.max(this.#settledMs, this.#heardMs - ONSET_MS);
    else if (!wasSpeech) this.#startedMs = this.#heardMs;
    if (this.#isSpeech && this.#isTooLong()) return this.#end(this.#heardMs);
    return { utterances: [], draft: text(this.#decoder, null) ?? '', settledMs: this.#settledMs };
  }

  /** Ends the last utterance: what follows doesn't belong to it. */
  finish(): Heard {
    return this.#end(this.#heardMs);
  }

  #isTooLong(): boolean {
    const length = this.#heardMs - this.#startedMs;
    return length > LONGEST_MS || (length > LONG_MS && this.#isGap());
  }

  /** Silence stands among the words: at first as the end of the sentence, which it may turn out not to be. */
  #isGap(): boolean {
    const last = this.#words().at(-1);
    return last !== undefined && !isSpoken(last) && last.endMs - last.startMs >= GAP_MS;
  }

  #end(settledMs: number): Heard {
    const { end, start } = this.#library;
    end(this.#decoder);
    const words = this.#spoken();
    start(this.#decoder);
    this.#isSpeech = false;
    this.#settledMs = Math.max(this.#settledMs, settledMs);
    return { utterances: words.length > 0 ? [words] : [], draft: '', settledMs: this.#settledMs };
  }

  /** The words of the utterance that has ended. The library's clock can be ahead for the length of one. */
  #spoken(): HeardWord[] {
    const all = this.#words();
    const lead = Math.max(0, (all.at(-1)?.endMs ?? 0) - this.#heardMs);
    const place = (ms: number) => Math.max(0, Math.round(ms - lead));
    return all
      .filter(isSpoken)
      .map(({ text, startMs, endMs, certainty }) => ({ text, startMs: place(startMs), endMs: place(endMs), certainty }));
  }

  #words(): HeardWord[] {
    const { firstWord, nextWord, word, frames, certainty } = this.#library;
    const words: HeardWord[] = [];
    for (let at = firstWord(this.#decoder); at; at = nextWord(at)) {
      const [first, last] = [[0], [0]] as [[number], [number]];
      frames(at, first, last);
      words.push({
        text: word(at).replace(PRONUNCIATION, ''),
        startMs: first[0] * FRAME_MS,
        endMs: (last[0] + 1) * FRAME_MS,
        certainty: certainty(at, null, null, null),
      });
    }
    return words;
  }
}

/** Each of the words by itself, all equally likely, in the text form of language models. */
function toLanguageModel(taught: readonly TaughtWord[]): string {
  const likelihood = (-Math.log10(taught.length)).toFixed(4);
  const lines = ['-99 <s>', '-1 </s>', ...taught.map(({ word }) => `${likelihood} ${word}`)];
  return ['\\data\\', `ngram 1=${lines.length}`, '', '\\1-grams:', ...lines, '', '\\end\\', ''].join('\n');
}
