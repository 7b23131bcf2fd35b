import type { HomeContext } from '../../workspace/ask-zelu.ts';

const SIZE = 420;
const SIDE_MARGIN = 16;
/** The window's own bar stays free. */
const TOP_MARGIN = 48;
const GAP = 8;

/** Above the item that the chat is about, or in the middle of the window. */
export function popoverPlace(anchor: HomeContext['anchor'], viewport: { readonly width: number; readonly height: number }) {
  const width = Math.min(SIZE, viewport.width - 2 * SIDE_MARGIN);
  const height = Math.min(SIZE, viewport.height - TOP_MARGIN - SIDE_MARGIN);
  const wanted = anchor ?? { left: (viewport.width - width) / 2, top: (viewport.height + height) / 2 };
  return {
    width,
    height,
    left: Math.max(SIDE_MARGIN, Math.min(wanted.left, viewport.width - width - SIDE_MARGIN)),
    top: Math.max(TOP_MARGIN, Math.min(wanted.top - height - GAP, viewport.height - height - SIDE_MARGIN)),
  };
}
