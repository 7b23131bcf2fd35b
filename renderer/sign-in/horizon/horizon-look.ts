/** How the painted horizon looks and moves. "Edge units" are window heights, counted from the bottom. */
export interface HorizonLook {
  /** Top and bottom of the band onto which the picture is stretched, in window heights from the top. */
  readonly start: number;
  readonly depth: number;
  /** Half the width of the soft transition at the wash's edge, in edge units. */
  readonly softness: number;
  /** How far the paint covers the paper, from 0 to 1. */
  readonly strength: number;
  /** Share of the picture's own colour; 0 is a warm grey. */
  readonly chroma: number;
  /** Colour added beyond the picture's own. */
  readonly glaze: number;
  /** Cool tint towards the bottom, from 0 to 1. */
  readonly tint: number;
  /** Length of the brush-in, and the delay before the first sheen pass. */
  readonly revealSeconds: number;
  /** Slant of the strokes, in degrees. */
  readonly tilt: number;
  /** Whether the picture keeps moving after the brush-in. */
  readonly drift: boolean;
  /** Height of the fully painted wash, in edge units. */
  readonly reach: number;
  /** Brushed in from left to right, instead of rising from below. */
  readonly sweep: boolean;
  /** How much the paint's own streaks cut into the edge. */
  readonly edge: number;
  /** Dip of the edge in the middle of the window, in edge units. */
  readonly sag: number;
  /** Strength of the repeating brush pass, from 0 to 1. */
  readonly sheen: number;
  /** Raises the left end of the edge and lowers the right, in edge units. */
  readonly lean: number;
}

const ENTRY_HORIZON: HorizonLook = {
  start: 0.25,
  depth: 1.05,
  softness: 0.25,
  strength: 1,
  chroma: 0.85,
  glaze: 0,
  tint: 0.2,
  revealSeconds: 0,
  tilt: -2,
  drift: false,
  reach: 0.34,
  sweep: false,
  edge: 0.5,
  sag: 0.08,
  sheen: 0,
  lean: 0.1,
};

export const LOGIN_HORIZON: HorizonLook = { ...ENTRY_HORIZON, revealSeconds: 1.2, sweep: true, drift: true, sheen: 0.6 };
