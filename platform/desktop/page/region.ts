/** Where the part of the screen lies that the user chooses, and how dragging changes it. */

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Region extends Point {
  readonly width: number;
  readonly height: number;
}

/** The edges that a drag moves, by their first letters: "ne" is the upper right corner. */
export const GRIPS = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const;
export type Grip = (typeof GRIPS)[number];

const clamp = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high);

/** What lies between two points, within the screen. */
export function regionBetween(from: Point, to: Point, screen: Region): Region {
  const [left, right] = [from.x, to.x].map((x) => clamp(x, 0, screen.width)).sort((a, b) => a - b) as [number, number];
  const [top, bottom] = [from.y, to.y].map((y) => clamp(y, 0, screen.height)).sort((a, b) => a - b) as [number, number];
  return { x: left, y: top, width: right - left, height: bottom - top };
}

export function moveRegion(region: Region, { x, y }: Point, screen: Region): Region {
  const [right, bottom] = [screen.width - region.width, screen.height - region.height];
  return { ...region, x: clamp(region.x + x, 0, right), y: clamp(region.y + y, 0, bottom) };
}

/** An edge that is dragged past the one across from it takes its place. */
export function resizeRegion({ x, y, width, height }: Region, grip: Grip, by: Point, screen: Region): Region {
  const from = { x: x + (grip.includes('w') ? by.x : 0), y: y + (grip.includes('n') ? by.y : 0) };
  const to = { x: x + width + (grip.includes('e') ? by.x : 0), y: y + height + (grip.includes('s') ? by.y : 0) };
  return regionBetween(from, to, screen);
}

/** The same place in a picture that has so many pixels for each one of the page. */
export function scaleRegion({ x, y, width, height }: Region, scale: number): Region {
  const [left, top] = [Math.round(x * scale), Math.round(y * scale)];
  return { x: left, y: top, width: Math.round((x + width) * scale) - left, height: Math.round((y + height) * scale) - top };
}
