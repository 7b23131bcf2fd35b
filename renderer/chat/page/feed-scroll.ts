import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useLatest } from '../../server/query-state.ts';
import type { ChatMessageVM } from '../messages/message.ts';

/** Older messages are asked for so early that they are mostly there when the user arrives. */
const TOP_LOAD_THRESHOLD_PX = 400;
const EDGE_PX = 24;

export interface FeedScrollOptions {
  readonly messages: readonly ChatMessageVM[];
  readonly onLoadOlder: () => void;
  readonly onLiveEdgeChange: (isAtLiveEdge: boolean) => void;
}

/** Stays at the end of the conversation while it grows, unless the user reads further up; then what they read stays in place. */
export function useFeedScroll(feed: RefObject<HTMLElement | null>, options: FeedScrollOptions) {
  const { messages } = options;
  const latest = useLatest(options);
  const isAtEdge = useRef(true);
  const drawn = useRef({ firstKey: '', height: 0, lastSent: '' });

  const settle = useCallback(() => {
    if (feed.current && isAtEdge.current) feed.current.scrollTop = feed.current.scrollHeight;
  }, [feed]);

  const firstKey = messages[0]?.key ?? '';
  const lastSent = messages.findLast(({ role, pending }) => role === 'user' && pending)?.key ?? '';
  useLayoutEffect(() => {
    const element = feed.current;
    if (!element) return;
    // Whoever sends a message wants to see it.
    if (lastSent && lastSent !== drawn.current.lastSent) isAtEdge.current = true;
    const { scrollHeight } = element;
    if (!isAtEdge.current && firstKey !== drawn.current.firstKey) element.scrollTop += scrollHeight - drawn.current.height;
    drawn.current = { firstKey, height: scrollHeight, lastSent };
    settle();
  });

  // The composer grows, pictures come, the window changes.
  useEffect(() => {
    const element = feed.current;
    if (!element) return;
    const observer = new ResizeObserver(settle);
    observer.observe(element);
    for (const child of element.children) observer.observe(child);
    return () => observer.disconnect();
  }, [feed, settle]);

  return useCallback(() => {
    const element = feed.current;
    if (!element) return;
    const { scrollTop, scrollHeight, clientHeight } = element;
    const isAt = scrollHeight - scrollTop - clientHeight <= EDGE_PX;
    if (isAt !== isAtEdge.current) latest.current.onLiveEdgeChange(isAt);
    isAtEdge.current = isAt;
    if (scrollTop <= TOP_LOAD_THRESHOLD_PX) latest.current.onLoadOlder();
  }, [feed, latest]);
}
