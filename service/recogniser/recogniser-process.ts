import { type ChildProcess, fork } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import type { Heard } from './heard.ts';
import type { Urgency } from './turns.ts';

/** Sound that follows in one of all sounds. */
export interface Order {
  /** The number of the sound. */
  readonly sound: number;
  readonly urgency: Urgency;
  /** The user's own, if they are new to the process. */
  readonly terms?: readonly string[] | undefined;
  readonly pcm: Uint8Array;
  readonly isEnd: boolean;
}

/** What was heard, or which sound is being worked on. The latter comes first of all, once the process has loaded. */
export type Answer = { readonly sound: number; readonly heard: Heard } | { readonly current: number | undefined };

/** The process has died after it had loaded. */
export class RecogniserEnded extends Error {
  override readonly message = 'the recogniser has ended';
  /** The sound that may be the reason. */
  readonly sound: number | undefined;

  constructor(sound: number | undefined) {
    super();
    this.sound = sound;
  }
}

export interface RecogniserPlace {
  readonly model: string;
  readonly voice: string;
}

/**
 * Signs of life come each second. One that gives none may only be slow, on a busy computer, unless it does nothing at all: then the next
 * one should load, and have the last words of a dictation, before that is given up. On a busy computer, this takes it ten seconds.
 */
const TICK_MS = 500;
const MOST_SILENT_TICKS = 120;
const MOST_STILL_TICKS = 3;
/** One that nobody has needed for so long ends. */
const IDLE_TICKS = 600;

/** Where the system tells it. */
function processorTimeOf(pid: number | undefined): string | undefined {
  try {
    return readFileSync(`/proc/${pid}/schedstat`, 'utf8').split(' ')[0];
  } catch {
    return undefined;
  }
}

/** Whether any of its threads computes, or waits for a processor or the disk. Where the system doesn't tell it, one may. */
function isAtWork(pid: number | undefined): boolean {
  try {
    const threads = `/proc/${pid}/task`;
    return readdirSync(threads).some((thread) => /\) [RD] /.test(readFileSync(`${threads}/${thread}/stat`, 'utf8')));
  } catch {
    return true;
  }
}

/** The process that turns all sounds into words. When it dies or hangs, all that still waits for an answer fails. */
export class RecogniserProcess {
  readonly #process: ChildProcess;
  readonly #waiting = new Map<number, { resolve(heard: Heard): void; reject(failure: Error): void }>();
  #hasLoaded = false;
  #hasEnded = false;
  #current: number | undefined;
  /** Since the last sign of life, since it last did anything, and since anybody waited. Counted, as this process may be held up, too. */
  #silentTicks = 0;
  #stillTicks = 0;
  #idleTicks = 0;
  #processorTime: string | undefined;

  constructor(program: string, { model, voice }: RecogniserPlace) {
    this.#process = fork(program, [model, voice], {
      execArgv: [],
      env: {},
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    const clock = setInterval(() => this.#tick(), TICK_MS);
    const fail = () => {
      this.#hasEnded = true;
      clearInterval(clock);
      for (const { reject } of this.#waiting.values()) reject(this.#failure());
      this.#waiting.clear();
    };
    this.#process.on('message', (answer: Answer) => this.#take(answer));
    this.#process.on('error', fail);
    this.#process.on('exit', fail);
  }

  get hasEnded(): boolean {
    return this.#hasEnded || !this.#process.connected;
  }

  /** A sound has one order at a time. */
  carryOut(order: Order): Promise<Heard> {
    return new Promise((resolve, reject) => {
      if (this.hasEnded) return reject(this.#failure());
      this.#idleTicks = 0;
      this.#waiting.set(order.sound, { resolve, reject });
      this.#send(order);
    });
  }

  /** Nothing more comes of a sound. */
  forget(sound: number): void {
    if (!this.hasEnded) this.#send({ closed: sound });
  }

  close(): void {
    this.#hasEnded = true;
    this.#process.kill('SIGKILL');
  }

  #take(answer: Answer): void {
    this.#silentTicks = 0;
    if ('current' in answer) {
      this.#hasLoaded = true;
      this.#current = answer.current;
      return;
    }
    const waiting = this.#waiting.get(answer.sound);
    this.#waiting.delete(answer.sound);
    waiting?.resolve(answer.heard);
  }

  #tick(): void {
    if (this.#waiting.size > 0) this.#idleTicks = 0;
    const { pid } = this.#process;
    const processorTime = processorTimeOf(pid);
    const isStill = processorTime !== undefined && processorTime === this.#processorTime && !isAtWork(pid);
    this.#stillTicks = isStill ? this.#stillTicks + 1 : 0;
    this.#processorTime = processorTime;
    const hangs = ++this.#silentTicks > MOST_SILENT_TICKS || this.#stillTicks >= MOST_STILL_TICKS;
    if (hangs || ++this.#idleTicks > IDLE_TICKS) this.close();
  }

  #failure(): Error {
    return this.#hasLoaded ? new RecogniserEnded(this.#current) : new Error('the recogniser could not be loaded');
  }

  /** What can't be sent fails with the end of the process. */
  #send(message: Order | { readonly closed: number }): void {
    this.#process.send(message, () => {});
  }
}
