/** Doubling from one second to one minute. */
export const GROWING_DELAYS_MS: readonly number[] = [1, 2, 4, 8, 16, 32, 60].map((seconds) => seconds * 1000);

/** Plans the next attempt of something that fails, each time after a longer delay. The last delay stays. */
export class Retry {
  readonly #delays: readonly number[];
  #failures = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(delays = GROWING_DELAYS_MS) {
    this.#delays = delays;
  }

  /** Runs the attempt after the next delay, in place of one that still waits. */
  plan(attempt: () => void): void {
    this.cancel();
    this.#timer = setTimeout(attempt, this.#delays[Math.min(this.#failures++, this.#delays.length - 1)]);
  }

  cancel(): void {
    clearTimeout(this.#timer);
  }

  /** It works again: the next delay is the first one. */
  reset(): void {
    this.#failures = 0;
  }
}
