/** Runs operations one after another, in the order in which they came. A failed one stops no other. */
export class SerialQueue {
  #last: Promise<unknown> = Promise.resolve();

  run<T>(operation: () => T | Promise<T>): Promise<T> {
    const result = this.#last.then(operation);
    this.#last = result.catch(() => {});
    return result;
  }

  /** Resolves when all that was queued so far has ended. */
  async idle(): Promise<void> {
    await this.#last;
  }
}

/** A queue for each key: operations of one key wait for each other, those of different keys run side by side. */
export class SerialQueues<K> {
  readonly #queues = new Map<K, { readonly queue: SerialQueue; waiting: number }>();

  async run<T>(key: K, operation: () => T | Promise<T>): Promise<T> {
    const entry = this.#queues.get(key) ?? { queue: new SerialQueue(), waiting: 0 };
    this.#queues.set(key, entry);
    entry.waiting++;
    try {
      return await entry.queue.run(operation);
    } finally {
      if (--entry.waiting === 0) this.#queues.delete(key);
    }
  }
}
