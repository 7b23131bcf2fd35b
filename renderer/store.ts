import { useSyncExternalStore } from 'react';
import type { Disposer } from '../common/disposers.ts';
import { Listeners } from '../common/listeners.ts';
import { createLogger } from '../common/logger.ts';

const logger = createLogger('store');

/**
 * State outside the components. A snapshot is never changed in place: every change sets a new one,
 * so readers compare by identity.
 */
export class Store<T> {
  #snapshot: T;
  readonly #listeners = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));

  constructor(initial: T) {
    this.#snapshot = initial;
  }

  readonly subscribe = (listener: () => void): Disposer => this.#listeners.add(listener);

  readonly getSnapshot = (): T => this.#snapshot;

  set(next: T): void {
    if (Object.is(next, this.#snapshot)) return;
    this.#snapshot = next;
    this.announce();
  }

  /** A store that changes often within one turn overrides this to tell its listeners once. */
  protected announce(): void {
    this.#listeners.emit();
  }
}

/** The store's snapshot; the component is drawn again with every change. */
export function useStore<T>(store: Pick<Store<T>, 'subscribe' | 'getSnapshot'>): T {
  return useSyncExternalStore(store.subscribe, store.getSnapshot);
}
