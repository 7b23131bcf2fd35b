import * as v from 'valibot';
import {
  FIRST_FLOATING_WINDOW_GROWTH,
  FLOATING_WINDOW_HIT_REGION_MAX_RECTS,
  FLOATING_WINDOW_SHADOW_PADDING,
  FLOATING_WINDOW_VIEWPORT,
  type FloatingWindowGrowth,
} from '../../common/pill.ts';
import type { Display, Point, Rectangle } from '../../platform/desktop/api.ts';

/** Where the pill's window stands, and which parts of it a page may name. */

/** The gaps between the window and the edges of the work area. The pill itself keeps a further distance, which its shadow needs. */
const FLOATING_WINDOW_RIGHT_MARGIN = 16;
const FLOATING_WINDOW_TOP_MARGIN = 96;

const place = v.pipe(v.number(), v.finite(), v.minValue(0));
const length = v.pipe(v.number(), v.finite(), v.gtValue(0));

/** A rectangle within the window. */
export const FloatingWindowRect = v.pipe(
  v.object({ x: place, y: place, width: length, height: length, cornerRadius: v.optional(place), needsRoom: v.optional(v.boolean()) }),
  v.check(({ x, width }) => x + width <= FLOATING_WINDOW_VIEWPORT.width),
  v.check(({ y, height }) => y + height <= FLOATING_WINDOW_VIEWPORT.height),
);

export const FloatingWindowHitRegion = v.pipe(v.array(FloatingWindowRect), v.maxLength(FLOATING_WINDOW_HIT_REGION_MAX_RECTS));

export function floatingWindowPosition({ workArea }: Pick<Display, 'workArea'>): Point {
  const { x, y, width } = workArea;
  return {
    x: Math.round(x + width - FLOATING_WINDOW_VIEWPORT.width - FLOATING_WINDOW_RIGHT_MARGIN),
    y: Math.round(y + FLOATING_WINDOW_TOP_MARGIN),
  };
}

/** Whether some of the pill can be seen on a display. */
export const isOnDisplay = (pill: Rectangle, { bounds }: Pick<Display, 'bounds'>): boolean =>
  pill.x < bounds.x + bounds.width &&
  pill.x + pill.width > bounds.x &&
  pill.y < bounds.y + bounds.height &&
  pill.y + pill.height > bounds.y;

/** The corner of the pill that stays where it is while the pill grows. */
export const heldCorner = ({ x, y, width, height }: Rectangle, { up, right }: FloatingWindowGrowth): Point => ({
  x: right ? x : x + width,
  y: up ? y + height : y,
});

/** Where the window puts its pill at the place of a new one, wherever the page draws it. */
export function firstPlaceOf(pill: Rectangle, display: Pick<Display, 'workArea'>): Point {
  const window = floatingWindowPosition(display);
  const corner = heldCorner(pill, FIRST_FLOATING_WINDOW_GROWTH);
  const { width } = FLOATING_WINDOW_VIEWPORT;
  const padding = FLOATING_WINDOW_SHADOW_PADDING;
  return { x: window.x + width - padding - corner.x, y: window.y + padding - corner.y };
}

/** Which way the pill is to grow from where it is on the screen. It turns only once the whole of it is past the middle. */
export function growthAt(pill: Rectangle, { workArea }: Pick<Display, 'workArea'>, present: FloatingWindowGrowth): FloatingWindowGrowth {
  const { x, y } = heldCorner(pill, present);
  return { up: y > workArea.y + workArea.height / 2, right: x < workArea.x + workArea.width / 2 };
}

/** A part of the window, from the corner of the screen. */
export const onScreen = (part: Rectangle, window: Point): Rectangle => ({ ...part, x: window.x + part.x, y: window.y + part.y });
