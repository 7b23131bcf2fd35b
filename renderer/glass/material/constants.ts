import type { ColorScheme } from '../../ui/color-scheme.ts';

/** The numbers from which the drawn glass is made. Shaders get them through `glsl`, so that each is written once. */

/** A number as a shader must have it: with a decimal point. */
export const glsl = (value: number, decimals = 12): string => value.toFixed(decimals);

const degrees = (angle: number): number => (angle * Math.PI) / 180;

// The light on an edge

export const AMOUNT = 0.5;
export const SPREAD = degrees(80);
export const CURVATURE = 0.75;
/** The soft light beside the sharp one: weaker, wider and narrower in its angle. */
export const DIFFUSE_AMOUNT_SCALE = 0.15;
export const DIFFUSE_HEIGHT_SCALE = 8;
export const DIFFUSE_SPREAD_SCALE = 0.65;
export const SHARP_BIAS = 1 / AMOUNT - 2;
export const DIFFUSE_BIAS = 1 / (AMOUNT * DIFFUSE_AMOUNT_SCALE) - 2;
export const SHARP_THRESHOLD = Math.cos(SPREAD);
export const DIFFUSE_THRESHOLD = Math.cos(SPREAD * DIFFUSE_SPREAD_SCALE);
/** In pixels. Farther outside the outline there is no light. */
export const MAX_OUTSIDE_DISTANCE = 5;
/** Lit glass keeps so much of each colour beneath, and adds so much light. */
const KEY_FILL_NEUTRAL_SCALE = 0.9118;
export const GLASS_KEY_FILL_OPACITY = 1 - KEY_FILL_NEUTRAL_SCALE;
export const GLASS_KEY_FILL_BIAS = 0.1471;
/** The lightest colour beneath that the light makes no lighter than white. */
export const GLASS_KEY_FILL_KNEE = (1 - GLASS_KEY_FILL_BIAS) / KEY_FILL_NEUTRAL_SCALE;

// The shade around an edge

/** In pixels, out of the outline. */
export const RIM_OFFSET = -0.5;
export const RIM_BIAS = 1 / 0.4 - 2;
export const RIM_THRESHOLD = Math.cos(degrees(106));
export const RIM_DARKENING = 0.25 * (3 - 2 * 0.94);
export const GLASS_RIM = {
  light: { threshold: RIM_THRESHOLD, darkening: RIM_DARKENING },
  dark: { threshold: Math.cos(degrees(75)), darkening: 0.25 * (3 - 2 * 0.6) },
} as const;
export const GLASS_SHADOW_COLOR_ALPHA = 0.3;

// Surfaces

/** In pixels. A surface paints so far beyond its outline on every side. */
export const GLASS_GUTTER = 24;

/** The look of a surface that a page can adjust. Blur and highlight are in pixels, the angle of the light in degrees. */
export interface GlassOpticsValues {
  readonly blur: number;
  readonly saturation: number;
  readonly brightness: number;
  readonly highlightWidth: number;
  readonly highlightOpacity: number;
  readonly lightAngle: number;
  readonly shadowOpacity: number;
}

export interface LiquidGlassOptics extends GlassOpticsValues {
  readonly scheme: ColorScheme;
}

export const OPTICS_RANGES: { readonly [Field in keyof GlassOpticsValues]: readonly [least: number, most: number] } = {
  blur: [0, 40],
  saturation: [0, 3],
  brightness: [0, 2],
  highlightWidth: [0, 6],
  highlightOpacity: [0, 1],
  lightAngle: [-360, 360],
  shadowOpacity: [0, 0.5],
};

/** Blurred so far that no word beneath can be read. How much of a face is the colour of a surface, the style sheet knows. */
export const REGULAR_OPTICS: GlassOpticsValues = {
  blur: 12,
  saturation: 1.8,
  brightness: 1,
  highlightWidth: 1,
  highlightOpacity: 1,
  lightAngle: -90,
  shadowOpacity: 0.04,
};

export const DARK_OPTICS: GlassOpticsValues = { ...REGULAR_OPTICS, saturation: 1.6, brightness: 0.6 };

// The glow of a pressed surface

