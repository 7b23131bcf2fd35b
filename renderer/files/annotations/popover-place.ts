import { clamp } from '../../../common/clamp.ts';

const POPOVER_GAP_PX = 6;
const LAYER_INSET_PX = 8;

interface Size {
  readonly width: number;
  readonly height: number;
}

export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

export interface Place {
  readonly left: number;
  readonly top: number;
}

/**
 * Where something stands that belongs to a passage: "above" it in its middle, or "below" it at its end. It goes to the other side
 * where there is no room, and never leaves the layer. The box is relative to that layer.
 */
export function placeAtPassage(side: 'above' | 'below', passage: Box | undefined, { width, height }: Size, layer: Size): Place {
  if (!passage) return { left: LAYER_INSET_PX, top: LAYER_INSET_PX };
  const above = passage.top - height - POPOVER_GAP_PX;
  const below = passage.bottom + POPOVER_GAP_PX;
  const fitsAbove = above >= LAYER_INSET_PX;
  const fitsBelow = below + height <= layer.height - LAYER_INSET_PX;
  const isAbove = side === 'above' ? fitsAbove : !fitsBelow;
  const left = side === 'above' ? (passage.left + passage.right - width) / 2 : passage.right - width;
  const within = (value: number, size: number, room: number) =>
    clamp(value, LAYER_INSET_PX, Math.max(LAYER_INSET_PX, room - size - LAYER_INSET_PX));
  return { left: within(left, width, layer.width), top: within(isAbove ? above : below, height, layer.height) };
}
