import { Store } from '../../store.ts';

export interface CheckWritesOptions {
  /** Answers whether the server has accepted it. */
  readonly write: (id: string, completed: boolean) => Promise<boolean>;
  /** Settles when the list shows what was written, or what there is after a refusal. */
  readonly settle: (id: string, completed: boolean, isAccepted: boolean) => Promise<unknown>;
}

interface Toggle {
  /** What the user has asked for last. */
  wanted: boolean;
  isWriting: boolean;
}

/**
 * Sends the ticks of a list, one at a time for each to-do. What the user clicks meanwhile only changes what is sent next.
 * The snapshot holds the to-dos whose tick is still on its way into the list.
 */
export class CheckWrites extends Store<ReadonlySet<string>> {
  readonly #options: CheckWritesOptions;
  readonly #toggles = new Map<string, Toggle>();

  constructor(options: CheckWritesOptions) {
    super(new Set());
    this.#options = options;
  }

  async submit(id: string, completed: boolean): Promise<void> {
    const running = this.#toggles.get(id);
    if (running?.isWriting) {
      running.wanted = completed;
      return;
    }
    const toggle: Toggle = { wanted: completed, isWriting: true };
    this.#toggles.set(id, toggle);
    this.#tell();
    let [sent, isAccepted] = [completed, false];
    do {
      sent = toggle.wanted;
      isAccepted = await this.#options.write(id, sent);
    } while (isAccepted && toggle.wanted !== sent);
    toggle.isWriting = false;
    await this.#options.settle(id, sent, isAccepted);
    // A click since then has begun anew.
    if (this.#toggles.get(id) !== toggle) return;
    this.#toggles.delete(id);
    this.#tell();
  }

  #tell(): void {
    this.set(new Set(this.#toggles.keys()));
  }
}
