import type { EventCase, EventPayload, ModuleName } from '../common/agent-events.ts';
import type { Disposer } from '../common/disposers.ts';
import { Listeners } from '../common/listeners.ts';
import { migrate, type Store } from './store.ts';

/** Something that happened to an account's data, named as the agent events name it. */
export interface BrokerEvent {
  readonly account: number;
  /** Rises by one with each event of the account, over restarts too. */
  readonly seq: number;
  readonly module: ModuleName;
  readonly case: string;
  readonly objectId: string;
  readonly payload: object;
  readonly time: number;
}

/** What a payload tells; fields that it leaves out are at their default. */
type Told<T> = T extends object ? { readonly [K in keyof T]?: Told<T[K]> } : T;

/** Tells everybody who follows an account what changed. A write commits first, then emits, then answers. */
export class Broker {
  readonly #listeners = new Map<number, Listeners<[BrokerEvent]>>();
  readonly #advance: (account: number) => number;
  readonly #onFailure: (failure: unknown) => void;

  constructor(store: Store, onFailure: (failure: unknown) => void) {
    migrate(store, 'broker', ['CREATE TABLE event_sequence (account INTEGER PRIMARY KEY, seq INTEGER NOT NULL) STRICT']);
    const next = store.prepare<[number], { seq: number }>(
      'INSERT INTO event_sequence VALUES (?, 1) ON CONFLICT (account) DO UPDATE SET seq = seq + 1 RETURNING seq',
    );
    this.#advance = (account) => next.get(account)?.seq ?? 0;
    this.#onFailure = onFailure;
  }

  emit<M extends ModuleName, C extends EventCase<M>>(
    account: number,
    module: M,
    $case: C,
    objectId: string,
    payload?: Told<EventPayload<M, C>>,
  ): void {
    const time = Math.floor(Date.now() / 1000);
    const event = { account, seq: this.#advance(account), module, case: $case, objectId, payload: payload ?? {}, time };
    this.#listeners.get(account)?.emit(event);
  }

  subscribe(account: number, listener: (event: BrokerEvent) => void): Disposer {
    const listeners = this.#listeners.get(account) ?? new Listeners(this.#onFailure);
    this.#listeners.set(account, listeners);
    const remove = listeners.add(listener);
    return () => {
      remove();
      if (listeners.size === 0) this.#listeners.delete(account);
    };
  }
}
