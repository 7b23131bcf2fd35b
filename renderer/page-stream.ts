import type { BridgeResult, StreamPush } from '../common/bridge-result.ts';
import type { Disposer } from '../common/concurrency/disposers.ts';
import { Retry } from '../common/concurrency/retry.ts';
import { getZeluEventHub } from './server/event-hub.ts';

/** At once, then after 1, 2, 4 … 30 seconds. */
const REOPENING_DELAYS_MS: readonly number[] = [0, 1, 2, 4, 8, 16, 30].map((seconds) => seconds * 1000);

/** A stream that lasted so long worked: its loss begins a new row of attempts. One that ends at once doesn't. */
const STEADY_MS = 5000;

export interface PageStreamOptions<Batch> {
  /** Listens to all streams of the kind. Nothing, like the next one: the page runs without it. */
  listen(listener: (push: StreamPush<Batch>) => void): Disposer | undefined;
  subscribe(subscriptionId: string): Promise<BridgeResult> | undefined;
  unsubscribe(subscriptionId: string): Promise<unknown> | undefined;
  /** `isFirst` for the first batch of each new stream, which tells everything anew. */
  onBatch(batch: Batch, isFirst: boolean): void;
  /** The stream is lost, or couldn't be opened. The next attempt is planned. Without a message it ended by itself. */
  onLost(message?: string): void;
  /** After how long a stream counts as one that works. Give `Infinity` to say so yourself, with `worked`. */
  readonly steadyMs?: number;
}

/** Follows a stream of the main process and opens it again, under a new name, whenever it is lost. */
export class PageStream<Batch> {
  readonly #options: PageStreamOptions<Batch>;
  readonly #retry = new Retry(REOPENING_DELAYS_MS);
  #subscriptionId: string | undefined;
  #unlisten: Disposer | undefined;
  #unlistenHub: Disposer | undefined;
  #openedAt = 0;

  constructor(options: PageStreamOptions<Batch>) {
    this.#options = options;
  }

  /** The name of the stream that is open or being opened. */
  get subscriptionId(): string | undefined {
    return this.#subscriptionId;
  }

  /** Opens the stream now, unless it is open. */
  open(): void {
    if (this.#subscriptionId !== undefined) return;
    this.#retry.cancel();
    this.#unlistenHub ??= getZeluEventHub().onReconnected(() => this.open());
    const subscriptionId = crypto.randomUUID();
    const isCurrent = () => this.#subscriptionId === subscriptionId;
    this.#subscriptionId = subscriptionId;
    this.#openedAt = Date.now();
    let isFirst = true;
    // Before the request, as its answer can come after the first batch.
    this.#unlisten = this.#options.listen((push) => {
      if (push.subscriptionId !== subscriptionId || !isCurrent()) return;
      if (push.type !== 'batch') return this.lose(push.type === 'failed' ? push.message : undefined);
      const wasFirst = isFirst;
      isFirst = false;
      this.#options.onBatch(push.batch, wasFirst);
    });
    const lose = (message: string) => {
      if (isCurrent()) this.lose(message);
    };
    const answer = this.#options.subscribe(subscriptionId);
    if (answer)
      answer.then(
        (result) => result.ok || lose(result.message),
        () => lose(''),
      );
    else lose('');
  }

  /** Gives the stream up and opens another one later; for an owner that reads in a batch that this one is of no use. */
  lose(message?: string): void {
    this.#release();
    if (Date.now() - this.#openedAt >= (this.#options.steadyMs ?? STEADY_MS)) this.#retry.reset();
    this.#retry.plan(() => this.open());
    this.#options.onLost(message);
  }

  /** The next loss begins a new row of attempts. */
  worked(): void {
    this.#retry.reset();
  }

  /** Opens another stream in place of this one. */
  reopen(): void {
    this.#release();
    this.open();
  }

  close(): void {
    this.#retry.cancel();
    this.#retry.reset();
    this.#unlistenHub?.();
    this.#unlistenHub = undefined;
    this.#release();
  }

  #release(): void {
    const subscriptionId = this.#subscriptionId;
    this.#subscriptionId = undefined;
    this.#unlisten?.();
    this.#unlisten = undefined;
    if (subscriptionId !== undefined) this.#options.unsubscribe(subscriptionId)?.catch(() => {});
  }
}
