import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import type { Heard } from './heard.ts';
import { type Order, RecogniserEnded, type RecogniserProcess } from './recogniser-process.ts';
import type { Urgency } from './turns.ts';

const BYTES_PER_SAMPLE = 2;
const SAMPLES_PER_MS = 16;
const bytesOf = (ms: number) => Math.round(ms * SAMPLES_PER_MS) * BYTES_PER_SAMPLE;

/** A sound at which the recogniser dies so often, before any more of it is settled, is given up. */
const MOST_DEATHS = 5;
/** One that ends while it loads may have been killed. If the next one does so, too, there is none. */
const MOST_FAILED_LOADS = 2;

export interface HearingOptions {
  /** Which no other sound has. */
  readonly sound: number;
  readonly urgency: Urgency;
  readonly terms: readonly string[];
  /** The process that lives now. Fails where there can be none. */
  readonly process: () => Pick<RecogniserProcess, 'carryOut' | 'forget'>;
  readonly onClose?: () => void;
}

/**
 * One sound that is followed. The process may die at any moment: the next one then goes on with what isn't settled, and only the
 * sound that was being worked on counts the death.
 */
export class Hearing {
  readonly #options: HearingOptions;
  readonly #orders = new SerialQueue();
  /** Which process knows the sound, and when that one began to hear it. */
  #process: ReturnType<HearingOptions['process']> | undefined;
  #beginMs = 0;
  #settledMs = 0;
  /** The sound since then. */
  #unsettled: Uint8Array = new Uint8Array();
  #deaths = 0;
  #failedLoads = 0;
  #terms: readonly string[];
  #knowsTerms = false;
  #isClosed = false;

  constructor(options: HearingOptions) {
    this.#options = options;
    this.#terms = options.terms;
    // It takes a moment to load.
    options.process();
  }

  hear(pcm: Uint8Array): Promise<Heard> {
    return this.#orders.run(() => this.#carryOut({ pcm, isEnd: false }));
  }

  /** Ends the last utterance, with the last of the sound if there is more: what follows doesn't belong to it. */
  finish(pcm: Uint8Array = new Uint8Array()): Promise<Heard> {
    return this.#orders.run(() => this.#carryOut({ pcm, isEnd: true }));
  }

  /** From now on, these are the user's own. */
  learn(terms: readonly string[]): void {
    this.#terms = terms;
    this.#knowsTerms = false;
  }

  close(): void {
    this.#isClosed = true;
    this.#options.onClose?.();
    this.#process?.forget(this.#options.sound);
  }

  async #carryOut(order: Pick<Order, 'pcm' | 'isEnd'>): Promise<Heard> {
    this.#unsettled = Buffer.concat([this.#unsettled, order.pcm]);
    for (;;) {
      if (this.#isClosed) throw new Error('nobody listens any more');
      try {
        return await this.#ask(order);
      } catch (failure) {
        if (!(failure instanceof RecogniserEnded)) {
          if (++this.#failedLoads >= MOST_FAILED_LOADS) throw failure;
        } else if (failure.sound === this.#options.sound && ++this.#deaths >= MOST_DEATHS) throw failure;
      }
    }
  }

  async #ask({ pcm, isEnd }: Pick<Order, 'pcm' | 'isEnd'>): Promise<Heard> {
    const { sound, urgency, process: findProcess } = this.#options;
    const process = findProcess();
    const isNew = process !== this.#process;
    if (isNew) {
      this.#process = process;
      this.#beginMs = this.#settledMs;
      this.#knowsTerms = false;
    }
    const terms = this.#knowsTerms ? undefined : this.#terms;
    this.#knowsTerms = true;
    const heard = await process.carryOut({ sound, urgency, terms, pcm: isNew ? this.#unsettled : pcm, isEnd });
    this.#failedLoads = 0;
    const since = this.#beginMs;
    this.#settle(since + heard.settledMs);
    const utterances = heard.utterances.map((words) =>
      words.map((word) => ({ ...word, startMs: since + word.startMs, endMs: since + word.endMs })),
    );
    return { ...heard, utterances, settledMs: this.#settledMs };
  }

  #settle(ms: number): void {
    if (ms <= this.#settledMs) return;
    this.#unsettled = this.#unsettled.subarray(bytesOf(ms) - bytesOf(this.#settledMs));
    this.#settledMs = ms;
    this.#deaths = 0;
  }
}
