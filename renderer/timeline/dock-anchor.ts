import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';
import { offsetWithin } from '../ui/offset-within.ts';

/** Where the routines' marks lie, in pixels from the timeline's upper left corner: their left edge, and their middle. */
export interface DockAnchor {
  readonly left: number;
  readonly top: number;
  readonly width: number;
}

const isSame = (a: DockAnchor | null, b: DockAnchor) => a?.left === b.left && a.top === b.top && a.width === b.width;

/**
 * The marks are one element, which lies over the free place in one of two headings: so they can glide from one to the other.
 * It is measured after every drawing, and when the timeline gets another size.
 */
export function useTimelineDockAnchor(timeline: RefObject<HTMLElement | null>, slot: HTMLElement | null): DockAnchor | null {
  const [anchor, setAnchor] = useState<DockAnchor | null>(null);
  const measure = useCallback(() => {
    // The marks have no place any more. What was opened below them keeps the last one while it closes.
    if (!timeline.current || !slot) return;
    const next = placeIn(timeline.current, slot);
    if (!next) return;
    // A new record would draw the timeline again, and each drawing measures.
    setAnchor((last) => (isSame(last, next) ? last : next));
  }, [timeline, slot]);
  useLayoutEffect(measure);
  useLayoutEffect(() => {
    if (!timeline.current) return;
    const observer = new ResizeObserver(measure);
    observer.observe(timeline.current);
    return () => observer.disconnect();
  }, [timeline, measure]);
  return anchor;
}

function placeIn(timeline: HTMLElement, slot: HTMLElement): DockAnchor | undefined {
  const place = offsetWithin(slot, timeline);
  return place ? { left: place.left, top: Math.round(place.top + slot.offsetHeight / 2), width: slot.offsetWidth } : undefined;
}
