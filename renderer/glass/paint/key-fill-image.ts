import { GLASS_GUTTER, type LiquidGlassOptics } from '../material/constants.ts';
import type { GlassGeometry } from '../material/geometry.ts';

/** The picture of the light on the edges of a surface, whoever paints it. */

/** Gets the mask of where the light would make what lies beneath lighter than white. */
export interface HighlightLimitTarget {
  readonly canvas: HTMLCanvasElement;
  onDrawn(): void;
}

export type KeyFillOptics = Pick<LiquidGlassOptics, 'scheme' | 'highlightWidth' | 'highlightOpacity' | 'lightAngle' | 'shadowOpacity'>;

/** The shadow lies so many pixels lower than the surface, and is blurred by so many. */
export const SHADOW_OFFSET = 8;
export const SHADOW_RADIUS = 4;
/** Within the surface, its upper edge throws a ring of shadow. */
export const RING_RADIUS = 5;
export const RING_STROKE = 4;
export const RING_TO_SHADOW_OPACITY = 1.5;

export const MAX_CANVAS_PIXELS = 1_000_000;
const MAX_PIXEL_RATIO = 3;

export interface KeyFillSize {
  /** Of the shape with its gutter, in pixels of the page. */
  readonly extent: readonly [width: number, height: number];
  /** Of the picture. */
  readonly pixels: readonly [width: number, height: number];
}

/** For a screen with so many pixels in each of the page. */
export function keyFillSize({ width, height }: Pick<GlassGeometry, 'width' | 'height'>, deviceScale: number): KeyFillSize {
  const extent = [width + 2 * GLASS_GUTTER, height + 2 * GLASS_GUTTER] as const;
  const wanted = Number.isFinite(deviceScale) ? Math.max(1, deviceScale) : 1;
  const scale = Math.min(wanted, MAX_PIXEL_RATIO, Math.sqrt(MAX_CANVAS_PIXELS / (extent[0] * extent[1])));
  const pixels = (length: number) => Math.max(1, Math.round(length * scale));
  return { extent, pixels: [pixels(extent[0]), pixels(extent[1])] };
}
