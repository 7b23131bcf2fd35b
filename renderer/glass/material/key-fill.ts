import { clamp } from '../../../common/clamp.ts';
import {
  CURVATURE,
  DIFFUSE_BIAS,
  DIFFUSE_HEIGHT_SCALE,
  DIFFUSE_THRESHOLD,
  GLASS_KEY_FILL_OPACITY,
  MAX_OUTSIDE_DISTANCE,
  RIM_BIAS,
  RIM_DARKENING,
  RIM_OFFSET,
  RIM_THRESHOLD,
  SHARP_BIAS,
  SHARP_THRESHOLD,
} from './constants.ts';

/** The light on the edges of glass, and the shade around them, for the processor. Shaders have the same in `key-fill-shader.ts`. */

/** The factors of the curve by which a blurred edge fades, from the highest power to the lowest. */
export const SHADOW_TAIL = [0.0029544830322265625, -0.034454345703125, 0.168212890625, -0.560546875] as const;

export const sat = (value: number): number => clamp(value, 0, 1);

/** Light from the outline inwards, which fades with the depth. */
export function highlightBand(depth: number, width: number, antialias: number, curvature: number): number {
  const progress = sat(depth / width);
  const profile = (progress < 1 ? 1 - curvature : 0) + curvature * (1 - progress);
  return sat(depth / antialias + 0.5) * profile * sat((width - depth) / antialias + 0.5);
}

/** What of it an edge gets that faces the light so far. */
export function highlightLobe(band: number, alignment: number, threshold: number, bias: number): number {
  const light = band * sat((alignment - threshold) / (1 - threshold));
  return light / (1 + bias * (1 - light));
}

/** The sides that face the light and those that face away from it are lit alike: sharply at the outline, softly within. */
export function sampleGlassKeyFillHighlight(distance: number, alignment: number, antialias: number, width: number): number {
  const depth = -distance;
  const reach = width * DIFFUSE_HEIGHT_SCALE;
  if (width <= 0 || depth < -MAX_OUTSIDE_DISTANCE || depth < -antialias / 2 || depth > reach + antialias / 2) return 0;
  const sharp = highlightBand(depth, width, antialias, CURVATURE);
  const diffuse = highlightBand(depth, reach, antialias, 1);
  return (
    highlightLobe(sharp, alignment, SHARP_THRESHOLD, SHARP_BIAS) +
    highlightLobe(sharp, -alignment, SHARP_THRESHOLD, SHARP_BIAS) +
    highlightLobe(diffuse, alignment, DIFFUSE_THRESHOLD, DIFFUSE_BIAS) +
    highlightLobe(diffuse, -alignment, DIFFUSE_THRESHOLD, DIFFUSE_BIAS)
  );
}

/** The dark line just outside the outline, where it faces to the left or right. */
export function sampleGlassBackgroundRim(
  distance: number,
  horizontalAlignment: number,
  antialias: number,
  threshold: number = RIM_THRESHOLD,
  darkening: number = RIM_DARKENING,
): number {
  const coverage = sat(0.5 - distance / antialias);
  const band = (1 - coverage) * sat(-(distance + RIM_OFFSET) / antialias + 0.5);
  return (
    darkening *
    (highlightLobe(band, horizontalAlignment, threshold, RIM_BIAS) + highlightLobe(band, -horizontalAlignment, threshold, RIM_BIAS))
  );
}

/** How dark a blurred shadow is at a distance from its outline: 1 deep inside, 0 from 2 on. */
export function glassShadowTail(value: number): number {
  const [a, b, c, d] = SHADOW_TAIL;
  const x = clamp(value, -2, 2);
  const square = x * x;
  return (((a * square + b) * square + c) * square + d) * x + 0.5;
}

/** How much of what lies beneath must be kept from becoming lighter than white. */
export function glassHighlightLimitMask(highlight: number): number {
  const opacity = highlight * GLASS_KEY_FILL_OPACITY;
  return sat((highlight - opacity) / Math.max(1 - opacity, 1e-4));
}
