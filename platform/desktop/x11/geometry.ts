import type { Display, Rectangle, Size } from '../api.ts';
import type { SizeLimits } from '../frame.ts';

/** Arithmetic between the X server's physical pixels and the application's device-independent ones. */

/** What a window manager or a toolkit has put around a window: left, right, top, bottom. */
export type Extents = readonly number[];

export const scaled = ({ x, y, width, height }: Rectangle, factor: number): Rectangle => ({
  x: Math.round(x * factor),
  y: Math.round(y * factor),
  width: Math.round(width * factor),
  height: Math.round(height * factor),
});

/**
 * The bounds that the application knows: the outer corner, with the window manager's title bar, and the size of the
 * window itself. Shadows that a toolkit draws inside its window don't count.
 */
export function toBounds(window: Rectangle, frame: Extents, shadow: Extents, scale: number): Rectangle {
  const [frameLeft = 0, , frameTop = 0] = frame;
  const [left = 0, right = 0, top = 0, bottom = 0] = shadow;
  return scaled(
    {
      x: window.x - frameLeft + left,
      y: window.y - frameTop + top,
      width: window.width - left - right,
      height: window.height - top - bottom,
    },
    1 / scale,
  );
}

/** Where the window itself must stand, so that the application gets these bounds. */
export function fromBounds(bounds: Rectangle, frame: Extents, shadow: Extents, scale: number): Rectangle {
  const [frameLeft = 0, , frameTop = 0] = frame;
  const [left = 0, right = 0, top = 0, bottom = 0] = shadow;
  const { x, y, width, height } = scaled(bounds, scale);
  return { x: x + frameLeft - left, y: y + frameTop - top, width: width + left + right, height: height + top + bottom };
}

const HINT_POSITION = 1 << 2;
const HINT_MINIMUM = 1 << 4;
const HINT_MAXIMUM = 1 << 5;
const HINTS_LENGTH = 18;
/** What Chromium says of a window that has no limits: it stands where the application puts it. The window manager would choose a place. */
const FIRST_HINTS: readonly number[] = [0b10_0000_0100, ...Array<number>(HINTS_LENGTH - 2).fill(0), 10];

/** The size hints with other limits; all else that Chromium has said there, or is yet to say, stays. A fixed window has `size`. */
export function limitedHints(present: readonly number[], limits: SizeLimits, size: Size, shadow: Extents, scale: number): number[] {
  const { minimum, maximum } = limits.isResizable ? limits : { minimum: size, maximum: size };
  // Chromium's first hints may be empty. A window that keeps those appears in a corner of the screen.
  const hints = (present[0] ?? 0) & HINT_POSITION ? present : FIRST_HINTS;
  const words = Array.from({ length: HINTS_LENGTH }, (_, index) => hints[index] ?? 0);
  const limit = (flag: number, at: number, { width, height }: Size) => {
    const limited = width > 0 && height > 0;
    const physical = fromBounds({ x: 0, y: 0, width, height }, [], shadow, scale);
    words[0] = limited ? (words[0] ?? 0) | flag : (words[0] ?? 0) & ~flag;
    words[at] = limited ? physical.width : 0;
    words[at + 1] = limited ? physical.height : 0;
  };
  limit(HINT_MINIMUM, 5, minimum);
  limit(HINT_MAXIMUM, 7, maximum);
  return words;
}

/** The scale of the whole desktop, as the toolkits read it from the X server's resources. */
export function readScale(resources: string): number {
  const dpi = Number(/^Xft\.dpi:\s*([\d.]+)/m.exec(resources)?.[1]);
  return dpi >= 96 ? dpi / 96 : 1;
}

/** A number for an output's name (FNV-1a), so that a display keeps its id over restarts. */
export function displayId(name: string): number {
  let hash = 0x811c9dc5;
  for (const character of name) hash = Math.imul(hash ^ (character.codePointAt(0) ?? 0), 0x01000193);
  return hash >>> 1;
}

/** The X server knows one work area for all displays; a display's own is what it has of that. */
export function toDisplay(name: string, output: Rectangle, workArea: Rectangle, scale: number): Display {
  const x = Math.max(output.x, workArea.x);
  const y = Math.max(output.y, workArea.y);
  const width = Math.min(output.x + output.width, workArea.x + workArea.width) - x;
  const height = Math.min(output.y + output.height, workArea.y + workArea.height) - y;
  const own = width > 0 && height > 0 ? { x, y, width, height } : output;
  return { id: displayId(name), bounds: scaled(output, 1 / scale), workArea: scaled(own, 1 / scale) };
}
