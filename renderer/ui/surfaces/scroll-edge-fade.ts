import type { RefObject } from 'react';
import { useHiddenEdges } from '../hidden-edges.ts';

/**
 * Follows whether a scrolling list hides content above or below. The caller marks the list with
 * `data-fade-top` and `data-fade-bottom`, and its style fades those edges.
 */
export function useScrollEdgeFade<E extends HTMLElement = HTMLDivElement>(
  contentVersion: unknown,
): { ref: RefObject<E | null>; edges: { readonly top: boolean; readonly bottom: boolean }; onScroll(): void } {
  const { ref, edges, onScroll } = useHiddenEdges<E>('y', contentVersion);
  return { ref, edges: { top: edges.start, bottom: edges.end }, onScroll };
}
