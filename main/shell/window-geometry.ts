import { clamp } from '../../common/clamp.ts';
import { fitToScreen, TITLE_BAR_HEIGHT } from '../../common/entry-window.ts';
import { MIN_SHELL_WIDTH } from '../../common/shell-width.ts';
import type { Display, Point, Rectangle, Size } from '../../platform/desktop/api.ts';
import { sameSize } from '../../platform/desktop/rectangles.ts';

/** Where a main window fits on the screen: plain functions over rectangles. */

/** The smallest size of the main window, where the screen has room for it. */
const MINIMUM_WINDOW_SIZE: Size = { width: MIN_SHELL_WIDTH, height: 600 };
const DEFAULT_WORKSPACE_SIZE: Size = { width: 1280, height: 840 };
/** The height of the page's top bar, by which the window is moved: it must stay in reach. */
const TOP_BAR_HEIGHT = 48;
/** How much of the screen a window takes that would be too large for it. */
const SMALL_SCREEN_FILL = 0.9;

/** The smallest size that the main window may take: it must fit on every display that it can be moved to. */
export const minimumWindowSize = (displays: readonly Display[]): Size =>
  displays.reduce<Size>((size, { workArea }) => fitToScreen(size, workArea), MINIMUM_WINDOW_SIZE);

function fitToWorkArea({ width, height }: Size, area: Size): Size {
  const fits = width <= area.width && height <= area.height;
  const scale = fits ? 1 : Math.min((area.width * SMALL_SCREEN_FILL) / width, (area.height * SMALL_SCREEN_FILL) / height);
  const minimum = fitToScreen(MINIMUM_WINDOW_SIZE, area);
  return {
    width: Math.max(minimum.width, Math.round(width * scale)),
    height: Math.max(minimum.height, Math.round(height * scale)),
  };
}

function keepTitleBarVisible(bounds: Rectangle, area: Rectangle): Rectangle {
  return {
    ...bounds,
    x: clamp(bounds.x, area.x, area.x + area.width - bounds.width),
    y: clamp(bounds.y, area.y, area.y + area.height - TOP_BAR_HEIGHT),
  };
}

/** Brings all of a window onto the screen. */
const moveIntoWorkArea = (bounds: Rectangle, area: Rectangle): Rectangle => ({
  ...bounds,
  x: clamp(bounds.x, area.x, area.x + area.width - bounds.width),
  y: clamp(bounds.y, area.y, area.y + area.height - TITLE_BAR_HEIGHT - bounds.height),
});

/** An entry size around the middle of these bounds, or as much of it as the screen has room for. */
export function entryBoundsAround({ x, y, width, height }: Rectangle, wished: Size, area: Rectangle): Rectangle {
  const size = fitToScreen(wished, area);
  const corner = { x: Math.round(x + (width - size.width) / 2), y: Math.round(y + (height - size.height) / 2) };
  return moveIntoWorkArea({ ...corner, ...size }, area);
}

/** Where a workspace goes whose screen has changed: it stays where it is, or moves and shrinks into what is left. */
export function keepInWorkArea(bounds: Rectangle, area: Rectangle): Rectangle {
  const isWhole = overlap(bounds, area) === bounds.width * bounds.height;
  return isWhole ? bounds : moveIntoWorkArea({ ...bounds, ...fitToWorkArea(bounds, area) }, area);
}

function centerInWorkArea({ width, height }: Size, area: Rectangle): Rectangle {
  const x = area.x + Math.round((area.width - width) / 2);
  // A window is lower only where it needs all of the screen.
  const y = height < MINIMUM_WINDOW_SIZE.height ? area.y : area.y + Math.round((area.height - height) / 2);
  return keepTitleBarVisible({ x, y, width, height }, area);
}

export function defaultWorkspaceBounds({ workArea }: Display): Rectangle {
  return centerInWorkArea(fitToWorkArea(DEFAULT_WORKSPACE_SIZE, workArea), workArea);
}

/** The workspace's bounds, and the display that held them. */
export interface SavedWindowPlacement {
  readonly bounds: Rectangle;
  readonly displayId: number;
}

/** The saved place, as far as it is still on a screen. A window whose display has gone comes up in the middle of the primary one. */
export function restoreWorkspaceBounds(
  { bounds, displayId }: SavedWindowPlacement,
  displays: readonly Display[],
  primaryDisplay: Display,
): Rectangle {
  const display = displays.find(({ id }) => id === displayId);
  const { workArea } = display ?? primaryDisplay;
  const size = fitToWorkArea(bounds, workArea);
  if (!display) return centerInWorkArea(size, workArea);
  const place = sameSize(size, bounds) ? keepTitleBarVisible : moveIntoWorkArea;
  return place({ x: bounds.x, y: bounds.y, ...size }, workArea);
}

/** How far a point is from a rectangle; 0 inside it. */
function distance({ x, y }: Point, area: Rectangle): number {
  return Math.hypot(x - clamp(x, area.x, area.x + area.width), y - clamp(y, area.y, area.y + area.height));
}

function overlap(one: Rectangle, other: Rectangle): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return Math.max(0, width) * Math.max(0, height);
}

const best = (displays: readonly Display[], fallback: Display, rate: (display: Display) => number) =>
  displays.reduce((found, display) => (rate(display) > rate(found) ? display : found), displays[0] ?? fallback);

interface Displays {
  readonly displays: readonly Display[];
  readonly primaryDisplay: Display;
}

export const displayNearest = (point: Point, { displays, primaryDisplay }: Displays): Display =>
  best(displays, primaryDisplay, ({ bounds }) => -distance(point, bounds));

/** The display that holds most of the rectangle, or else is nearest to it. */
export function displayMatching(bounds: Rectangle, all: Displays): Display {
  const middle = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 };
  const found = best(all.displays, all.primaryDisplay, (display) => overlap(bounds, display.bounds));
  return overlap(bounds, found.bounds) > 0 ? found : displayNearest(middle, all);
}
