/** Runs one operation at a time. Whoever has somebody waiting goes first; else they go in the order in which they came. */
export class Turns {
  #isTaken = false;
  readonly #urgent: (() => void)[] = [];
  readonly #patient: (() => void)[] = [];

  async run<T>(isPatient: boolean, operation: () => Promise<T>): Promise<T> {
    if (this.#isTaken) await new Promise<void>((resolve) => (isPatient ? this.#patient : this.#urgent).push(resolve));
    this.#isTaken = true;
    try {
      return await operation();
    } finally {
      const next = this.#urgent.shift() ?? this.#patient.shift();
      if (next) next();
      else this.#isTaken = false;
    }
  }
}
