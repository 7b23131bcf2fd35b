import { type BridgeFailure, type BridgeResult, failure } from '../../common/bridge-result.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { RecapListRow } from '../../common/services/recap.ts';
import type { TimelineCapture } from '../../common/services/timeline.ts';
import { onAccountChange } from '../store.ts';
import { Reads } from './reads.ts';

const logger = createLogger('listening');

// What `window.zelu` offers for recaps and captures

type RecapList = BridgeResult<{ readonly items: readonly RecapListRow[] }>;
type RecapNow = BridgeResult<{ readonly status: string; readonly recapId: string }>;
type CaptureList = BridgeResult<{ readonly items: readonly TimelineCapture[] }>;

export interface ArtifactRequests {
  readonly recap?: {
    fetchList(request: { chatId: string }): Promise<RecapList>;
    recapNow(request: { chatId: string }): Promise<RecapNow>;
  };
  readonly timeline?: {
    fetchCaptureList(request: { listeningId: string; recapId?: string }): Promise<CaptureList>;
    fetchRows?(request: { chatId: string; objectType: 'capture'; limit: 1 }): Promise<BridgeResult<{ readonly listeningId: string }>>;
  };
}

// What the store keeps of a chat

type Status = 'idle' | 'loading' | 'ready' | 'error';

export interface RecapListState {
  readonly status: Status;
  /** Some read has succeeded. */
  readonly loaded: boolean;
  readonly items: readonly RecapListRow[];
  /** No recap can be asked for at the moment. */
  readonly recapNowBlocked: boolean;
  readonly recapNowInFlight: boolean;
  /** Why the last read failed. */
  readonly error?: string;
}

export interface CaptureListState {
  readonly captureStatus: Status;
  readonly capturesLoaded: boolean;
  /** The newest first. */
  readonly captures: readonly TimelineCapture[];
  readonly captureError?: string;
}

const INITIAL_SESSION_STATE: RecapListState = {
  status: 'idle',
  loaded: false,
  items: [],
  recapNowBlocked: true,
  recapNowInFlight: false,
};
const INITIAL_CAPTURES_STATE: CaptureListState = { captureStatus: 'idle', capturesLoaded: false, captures: [] };

const RECAPS_UNAVAILABLE = failure('unavailable', 'Listening recaps are unavailable.');
const CAPTURES_UNAVAILABLE = failure('unavailable', 'Listening captures are unavailable.');
const GATE_CLOSED = failure('rejected', 'RecapNow is not available for this Listening session.');

const captureKey = (chatId: number, recapId = '') => `${chatId}:${recapId}`;

/** The answer, also where the request doesn't exist or fails. */
const answerOf = async <T>(request: Promise<T> | undefined, unavailable: BridgeFailure): Promise<T | BridgeFailure> =>
  (await request?.catch(() => undefined)) ?? unavailable;

/**
 * The recaps and quick captures of each listening chat that the page shows, and the user's wish for a recap so far.
 * What changes on the server is read again; until that has come, the last lists stay.
 */
export class ListeningArtifactsStore {
  readonly #requests: ArtifactRequests;
  readonly #listeners = new Listeners<[]>((error) => logger.error('A listener failed:', error));
  readonly #sessions = new Map<number, RecapListState>();
  readonly #captures = new Map<string, CaptureListState>();
  readonly #recapReads = new Reads<number, RecapList>();
  readonly #captureReads = new Reads<string, CaptureList>();
  readonly #recapRequests = new Reads<number, RecapNow>();

  constructor(requests: ArtifactRequests) {
    this.#requests = requests;
  }

  readonly subscribe = (listener: () => void): Disposer => this.#listeners.add(listener);

  readonly getSessionSnapshot = (chatId: number): RecapListState => this.#sessions.get(chatId) ?? INITIAL_SESSION_STATE;

  readonly getCaptureSnapshot = (chatId: number, recapId?: string): CaptureListState =>
    this.#captures.get(captureKey(chatId, recapId)) ?? INITIAL_CAPTURES_STATE;

  refresh(chatId: number): Promise<RecapList> {
    return this.#recapReads.run(chatId, () => this.#readRecaps(chatId));
  }

  invalidate(chatId: number): void {
    this.#recapReads.invalidate(chatId, () => this.#readRecaps(chatId));
  }

  refreshCaptures(chatId: number, listeningId?: string, recapId?: string): Promise<CaptureList> {
    return this.#captureReads.run(captureKey(chatId, recapId), () => this.#readCaptures(chatId, listeningId, recapId));
  }

