import { AccountStore, useStore } from './store.ts';

/** What is asked of a page that may not be there yet. A later request takes the place of one that still waits. */
export class RequestSlot<T extends object> {
  readonly #waiting = new AccountStore<T | null>(null);

  readonly put = (request: T): void => this.#waiting.set(request);

  /** For the page that goes on with it. */
  readonly take = (request: T): void => {
    if (this.#waiting.getSnapshot() === request) this.#waiting.set(null);
  };

  readonly useWaiting = (): T | null => useStore(this.#waiting);
}
