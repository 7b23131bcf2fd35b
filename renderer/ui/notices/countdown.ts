/** A time-out that can stand still. It begins paused. */
export class Countdown {
  readonly timeout: number;
  readonly #onEnd: () => void;
  /**
   * Milliseconds left at the last pause. While the timer runs, this is out of date until pause()
   * takes the elapsed time off.
   */
  #remaining: number;
  #startedAt = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(timeout: number, onEnd: () => void) {
    this.timeout = timeout;
    this.#remaining = timeout;
    this.#onEnd = onEnd;
  }

  resume(): void {
    if (this.#timer !== undefined) return;
    this.#startedAt = performance.now();
    this.#timer = setTimeout(() => {
      // Clears #timer, without which resume() would return at once, and works out what is left:
      // fired at 3999.5 of 4000 ms, 0.5 remains and a new timer starts.
      this.pause();
      // Timers may fire a little early.
      if (this.#remaining > 0) this.resume();
      else this.#onEnd();
    }, this.#remaining);
  }

  pause(): void {
    if (this.#timer === undefined) return;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#remaining = Math.max(this.#remaining - (performance.now() - this.#startedAt), 0);
  }
}
