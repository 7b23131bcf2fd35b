import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';

/** The listeners of one object's events, by name. */
export class EventListeners<Events extends { [E in keyof Events]: unknown[] }> {
  readonly #onFailure: (failure: unknown) => void;
  readonly #events: { [E in keyof Events]?: Listeners<Events[E]> } = {};

  constructor(onFailure: (failure: unknown) => void) {
    this.#onFailure = onFailure;
  }

  on<E extends keyof Events>(event: E, listener: (...values: Events[E]) => void): Disposer {
    this.#events[event] ??= new Listeners<Events[E]>(this.#onFailure);
    return this.#events[event].add(listener);
  }

  once<E extends keyof Events>(event: E, listener: (...values: Events[E]) => void): Disposer {
    const stop = this.on(event, (...values) => {
      stop();
      listener(...values);
    });
    return stop;
  }

  emit<E extends keyof Events>(event: E, ...values: Events[E]): void {
    this.#events[event]?.emit(...values);
  }
}
