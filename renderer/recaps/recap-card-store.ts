import { isEqual } from '../../common/equal.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { Store } from '../store.ts';
import type { ListeningRecapCardData } from './cards/recap-data.ts';
import { listeningRecapDetailData, type RecapRequest } from './cards/recap-request.ts';
import type { LoadState, SavedRecapText } from './recap-state.ts';

const INTERVAL_MS = 30_000;
const REQUEST_TIMEOUT_MS = 20_000;
/** So long, the service may still tell of the failure that the user has asked it to mend. */
const RETRY_GRACE_MS = 30_000;

export interface RecapCardState {
  /** Nothing while it isn't known, or where the service has none. */
  readonly card: ListeningRecapCardData | undefined;
  readonly status: LoadState;
  /** The user has asked for a failed recap again: the failure is no longer the last word. */
  readonly isRetrying: boolean;
}

/** The recap itself, as the service tells it: read again and again between `start` and `stop`, asked for anew, or edited. */
export class RecapCardStore extends Store<RecapCardState> {
  readonly #request: RecapRequest;
  /** Reads are numbered. Each answer counts until a later one has come: with a slow service, the next read begins before it. */
  #lastRead = 0;
  #lastAnswer = 0;
  #graceEnd = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(request: RecapRequest, known?: ListeningRecapCardData) {
    super({ card: known, status: known ? 'ready' : 'loading', isRetrying: false });
    this.#request = request;
  }

  start(): void {
    void this.read();
    this.#timer = setInterval(this.read, INTERVAL_MS);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#dropAnswers();
  }

  readonly read = async (): Promise<void> => {
    const read = ++this.#lastRead;
    try {
      const card = await listeningRecapDetailData(this.#request, { timeoutMs: REQUEST_TIMEOUT_MS });
      if (read < this.#lastAnswer) return;
      this.#lastAnswer = read;
      const isRetrying = this.getSnapshot().isRetrying && card?.shell.status === 'failed' && Date.now() < this.#graceEnd;
      this.#change({ card, status: 'ready', isRetrying });
    } catch {
      if (read >= this.#lastAnswer && !this.getSnapshot().card) this.#change({ status: 'error' });
    }
  };

  /** Has the service write a failed recap again. */
  async regenerate(): Promise<void> {
    const { listening_chat_id, recap_id } = this.#request;
    this.#graceEnd = Date.now() + RETRY_GRACE_MS;
    this.#change({ status: 'loading', isRetrying: true });
    try {
      const { status } = await zeluServerSdk.chat.listeningRecapRetry(listening_chat_id, recap_id);
      if (status === 'failed') this.#change({ status: 'ready', isRetrying: false });
      else await this.read();
    } catch (error) {
      this.#change({ status: 'error', isRetrying: false });
      captureRendererException(error, { chat_id: listening_chat_id, recap_id: recap_id ?? '', reason: 'recap_retry_failed' });
    }
  }

  /** The service has told of a result. If it answers with a failure from now on, that is a new one. */
  endGrace(): void {
    this.#graceEnd = 0;
  }

  /** Shows what an edit has just saved. */
  applySavedEdit({ title, summary, body }: SavedRecapText): void {
    const { card } = this.getSnapshot();
    if (!card) return;
    this.#dropAnswers();
    this.#change({ card: { ...card, shell: { ...card.shell, headline: title, summary, body } } });
    void this.read();
  }

  /** Ignores the answers to all reads so far. */
  #dropAnswers(): void {
    this.#lastAnswer = ++this.#lastRead;
  }

  #change(changes: Partial<RecapCardState>): void {
    const next = { ...this.getSnapshot(), ...changes };
    if (!isEqual(next, this.getSnapshot())) this.set(next);
  }
}
