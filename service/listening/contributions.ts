import { createLogger } from '../../common/logger.ts';
import type { Listening } from '../timeline/timelines.ts';

const logger = createLogger('service');

/** When a session ends, all that waited is said at once, and so are questions that nobody answers. After so much of that, others get their turn. */
const SLICE_MS = 20;

interface Contribution {
  readonly say: () => unknown;
  readonly drop: () => void;
}

interface Queue extends Listening {
  readonly waiting: Contribution[];
  /** When the last one was said, in milliseconds. */
  saidAt: number;
  timer?: NodeJS.Timeout;
  /** Others have their turn now. */
  pause?: NodeJS.Immediate | undefined;
}

/** What Zelu says unasked in a listening. One thing follows another at the pace that the user has chosen. */
export class Contributions {
  readonly #paceOf: (listening: number) => number;
  readonly #queues = new Map<number, Queue>();
  /** How long it took to say what was said since others had their turn. Many can be offered at once, each by a timer of its own. */
  #spentMs = 0;

  /** `paceOf` tells the seconds between two of them: 0 lets all come at once, `Infinity` none. */
  constructor(paceOf: (listening: number) => number) {
    this.#paceOf = paceOf;
  }

  /**
   * Calls `say` when it is its turn, at once or later, or `drop` where the listening is to be silent.
   * One that answers false has nothing to say any more, and leaves its turn to the next.
   */
  offer({ id, account }: Listening, say: () => unknown, drop = () => {}): void {
    const queue = this.#queues.get(id) ?? { id, account, waiting: [], saidAt: -Infinity };
    this.#queues.set(id, queue);
    queue.waiting.push({ say, drop });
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
    if (pace === Infinity) for (const { drop } of queue.waiting.splice(0)) attempt(drop);
    if (queue.pause) return;
    while (queue.waiting.length > 0) {
      if (this.#spentMs > SLICE_MS) {
        queue.pause = setImmediate(() => {
          queue.pause = undefined;
          this.#goOn(queue);
        });
        return;
      }
      const restMs = queue.saidAt + pace * 1000 - Date.now();
      if (restMs > 0) {
        queue.timer = setTimeout(() => this.#goOn(queue), restMs);
        return;
      }
      const next = queue.waiting.shift();
      const begun = Date.now();
      if (next && attempt(next.say) !== false) queue.saidAt = Date.now();
      this.#spend(Date.now() - begun);
    }
    if (pace === 0) this.#queues.delete(queue.id);
  }

  #spend(ms: number): void {
    if (this.#spentMs === 0 && ms > 0) {
      setImmediate(() => {
        this.#spentMs = 0;
      });
    }
    this.#spentMs += ms;
  }
}

/** Answers false where it fails. */
function attempt(action: () => unknown): unknown {
  try {
    return action();
  } catch (failure) {
    logger.error('Something could not be said in a listening:', failure);
    return false;
  }
}
