/** A page's connection to the main process. The desktop shell gives it to the bridge script. */
export interface PagePort {
  /** Asks the handler of `channel`; a refused request rejects with the handler's own message. */
  request(channel: string, payload?: unknown): Promise<unknown>;
  /** Tells the main process something and expects no answer. */
  notice(channel: string, payload?: unknown): void;
  /** Hears the pushes of one channel, in their order. */
  listen(channel: string, listener: (value: never) => void): () => void;
}
