import { clamp } from '../../common/clamp.ts';
import type { Display, Point, WindowPart } from './api.ts';

/** So far, what needs room stays from the edges of the work area. */
const EDGE_DISTANCE = 8;

/** Where a window has room on a display for the parts that need it: as near as can be to where it is to go. */
export function placeWithRoom(window: Point, parts: readonly WindowPart[], { workArea }: Pick<Display, 'workArea'>): Point {
  const needing = parts.filter(({ needsRoom }) => needsRoom);
  if (needing.length === 0) return window;
  const left = Math.min(...needing.map(({ x }) => x)) - EDGE_DISTANCE;
  const top = Math.min(...needing.map(({ y }) => y)) - EDGE_DISTANCE;
  const right = Math.max(...needing.map(({ x, width }) => x + width)) + EDGE_DISTANCE;
  const bottom = Math.max(...needing.map(({ y, height }) => y + height)) + EDGE_DISTANCE;
  const { x, y, width, height } = workArea;
  return { x: clamp(window.x, x - left, x + width - right), y: clamp(window.y, y - top, y + height - bottom) };
}
