import { type RefObject, useLayoutEffect, useState } from 'react';
import { calendarBlockAnchor, type Rect, visibleCalendarBlock } from './geometry.ts';

export function rectOf(element: Element | null): Rect | null {
  if (!element) return null;
  const { top, bottom, left, right } = element.getBoundingClientRect();
  return { top, bottom, left, right };
}

/** Where things are in the window. */
export interface BlockPlace {
  readonly block: Rect;
  /** The part of the block that menu and hint hold on to. */
  readonly anchor: Rect;
  readonly card: Rect;
  /** What limits the hint: the hours in sight, or the card for what stands above them. */
  readonly hours: Rect;
}

interface Followed {
  readonly block: RefObject<Element | null>;
  readonly card: Element | null;
  /** Absent for blocks that don't stand among the hours. */
  readonly hours: Element | null;
  readonly pointerY: RefObject<number | null>;
  readonly hasMenuOpen: boolean;
  readonly hasHint: boolean;
}

/** Follows a block for as long as something hangs on it. */
export function useBlockPlace({ block, card, hours, pointerY, hasMenuOpen, hasHint }: Followed): BlockPlace | null {
  const [place, setPlace] = useState<BlockPlace | null>(null);
  useLayoutEffect(() => {
    if (!hasMenuOpen && !hasHint) return setPlace(null);
    const measure = () => {
      const [shown, around, viewport] = [rectOf(block.current), rectOf(card), rectOf(hours)];
      if (!shown || !around) return setPlace(null);
      const anchor = calendarBlockAnchor(visibleCalendarBlock(shown, viewport), pointerY.current);
      setPlace({ block: shown, anchor, card: around, hours: viewport ?? around });
    };
    measure();
    // The page scrolls as well as the hours.
    window.addEventListener('scroll', measure, { capture: true, passive: true });
    window.addEventListener('resize', measure);
    return () => {
      window.removeEventListener('scroll', measure, { capture: true });
      window.removeEventListener('resize', measure);
    };
  }, [block, card, hours, pointerY, hasMenuOpen, hasHint]);
  return place;
}
