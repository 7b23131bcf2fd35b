/** Tells whether work that was begun earlier is still the current one. */
export class Generation {
  #current = 0;

  /** Begins anew: every earlier check answers false from now on. */
  next(): () => boolean {
    const own = ++this.#current;
    return () => own === this.#current;
  }
}
