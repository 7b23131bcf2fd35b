import { setImmediate as nextTurn } from 'node:timers/promises';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { createLogger } from '../../common/logger.ts';
import { withTimeLimit } from '../../common/time.ts';

const logger = createLogger('lifecycle');

type Handler = () => unknown;

/** Longer than the desktop waits for browsers that hang. */
const PATIENCE_MS = 20_000;

export interface LifecycleOptions {
  /** Called before anything is released. False cancels the quit. Where nobody may be asked, what the user would lose is a no. */
  readonly mayQuit: (mayAsk: boolean) => Promise<boolean>;
  readonly closeWindows: () => Promise<void>;
  readonly exit: () => void;
}

/**
 * Ends the application in order. Code that starts something registers here how it is released, right when
 * it starts. Everything is released in the order in which it was registered.
 */
export class Lifecycle {
  readonly #options: LifecycleOptions;
  readonly #atQuit: Handler[] = [];
  readonly #flushes: Handler[] = [];
  readonly #atClosedWindows: Handler[] = [];
  readonly #atEnd: Handler[] = [];
  readonly #question = new SingleFlight<boolean>();
  #quitting: Promise<void> | undefined;

  constructor(options: LifecycleOptions) {
    this.#options = options;
  }

  get isQuitting(): boolean {
    return this.#quitting !== undefined;
  }

  /** Runs when the application begins to quit, while its windows are still there; at once when it has begun. */
  onQuit(handler: Handler): void {
    if (this.isQuitting) void settle(handler);
    else this.#atQuit.push(handler);
  }

  /** Holds the quit back until the handler has settled. All of these run side by side, after those of `onQuit`. */
  onFlush(handler: Handler): void {
    this.#flushes.push(handler);
  }

  /** Holds the end back until the handler has settled. It runs when all windows have closed, so no page has anything to add. */
  onWindowsClosed(handler: Handler): void {
    this.#atClosedWindows.push(handler);
  }

  /** Runs when all windows have closed, just before the process ends. */
  onEnd(handler: Handler): void {
    this.#atEnd.push(handler);
  }

  /** Whether the user agrees to quit. Nothing is asked twice at a time, nor once Zelu quits. */
  async mayQuit(): Promise<boolean> {
    return this.isQuitting || this.#question.run(() => this.#options.mayQuit(true));
  }

  /** Whether the user would lose nothing now. Asks nobody; while somebody is being asked, the answer is no. */
  async mayQuitUnasked(): Promise<boolean> {
    return this.isQuitting || (!this.#question.pending && this.#options.mayQuit(false));
  }

  /** The user wants to quit. */
  async quit(): Promise<void> {
    if (await this.mayQuit()) await this.quitNow();
  }

  /** Quits without asking. However often it is called, everything runs once. */
  quitNow(): Promise<void> {
    this.#quitting ??= this.#quit();
    return this.#quitting;
  }

  async #quit(): Promise<void> {
    // `isQuitting` holds before the first handler runs.
    await null;
    for (const handler of this.#atQuit) void settle(handler);
    // Handlers of `onQuit` may still register something for the flush.
    await nextTurn();
    await Promise.all(this.#flushes.map(settle));
    await settle(this.#options.closeWindows);
    await Promise.all(this.#atClosedWindows.map(settle));
    for (const handler of this.#atEnd) void settle(handler);
    this.#options.exit();
  }
}

/** Runs a handler at once and waits for it, but not for ever. A failure is logged, and the quit goes on. */
function settle(handler: Handler): Promise<unknown> {
  const running = new Promise((resolve) => resolve(handler()));
  return withTimeLimit(running, PATIENCE_MS, () => new Error('It takes too long')).catch((failure) =>
    logger.error('A step of quitting failed:', failure),
  );
}
