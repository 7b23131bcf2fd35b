import { type ChildProcess, fork } from 'node:child_process';
import type { Heard } from './heard.ts';
import type { TaughtWord } from './vocabulary.ts';

/** First what to know beside English; then sound that follows, or nothing where it ends. */
export interface Order {
  readonly words?: readonly TaughtWord[];
  readonly pcm?: Uint8Array;
}

/** What the recogniser's process says first, once it has loaded. */
export const READY = 'ready';

/** The recogniser died after it had loaded, so the sound itself may be the reason. */
export class RecogniserEnded extends Error {
  override readonly message = 'the recogniser has ended';
}

export interface RecogniserPlace {
  readonly library: string;
  readonly model: string;
}

/** One that hangs gives no sign of it. A busy computer takes a few seconds for the longest piece of sound. */
const PATIENCE_MS = 60_000;

/** The process that turns sound into words. When it dies or hangs, all that still waits for an answer fails. */
export class RecogniserProcess {
  readonly #process: ChildProcess;
  readonly #waiting: { resolve(heard: Heard): void; reject(failure: Error): void }[] = [];
  #isReady = false;
  #patience: NodeJS.Timeout | undefined;

  constructor(program: string, { library, model }: RecogniserPlace, words: readonly TaughtWord[], onReady: () => void) {
    this.#process = fork(program, [library, model], {
      execArgv: [],
      env: {},
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    const fail = () => {
      clearTimeout(this.#patience);
      for (const { reject } of this.#waiting.splice(0)) reject(this.#failure());
    };
    this.#process.on('message', (answer: Heard | typeof READY) => {
      const answered = answer === READY ? undefined : this.#waiting.shift();
      this.#beginToWait();
      if (answer !== READY) return answered?.resolve(answer);
      this.#isReady = true;
      onReady();
    });
    this.#process.on('error', fail);
    this.#process.on('exit', fail);
    this.#send({ words });
  }

  get isReady(): boolean {
    return this.#isReady;
  }

  get hasEnded(): boolean {
    return !this.#process.connected;
  }

  hear(pcm: Uint8Array): Promise<Heard> {
    return this.#ask({ pcm });
  }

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
      if (this.#waiting.length === 1) this.#beginToWait();
      this.#send(order);
    });
  }

  #beginToWait(): void {
    clearTimeout(this.#patience);
    if (this.#waiting.length > 0) this.#patience = setTimeout(() => this.close(), PATIENCE_MS);
  }

  /** What can't be sent fails with the end of the process. */
  #send(order: Order): void {
    this.#process.send(order, () => {});
  }
}
