/** What a sound waits for: somebody who speaks now, a clip that a user will look at soon, or a recording that nobody watches. */
const URGENCIES = ['now', 'soon', 'later'] as const;
export type Urgency = (typeof URGENCIES)[number];

/** Does one step of a piece of work. */
export type Turn = <T>(step: () => Promise<T>) => Promise<T>;

/** Lets steps follow each other, the most urgent first, so that even long work holds up nobody who speaks. */
export class Turns {
  readonly #waiting = URGENCIES.map((): (() => void)[] => []);
  #isBusy = false;

  async run<T>(urgency: Urgency, step: () => Promise<T>): Promise<T> {
    if (this.#isBusy) await new Promise<void>((resolve) => this.#waiting[URGENCIES.indexOf(urgency)]?.push(resolve));
    this.#isBusy = true;
    try {
      return await step();
    } finally {
      // Whoever had this turn may ask for the next one at once.
      setImmediate(() => this.#goOn());
    }
  }

  #goOn(): void {
    const next = this.#waiting.find(({ length }) => length > 0)?.shift();
    if (next) next();
    else this.#isBusy = false;
  }
}
