import { packValue, unpackValue } from '../../common/clone.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { Logger } from '../../common/logger.ts';
import type { PageDocument } from './api.ts';
import type { ByteRoad } from './byte-road.ts';
import type { ChannelMessage } from './page/protocol.ts';
import type { LoadedDocument } from './page-document.ts';

export type RequestHandler = (payload: never, sender: PageDocument) => unknown;

/** Answers the requests of all pages and pushes to them. */
export class Messaging {
  readonly #bytes: ByteRoad;
  readonly #logger: Logger;
  readonly #handlers = new Map<string, RequestHandler>();

  constructor(bytes: ByteRoad, logger: Logger) {
    this.#bytes = bytes;
    this.#logger = logger;
  }

  /** Registers the one handler of a channel, for requests and notices alike. What it throws reaches the page as a refusal. */
  handle(channel: string, handler: RequestHandler): Disposer {
    if (this.#handlers.has(channel)) throw new Error(`"${channel}" has a handler already`);
    this.#handlers.set(channel, handler);
    return () => void this.#handlers.delete(channel);
  }

  /** Pushes one value to some documents, encoding it once. */
  push(documents: Iterable<LoadedDocument>, channel: string, value?: unknown): void {
    const large: Uint8Array[] = [];
    const payload = packValue(value, (bytes) => large.push(bytes) - 1);
    for (const document of documents) document.send({ type: 'push', channel, payload, tokens: this.#offer(document, large) });
  }

  async receive(document: LoadedDocument, message: ChannelMessage): Promise<void> {
    const handler = this.#handlers.get(message.channel);
    if (message.type === 'notice') {
      try {
        await handler?.(unpackValue(message.payload) as never, document);
      } catch (failure) {
        this.#logger.warn(`The notice "${message.channel}" failed:`, failure);
      }
      return;
    }
    const { id } = message;
    try {
      if (!handler) throw new Error(`Nothing answers "${message.channel}"`);
      const uploads = message.sizes.length > 0 ? await this.#collect(document, id, message.sizes) : [];
      const answer = await handler(unpackValue(message.payload, uploads) as never, document);
      const large: Uint8Array[] = [];
      const payload = packValue(answer, (bytes) => large.push(bytes) - 1);
      document.send({ type: 'answer', id, payload, tokens: this.#offer(document, large) });
    } catch (failure) {
      document.send({ type: 'refusal', id, message: failure instanceof Error ? failure.message : String(failure) });
    }
  }

  #offer(document: LoadedDocument, large: readonly Uint8Array[]): string[] {
    return large.map((bytes) => {
      const { token, withdraw } = this.#bytes.offer(bytes);
      document.onEnd(withdraw);
      return token;
    });
  }

  async #collect(document: LoadedDocument, id: number, sizes: readonly number[]): Promise<Uint8Array[]> {
    const expected = sizes.map((size) => this.#bytes.expect(size));
    const stops = expected.map(({ withdraw }) => document.onEnd(withdraw));
    document.send({ type: 'collect', id, tokens: expected.map(({ token }) => token) });
    try {
      return await Promise.all(expected.map(({ bytes }) => bytes));
    } finally {
      for (const stop of stops) stop();
    }
  }
}
