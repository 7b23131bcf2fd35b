import { Generation } from '../../common/concurrency/generation.ts';

/** Reads that many ask for: one at a time for each key. What changes during a read is read once more after it. */
export class Reads<K, T> {
  readonly #running = new Map<K, Promise<T>>();
  readonly #changed = new Set<K>();
  readonly #lives = new Generation();
  #isCurrent = this.#lives.next();

  /** False once the reads that were running then have been forgotten. */
  get isCurrent(): () => boolean {
    return this.#isCurrent;
  }

  isReading(key: K): boolean {
    return this.#running.has(key);
  }

  /** Joins the read that is running. */
  run(key: K, read: () => Promise<T>): Promise<T> {
    const running = this.#running.get(key);
    if (running) return running;
    const isCurrent = this.#isCurrent;
    let begin = () => {};
    const result = new Promise<T>((resolve) => {
      begin = () => resolve(read());
    }).finally(() => {
      if (!isCurrent()) return;
      this.#running.delete(key);
      if (this.#changed.delete(key)) void this.run(key, read);
    });
    this.#running.set(key, result);
    // The read counts as running before it begins, so that a listener that it calls at once sees that.
    begin();
    return result;
  }

  /** What a running read brings may be out of date. */
  invalidate(key: K, read: () => Promise<T>): void {
    if (this.#running.has(key)) this.#changed.add(key);
    else void this.run(key, read);
  }

  /** Forgets all reads. Callers that wait for one still get its answer. */
  forget(): void {
    this.#isCurrent = this.#lives.next();
    this.#running.clear();
    this.#changed.clear();
  }
}
