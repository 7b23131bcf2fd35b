import { type ChildProcess, fork } from 'node:child_process';
import { join } from 'node:path';
import { findRecogniser } from './find.mjs';

/** Times are milliseconds since the first sound that was heard. */
export interface Utterance {
  /** In small letters, without punctuation. */
  readonly words: string;
  readonly startMs: number;
  readonly endMs: number;
}

export interface Heard {
  /** What became final. */
  readonly utterances: readonly Utterance[];
  /** What is being said, and may still change. */
  readonly draft: string;
  /** All before this is done with: whoever has to begin anew can begin here. */
  readonly settledMs: number;
}

/** Sound that follows, or nothing where it ends. */
export interface Order {
  readonly pcm?: Uint8Array;
}

/** What the recogniser's process says first, once it has loaded. */
export const READY = 'ready';

/** How often a clip is tried whose recogniser dies. */
const ATTEMPTS = 3;
const PART_BYTES = 32_000;

/** Understands spoken English. All sound is made of 16-bit samples, mono, 16,000 a second. */
export class Recogniser {
  readonly #program: string;

  constructor(program = join(import.meta.dirname, 'recogniser.js')) {
    this.#program = program;
  }

  /** Its packages may be missing, and come while the service runs. */
  get isAvailable(): boolean {
    return findRecogniser() !== undefined;
  }

  /** Begins to follow a sound. Fails where there is no recogniser. */
  open(): Hearing {
    const place = findRecogniser();
    if (!place) throw new Error('There is no recogniser');
    return new Hearing(startProcess(this.#program, place));
  }

  /** The words of a clip, which may be none. Fails where there is no recogniser. */
  async recognise(pcm: Uint8Array): Promise<string> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#recognise(pcm);
      } catch (failure) {
        if (attempt === ATTEMPTS || !this.isAvailable) throw failure;
      }
    }
  }

  async #recognise(pcm: Uint8Array): Promise<string> {
    const hearing = this.open();
    try {
      const utterances: Utterance[] = [];
      for (let at = 0; at < pcm.length; at += PART_BYTES) {
        utterances.push(...(await hearing.hear(pcm.subarray(at, at + PART_BYTES))).utterances);
      }
      utterances.push(...(await hearing.finish()).utterances);
      return utterances.map(({ words }) => words).join(' ');
    } finally {
      hearing.close();
    }
  }
}

const startProcess = (program: string, { library, model }: { readonly library: string; readonly model: string }): ChildProcess =>
  fork(program, [library, model], { execArgv: [], env: {}, serialization: 'advanced', stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });

/** It had loaded, so that what it was hearing may be the reason. */
export class RecogniserEnded extends Error {
  override readonly message = 'the recogniser has ended';
}

/** One sound that is followed, in a process of its own. When that dies, all that still waits for an answer fails. */
export class Hearing {
  readonly #process: ChildProcess;
  readonly #waiting: { resolve(heard: Heard): void; reject(failure: Error): void }[] = [];
  #isReady = false;

  constructor(process: ChildProcess) {
    this.#process = process;
    const fail = () => {
      for (const { reject } of this.#waiting.splice(0)) reject(this.#failure());
    };
    process.on('message', (answer: Heard | typeof READY) => {
      if (answer === READY) this.#isReady = true;
      else this.#waiting.shift()?.resolve(answer);
    });
    process.on('error', fail);
    process.on('exit', fail);
  }

  hear(pcm: Uint8Array): Promise<Heard> {
    return this.#ask({ pcm });
  }

  /** Nothing follows that belongs to what was said. Other sound may. */
  finish(): Promise<Heard> {
    return this.#ask({});
  }

  close(): void {
    this.#process.kill('SIGKILL');
  }

  #failure(): Error {
    return this.#isReady ? new RecogniserEnded() : new Error('the recogniser could not be loaded');
  }

  #ask(order: Order): Promise<Heard> {
    return new Promise((resolve, reject) => {
      if (!this.#process.connected) return reject(this.#failure());
      this.#waiting.push({ resolve, reject });
      // What can't be sent fails with the end of the process.
      this.#process.send(order, () => {});
    });
  }
}
