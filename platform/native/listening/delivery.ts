import { Generation } from '../../../common/concurrency/generation.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { Retry } from '../../../common/concurrency/retry.ts';
import { ListeningLine } from '../../../common/listening-line.ts';
import { createLogger } from '../../../common/logger.ts';
import { type CallResult, Status } from '../../../common/service.ts';
import { PCM_BYTES_PER_MS } from '../capture/types.ts';
import { type Backlog, readSound, type Waiting } from './backlog.ts';
import type { AskLine } from './line.ts';

const logger = createLogger('native');

const { store, end } = ListeningLine.methods;

/** So much of a growing segment goes out at once. */
const PART_BYTES = 200 * PCM_BYTES_PER_MS;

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

  /** There is more to send. While the service fails, only the planned attempts and a new line try again. */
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
        const result = await this.#deliver(waiting).catch((failure): CallResult => {
          // It is the only copy, so it waits until it can be read.
          logger.warn('A recording could not be read:', failure);
          return { status: Status.FAILED };
        });
        if (!isCurrent() || !result) return;
        const { status } = result;
        if (status !== Status.OK) {
          this.#setHealth(status === Status.UNREACHABLE ? 'offline' : 'unstable');
          this.#retry.plan(() => this.#begin());
          return;
        }
        this.#retry.reset();
        const isNews = this.#health !== 'live' || this.backlog.first !== waiting;
        this.#health = 'live';
        if (isNews) this.#changes.emit();
      }
    } finally {
      this.#isSending = false;
    }
  }

  /** Answers nothing when there is too little to send for now. */
  async #deliver(waiting: Waiting): Promise<CallResult | undefined> {
    const { run, path, segment, isCancelled } = waiting;
    if (!segment) {
      const result = await this.#ask(end, { account: this.#account, run, isCancelled });
      if (result.status === Status.OK) this.backlog.remove(waiting);
      return result;
    }
    const { number, startedAt, isGrowing, sent: offset } = segment;
    const sound = await readSound(path, offset);
    if (!sound) {
      this.backlog.remove(waiting);
      return { status: Status.OK };
    }
    // It may have ended while it was read.
    if (isGrowing && sound.pcm.length < PART_BYTES) return segment.isGrowing ? undefined : { status: Status.OK };
    const others = this.backlog.segmentCount - Number(!segment.isGrowing);
    const part = { number, startedAt, offset, ...sound, isLast: !isGrowing, waiting: others };
    const result = await this.#ask(store, { account: this.#account, run, ...part });
    const { answer } = result;
    if (!answer) return result;
    segment.sent = answer.held;
    if (!answer.isWanted) this.backlog.discard(run);
    else if (!isGrowing && answer.held >= offset + sound.pcm.length) this.backlog.remove(waiting);
    return result;
  }

  #setHealth(health: LineHealth): void {
    if (health === this.#health) return;
    this.#health = health;
    this.#changes.emit();
  }
}