/** Stronger glows would bleach the words on the glass. */
export const GLASS_GLOW_STRENGTH = 0.5;
export const GLASS_SMALL_GLOW_GAIN = 5 / 3;
export const GLASS_SMALL_GLOW_SATURATION = 1.2;
const BIG_GLOW_CHROMA_COMPENSATION = 0.12;
/** The small glows are less colourful where the big one is colourful already. */
export const glassSmallGlowSaturation = (bigOpacity: number): number =>
  GLASS_SMALL_GLOW_SATURATION / (1 + BIG_GLOW_CHROMA_COMPENSATION * bigOpacity);

// The switch, in points: its track has 63 × 28 of them, whatever its size on the page

export const SWITCH_WIDTH = 63;
export const SWITCH_HEIGHT = 28;
export const KNOB_REST_WIDTH = 37;
export const KNOB_REST_HEIGHT = 24;
export const KNOB_HELD_WIDTH = 58;
export const KNOB_HELD_HEIGHT = 115 / 3;
export const KNOB_CENTER_Y = SWITCH_HEIGHT / 2;
export const KNOB_ENDPOINT_OFF = 20.5;
export const KNOB_ENDPOINT_ON = 42.5;
/** Between the resting knob and the edge of the track. */
export const REST_INSET = (SWITCH_HEIGHT - KNOB_REST_HEIGHT) / 2;
/** A knob that is dragged past an end goes no farther than this. */
export const RUBBER_BOUND = 12;
export const RUBBER_STIFFNESS = 0.55;
/** A drag this long towards the other end turns the switch. */
export const DRAG_THRESHOLD = 25;
/** The colour of the track comes in from the side, as a strip that is opaque at one end and clear at the other. */
export const GRADIENT_WIDTH = 630;
export const GRADIENT_SPAN = 567;
export const GRADIENT_OFF_CENTER = -252;
/** Room around the track for the held knob and its shadow. */
export const TOGGLE_PADDING = { left: 26, right: 26, top: 14, bottom: 26 } as const;

/** Of the knob, in points and radians. */
export interface KnobMaterial {
  readonly innerRefractionAmount: number;
  readonly innerRefractionHeight: number;
  readonly faceOpacity: number;
  readonly faceBlack: number;
  readonly ringShadowOpacity: number;
  readonly ringShadowStrokeWidth: number;
  readonly ringShadowOffset: number;
  readonly ringShadowBlurRadius: number;
  readonly ringShadowMask: number;
  readonly keyFillAmount: number;
  readonly keyFillHeight: number;
  readonly keyFillSpread: number;
  readonly keyFillOffset: number;
  readonly keyFillBias: number;
}

export const MATERIAL_IDENTITY: KnobMaterial = {
  innerRefractionAmount: 0,
  innerRefractionHeight: 0,
  faceOpacity: 0,
  faceBlack: 0,
  ringShadowOpacity: 0,
  ringShadowStrokeWidth: 0,
  ringShadowOffset: 0,
  ringShadowBlurRadius: 1,
  ringShadowMask: 1,
  keyFillAmount: 0.4,
  keyFillHeight: 0,
  keyFillSpread: degrees(75),
  keyFillOffset: 0,
  keyFillBias: -0.3,
};

export const MATERIAL_HELD_LIGHT: KnobMaterial = {
  innerRefractionAmount: -11.5,
  innerRefractionHeight: 6.9,
  faceOpacity: 1,
  faceBlack: 0.1,
  ringShadowOpacity: 0.15,
  ringShadowStrokeWidth: 4,
  ringShadowOffset: 8,
  ringShadowBlurRadius: 3,
  ringShadowMask: 0,
  keyFillAmount: 0.5,
  keyFillHeight: 1,
  keyFillSpread: degrees(120),
  keyFillOffset: -2 / 3,
  keyFillBias: -0.3,
};

export const materialHeldDark = (knobHeight: number): KnobMaterial => ({
  ...MATERIAL_HELD_LIGHT,
  innerRefractionAmount: -0.15 * knobHeight,
  innerRefractionHeight: 0.1 * knobHeight,
  faceBlack: 0,
  ringShadowOpacity: 0.1,
  keyFillOffset: -1,
});
