import { type RefObject, useLayoutEffect, useState } from 'react';
import { useStore } from '../../store.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { FeedScroller } from './feed-scroller.ts';

export interface ChatFeedFocusOptions {
  readonly sendInFlight?: boolean;
  readonly onLiveEdgeChange?: ((atLiveEdge: boolean) => void) | undefined;
}

/** Scrolls the feed for as long as it is there. `scrollSignature` changes with everything that can change its height. */
export function useChatFeedFocus(
  feedRef: RefObject<HTMLElement | null>,
  messages: readonly ChatMessageVM[],
  scrollSignature: string,
  { sendInFlight = false, onLiveEdgeChange }: ChatFeedFocusOptions = {},
) {
  const [scroller] = useState(() => new FeedScroller(feedRef));
  const view = useStore(scroller.view);
  useLayoutEffect(() => scroller.committed(onLiveEdgeChange));
  useLayoutEffect(() => scroller.attach(), [scroller]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the signature stands for the messages
  useLayoutEffect(() => {
    scroller.settle({ keys: messages.map(({ key }) => key), newest: messages.at(-1), sendInFlight });
  }, [scroller, scrollSignature, sendInFlight]);
  const { onScroll, onWheel, scrollToBottom, scrollToMessage } = scroller;
  return { ...view, onScroll, onWheel, scrollToBottom, scrollToMessage };
}
