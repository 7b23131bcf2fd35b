/** Has one object URL at most. It releases the last one when it gets another, or none. */
export class ObjectUrlSlot {
  #url: string | null = null;

  get isEmpty(): boolean {
    return this.#url === null;
  }

  hold(url: string | null): void {
    if (this.#url) URL.revokeObjectURL(this.#url);
    this.#url = url;
  }
}
