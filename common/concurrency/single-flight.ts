/** Shares one pending run of an operation among all callers until it settles. */
export class SingleFlight<T> {
  #pending: Promise<T> | undefined;

  get pending(): boolean {
    return this.#pending !== undefined;
  }

  run(operation: () => Promise<T>): Promise<T> {
    this.#pending ??= (async () => operation())().finally(() => {
      this.#pending = undefined;
    });
    return this.#pending;
  }
}
