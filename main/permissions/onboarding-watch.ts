import { Generation } from '../../common/concurrency/generation.ts';
import { ONBOARDING_PERMISSION_IDS, type OnboardingPermissionSnapshot } from '../../common/permissions.ts';

const WATCH_INTERVAL_MS = 1000;

export interface OnboardingWatchOptions {
  readonly probe: () => Promise<OnboardingPermissionSnapshot>;
  readonly push: (snapshot: OnboardingPermissionSnapshot) => void;
  readonly intervalMs?: number;
}

const statusKey = (snapshot: OnboardingPermissionSnapshot) => ONBOARDING_PERMISSION_IDS.map((id) => snapshot[id]).join('|');

/**
 * Looks every second whether the user has granted something in the system's settings, as long as a page wants to know.
 * The pages' own timers are slowed down while the settings cover them. One page can hold several watches at once.
 */
export class OnboardingProbeWatch {
  readonly #options: OnboardingWatchOptions;
  readonly #watches = new Map<number, number>();
  readonly #runs = new Generation();
  #isCurrent = this.#runs.next();
  #timer: NodeJS.Timeout | undefined;
  #lastKey: string | undefined;
  #isProbing = false;
  #isDisposed = false;

  constructor(options: OnboardingWatchOptions) {
    this.#options = options;
  }

  /** Answers how things are now; changes are pushed from then on. */
  async watch(page: number): Promise<OnboardingPermissionSnapshot> {
    const { probe, intervalMs = WATCH_INTERVAL_MS } = this.#options;
    if (this.#isDisposed) return probe();
    this.#watches.set(page, (this.#watches.get(page) ?? 0) + 1);
    const isCurrent = this.#isCurrent;
    try {
      const snapshot = await probe();
      if (isCurrent() && this.#watches.has(page)) {
        this.#lastKey ??= statusKey(snapshot);
        // Pages that watch already are told by a push.
        this.#tell(snapshot);
        this.#timer ??= setInterval(() => void this.#look(), intervalMs).unref();
      }
      return snapshot;
    } catch (failure) {
      if (isCurrent()) this.unwatch(page);
      throw failure;
    }
  }

  /** Ends one watch of the page. */
  unwatch(page: number): void {
    const count = this.#watches.get(page) ?? 0;
    if (count > 1) this.#watches.set(page, count - 1);
    else this.#watches.delete(page);
    if (this.#watches.size === 0) this.#stop();
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#watches.clear();
    this.#stop();
  }

  /** The result of a probe that is under way is ignored. */
  #stop(): void {
    this.#isCurrent = this.#runs.next();
    clearInterval(this.#timer);
    this.#timer = undefined;
    this.#lastKey = undefined;
  }

  async #look(): Promise<void> {
    if (this.#isProbing) return;
    this.#isProbing = true;
    const isCurrent = this.#isCurrent;
    // The next look may succeed.
    const snapshot = await this.#options.probe().catch(() => undefined);
    this.#isProbing = false;
    if (snapshot && isCurrent()) this.#tell(snapshot);
  }

  /** Pushes what has changed. */
  #tell(snapshot: OnboardingPermissionSnapshot): void {
    const key = statusKey(snapshot);
    if (key === this.#lastKey) return;
    this.#lastKey = key;
    this.#options.push(snapshot);
  }
}
