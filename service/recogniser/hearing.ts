import type { Heard, Utterance } from './heard.ts';
import type { RecogniserProcess } from './recogniser-process.ts';
import type { Spelling, Vocabulary } from './vocabulary.ts';

const BYTES_PER_SAMPLE = 2;
const SAMPLES_PER_MS = 16;
const bytesOf = (ms: number) => Math.round(ms * SAMPLES_PER_MS) * BYTES_PER_SAMPLE;

/** While nobody speaks, less than this isn't settled. */
const PAUSE_BYTES = bytesOf(500);

/** A term of several words becomes one, which lasts as long as all of them and is as uncertain as the least certain. */
function spelt(words: Utterance, spell: Spelling): Utterance {
  let at = 0;
  return spell(words.map(({ text }) => text)).map(({ text, count }) => {
    const heard = words.slice(at, at + count);
    at += count;
    return {
      text,
      startMs: Math.min(...heard.map(({ startMs }) => startMs)),
      endMs: Math.max(...heard.map(({ endMs }) => endMs)),
      certainty: Math.min(...heard.map(({ certainty }) => certainty)),
    };
  });
}

/** A process, and what it loads. */
export interface Loaded {
  readonly process: Pick<RecogniserProcess, 'hear' | 'finish' | 'close' | 'isReady' | 'hasEnded'>;
  readonly vocabulary: Vocabulary;
}

/** One sound that is followed. A new process takes over at a pause when there are other words to know. */
export class Hearing {
  readonly #start: (onReady: () => void) => Loaded;
  readonly #onClose: () => void;
  #current: Loaded;
  #next: Loaded | undefined;
  /** When the present process began to hear. */
  #startMs = 0;
  #settledMs = 0;
  /** The sound since then. */
  #unsettled: Uint8Array = new Uint8Array();
  /** What the present process has to hear first. */
  #missed: Uint8Array = new Uint8Array();
  #waiting = 0;

  constructor(start: (onReady: () => void) => Loaded, onClose: () => void) {
    this.#start = start;
    this.#onClose = onClose;
    this.#current = start(() => {});
  }

  /** It hears nothing any more. */
  get hasEnded(): boolean {
    return this.#current.process.hasEnded;
  }

  hear(pcm: Uint8Array): Promise<Heard> {
    this.#unsettled = Buffer.concat([this.#unsettled, pcm]);
    const sound = Buffer.concat([this.#missed, pcm]);
    this.#missed = new Uint8Array();
    return this.#answer(this.#current.process.hear(sound));
  }

  /** Ends the last utterance: what follows doesn't belong to it. */
  finish(): Promise<Heard> {
    return this.#answer(this.#current.process.finish());
  }

  /** There are other words to know. */
  renew(): void {
    this.#next?.process.close();
    this.#next = this.#start(() => this.#takeOver());
  }

  close(): void {
    this.#onClose();
    this.#current.process.close();
    this.#next?.process.close();
  }

  async #answer(answer: Promise<Heard>): Promise<Heard> {
    this.#waiting++;
    try {
      const { utterances, draft, settledMs } = await answer;
      const since = this.#startMs;
      const { spell } = this.#current.vocabulary;
      this.#settle(since + settledMs);
      return {
        utterances: utterances.map((words) =>
          spelt(words, spell).map((word) => ({ ...word, startMs: since + word.startMs, endMs: since + word.endMs })),
        ),
        draft: spell(draft.split(' '))
          .map(({ text }) => text)
          .join(' '),
        settledMs: this.#settledMs,
      };
    } finally {
      this.#waiting--;
      this.#takeOver();
    }
  }

  #settle(ms: number): void {
    if (ms <= this.#settledMs) return;
    this.#unsettled = this.#unsettled.subarray(bytesOf(ms) - bytesOf(this.#settledMs));
    this.#settledMs = ms;
  }

  #takeOver(): void {
    if (!this.#next?.process.isReady || this.#next.process.hasEnded || this.#waiting > 0 || this.#unsettled.length > PAUSE_BYTES) return;
    this.#current.process.close();
    this.#current = this.#next;
    this.#next = undefined;
    this.#startMs = this.#settledMs;
    this.#missed = this.#unsettled;
  }
}
