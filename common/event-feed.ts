import { bytes, enumeration, message, type Of, plain, uint64 } from './messages.ts';
import { call, service, stream } from './service.ts';

/** How the service tells the native runtime what happens to the signed-in account. Pages and main process see none of this. */

export const FeedItemKind = enumeration({
  /** The first item of each line. */
  FEED_ITEM_KIND_OPENED: 0,
  FEED_ITEM_KIND_EVENT: 1,
  FEED_ITEM_KIND_PUSH: 2,
  /** The session has ended, and with it the line. */
  FEED_ITEM_KIND_CLOSED: 3,
});

export const FeedItem = message('FeedItem', {
  kind: plain(1, FeedItemKind),
  /** An `AgentEvent` or a `PushEvent`, which the runtime hands on unread. */
  content: plain(2, bytes),
  seq: plain(3, uint64),
});
export type FeedItem = Of<typeof FeedItem>;

const Nothing = message('Nothing', {});

export const EventFeed = service(1001, 'EventFeed', {
  follow: stream(1, Nothing, FeedItem),
  /** Answers at once, so that the runtime can measure a round trip. */
  echo: call(2, Nothing, Nothing),
});
