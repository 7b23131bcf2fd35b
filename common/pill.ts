/** The pill: the small window above all others, as its page and the main process both know it. Lengths are pixels of its page. */

export const FLOATING_WINDOW_VIEWPORT = { width: 400, height: 514 } as const;
export const FLOATING_WINDOW_HIT_REGION_MAX_RECTS = 8;

/** A part of the page, inside the viewport. */
export interface FloatingWindowRect {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** A part that can be seen and pressed. Everything outside these parts shows the window below, and takes no click. */
export interface FloatingWindowPart extends FloatingWindowRect {
  /** Of all four corners, for a shell that cuts the window along its parts. */
  readonly cornerRadius?: number;
}

export interface FloatingWindowGlassOptions {
  readonly cornerRadius: number;
  readonly animate: boolean;
}
