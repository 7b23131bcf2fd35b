import type { ZeluMethods } from '../../../bridge/contract.ts';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { createLogger } from '../../../common/logger.ts';
import type { RoutineListeningStarter } from '../../../common/services/recap.ts';
import { onAccountChange } from '../../store.ts';

/** Questions that the routines of a live listening can answer. The service is still writing some when the page first asks. */

const MAX_STARTERS = 4;
const INITIAL_PLACEHOLDERS = 2;
const REREAD_DELAY_MS = 2500;
const MAX_REREADS = 8;

const logger = createLogger('listening');

export interface RoutineStarter {
  /** The routine's. */
  readonly id: string;
  readonly name: string;
  readonly iconUrl: string;
  readonly prompt: string;
}

export interface RoutineStartersState {
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  /** Some read has succeeded. */
  readonly loaded: boolean;
  readonly starters: readonly RoutineStarter[];
  /** How many more are waited for. */
  readonly pending: number;
}

const INITIAL_STATE: RoutineStartersState = { status: 'idle', loaded: false, starters: [], pending: 0 };

export function mapListeningRoutineStarters(items: readonly RoutineListeningStarter[], pending: number) {
  const starters = new Map<string, RoutineStarter>();
  for (const item of items) {
    const [id, prompt] = [item.routineId.trim(), item.prompt.trim()];
    if (id && prompt && !starters.has(id)) starters.set(id, { id, name: item.name.trim(), iconUrl: item.iconUrl.trim(), prompt });
  }
  return { starters: [...starters.values()].slice(0, MAX_STARTERS), pending: starters.size < MAX_STARTERS ? Math.max(0, pending) : 0 };
}

/** What is drawn: nothing, or the questions and the places of those to come. */
export function listeningRoutineStartersBody({ status, loaded, starters, pending }: RoutineStartersState) {
  if (!loaded && status !== 'error') return { starters: [], placeholders: INITIAL_PLACEHOLDERS };
  if (starters.length === 0 && pending === 0) return undefined;
  return { starters, placeholders: Math.min(pending, MAX_STARTERS - starters.length) };
}

/** Reads until nothing is pending any more, but not for ever. */
interface Run {
  rereads: number;
  isReading: boolean;
  timer?: ReturnType<typeof setTimeout>;
}

type Bridge = Pick<ZeluMethods['recap'], 'fetchRoutineStarters'>;

export class ListeningRoutineStartersStore {
  readonly #bridge: Bridge | undefined;
  readonly #states = new Map<number, RoutineStartersState>();
  readonly #runs = new Map<number, Run>();
  readonly #listeners = new Listeners<[]>((error) => logger.error('A listener failed:', error));

  constructor(bridge: Bridge | undefined) {
    this.#bridge = bridge;
  }

  readonly subscribe = (listener: () => void): Disposer => this.#listeners.add(listener);

  readonly getSessionSnapshot = (chatId: number): RoutineStartersState => this.#states.get(chatId) ?? INITIAL_STATE;

  /** Begins to read. Until the first answer, the last questions stay. */
  refresh(chatId: number): void {
    if (this.#runs.get(chatId)?.isReading) return;
    this.stop(chatId);
    const run = { rereads: 0, isReading: false };
    this.#runs.set(chatId, run);
    void this.#read(chatId, run);
  }

  /** Stops reading when the questions aren't shown any more. */
  stop(chatId: number): void {
    clearTimeout(this.#runs.get(chatId)?.timer);
    this.#runs.delete(chatId);
    const { status, loaded } = this.getSessionSnapshot(chatId);
    if (status === 'loading') this.#change(chatId, { status: loaded ? 'ready' : 'idle' });
  }

  clear(): void {
    for (const { timer } of this.#runs.values()) clearTimeout(timer);
    this.#runs.clear();
    this.#states.clear();
    this.#listeners.emit();
  }

  async #read(chatId: number, run: Run): Promise<void> {
    run.isReading = true;
    this.#change(chatId, { status: 'loading' });
    const answer = await this.#bridge?.fetchRoutineStarters({ limit: MAX_STARTERS }).catch(() => undefined);
    if (this.#runs.get(chatId) !== run) return;
    run.isReading = false;
    if (!answer?.ok) return this.#change(chatId, { status: 'error', pending: 0 });
    const { starters, pending } = mapListeningRoutineStarters(answer.items, answer.pending);
    const isWaiting = pending > 0 && run.rereads < MAX_REREADS;
    this.#change(chatId, { status: 'ready', loaded: true, starters, pending: isWaiting ? pending : 0 });
    if (!isWaiting) return;
    run.rereads++;
    run.timer = setTimeout(() => void this.#read(chatId, run), REREAD_DELAY_MS);
  }

  #change(chatId: number, changes: Partial<RoutineStartersState>): void {
    this.#states.set(chatId, { ...this.getSessionSnapshot(chatId), ...changes });
    this.#listeners.emit();
  }
}

let store: ListeningRoutineStartersStore | undefined;

/** The page's one store. */
export function getListeningRoutineStartersStore(): ListeningRoutineStartersStore {
  store ??= new ListeningRoutineStartersStore(window.zelu?.recap);
  return store;
}

onAccountChange(() => store?.clear());
