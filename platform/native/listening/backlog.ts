import { closeSync, mkdirSync, openSync, readdirSync, rmdirSync, rmSync, writeFileSync, writeSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { createLogger } from '../../../common/logger.ts';
import { PCM_BYTES_PER_MS } from '../capture/types.ts';

const logger = createLogger('native');

const SEGMENT_BYTES = 3000 * PCM_BYTES_PER_MS;
const END_FILE = 'end';
const CANCEL_FILE = 'cancelled';
const SEGMENT_NAME = /^(\d+)-(\d+)\.pcm$/;

/** What waits for the service: a piece of a recording, or the mark that it has ended. */
export interface Waiting {
  readonly run: string;
  readonly path: string;
  readonly segment?: { readonly number: number; readonly startedAt: number };
  /** Says with the mark that the run never came to record. */
  readonly isCancelled?: boolean;
}

/**
 * What an account has recorded here and the service doesn't hold yet: a folder for each run with a file for each segment.
 * Samples are written as they come, so that whatever ends the application, they go out when it is there again.
 */
export class Backlog {
  readonly #directory: string;
  #waiting: Waiting[];

  constructor(directory: string) {
    this.#directory = directory;
    this.#waiting = namesIn(directory).flatMap((run) => waitingIn(join(directory, run), run));
  }

  get first(): Waiting | undefined {
    return this.#waiting[0];
  }

  get segmentCount(): number {
    return this.#waiting.filter(({ segment }) => segment).length;
  }

  /** The runs that the user has ended, whatever the service still thinks. */
  get endedRuns(): string[] {
    return this.#waiting.filter(({ segment, isCancelled }) => !segment && !isCancelled).map(({ run }) => run);
  }

  /** Whether a mark of the run waits. */
  isOver(run: string): boolean {
    return this.#waiting.some((waiting) => waiting.run === run && !waiting.segment);
  }

  has(run: string): boolean {
    return this.#waiting.some((waiting) => waiting.run === run);
  }

  /** The service has it now. */
  remove(waiting: Waiting): void {
    this.#waiting = this.#waiting.filter((other) => other !== waiting);
    try {
      rmSync(waiting.path, { force: true });
      rmdirSync(dirname(waiting.path));
    } catch {
      // There is more in it. What can't be removed goes out once more after the next start, which does no harm.
    }
  }

  /** Nobody wants the run. */
  discard(run: string): void {
    this.#waiting = this.#waiting.filter((other) => other.run !== run);
    removeRecordings(join(this.#directory, run));
  }

  /** `onWaiting` hears of each segment that can go out. */
  record(run: string, onWaiting: () => void): Recording {
    return new Recording(run, join(this.#directory, run), (waiting) => {
      this.#waiting.push(waiting);
      onWaiting();
    });
  }
}

/** Writes one run. Nothing of it goes out before the service knows the run. */
export class Recording {
  readonly run: string;
  readonly #directory: string;
  readonly #onWaiting: (waiting: Waiting) => void;
  #held: Waiting[] | undefined = [];
  #number = 0;
  #bytes = 0;
  #current: { readonly file: number; readonly waiting: Waiting; bytes: number } | undefined;

  constructor(run: string, directory: string, onWaiting: (waiting: Waiting) => void) {
    this.run = run;
    this.#directory = directory;
    this.#onWaiting = onWaiting;
  }

  get milliseconds(): number {
    return Math.round(this.#bytes / PCM_BYTES_PER_MS);
  }

  /** The service knows the run now. */
  release(): void {
    const held = this.#held ?? [];
    this.#held = undefined;
    for (const waiting of held) this.#onWaiting(waiting);
  }

  /** Fails when there is no room. */
  write(pcm: Uint8Array, capturedAt: number): void {
    this.#current ??= this.#begin(Math.round(capturedAt - pcm.length / PCM_BYTES_PER_MS));
    const current = this.#current;
    for (let at = 0; at < pcm.length; ) at += writeSync(current.file, pcm, at);
    this.#bytes += pcm.length;
    current.bytes += pcm.length;
    if (current.bytes >= SEGMENT_BYTES) this.cut();
  }

  /** Lets go out what has come so far. */
  cut(): void {
    if (!this.#current) return;
    const { file, waiting } = this.#current;
    this.#current = undefined;
    closeSync(file);
    this.#pass(waiting);
  }

  /** Marks that the user has ended the run. */
  end(): void {
    this.cut();
    this.#mark({ run: this.run, path: join(this.#directory, END_FILE) });
  }

  /** Marks that nothing came of the run, though the service may have heard of it. What it has recorded goes. */
  cancel(): void {
    this.cut();
    this.#held = undefined;
    rmSync(this.#directory, { recursive: true, force: true });
    this.#mark({ run: this.run, path: join(this.#directory, CANCEL_FILE), isCancelled: true });
  }

  #mark(mark: Waiting): void {
    try {
      mkdirSync(this.#directory, { recursive: true, mode: 0o700 });
      writeFileSync(mark.path, '', { mode: 0o600 });
    } finally {
      // Without room for the mark, it is sent all the same.
      this.#pass(mark);
    }
  }

  #pass(waiting: Waiting): void {
    if (this.#held) this.#held.push(waiting);
    else this.#onWaiting(waiting);
  }

  #begin(startedAt: number) {
    mkdirSync(this.#directory, { recursive: true, mode: 0o700 });
    const segment = { number: this.#number++, startedAt };
    const path = join(this.#directory, `${String(segment.number).padStart(8, '0')}-${startedAt}.pcm`);
    return { file: openSync(path, 'wx', 0o600), waiting: { run: this.run, path, segment }, bytes: 0 };
  }
}

/** Removes a folder with all that was recorded into it. */
export function removeRecordings(directory: string): void {
  try {
    rmSync(directory, { recursive: true, force: true });
  } catch (failure) {
    logger.warn('Recordings could not be removed:', failure);
  }
}

function namesIn(directory: string): string[] {
  try {
    return readdirSync(directory).sort();
  } catch {
    return [];
  }
}

/** Segments by their number, then the mark. */
function waitingIn(directory: string, run: string): Waiting[] {
  return namesIn(directory).flatMap((name): Waiting[] => {
    const path = join(directory, name);
    const [, number, startedAt] = SEGMENT_NAME.exec(name) ?? [];
    if (name === END_FILE) return [{ run, path }];
    if (name === CANCEL_FILE) return [{ run, path, isCancelled: true }];
    return number && startedAt ? [{ run, path, segment: { number: Number(number), startedAt: Number(startedAt) } }] : [];
  });
}
