import type { Hearing } from '../recogniser/hearing.ts';
import type { Recogniser } from '../recogniser/recogniser.ts';

const KEPT_MS = 5 * 60_000;
/** The device has given up its last words by then. */
const FINISH_TIMEOUT_MS = 15_000;

interface Kept {
  readonly hearing: Hearing;
  readonly timer: NodeJS.Timeout;
}

/** Keeps each account's recogniser loaded for a while after use: who has dictated often does so again. */
export class KeptHearings {
  readonly #recogniser: Pick<Recogniser, 'open'>;
  readonly #kept = new Map<number, Kept>();

  constructor(recogniser: Pick<Recogniser, 'open'>) {
    this.#recogniser = recogniser;
  }

  /** Fails where there is no recogniser. */
  take(account: number): Hearing {
    const kept = this.#kept.get(account);
    if (!kept || kept.hearing.hasEnded) {
      this.#close(account);
      return this.#recogniser.open(account, { isForZelu: true });
    }
    this.#kept.delete(account);
    clearTimeout(kept.timer);
    return kept.hearing;
  }

  /** Takes it back when all that it was to hear is heard. One that has died, or hangs, is not kept. */
  async giveBack(account: number, hearing: Hearing): Promise<void> {
    // Closing it makes all fail that still waits for it.
    const late = setTimeout(() => hearing.close(), FINISH_TIMEOUT_MS);
    try {
      await hearing.finish();
    } catch {
      return hearing.close();
    } finally {
      clearTimeout(late);
    }
    this.#close(account);
    const timer = setTimeout(() => this.#close(account), KEPT_MS);
    this.#kept.set(account, { hearing, timer });
  }

  #close(account: number): void {
    const kept = this.#kept.get(account);
    if (!kept) return;
    this.#kept.delete(account);
    clearTimeout(kept.timer);
    kept.hearing.close();
  }
}
