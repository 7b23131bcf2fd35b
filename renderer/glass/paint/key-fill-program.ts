import { GLASS_KEY_FILL_BIAS, GLASS_KEY_FILL_OPACITY, GLASS_SHADOW_COLOR_ALPHA, glsl } from '../material/constants.ts';
import { FRAGMENT_HEAD_GLSL } from '../material/fullscreen-shader.ts';
import { GLASS_HIGHLIGHT_LIMIT_GLSL, GLASS_KEY_FILL_HIGHLIGHT_GLSL, GLASS_SHADOW_GLSL } from '../material/key-fill-shader.ts';
import { RING_RADIUS, RING_STROKE, RING_TO_SHADOW_OPACITY, SHADOW_OFFSET, SHADOW_RADIUS } from './key-fill-image.ts';

/** Paints a pixel as `drawLiquidGlassButton` does, also of a surface that is stretched. */
export const KEY_FILL_SHADER = `${FRAGMENT_HEAD_GLSL}
uniform sampler2D uDistance; // distance from the outline and the way out, at the points of a grid
uniform vec2 uGrid; // its columns and rows
uniform float uStep;
uniform vec2 uExtent; // the shape with its gutter, in pixels of the page
uniform vec2 uPixels; // the same in those of the picture
uniform float uGutter;
uniform vec4 uOptics; // width and opacity of the highlight, angle of the light, opacity of the shadow
uniform vec2 uRim;
uniform vec4 uFlex; // scale, then move
uniform vec2 uCenter;
uniform float uPass; // 0: the light, 1: the mask that keeps it from becoming lighter than white
${GLASS_KEY_FILL_HIGHLIGHT_GLSL}
${GLASS_HIGHLIGHT_LIMIT_GLSL}
${GLASS_SHADOW_GLSL}

vec3 sampleAt(int column, int row) { return texelFetch(uDistance, ivec2(column, row), 0).xyz; }

vec3 restingField(vec2 p) {
  vec2 grid = (p + uGutter) / uStep - 0.5;
  vec2 near = clamp(grid, vec2(0.0), uGrid - 1.0);
  ivec2 low = ivec2(near);
  ivec2 high = min(low + 1, ivec2(uGrid) - 1);
  vec2 t = fract(near);
  vec3 above = mix(sampleAt(low.x, low.y), sampleAt(high.x, low.y), t.x);
  vec3 below = mix(sampleAt(low.x, high.y), sampleAt(high.x, high.y), t.x);
  return mix(above, below, t.y) + vec3(length(grid - near) * uStep, 0.0, 0.0);
}

vec3 fieldAt(vec2 p) {
  vec3 field = restingField((p - uCenter - uFlex.zw) / uFlex.xy + uCenter);
  return vec3(field.x * min(uFlex.x, uFlex.y), field.yz);
}

float ringFade(float outside) { return glassShadowTail(outside / ${glsl(RING_RADIUS, 1)} * ${glsl(Math.SQRT1_2, 8)}); }

void main() {
  vec2 p = vec2(gl_FragCoord.x, uPixels.y - gl_FragCoord.y) * uExtent / uPixels - uGutter;
  vec3 field = fieldAt(p);
  float opticalDistance = field.x / max(length(field.yz), 0.0001);
  vec2 wayOut = field.yz / uFlex.xy;
  vec2 normal = wayOut / max(length(wayOut), 0.0001);
  float antialias = max(fwidth(field.x), 0.0001);
  float opticalAntialias = max(fwidth(opticalDistance), 0.0001);

  float alignment = dot(normal, vec2(cos(uOptics.z), sin(uOptics.z)));
  float highlight = uOptics.y * sampleGlassKeyFillHighlight(opticalDistance, alignment, opticalAntialias, uOptics.x);
  if (uPass > 0.5) {
    color = vec4(highlightLimitMask(highlight));
    return;
  }

  float darkening = sampleGlassBackgroundRim(field.x, wayOut.x, antialias, uRim);
  if (uOptics.w > 0.0) {
    float coverage = sat(0.5 - field.x / antialias);
    float below = fieldAt(p - vec2(0.0, ${glsl(SHADOW_OFFSET, 1)})).x;
    float drop = uOptics.w * ${glsl(GLASS_SHADOW_COLOR_ALPHA, 1)} * glassShadowTail(below / ${glsl(SHADOW_RADIUS, 1)}) * (1.0 - coverage);
    float ring = uOptics.w * ${glsl(RING_TO_SHADOW_OPACITY, 1)} * coverage * (ringFade(below) - ringFade(below + ${glsl(RING_STROKE, 1)}));
    darkening += (drop + ring * (1.0 - drop)) * (1.0 - darkening);
  }
  float opacity = highlight * ${glsl(GLASS_KEY_FILL_OPACITY, 6)};
  // Colours above their alpha make what lies beneath lighter than white paint would.
  color = vec4(vec3(highlight * ${glsl(GLASS_KEY_FILL_BIAS, 6)}), opacity + darkening * (1.0 - opacity));
}`;
