import { type TimelineBatch, type TimelineItem, TimelineStatus } from '../../common/services/timeline.ts';
import { PageStream } from '../page-stream.ts';
import { Store } from '../store.ts';

export interface TimelineSnapshot {
  /** "loading" until the service has told all rows of its first read, also when there are some already. */
  readonly status: 'loading' | 'ready' | 'empty' | 'error';
  /** As they are to be shown, the newest last. */
  readonly items: readonly TimelineItem[];
  /** Empty until it is known. */
  readonly listeningId: string;
  /** Rows below this place of the ledger can still be fetched; 0 when there are none, or no stream. */
  readonly olderBeforeSeq: number;
  readonly loadingOlder: boolean;
  /** Why there is no stream. The rows may be there all the same. */
  readonly error?: string;
}

export const NO_TIMELINE: TimelineSnapshot = { status: 'loading', items: [], listeningId: '', olderBeforeSeq: 0, loadingOlder: false };

/** An older page that takes longer isn't waited for. */
export const LOAD_OLDER_TIMEOUT_MS = 15_000;
const UNAVAILABLE = 'The Listening Timeline is unavailable.';
const STREAM_ENDED = 'The Listening Timeline has ended.';

type TimelineBridge = Pick<NonNullable<Window['zelu']>['timeline'], 'subscribe' | 'unsubscribe' | 'onEvent' | 'loadOlder'>;

/** What one listening has brought forth. When the stream is lost, what is known stays, and another stream is opened. */
export class TimelineStore extends Store<TimelineSnapshot> {
  readonly #chatId: string;
  readonly #bridge: TimelineBridge | undefined;
  readonly #items = new Map<string, TimelineItem>();
  readonly #stream: PageStream<TimelineBatch>;
  /** What the current stream has told. */
  #told = new Set<string>();
  #isOpen = false;
  /** The service knows no such listening: asking again would change nothing. */
  #isUnknown = false;
  /** Runs while an older page is awaited. */
  #olderTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(chatId: number, bridge: TimelineBridge | undefined = window.zelu?.timeline) {
    super(bridge ? NO_TIMELINE : { ...NO_TIMELINE, status: 'error', error: UNAVAILABLE });
    this.#chatId = `${chatId}`;
    this.#bridge = bridge;
    this.#stream = new PageStream({
      listen: (listener) => bridge?.onEvent(listener),
      subscribe: (subscriptionId) => bridge?.subscribe({ subscriptionId, chatId: this.#chatId }),
      unsubscribe: (subscriptionId) => bridge?.unsubscribe(subscriptionId),
      onBatch: (batch, isFirst) => this.#apply(batch, isFirst),
      onLost: (message = STREAM_ENDED) => this.#fail(message),
      steadyMs: Number.POSITIVE_INFINITY,
    });
  }

  open(): void {
    if (this.#isOpen || !this.#bridge) return;
    this.#isOpen = true;
    this.#isUnknown = false;
    window.addEventListener('online', this.#onOnline);
    this.#stream.open();
  }

  /** Keeps the rows. */
  close(): void {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    window.removeEventListener('online', this.#onOnline);
    this.#stream.close();
    this.#change(this.#withoutOlder());
  }

  /** Forgets the rows, too. */
  clear(): void {
    this.close();
    this.#items.clear();
    if (this.#bridge) this.set(NO_TIMELINE);
  }

  readonly retry = (): void => {
    if (!this.#isOpen) return;
    this.#isUnknown = false;
    this.#change({ ...this.#withoutOlder(), status: this.#items.size > 0 ? 'ready' : 'loading', error: undefined });
    this.#stream.reopen();
  };

  /** The rows come on the stream. */
  readonly loadOlder = (): void => {
    const { status, olderBeforeSeq, loadingOlder } = this.getSnapshot();
    if (!this.#isOpen || status !== 'ready' || loadingOlder || olderBeforeSeq === 0) return;
    const timer = setTimeout(() => this.#change(this.#settleOlder()), LOAD_OLDER_TIMEOUT_MS);
    this.#olderTimer = timer;
    this.#change({ loadingOlder: true });
    const fail = () => {
      if (this.#olderTimer === timer) this.#change(this.#settleOlder());
    };
    this.#bridge?.loadOlder({ chatId: this.#chatId }).then(({ ok }) => ok || fail(), fail);
  };

  readonly #onOnline = (): void => {
    if (this.#isUnknown) return;
    this.#stream.worked();
    this.#stream.open();
  };

  #apply({ events, olderBeforeSeq, olderFetchSettled }: TimelineBatch, isFirst: boolean): void {
    if (isFirst) this.#told = new Set();
    let isReady = false;
    let { listeningId } = this.getSnapshot();
    for (const { kind } of events) {
      if (kind?.$case === 'itemChanged' && kind.itemChanged.item) {
        const { item } = kind.itemChanged;
        this.#items.set(item.id, item);
        this.#told.add(item.id);
      }
      if (kind?.$case === 'itemRemoved') this.#items.delete(kind.itemRemoved.id);
      if (kind?.$case !== 'statusChanged') continue;
      const { status, message } = kind.statusChanged;
      listeningId = kind.statusChanged.listeningId || listeningId;
      if (status === TimelineStatus.TIMELINE_STATUS_READY) isReady = true;
      if (status === TimelineStatus.TIMELINE_STATUS_UNAVAILABLE) return this.#stream.lose(message);
      if (status === TimelineStatus.TIMELINE_STATUS_INVALID_LISTENING_ID) {
        this.#isUnknown = true;
        this.#stream.close();
        return this.#fail(message);
      }
    }
    const last = this.getSnapshot();
    const older = olderBeforeSeq ?? last.olderBeforeSeq;
    if (isReady) {
      this.#stream.worked();
      this.#dropUntold(older);
    }
    const isKnown = isReady || last.status === 'ready' || last.status === 'empty';
    this.#change({
      listeningId,
      olderBeforeSeq: older,
      ...((olderFetchSettled || older === 0) && this.#settleOlder()),
      ...(isReady && { error: undefined }),
      ...(isKnown && { status: this.#items.size > 0 ? 'ready' : 'empty' }),
    });
  }

  /** Removes what was deleted while there was no stream. Rows below `olderBeforeSeq` stay: the new stream hasn't told of them yet. */
  #dropUntold(olderBeforeSeq: number): void {
    for (const { id, seq } of this.#items.values()) if (seq >= olderBeforeSeq && !this.#told.has(id)) this.#items.delete(id);
  }

  #fail(message: string): void {
    const isKnown = this.#items.size > 0 || this.getSnapshot().status === 'empty';
    const status = !isKnown || this.#isUnknown ? 'error' : this.#items.size > 0 ? 'ready' : 'empty';
    this.#change({ ...this.#withoutOlder(), status, error: message || UNAVAILABLE });
  }

  #settleOlder() {
    clearTimeout(this.#olderTimer);
    this.#olderTimer = undefined;
    return { loadingOlder: false };
  }

  /** Only a stream knows where older rows begin. */
  #withoutOlder() {
    return { ...this.#settleOlder(), olderBeforeSeq: 0 };
  }

  #change(changes: Partial<Omit<TimelineSnapshot, 'error'>> & { error?: string | undefined }): void {
    const { error, ...last } = { ...this.getSnapshot(), ...changes };
    const items = [...this.#items.values()].toSorted((a, b) => a.sortSeq - b.sortSeq);
    this.set({ ...last, items, ...(error !== undefined && { error }) });
  }
}
