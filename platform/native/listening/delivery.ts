import { readFile } from 'node:fs/promises';
import { Generation } from '../../../common/generation.ts';
import { Listeners } from '../../../common/listeners.ts';
import { ListeningLine } from '../../../common/listening-line.ts';
import { createLogger } from '../../../common/logger.ts';
import { Retry } from '../../../common/retry.ts';
import { type CallResult, Status } from '../../../common/service.ts';
import type { Backlog, Waiting } from './backlog.ts';
import type { AskLine } from './line.ts';

const logger = createLogger('native');

const { store, end } = ListeningLine.methods;

export type LineHealth = 'live' | 'unstable' | 'offline';

/** Brings an account's backlog to the service, one thing after the other, until it is closed. */
export class Delivery {
  readonly backlog: Backlog;
  readonly #account: number;
  readonly #ask: AskLine;
  readonly #changes = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #retry = new Retry();
  readonly #attempts = new Generation();
  #isSending = false;
  #isClosed = false;
  #health: LineHealth = 'live';

  constructor(account: number, backlog: Backlog, ask: AskLine, onChange: () => void) {
    this.#account = account;
    this.backlog = backlog;
    this.#ask = ask;
    this.#changes.add(onChange);
  }

  get health(): LineHealth {
    return this.#health;
  }

  /** The line broke, or is there again. */
  setOnline(isOnline: boolean): void {
    this.#setHealth(isOnline ? 'live' : 'offline');
    if (!isOnline) return;
    this.#retry.reset();
    this.#begin();
  }

  /** There is more to send. While the service can't take it, that alone is no reason to ask it again. */
  wake(): void {
    if (this.#health === 'live') this.#begin();
  }

  /** Resolves when nothing of the run waits any more, or when it won't go out soon. */
  settled(run: string, timeoutMs: number): Promise<void> {
    return new Promise((resolve) => {
      const look = () => {
        if (this.#health !== 'live' || !this.backlog.has(run)) end();
      };
      const end = () => {
        clearTimeout(timer);
        forget();
        resolve();
      };
      const timer = setTimeout(end, timeoutMs);
      const forget = this.#changes.add(look);
      look();
    });
  }

  close(): void {
    this.#isClosed = true;
    this.#attempts.next();
    this.#retry.cancel();
  }

  #begin(): void {
    this.#retry.cancel();
    if (!this.#isSending && !this.#isClosed) void this.#send();
  }

  async #send(): Promise<void> {
    const isCurrent = this.#attempts.next();
    this.#isSending = true;
    try {
      for (let waiting = this.backlog.first; waiting && isCurrent(); waiting = this.backlog.first) {
        const { status } = await this.#deliver(waiting);
        if (!isCurrent()) return;
        if (status !== Status.OK) {
          this.#setHealth(status === Status.UNREACHABLE ? 'offline' : 'unstable');
          this.#retry.plan(() => this.#begin());
          return;
        }
        this.#retry.reset();
        this.#health = 'live';
        this.#changes.emit();
      }
    } finally {
      this.#isSending = false;
    }
  }

  async #deliver(waiting: Waiting): Promise<CallResult> {
    const { run, path, segment, isCancelled } = waiting;
    if (!segment) {
      const result = await this.#ask(end, { account: this.#account, run, isCancelled });
      if (result.status === Status.OK) this.backlog.remove(waiting);
      return result;
    }
    // What was removed from outside can't be waited for.
    const pcm = await readFile(path).catch(() => undefined);
    if (!pcm) {
      this.backlog.remove(waiting);
      return { status: Status.OK };
    }
    const request = { account: this.#account, run, ...segment, pcm, waiting: this.backlog.segmentCount - 1 };
    const result = await this.#ask(store, request);
    if (result.status !== Status.OK) return result;
    if (result.answer?.isWanted) this.backlog.remove(waiting);
    else this.backlog.discard(run);
    return result;
  }

  #setHealth(health: LineHealth): void {
    if (health === this.#health) return;
    this.#health = health;
    this.#changes.emit();
  }
}
