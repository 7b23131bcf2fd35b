import * as v from 'valibot';
import { type BridgeResult, failure, type StreamPushOf } from '../../common/bridge-result.ts';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import type { StreamEvent } from '../../common/service.ts';
import type { DesktopWindow, PageDocument } from '../../platform/desktop/api.ts';
import { checked, unavailable } from './answers.ts';
import { subscriptionId } from './payload.ts';

/** The loaded document that a stream belongs to. */
export type StreamOwner = Pick<PageDocument, 'id' | 'onEnd'> & { readonly window: Pick<DesktopWindow, 'push'> };

export interface PageStreamsOptions<Message> {
  /** What a page gets for each message of the native stream, without the stream's name. */
  readonly toPush?: (message: Message) => { readonly type: string };
  /** The schema of a stream's name, for the unsubscribe request here. The feature's own subscribe request takes the same one. */
  readonly name?: v.GenericSchema<unknown, string>;
}

/**
 * The open streams of one kind, each for the document that asked for it under a name of its own.
 * A stream is in the table exactly while it is open; leaving the table cancels its native side.
 */
export class PageStreams<Message> {
  readonly #open = new Map<string, Disposers>();
  readonly #channel: string;
  readonly #origin: string;
  readonly #toPush: (message: Message) => { readonly type: string };
  /** Answers the page's unsubscribe request. An unknown name succeeds, since a stream of that name has ended already. */
  readonly unsubscribe: (payload: unknown, owner: StreamOwner) => BridgeResult;

  /** `channel` takes the pushes of all these streams; `origin` names the feature in reports. */
  constructor(
    channel: string,
    origin: string,
    { toPush = (batch) => ({ type: 'batch', batch }), name = subscriptionId }: PageStreamsOptions<Message> = {},
  ) {
    this.#channel = channel;
    this.#origin = origin;
    this.#toPush = toPush;
    this.unsubscribe = checked(v.object({ subscriptionId: name }), 'invalid subscriptionId', ({ subscriptionId }, owner: StreamOwner) => {
      const key = keyOf(owner, subscriptionId);
      const stream = this.#open.get(key);
      if (stream) this.#close(key, stream);
      return { ok: true };
    });
  }

  /** Opens a native stream for the document. Its first pushes may come before this answer has arrived. */
  subscribe(
    owner: StreamOwner,
    subscriptionId: string,
    subscribe: (callback: (event: StreamEvent<Message>) => void) => Disposer,
  ): BridgeResult<{ subscriptionId: string }> {
    const key = keyOf(owner, subscriptionId);
    if (this.#open.has(key)) return failure('already-subscribed', 'subscriptionId is already active');
    const stream = new Disposers();
    this.#open.set(key, stream);
    const close = () => this.#close(key, stream);
    const push = (record: StreamPushOf<{ type: string }>) => {
      if (this.#open.get(key) !== stream) return;
      try {
        owner.window.push(this.#channel, record);
      } catch {
        close();
      }
    };
    stream.add(owner.onEnd(close));
    try {
      // When the stream has ended meanwhile, this disposer runs at once.
      stream.add(
        subscribe((event) => {
          if (event.type === 'message') return push({ ...this.#toPush(event.value), subscriptionId });
          if (event.type === 'completed') push({ subscriptionId, type: 'completed' });
          else push({ subscriptionId, type: 'failed', message: describeError(event.error) });
          close();
        }),
      );
    } catch (error) {
      close();
      return unavailable(error, this.#origin);
    }
    return { ok: true, subscriptionId };
  }

  /** Closes all streams of the document without telling it. For kinds of stream that a page has only one of. */
  end(owner: StreamOwner): void {
    for (const [key, stream] of [...this.#open]) if (key.startsWith(keyOf(owner, ''))) this.#close(key, stream);
  }

  /** Closes all streams and tells no page. */
  dispose(): void {
    for (const [key, stream] of [...this.#open]) this.#close(key, stream);
  }

  #close(key: string, stream: Disposers): void {
    if (this.#open.get(key) !== stream) return;
    this.#open.delete(key);
    stream.dispose();
  }
}

const keyOf = (owner: StreamOwner, subscriptionId: string) => `${owner.id}:${subscriptionId}`;
