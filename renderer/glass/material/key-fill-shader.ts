import {
  CURVATURE,
  DIFFUSE_BIAS,
  DIFFUSE_HEIGHT_SCALE,
  DIFFUSE_THRESHOLD,
  glsl,
  MAX_OUTSIDE_DISTANCE,
  SHARP_BIAS,
  SHARP_THRESHOLD,
} from './constants.ts';

/** The light on the edges of glass, for shaders that define `sat`, which holds a number between 0 and 1. */

/** The sides that face the light and those that face away from it are lit alike: sharply at the outline, softly within. */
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
}`;

/** How dark a blurred shadow is at a distance from its outline: 1 deep inside, 0 from 2 on. */
export const GLASS_SHADOW_GLSL = `
float glassShadowTail(float value) {
  float x = clamp(value, -2.0, 2.0);
  float square = x * x;
  return (((0.0029544830322265625 * square - 0.034454345703125) * square + 0.168212890625) * square - 0.560546875) * x + 0.5;
}`;
