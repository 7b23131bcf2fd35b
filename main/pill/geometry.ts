import * as v from 'valibot';
import { FLOATING_WINDOW_HIT_REGION_MAX_RECTS, FLOATING_WINDOW_VIEWPORT } from '../../common/pill.ts';
import type { Display, Point, Rectangle } from '../../platform/desktop/api.ts';
import { clamp } from '../shell/window-geometry.ts';

/** Where the pill's window stands, and which parts of it a page may name. */

/** The gaps between the window and the edges of the work area. The pill itself keeps a further distance, which its shadow needs. */
const FLOATING_WINDOW_RIGHT_MARGIN = 16;
const FLOATING_WINDOW_TOP_MARGIN = 96;
/** So far, menus and the close button reach beyond the pill's left edge. */
const LEFT_REACH = 20;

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

/** Where the window has room for these parts on its display: as near as can be to where the user has put it. */
export function placeWithRoom(
  window: Point,
  parts: readonly Rectangle[],
  displays: readonly Pick<Display, 'bounds' | 'workArea'>[],
): Point {
  const display = displays.find((display) => parts.some((part) => isOnDisplay(onScreen(part, window), [display])));
  if (!display) return window;
  const { x, y, width, height } = display.workArea;
  const left = Math.min(...parts.map((part) => part.x)) - LEFT_REACH;
  const top = Math.min(...parts.map((part) => part.y));
  const right = Math.max(...parts.map((part) => part.x + part.width));
  const bottom = Math.max(...parts.map((part) => part.y + part.height));
  return {
    x: clamp(window.x, x - left, x + width - right),
    y: clamp(window.y, y - top, y + height - bottom),
  };
}

/** A part of the window, from the corner of the screen. */
export const onScreen = (part: Rectangle, window: Point): Rectangle => ({ ...part, x: window.x + part.x, y: window.y + part.y });
