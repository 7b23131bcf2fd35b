import {
  CURVATURE,
  DIFFUSE_BIAS,
  DIFFUSE_HEIGHT_SCALE,
  DIFFUSE_THRESHOLD,
  GLASS_KEY_FILL_OPACITY,
  glsl,
  MAX_OUTSIDE_DISTANCE,
  RIM_BIAS,
  RIM_OFFSET,
  SHARP_BIAS,
  SHARP_THRESHOLD,
} from './constants.ts';
import { SHADOW_TAIL } from './key-fill.ts';

/**
 * The light on the edges of glass, for shaders that define `sat`, which holds a number between 0 and 1.
 * `key-fill.ts` says what each function is for.
 */

export const GLASS_KEY_FILL_HIGHLIGHT_GLSL = `
float highlightBand(float depth, float width, float antialias, float curvature) {
  float progress = sat(depth / width);
  float profile = (progress < 1.0 ? 1.0 - curvature : 0.0) + curvature * (1.0 - progress);
  return sat(depth / antialias + 0.5) * profile * sat((width - depth) / antialias + 0.5);
}

float highlightLobe(float band, float alignment, float threshold, float bias) {
  float light = band * sat((alignment - threshold) / (1.0 - threshold));
  return light / (1.0 + bias * (1.0 - light));
}

float sampleGlassKeyFillHighlight(float outside, float alignment, float antialias, float width) {
  float depth = -outside;
  float reach = width * ${glsl(DIFFUSE_HEIGHT_SCALE, 1)};
  if (width <= 0.0 || depth < -${glsl(MAX_OUTSIDE_DISTANCE, 1)} || depth < -antialias / 2.0 || depth > reach + antialias / 2.0) return 0.0;
  float sharp = highlightBand(depth, width, antialias, ${glsl(CURVATURE, 2)});
  float diffuse = highlightBand(depth, reach, antialias, 1.0);
  return highlightLobe(sharp, alignment, ${glsl(SHARP_THRESHOLD)}, ${glsl(SHARP_BIAS)})
    + highlightLobe(sharp, -alignment, ${glsl(SHARP_THRESHOLD)}, ${glsl(SHARP_BIAS)})
    + highlightLobe(diffuse, alignment, ${glsl(DIFFUSE_THRESHOLD)}, ${glsl(DIFFUSE_BIAS)})
    + highlightLobe(diffuse, -alignment, ${glsl(DIFFUSE_THRESHOLD)}, ${glsl(DIFFUSE_BIAS)});
}

// rim: its threshold and its darkening
float sampleGlassBackgroundRim(float outside, float alignment, float antialias, vec2 rim) {
  float coverage = sat(0.5 - outside / antialias);
  float band = (1.0 - coverage) * sat(-(outside + ${glsl(RIM_OFFSET, 1)}) / antialias + 0.5);
  return rim.y * (highlightLobe(band, alignment, rim.x, ${glsl(RIM_BIAS)}) + highlightLobe(band, -alignment, rim.x, ${glsl(RIM_BIAS)}));
}`;

export const GLASS_HIGHLIGHT_LIMIT_GLSL = `
float highlightLimitMask(float highlight) {
  float opacity = highlight * ${glsl(GLASS_KEY_FILL_OPACITY, 6)};
  return sat((highlight - opacity) / max(1.0 - opacity, 0.0001));
}`;

const [A, B, C, D] = SHADOW_TAIL;

export const GLASS_SHADOW_GLSL = `
float glassShadowTail(float value) {
  float x = clamp(value, -2.0, 2.0);
  float square = x * x;
  return (((${A} * square + ${B}) * square + ${C}) * square + ${D}) * x + 0.5;
}`;
