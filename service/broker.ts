import type { EventCase, EventPayload, ModuleName } from '../common/agent-events.ts';
import type { Disposer } from '../common/concurrency/disposers.ts';
import { Listeners } from '../common/concurrency/listeners.ts';
import { keepLanguage } from './i18n/spoken-language.ts';
import { migrate, prepareWrite, type Store } from './store.ts';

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

/** How many events of an account are kept for clients that connect again. */
const KEPT_EVENTS = 1000;

/** Tells everybody who follows an account what changed. A write commits first, then its events are told, then it answers. */
export class Broker {
  readonly #listeners = new Map<number, Listeners<[BrokerEvent]>>();
  readonly #watchers: Listeners<[BrokerEvent]>;
  readonly #arrivals: Listeners<[]>;
  /** In memory only: after a restart, clients see by the gap in the numbers that they have missed events. */
  readonly #kept = new Map<number, BrokerEvent[]>();
  readonly #deleted = new Set<number>();
  readonly #store: Store;
  readonly #advance: (account: number) => number;
  readonly #onFailure: (failure: unknown) => void;
  /** What waits for the write that runs to commit. */
  #uncommitted: (() => void)[] | undefined;

  constructor(store: Store, onFailure: (failure: unknown) => void) {
    migrate(store, 'broker', ['CREATE TABLE event_sequence (account INTEGER PRIMARY KEY, seq INTEGER NOT NULL) STRICT']);
    const next = prepareWrite<[number], { seq: number }>(
      store,
      'INSERT INTO event_sequence VALUES (?, 1) ON CONFLICT (account) DO UPDATE SET seq = seq + 1 RETURNING seq',
    );
    this.#store = store;
    this.#advance = (account) => next(account)?.seq ?? 0;
    this.#onFailure = onFailure;
    this.#watchers = new Listeners(onFailure);
    this.#arrivals = new Listeners(onFailure);
  }

  /** Runs a write whose events are counted with it: both are stored, or neither. Nobody hears of a write that fails. */
  commit<T>(write: () => T): T {
    // Within another write, the outer one commits.
    if (this.#uncommitted) return write();
    const waiting: (() => void)[] = [];
    this.#uncommitted = waiting;
    let result: T;
    try {
      result = this.#store.transaction(write)();
    } finally {
      this.#uncommitted = undefined;
    }
    for (const action of waiting) action();
    return result;
  }

  /** Runs once the write that goes on has committed, or at once when there is none. After a failed write it never runs. */
  afterCommit(action: () => void): void {
    if (this.#uncommitted) this.#uncommitted.push(action);
    else action();
  }

  emit<M extends ModuleName, C extends EventCase<M>>(
    account: number,
    module: M,
    $case: C,
    objectId: string,
    payload?: Told<EventPayload<M, C>>,
  ): void {
    if (this.#deleted.has(account)) throw new Error('The account was deleted');
    const time = Math.floor(Date.now() / 1000);
    const event = { account, seq: this.#advance(account), module, case: $case, objectId, payload: payload ?? {}, time };
    this.afterCommit(() => this.#tell(event));
  }

  subscribe(account: number, listener: (event: BrokerEvent) => void): Disposer {
    const listeners = this.#listeners.get(account) ?? new Listeners(this.#onFailure);
    this.#listeners.set(account, listeners);
    const remove = listeners.add(keepLanguage(listener));
    this.#arrivals.emit();
    return () => {
      remove();
      if (listeners.size === 0) this.#listeners.delete(account);
    };
  }

  /** Hears the events of all accounts, for a feature that shows what others store. */
  onEvent(listener: (event: BrokerEvent) => void): Disposer {
    return this.#watchers.add(listener);
  }

  /** Calls the listener when somebody begins to follow an account. */
  onArrival(listener: () => void): Disposer {
    return this.#arrivals.add(listener);
  }

  /** Whether anybody would hear of an event now. */
  isFollowed(account: number): boolean {
    return this.#listeners.has(account);
  }

  /** The last events of an account, the oldest first. */
  recent(account: number): readonly BrokerEvent[] {
    return this.#kept.get(account) ?? [];
  }

  /** Leaves nothing of an account that was deleted. What still runs for it, such as an answer, can't write anything any more. */
  forget(account: number): void {
    this.#deleted.add(account);
    this.#kept.delete(account);
  }

  #tell(event: BrokerEvent): void {
    const kept = this.#kept.get(event.account) ?? [];
    this.#kept.set(event.account, kept);
    if (kept.push(event) > KEPT_EVENTS) kept.shift();
    this.#listeners.get(event.account)?.emit(event);
    this.#watchers.emit(event);
  }
}
