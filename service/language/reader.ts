import { Worker } from 'node:worker_threads';
import type { PartOfSpeech } from 'wink-nlp';
import { createLogger } from '../../common/logger.ts';

const logger = createLogger('service');

/** "don't" and the like are two words: "do" and "n't". */
export interface ReadWord {
  readonly text: string;
  /** What it does in its sentence. */
  readonly kind: PartOfSpeech;
  /** "be" for "was", "key" for "keys". */
  readonly base: string;
  /** Whether it is an English word, and neither a rare name nor mistyped. */
  readonly isKnown: boolean;
}

interface Answer {
  readonly id: number;
  readonly read: readonly (readonly ReadWord[])[];
}

interface Waiting {
  resolve(read: Answer['read']): void;
  reject(failure: Error): void;
}

/** Most of what it makes is thrown away at once. */
const YOUNG_MB = 4;

/** Knows nouns, verbs and base forms of English, also without capitals and full stops. It loads when it is first asked. */
export class LanguageReader {
  readonly #waiting = new Map<number, Waiting>();
  #worker: Worker | undefined;
  #last = 0;

  /** The words of each text. */
  read(texts: readonly string[]): Promise<Answer['read']> {
    if (texts.length === 0) return Promise.resolve([]);
    const id = ++this.#last;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject });
      this.#worker ??= this.#start();
      this.#worker.postMessage({ id, texts });
    });
  }

  #start(): Worker {
    const worker = new Worker(new URL('reader-worker.mjs', import.meta.url), { resourceLimits: { maxYoungGenerationSizeMb: YOUNG_MB } });
    // It alone keeps nothing running.
    worker.unref();
    worker.on('message', ({ id, read }: Answer) => {
      this.#waiting.get(id)?.resolve(read);
      this.#waiting.delete(id);
    });
    worker.on('error', (failure) => logger.error('The reader of English has failed:', failure));
    // Whoever asks next gets another one.
    worker.on('exit', () => {
      this.#worker = undefined;
      for (const { reject } of this.#waiting.values()) reject(new Error('the reader of English has ended'));
      this.#waiting.clear();
    });
    return worker;
  }
}

/** The one of this process: what it loads is large, and it keeps nothing of what it reads. */
export const languageReader = new LanguageReader();
