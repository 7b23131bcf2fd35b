import { useVirtualizer } from '@tanstack/react-virtual';
import { type UIEvent, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import type { PageLoad, RecapTranscript } from '../recaps/recap-state.ts';
import { distanceFromBottom, PIN_THRESHOLD_PX } from '../ui/live-edge.ts';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';

/** Older paragraphs are asked for when the user comes so near to the first one. */
const HISTORY_THRESHOLD_PX = 240;
const HISTORY_RETRY_MS = 3000;
const ESTIMATED_ROW_PX = 120;
const OVERSCAN_ROWS = 6;
/** Above the first paragraph, where the list fades out. */
const FADE_PX = 16;

/**
 * Draws only the paragraphs near the view, of which there can be thousands. It opens at the newest one. Whoever stays there
 * is taken along; whoever reads further up keeps their place, also while older ones come in and while the width changes.
 */
export function useVirtualTranscript({ segments, hasMore, loadingMore }: RecapTranscript, onLoadOlder: () => Promise<PageLoad>) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: segments.length,
    getScrollElement: () => scrollerRef.current,
    getItemKey: (index) => segments[index]?.key ?? index,
    estimateSize: () => ESTIMATED_ROW_PX,
    overscan: OVERSCAN_ROWS,
    paddingStart: FADE_PX,
    anchorTo: 'end',
    followOnAppend: 'auto',
    scrollEndThreshold: PIN_THRESHOLD_PX,
  });
  const isOpened = useRef(false);
  useLayoutEffect(() => {
    virtualizer.scrollToEnd();
    isOpened.current = true;
  }, [virtualizer]);

  // The words that are being spoken take their line from the paragraphs, and would cover the newest one. A smaller window takes
  // more than that, so what counts is where the user was before.
  const wasAtEnd = useRef(true);
  useEffect(() => {
    const observer = new ResizeObserver(() => wasAtEnd.current && virtualizer.scrollToEnd());
    if (scrollerRef.current) observer.observe(scrollerRef.current);
    return () => observer.disconnect();
  }, [virtualizer]);

  const firstKey = segments[0]?.key;
  /** The first paragraph when older ones were last asked for: staying there doesn't ask again. */
  const askedAt = useRef<string>(undefined);
  const latestLoad = useRef(() => {});
  const loadOlderNearTop = useCallback(() => {
    const scroller = scrollerRef.current;
    // A hidden list has no height, and seems to stand at its top.
    if (!scroller?.clientHeight || !isOpened.current) return;
    if (scroller.scrollTop > HISTORY_THRESHOLD_PX) {
      askedAt.current = undefined;
      return;
    }
    if (!hasMore || loadingMore || firstKey === askedAt.current) return;
    askedAt.current = firstKey;
    void onLoadOlder().then(({ status }) => {
      if (status === 'loaded') return;
      // Whoever waits at the top can't scroll further up to ask again, and would take this for the beginning.
      setTimeout(() => {
        askedAt.current = undefined;
        latestLoad.current();
      }, HISTORY_RETRY_MS);
    });
  }, [hasMore, loadingMore, firstKey, onLoadOlder]);
  useEffect(() => {
    latestLoad.current = loadOlderNearTop;
    loadOlderNearTop();
  }, [loadOlderNearTop]);

  const onScroll = ({ currentTarget }: UIEvent<Element>) => {
    wasAtEnd.current = distanceFromBottom(currentTarget) <= PIN_THRESHOLD_PX;
    loadOlderNearTop();
  };
  const scrollToBottom = () => virtualizer.scrollToEnd({ behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
  return { scrollerRef, virtualizer, onScroll, awayFromLiveEdge: !virtualizer.isAtEnd(), scrollToBottom };
}
