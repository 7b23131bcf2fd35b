export type Disposer = () => void;

/** Keeps disposers in one place and runs them once, the last added first. A failing one stops no other. */
export class Disposers {
  #entries: Disposer[] = [];
  #disposed = false;

  /** Adds a disposer and answers it; after `dispose` it runs at once. */
  add<D extends Disposer>(disposer: D): D {
    if (this.#disposed) disposer();
    else this.#entries.push(disposer);
    return disposer;
  }

  dispose(): void {
    this.#disposed = true;
    const entries = this.#entries.reverse();
    this.#entries = [];
    const failures: unknown[] = [];
    for (const disposer of entries) {
      try {
        disposer();
      } catch (failure) {
        failures.push(failure);
      }
    }
    if (failures.length > 0) throw new AggregateError(failures, 'Some disposers failed');
  }
}
