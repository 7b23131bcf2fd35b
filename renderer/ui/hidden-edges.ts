import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react';

/** Which ends of a scrolling element hide content, so that its style can fade them out. */
export interface HiddenEdges {
  /** Above, or on the left. */
  readonly start: boolean;
  /** Below, or on the right. */
  readonly end: boolean;
}

const EDGE_TOLERANCE_PX = 1;

export function hiddenEdges(offset: number, visible: number, content: number): HiddenEdges {
  return { start: offset > EDGE_TOLERANCE_PX, end: content - visible - offset > EDGE_TOLERANCE_PX };
}

function measure(element: HTMLElement, axis: 'x' | 'y'): HiddenEdges {
  if (axis === 'y') return hiddenEdges(element.scrollTop, element.clientHeight, element.scrollHeight);
  const { scrollLeft, clientWidth, scrollWidth } = element;
  // From right to left the offset runs from 0 to below it.
  const fromLeft = getComputedStyle(element).direction === 'rtl' ? scrollWidth - clientWidth + scrollLeft : scrollLeft;
  return hiddenEdges(fromLeft, clientWidth, scrollWidth);
}

/** Follows the hidden edges of an element. `contentVersion` is any value that changes when its content does. */
export function useHiddenEdges<E extends HTMLElement>(
  axis: 'x' | 'y',
  contentVersion: unknown,
): { ref: RefObject<E | null>; edges: HiddenEdges; onScroll(): void } {
  const ref = useRef<E>(null);
  const [edges, setEdges] = useState<HiddenEdges>({ start: false, end: false });

  const update = useCallback(() => {
    if (!ref.current) return;
    const next = measure(ref.current, axis);
    setEdges((last) => (last.start === next.start && last.end === next.end ? last : next));
  }, [axis]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: New content may have other sizes.
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    update();
    window.addEventListener('resize', update);
    const observer = globalThis.ResizeObserver && new ResizeObserver(update);
    for (const watched of [element, ...element.children]) observer?.observe(watched);
    return () => {
      window.removeEventListener('resize', update);
      observer?.disconnect();
    };
  }, [update, contentVersion]);

  return { ref, edges, onScroll: update };
}
