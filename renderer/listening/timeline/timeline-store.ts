import { type TimelineBatch, type TimelineItem, TimelineStatus } from '../../../common/services/timeline.ts';
import { PageStream } from '../../page-stream.ts';
import { Store } from '../../store.ts';

export interface TimelineSnapshot {
  /** "loading" until the service has told all rows of its first read, also when there are some already. */
  readonly status: 'loading' | 'ready' | 'empty' | 'error';
  /** As they are to be shown, the newest last. */
  readonly items: readonly TimelineItem[];
  /** Empty until it is known. */
  readonly listeningId: string;
}

export const NO_TIMELINE: TimelineSnapshot = { status: 'loading', items: [], listeningId: '' };

/** What one listening has brought forth. When the stream is lost, what is known stays, and another stream is opened. */
export class TimelineStore extends Store<TimelineSnapshot> {
  readonly #items = new Map<string, TimelineItem>();
  readonly #stream: PageStream<TimelineBatch>;
  /** The service knows no such listening: asking again would change nothing. */
  #isUnknown = false;

  constructor(chatId: number) {
    super(NO_TIMELINE);
    const timeline = window.zelu?.timeline;
    this.#stream = new PageStream({
      listen: (listener) => timeline?.onEvent(listener),
      subscribe: (subscriptionId) => timeline?.subscribe({ subscriptionId, chatId: `${chatId}` }),
      unsubscribe: (subscriptionId) => timeline?.unsubscribe(subscriptionId),
      onBatch: (batch) => this.#apply(batch),
      onLost: () => this.#fail(),
    });
  }

  open(): void {
    this.#stream.open();
  }

  close(): void {
    this.#stream.close();
  }

  readonly retry = (): void => {
    this.#isUnknown = false;
    this.#stream.close();
    this.#show(this.#items.size > 0 ? 'ready' : 'loading');
    this.#stream.open();
  };

  #apply({ events }: TimelineBatch): void {
    let { status, listeningId } = this.getSnapshot();
    for (const { kind } of events) {
      if (kind?.$case === 'itemChanged' && kind.itemChanged.item) this.#items.set(kind.itemChanged.item.id, kind.itemChanged.item);
      if (kind?.$case === 'itemRemoved') this.#items.delete(kind.itemRemoved.id);
      if (kind?.$case !== 'statusChanged') continue;
      const { statusChanged } = kind;
      listeningId = statusChanged.listeningId || listeningId;
      if (statusChanged.status === TimelineStatus.TIMELINE_STATUS_READY) status = 'ready';
      if (statusChanged.status === TimelineStatus.TIMELINE_STATUS_UNAVAILABLE) return this.#stream.lose(statusChanged.message);
      if (statusChanged.status === TimelineStatus.TIMELINE_STATUS_INVALID_LISTENING_ID) {
        this.#isUnknown = true;
        this.#stream.close();
        return this.#fail();
      }
    }
    this.#show(status, listeningId);
  }

  #fail(): void {
    const isKnown = this.#items.size > 0 || this.getSnapshot().status === 'empty';
    this.#show(isKnown && !this.#isUnknown ? 'ready' : 'error');
  }

  #show(status: TimelineSnapshot['status'], listeningId = this.getSnapshot().listeningId): void {
    const items = [...this.#items.values()].toSorted((a, b) => a.sortSeq - b.sortSeq);
    const isKnown = status === 'ready' || status === 'empty';
    this.set({ status: isKnown ? (items.length > 0 ? 'ready' : 'empty') : status, items, listeningId });
  }
}
