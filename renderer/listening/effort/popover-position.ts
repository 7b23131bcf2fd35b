/*
 * Places the popover by its distances from the bottom and left edges of the window.
 * `popoverPosition` is plain arithmetic; the hook measures the elements, calls it on mounting and
 * at each resize, and keeps the result in state.
 */
import { type RefObject, useLayoutEffect, useState } from 'react';

const POPOVER_GAP_FROM_TRIGGER_PX = 8;
const PILL_LEADING_INSET_PX = 4;
const VIEWPORT_PADDING_PX = 12;
const DEFAULT_POPOVER_WIDTH_PX = 300;

export interface PopoverPosition {
  readonly bottom: number;
  readonly left: number;
}

/** Above the button, and within the window. */
export function popoverPosition(trigger: Pick<DOMRect, 'top' | 'left'>, popoverWidth: number, viewport: { width: number; height: number }) {
  // A window 200 wide with a popover of 300 would give -112, so the padding of 12 wins. A width of
  // 0 counts as 300.
  const rightmost = Math.max(VIEWPORT_PADDING_PX, viewport.width - (popoverWidth || DEFAULT_POPOVER_WIDTH_PX) - VIEWPORT_PADDING_PX);
  return {
    bottom: viewport.height - trigger.top + POPOVER_GAP_FROM_TRIGGER_PX,
    left: Math.min(Math.max(trigger.left - PILL_LEADING_INSET_PX, VIEWPORT_PADDING_PX), rightmost),
  };
}

/** Follows the size of the window while the popover is mounted. */
export function usePopoverPosition(
  mounted: boolean,
  trigger: RefObject<HTMLElement | null>,
  popover: RefObject<HTMLElement | null>,
): PopoverPosition | undefined {
  const [position, setPosition] = useState<PopoverPosition>();
  // A layout effect measures and places before the browser paints, so no frame shows the popover
  // unplaced.
  useLayoutEffect(() => {
    if (!mounted) return;
    const place = () => {
      if (!trigger.current) return;
      const viewport = { width: window.innerWidth, height: window.innerHeight };
      setPosition(popoverPosition(trigger.current.getBoundingClientRect(), popover.current?.offsetWidth ?? 0, viewport));
    };
    place();
    window.addEventListener('resize', place);
    return () => window.removeEventListener('resize', place);
  }, [mounted, trigger, popover]);
  // The state outlives closing, so the old position is held back here.
  return mounted ? position : undefined;
}
