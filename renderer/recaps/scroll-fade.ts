import { type RefObject, useLayoutEffect } from 'react';
import { distanceFromBottom } from '../ui/live-edge.ts';

const TOLERANCE_PX = 1;

/**
 * Marks a scrolling list with `data-at-bottom`, by which its style fades the lower edge. `contentKey` is another one
 * whenever the list is another element. A list that is held at its end counts as there while it still moves.
 */
export function useListeningScrollFade(ref: RefObject<HTMLElement | null>, contentKey?: unknown, holdAtLiveEdge = false): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the element.
  useLayoutEffect(() => {
    const list = ref.current;
    if (!list) return;
    const update = () => {
      list.dataset.atBottom = String(holdAtLiveEdge || distanceFromBottom(list) <= TOLERANCE_PX);
    };
    update();
    list.addEventListener('scroll', update, { passive: true });
    const observer = globalThis.ResizeObserver && new ResizeObserver(update);
    for (const watched of [list, list.firstElementChild]) if (watched) observer?.observe(watched);
    return () => {
      list.removeEventListener('scroll', update);
      observer?.disconnect();
    };
  }, [ref, contentKey, holdAtLiveEdge]);
}