  invalidateCaptures(chatId: number, listeningId?: string, recapId?: string): void {
    this.#captureReads.invalidate(captureKey(chatId, recapId), () => this.#readCaptures(chatId, listeningId, recapId));
  }

  /** Asks for a recap of the session so far. */
  requestRecapNow(chatId: number): Promise<RecapNow> {
    return this.#recapRequests.run(chatId, () => this.#requestRecap(chatId));
  }

  clear(): void {
    for (const reads of [this.#recapReads, this.#captureReads, this.#recapRequests]) reads.forget();
    for (const known of [this.#sessions, this.#captures]) known.clear();
    this.#listeners.emit();
  }

  async #readRecaps(chatId: number): Promise<RecapList> {
    const { isCurrent } = this.#recapReads;
    this.#setSession(chatId, { status: 'loading', error: undefined });
    const answer = await answerOf(this.#requests.recap?.fetchList({ chatId: String(chatId) }), RECAPS_UNAVAILABLE);
    if (!isCurrent()) return answer;
    if (answer.ok) {
      const { items } = answer;
      const recapNowBlocked = items.some(({ status }) => status === 'processing');
      this.#setSession(chatId, { status: 'ready', loaded: true, items, recapNowBlocked });
    } else this.#setSession(chatId, { status: 'error', recapNowBlocked: true, error: answer.message });
    return answer;
  }

  async #readCaptures(chatId: number, listeningId?: string, recapId?: string): Promise<CaptureList> {
    const { isCurrent } = this.#captureReads;
    const set = (changes: Partial<CaptureListState>) => {
      this.#captures.set(captureKey(chatId, recapId), { ...this.getCaptureSnapshot(chatId, recapId), ...changes });
      this.#listeners.emit();
    };
    set({ captureStatus: 'loading', captureError: undefined });
    const answer = await this.#fetchCaptures(chatId, listeningId, recapId);
    if (!isCurrent()) return answer;
    if (answer.ok) set({ captureStatus: 'ready', capturesLoaded: true, captures: answer.items });
    else set({ captureStatus: 'error', captureError: answer.message });
    return answer;
  }

  async #fetchCaptures(chatId: number, knownId?: string, recapId?: string): Promise<CaptureList> {
    const { timeline } = this.#requests;
    const listeningId = knownId || (await this.#findListeningId(chatId));
    if (!listeningId) return CAPTURES_UNAVAILABLE;
    return answerOf(timeline?.fetchCaptureList({ listeningId, ...(recapId && { recapId }) }), CAPTURES_UNAVAILABLE);
  }

  async #findListeningId(chatId: number): Promise<string | undefined> {
    const rows = this.#requests.timeline?.fetchRows?.({ chatId: String(chatId), objectType: 'capture', limit: 1 });
    const answer = await answerOf(rows, CAPTURES_UNAVAILABLE);
    return answer.ok ? answer.listeningId : undefined;
  }

  async #requestRecap(chatId: number): Promise<RecapNow> {
    const { isCurrent } = this.#recapRequests;
    // A list that was asked for earlier would know nothing of the new recap, and open the gate again.
    while (!this.getSessionSnapshot(chatId).loaded || this.#recapReads.isReading(chatId)) {
      const list = await this.refresh(chatId);
      // Another user may have signed in meanwhile.
      if (!isCurrent()) return RECAPS_UNAVAILABLE;
      if (!list.ok) return failure('rejected', list.message);
    }
    const { status, recapNowBlocked } = this.getSessionSnapshot(chatId);
    if (recapNowBlocked || status !== 'ready') return GATE_CLOSED;
    this.#setSession(chatId, { recapNowBlocked: true, recapNowInFlight: true });
    const answer = await answerOf(this.#requests.recap?.recapNow({ chatId: String(chatId) }), RECAPS_UNAVAILABLE);
    // The next list opens the gate again.
    if (isCurrent()) this.#setSession(chatId, { recapNowInFlight: false });
    return answer;
  }

  #setSession(chatId: number, changes: Partial<RecapListState>): void {
    this.#sessions.set(chatId, { ...this.getSessionSnapshot(chatId), ...changes });
    this.#listeners.emit();
  }
}

let store: ListeningArtifactsStore | undefined;

/** The page's one store. */
export function getListeningArtifactsStore(): ListeningArtifactsStore {
  store ??= new ListeningArtifactsStore(window.zelu ?? {});
  return store;
}

onAccountChange(() => store?.clear());
