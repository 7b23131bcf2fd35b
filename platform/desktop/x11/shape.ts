import type { WindowPart } from '../api.ts';

/** A rectangle as the X server takes it, in physical pixels. */
export type ShapePart = readonly [x: number, y: number, width: number, height: number];

/** The shape of a window that shows these parts. The X server knows only rectangles, so round corners are made of rows. */
export function toShape(parts: readonly WindowPart[], scale: number): ShapePart[] {
  return parts.flatMap(({ x, y, width, height, cornerRadius = 0 }) => {
    const [left = 0, top = 0, right = 0, bottom = 0] = [x, y, x + width, y + height].map((edge) => Math.round(edge * scale));
    const radius = Math.floor(Math.min(cornerRadius * scale, (right - left) / 2, (bottom - top) / 2));
    const middle: ShapePart = [left, top + radius, right - left, bottom - top - 2 * radius];
    const rows = Array.from({ length: radius }, (_, row): ShapePart[] => {
      // How far the circle is from the edge, measured in the middle of the row.
      const inset = Math.round(radius - Math.sqrt(radius ** 2 - (radius - row - 0.5) ** 2));
      return [top + row, bottom - 1 - row].map((y) => [left + inset, y, right - left - 2 * inset, 1]);
    });
    return [middle, ...rows.flat()].filter(([, , width, height]) => width > 0 && height > 0);
  });
}
