/** An operation that many ask for. It runs soon, but only once in each interval: all who ask meanwhile share that run. */
export class Paced {
  readonly #operation: () => void;
  readonly #intervalMs: number;
  #lastRun = -Infinity;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(operation: () => void, intervalMs: number) {
    this.#operation = operation;
    this.#intervalMs = intervalMs;
  }

  request(): void {
    this.#timer ??= setTimeout(
      () => {
        this.#timer = undefined;
        this.#lastRun = performance.now();
        this.#operation();
      },
      Math.max(0, this.#lastRun + this.#intervalMs - performance.now()),
    );
  }

  cancel(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
