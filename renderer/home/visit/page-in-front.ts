import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { createLogger } from '../../../common/logger.ts';

/** Whether the user has the pages before them: in the window that they use, with no dialog, menu or listening page above. */

const LAYERS = ':is([role="dialog"], [role="menu"]):not([aria-hidden="true"]), [data-shell-part="listening-overlay"]:not([inert])';

function isPageInFront(): boolean {
  if (document.hidden || !document.hasFocus()) return false;
  // What is closed may still be in the document, without a box.
  return ![...document.querySelectorAll(LAYERS)].some((layer) => layer.getClientRects().length > 0);
}

const logger = createLogger('home visit');

/** All who want to know share one observer. */
class PageWatch {
  readonly #listeners = new Listeners<[isInFront: boolean]>((failure) => logger.error('A listener failed:', failure));
  readonly #observer = new MutationObserver(() => this.#lookSoon());
  #frame = 0;
  #isInFront = false;

  /** Tells the listener at once, and of every change. */
  add(listener: (isInFront: boolean) => void): Disposer {
    if (this.#listeners.size === 0) this.#start();
    const remove = this.#listeners.add(listener);
    listener(this.#isInFront);
    return () => {
      remove();
      if (this.#listeners.size === 0) this.#stop();
    };
  }

  #start(): void {
    this.#isInFront = isPageInFront();
    this.#observe();
    document.addEventListener('visibilitychange', this.#look);
    window.addEventListener('focus', this.#look);
    window.addEventListener('blur', this.#look);
  }

  #stop(): void {
    this.#observer.disconnect();
    cancelAnimationFrame(this.#frame);
    document.removeEventListener('visibilitychange', this.#look);
    window.removeEventListener('focus', this.#look);
    window.removeEventListener('blur', this.#look);
  }

  #observe(): void {
    const attributeFilter = ['aria-hidden', 'data-state', 'role'];
    this.#observer.observe(document.body, { subtree: true, childList: true, attributeFilter });
  }

  /** A page can change many times in a frame. Until the next one, nothing more has to be heard of that. */
  #lookSoon(): void {
    this.#observer.disconnect();
    this.#frame = requestAnimationFrame(() => {
      this.#observe();
      this.#look();
    });
  }

  readonly #look = (): void => {
    const isInFront = isPageInFront();
    if (isInFront === this.#isInFront) return;
    this.#isInFront = isInFront;
    this.#listeners.emit(isInFront);
  };
}

let watch: PageWatch | undefined;

export function watchPageInFront(listener: (isInFront: boolean) => void): Disposer {
  watch ??= new PageWatch();
  return watch.add(listener);
}
