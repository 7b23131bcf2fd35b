import { type RefObject, type UIEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CalendarLayout } from '../calendar/geometry.ts';

/** How the home page finds its form, and how its one scroller keeps its place. */

const INLINE_RAIL_MAX_WIDTH = 955;
/** Below a day of the usual height, the first rows of the list would be out of sight. */
const LOW_PAGE_MAX_HEIGHT = 800;

/** Where the day's calendar stands: a narrow page has no room for it beside the list, and a low one little above it. */
export function useRailLayout(page: RefObject<HTMLElement | null>): CalendarLayout {
  const [layout, setLayout] = useState<CalendarLayout>('rail');
  useLayoutEffect(() => {
    const element = page.current;
    if (!element || !globalThis.ResizeObserver) return;
    const measure = () => {
      const { offsetWidth: width, offsetHeight: height } = element;
      const isInline = width > 0 && width <= INLINE_RAIL_MAX_WIDTH;
      setLayout(isInline ? (height <= LOW_PAGE_MAX_HEIGHT ? 'low' : 'inline') : 'rail');
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [page]);
  return layout;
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
