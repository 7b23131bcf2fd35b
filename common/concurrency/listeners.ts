import type { Disposer } from './disposers.ts';

/**
 * Listeners of one thing. Each `add` is an entry of its own, also for a function that is in already.
 * A failing listener is reported and stops no other. One that is added or removed during a call counts from the next call on.
 */
export class Listeners<T extends unknown[]> {
  readonly #entries = new Set<{ readonly listener: (...values: T) => void }>();
  readonly #onFailure: (failure: unknown) => void;

  constructor(onFailure: (failure: unknown) => void) {
    this.#onFailure = onFailure;
  }

  get size(): number {
    return this.#entries.size;
  }

  add(listener: (...values: T) => void): Disposer {
    const entry = { listener };
    this.#entries.add(entry);
    return () => void this.#entries.delete(entry);
  }

  emit(...values: T): void {
    for (const { listener } of [...this.#entries]) {
      try {
        listener(...values);
      } catch (failure) {
        this.#onFailure(failure);
      }
    }
  }

  clear(): void {
    this.#entries.clear();
  }
}
