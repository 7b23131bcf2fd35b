import { type RefObject, useLayoutEffect } from 'react';

/**
 * A panel that lies in the document's body, beside a button in a title bar and over a page that may move under it: the
 * sidebar opens, a side panel comes, the window changes. Nothing tells of all these, so its place is looked up in each frame.
 */

const BOTTOM_MARGIN = 12;

export interface FloatingPlace {
  readonly top: number;
  readonly left: number;
  readonly width: number;
  readonly height: number;
}

type Edges = Pick<DOMRect, 'top' | 'left' | 'width'>;

/** From under the title bar, or the page's own top, to the window's lower edge. */
export function floatingPlace(anchor: Edges, titlebar: Pick<DOMRect, 'bottom'> | undefined, windowHeight: number): FloatingPlace {
  const top = titlebar?.bottom ?? anchor.top;
  return { top, left: anchor.left, width: anchor.width, height: Math.max(0, windowHeight - top - BOTTOM_MARGIN) };
}

export interface FloatingAlignment {
  readonly active: boolean;
  readonly buttonRef: RefObject<Element | null>;
  /** Lies over the page, as wide as it. */
  readonly anchorRef: RefObject<Element | null>;
  /** Is moved to its place. */
  readonly containerRef: RefObject<HTMLElement | null>;
}

export function useFloatingAlignment({ active, buttonRef, anchorRef, containerRef }: FloatingAlignment): void {
  useLayoutEffect(() => {
    if (!active) return;
    let frame = 0;
    let container: HTMLElement | null = null;
    let written = '';
    const align = () => {
      frame = requestAnimationFrame(align);
      const [button, anchor] = [buttonRef.current, anchorRef.current];
      if (container !== containerRef.current) {
        container = containerRef.current;
        written = '';
      }
      if (!button || !anchor || !container) return;
      const titlebar = button.closest('[data-workspace-panel-titlebar="true"]')?.getBoundingClientRect();
      const { top, left, width, height } = floatingPlace(anchor.getBoundingClientRect(), titlebar, window.innerHeight);
      const style = `top: ${top}px; left: ${left}px; width: ${width}px; height: ${height}px`;
      if (style === written) return;
      written = style;
      container.style.cssText = style;
    };
    align();
    return () => cancelAnimationFrame(frame);
  }, [active, buttonRef, anchorRef, containerRef]);
}
