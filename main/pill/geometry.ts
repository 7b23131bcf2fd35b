import * as v from 'valibot';
import { FLOATING_WINDOW_HIT_REGION_MAX_RECTS, FLOATING_WINDOW_VIEWPORT } from '../../common/pill.ts';
import type { Display, Point, Rectangle } from '../../platform/desktop/api.ts';
import { clamp } from '../shell/window-geometry.ts';

/** Where the pill's window stands, and which parts of it a page may name. */

/** The gaps between the window and the edges of the work area. The pill itself keeps a further distance, which its shadow needs. */
const FLOATING_WINDOW_RIGHT_MARGIN = 16;
const FLOATING_WINDOW_TOP_MARGIN = 96;

const place = v.pipe(v.number(), v.finite(), v.minValue(0));
const length = v.pipe(v.number(), v.finite(), v.gtValue(0));

/** A rectangle within the window. */
export const FloatingWindowRect = v.pipe(
  v.object({ x: place, y: place, width: length, height: length, cornerRadius: v.optional(place) }),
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

/** Whether some part of the window can be seen on one of the displays. */
export function isOnDisplay(part: Rectangle, displays: readonly Pick<Display, 'bounds'>[]): boolean {
  return displays.some(
    ({ bounds }) =>
      part.x < bounds.x + bounds.width &&
      part.x + part.width > bounds.x &&
      part.y < bounds.y + bounds.height &&
      part.y + part.height > bounds.y,
  );
}

/** How far something must move to stand whole in an area. */
export const wayInto = (area: Rectangle, { x, y, width, height }: Rectangle): Point => ({
  x: clamp(x, area.x, area.x + area.width - width) - x,
  y: clamp(y, area.y, area.y + area.height - height) - y,
});
