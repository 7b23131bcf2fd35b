import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { Reads } from './reads.ts';

const logger = createLogger('listening');

export interface SessionQueryState<T> {
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  /** Some load has succeeded. */
  readonly loaded: boolean;
  /** The last value, also while another one is loaded and after that has failed. */
  readonly data: T;
}

/** One value for each listening chat, loaded by one request at a time. */
export class ListeningSessionQueryStore<T> {
  /** Answers nothing when it fails. */
  readonly #load: (chatId: number, listeningId?: string) => Promise<T | undefined>;
  readonly #initial: SessionQueryState<T>;
  readonly #states = new Map<number, SessionQueryState<T>>();
  readonly #reads = new Reads<number, void>();
  /** The id of each chat's listening that the page was given last, for the next load. */
  readonly #listeningIds = new Map<number, string | undefined>();
  readonly #listeners = new Listeners<[]>((error) => logger.error('A listener failed:', error));

  constructor(load: (chatId: number, listeningId?: string) => Promise<T | undefined>, empty: T) {
    this.#load = load;
    this.#initial = { status: 'idle', loaded: false, data: empty };
  }

  readonly subscribe = (listener: () => void): Disposer => this.#listeners.add(listener);

  readonly getSessionSnapshot = (chatId: number): SessionQueryState<T> => this.#states.get(chatId) ?? this.#initial;

  /** Joins the load that is running. */
  refresh(chatId: number, listeningId?: string): Promise<void> {
    if (!this.#reads.isReading(chatId)) this.#listeningIds.set(chatId, listeningId);
    return this.#reads.run(chatId, () => this.#read(chatId));
  }

  /** The value has changed on the service: what a running load brings may be out of date. */
  invalidate(chatId: number, listeningId?: string): void {
    this.#listeningIds.set(chatId, listeningId);
    this.#reads.invalidate(chatId, () => this.#read(chatId));
  }

  /** Shows a change of the user's before the service tells it. */
  patch(chatId: number, update: (data: T) => T): void {
    const state = this.getSessionSnapshot(chatId);
    if (state.loaded) this.#set(chatId, { ...state, data: update(state.data) });
  }

  clear(): void {
    this.#reads.forget();
    this.#states.clear();
    this.#listeningIds.clear();
    this.#listeners.emit();
  }

  async #read(chatId: number): Promise<void> {
    const { isCurrent } = this.#reads;
    this.#set(chatId, { ...this.getSessionSnapshot(chatId), status: 'loading' });
    const data = await this.#load(chatId, this.#listeningIds.get(chatId)).catch(() => undefined);
    if (!isCurrent()) return;
    if (data === undefined) this.#set(chatId, { ...this.getSessionSnapshot(chatId), status: 'error' });
    else this.#set(chatId, { status: 'ready', loaded: true, data });
  }

  #set(chatId: number, state: SessionQueryState<T>): void {
    this.#states.set(chatId, state);
    this.#listeners.emit();
  }
}
