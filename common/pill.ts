/**
 * The pill: a small window above all others, of which only a few regions are there for eye and mouse.
 * All lengths are page pixels, from the window's top left corner.
 */

/** The size of the pill's window, which holds the pill in all its forms and with its shadow. */
export const FLOATING_WINDOW_VIEWPORT = { width: 400, height: 514 } as const;

/** The pill's corner stands so far from the window's, which has room for a shadow there. */
export const FLOATING_WINDOW_SHADOW_PADDING = 40;

/** The pill's page is told by these words in its address. */
export const FLOATING_WINDOW_QUERY_PARAM = 'floating';
export const FLOATING_WINDOW_QUERY_VALUE = '1';

export interface FloatingWindowRect {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** A part of the pill that is there for eye and mouse. */
export interface FloatingWindowPart extends FloatingWindowRect {
  /** How round all its corners are; 0 without it. */
  readonly cornerRadius?: number;
  /** Where the work area ends before it, the pill moves. Not for what opens under the pointer, which would be somewhere else then. */
  readonly needsRoom?: boolean;
}

export const FLOATING_WINDOW_HIT_REGION_MAX_RECTS = 8;

/** Which way the pill grows and its menus open: away from the nearest edges of the display. */
export interface FloatingWindowGrowth {
  readonly up: boolean;
  readonly right: boolean;
}

/** A new pill stands in the upper right corner. */
export const FIRST_FLOATING_WINDOW_GROWTH: FloatingWindowGrowth = { up: false, right: false };

/** How the system's own glass is to lie behind the pill. */
export interface FloatingWindowGlassOptions {
  readonly cornerRadius: number;
  readonly animate: boolean;
}

/** What the pill asks the main window to open: an application link, or a place in the workspace. */
export type FloatingWindowTarget = string | object;
