import { type RefObject, type UIEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';

/** How the home page finds its form, and how its one scroller keeps its place. */

const INLINE_RAIL_MAX_WIDTH = 955;

/** Whether the page is too narrow for anything beside the list. */
export function useInlineRail(page: RefObject<HTMLElement | null>): boolean {
  const [isInline, setInline] = useState(false);
  useLayoutEffect(() => {
    const element = page.current;
    if (!element || !globalThis.ResizeObserver) return;
    const measure = () => setInline(element.offsetWidth > 0 && element.offsetWidth <= INLINE_RAIL_MAX_WIDTH);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [page]);
  return isInline;
}

const WHEEL_LINE_HEIGHT = 16;

/** Turns of the wheel above the list move it, too. */
export function useForwardedWheel(page: RefObject<HTMLElement | null>, scroller: HTMLElement | null): void {
  useEffect(() => {
    const element = page.current;
    if (!element || !scroller) return;
    const forward = ({ target, ctrlKey, deltaY, deltaMode }: WheelEvent) => {
      // With the control key, it is the page's size that changes.
      if (ctrlKey || !(target instanceof Node) || scroller.contains(target)) return;
      const unit = { [WheelEvent.DOM_DELTA_LINE]: WHEEL_LINE_HEIGHT, [WheelEvent.DOM_DELTA_PAGE]: scroller.clientHeight }[deltaMode] ?? 1;
      scroller.scrollTop += deltaY * unit;
    };
    element.addEventListener('wheel', forward, { passive: true });
    return () => element.removeEventListener('wheel', forward);
  }, [page, scroller]);
}

/** Keeps the list where the user left it while the page is hidden, and begins another list at its top. */
export function useFeedScroll(scroller: HTMLElement | null, scrollResetId: number) {
  const [isScrolled, setScrolled] = useState(false);
  const offset = useRef(0);
  const isShown = useRef(false);
  const appliedResetId = useRef(scrollResetId);

  useLayoutEffect(() => {
    if (appliedResetId.current === scrollResetId) return;
    appliedResetId.current = scrollResetId;
    offset.current = 0;
    if (scroller) scroller.scrollTop = 0;
  }, [scroller, scrollResetId]);

  useLayoutEffect(() => {
    if (!scroller) return;
    scroller.scrollTop = offset.current;
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, [scroller]);

  const onScroll = ({ target, currentTarget }: UIEvent<HTMLElement>) => {
    // A hidden list stands at its top.
    if (!isShown.current || target !== currentTarget) return;
    offset.current = currentTarget.scrollTop;
    setScrolled(offset.current > 0);
  };
  return { isScrolled, onScroll };
}
