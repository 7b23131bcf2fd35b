import { createLogger } from '../../common/logger.ts';
import type { Listening } from '../timeline/timelines.ts';

const logger = createLogger('service');

interface Queue extends Listening {
  readonly waiting: (() => void)[];
  /** When the last one was said, in milliseconds. */
  saidAt: number;
  timer?: NodeJS.Timeout;
}

/** What Zelu says unasked in a listening. One thing follows another at the pace that the user has chosen. */
export class Contributions {
  readonly #paceOf: (listening: number) => number;
  readonly #queues = new Map<number, Queue>();

  /** `paceOf` tells the seconds between two of them: 0 lets all come at once, `Infinity` none. */
  constructor(paceOf: (listening: number) => number) {
    this.#paceOf = paceOf;
  }

  /** Calls `say` when it is its turn: at once, later, or never where the listening is to be silent. */
  offer({ id, account }: Listening, say: () => void): void {
    const queue = this.#queues.get(id) ?? { id, account, waiting: [], saidAt: -Infinity };
    this.#queues.set(id, queue);
    queue.waiting.push(say);
    this.#goOn(queue);
  }

  /** A listening of the account may have ended, or have another pace. */
  review(account: number): void {
    for (const queue of [...this.#queues.values()]) if (queue.account === account) this.#goOn(queue);
  }

  #goOn(queue: Queue): void {
    clearTimeout(queue.timer);
    const pace = this.#paceOf(queue.id);
    // What would have been said in the meantime is stale when the user wants to hear something again.
    if (pace === Infinity) queue.waiting.length = 0;
    while (queue.waiting.length > 0) {
      const restMs = queue.saidAt + pace * 1000 - Date.now();
      if (restMs > 0) {
        queue.timer = setTimeout(() => this.#goOn(queue), restMs);
        return;
      }
      queue.saidAt = Date.now();
      try {
        queue.waiting.shift()?.();
      } catch (failure) {
        logger.error('Something could not be said in a listening:', failure);
      }
    }
    if (pace === 0) this.#queues.delete(queue.id);
  }
}
