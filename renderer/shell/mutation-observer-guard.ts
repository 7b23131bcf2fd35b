/**
 * An observer whose callback changes what it observes calls itself for ever and freezes the page.
 * This guard disconnects such an observer and says who made it.
 */

const MUTATION_OBSERVER_RUNAWAY_EVENT = 'zelu:mutation-observer-runaway';
const RUNAWAY_WINDOW_MS = 1000;
const RUNAWAY_CALLBACK_LIMIT = 500;
const GUARDED_MARKER = '__zeluLoopGuarded';

interface GuardOptions {
  readonly windowMs?: number;
  readonly callbackLimit?: number;
}

export function installMutationObserverLoopGuard(
  target: typeof globalThis = window,
  { windowMs = RUNAWAY_WINDOW_MS, callbackLimit = RUNAWAY_CALLBACK_LIMIT }: GuardOptions = {},
): void {
  const Observer = target.MutationObserver;
  if (GUARDED_MARKER in Observer) return;

  const reportRunaway = (creationStack: string) => {
    console.error(
      `[mutation-observer-loop-guard] runaway MutationObserver disconnected: more than ${callbackLimit} callback deliveries in ${windowMs}ms. ` +
        `Its owner is now desynced from DOM mutations. Created at:\n${creationStack}`,
    );
    target.dispatchEvent(new CustomEvent(MUTATION_OBSERVER_RUNAWAY_EVENT, { detail: { creationStack, callbackLimit, windowMs } }));
  };

  target.MutationObserver = class LoopGuardedMutationObserver extends Observer {
    static readonly [GUARDED_MARKER] = true;

    constructor(callback: MutationCallback) {
      const creationStack = new Error('MutationObserver created here').stack ?? '<no stack>';
      let windowStart = 0;
      let deliveries = 0;
      let hasTripped = false;
      super((records, observer) => {
        if (hasTripped) return observer.disconnect();
        const now = performance.now();
        if (now - windowStart > windowMs) {
          windowStart = now;
          deliveries = 0;
        }
        if (++deliveries <= callbackLimit) return callback.call(observer, records, observer);
        hasTripped = true;
        observer.disconnect();
        reportRunaway(creationStack);
      });
    }
  };
}
