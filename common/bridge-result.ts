/** What page requests answer and page streams push. */

/** Success with the request's own fields, or a short lower-case reason word with a text. */
export type BridgeResult<Fields = unknown> = ({ readonly ok: true } & Fields) | BridgeFailure;

export interface BridgeFailure {
  readonly ok: false;
  readonly reason: string;
  readonly message: string;
}

/** One push of a stream that the page has opened under `subscriptionId`. After "completed" and "failed" nothing follows. */
export type StreamPushOf<Item> = (Item & { readonly subscriptionId: string }) | StreamEnd;

/** The form of most streams. */
export type StreamPush<Batch> = StreamPushOf<{ readonly type: 'batch'; readonly batch: Batch }>;

export type StreamEnd =
  | { readonly subscriptionId: string; readonly type: 'completed' }
  | { readonly subscriptionId: string; readonly type: 'failed'; readonly message: string };

export const failure = (reason: string, message: string): BridgeFailure => ({ ok: false, reason, message });
