/**
 * Runs one operation at a time. Whoever has somebody waiting goes first, and interrupts what has time: that begins anew later.
 * Else they go in the order in which they came.
 */
export class Turns {
  #isTaken = false;
  /** Interrupts what runs now, if that has time. */
  #interrupt: AbortController | undefined;
  readonly #urgent: (() => void)[] = [];
  readonly #patient: (() => void)[] = [];

  async run<T>(isPatient: boolean, operation: (interrupted: AbortSignal) => Promise<T>): Promise<T> {
    if (this.#isTaken) {
      if (!isPatient) this.#interrupt?.abort();
      await new Promise<void>((resolve) => (isPatient ? this.#patient : this.#urgent).push(resolve));
    }
    for (;;) {
      this.#isTaken = true;
      const interruption = new AbortController();
      this.#interrupt = isPatient ? interruption : undefined;
      try {
        return await operation(interruption.signal);
      } catch (failure) {
        if (!interruption.signal.aborted) throw failure;
      } finally {
        this.#interrupt = undefined;
        const next = this.#urgent.shift() ?? this.#patient.shift();
        if (next) next();
        else this.#isTaken = false;
      }
      // Whoever has interrupted it has the turn now.
      await new Promise<void>((resolve) => this.#patient.unshift(resolve));
    }
  }
}
