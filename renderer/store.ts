import { useSyncExternalStore } from 'react';
import type { Disposer } from '../common/concurrency/disposers.ts';
import { Generation } from '../common/concurrency/generation.ts';
import { Listeners } from '../common/concurrency/listeners.ts';
import { createLogger } from '../common/logger.ts';

const logger = createLogger('store');
const onFailure = (failure: unknown) => logger.error('A listener failed:', failure);

/**
 * State outside the components. A snapshot is never changed in place: every change sets a new one,
 * so readers compare by identity.
 */
export class Store<T> {
  #snapshot: T;
  readonly #listeners = new Listeners<[]>(onFailure);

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

const accountChange = new Listeners<[]>(onFailure);

/** Calls the listener when another user, or nobody, is signed in, before the page draws that. Whatever was the last user's must go. */
export const onAccountChange = (listener: () => void): Disposer => accountChange.add(listener);

const users = new Generation();
let isCurrentUser = users.next();
onAccountChange(() => {
  isCurrentUser = users.next();
});

/** Take it before a wait: it answers false once the user of that time has gone. */
export const currentUser = (): (() => boolean) => isCurrentUser;

/** For the page's sign-in state, which alone knows. */
export const announceAccountChange = (): void => accountChange.emit();

/**
 * What a page keeps of the signed-in user. It holds its first snapshot again as soon as another user, or nobody, is signed in.
 * Such a store lasts as long as the page: make it a constant of its module.
 */
export class AccountStore<T> extends Store<T> {
  readonly #users = new Generation();
  #isCurrent = this.#users.next();

  constructor(initial: T) {
    super(initial);
    onAccountChange(() => {
      this.#isCurrent = this.#users.next();
      this.set(initial);
    });
  }

  /** Take it before a wait, and ask it before you set what came: false means that it belongs to an earlier user. */
  get isCurrent(): () => boolean {
    return this.#isCurrent;
  }
}

/** The store's snapshot; the component is drawn again with every change. */
export function useStore<T>(store: Pick<Store<T>, 'subscribe' | 'getSnapshot'>): T {
  return useSyncExternalStore(store.subscribe, store.getSnapshot);
}
