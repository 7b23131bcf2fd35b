import {
  AMOUNT,
  CURVATURE,
  DIFFUSE_AMOUNT_SCALE,
  DIFFUSE_HEIGHT_SCALE,
  DIFFUSE_SPREAD_SCALE,
  GLASS_KEY_FILL_BIAS,
  glsl,
  SPREAD,
} from '../material/constants.ts';
import { GLASS_KEY_FILL_HIGHLIGHT_GLSL, GLASS_SHADOW_GLSL } from '../material/key-fill-shader.ts';
import { GLASS_SHAPE_GLSL } from '../material/shape-shader.ts';

/**
 * The shaders of the drawn switch. Points of the page are pixels of the canvas from its upper left corner, and all
 * colours are multiplied by their alpha.
 */

const PAGE_GLSL = `${GLASS_SHAPE_GLSL}
uniform vec2 uResolution;
vec2 pagePoint() { return vec2(gl_FragCoord.x, uResolution.y - gl_FragCoord.y); }`;

/** The colour of a switch that is on comes in from the right, and leaves that way. */
export const TRACK_SHADER = `${PAGE_GLSL}
uniform vec2 uTrackCenter;
uniform vec2 uTrackHalf;
uniform vec2 uStrip; // left edge and width of the strip whose left end is the colour of on, and whose right end is clear
uniform vec3 uOnColor;
uniform vec4 uOffColor;

void main() {
  vec2 p = pagePoint();
  float coverage = coverageOf(shapeField(p - uTrackCenter, uTrackHalf, min(uTrackHalf.x, uTrackHalf.y)));
  float on = 1.0 - smoothstep(0.1, 0.9, (p.x - uStrip.x) / uStrip.y);
  color = over(vec4(uOnColor, 1.0) * on, vec4(uOffColor.rgb, 1.0) * uOffColor.a) * coverage;
}`;

const LENS_GLSL = `${PAGE_GLSL}
uniform vec2 uCenter;
uniform vec2 uHalf;
uniform float uRadius;
uniform vec2 uScale;
uniform sampler2D uScene;
uniform vec4 uBackdropFill; // what is assumed behind the clear parts of the scene

/** Glass bends most right at its outline: on less than a pixel, which would show as a row of dots. */
float bendDistance(vec3 field) { return min(distanceOf(field), -1.0); }

vec2 localPoint() { return (pagePoint() - uCenter) / uScale; }
vec3 knobField(vec2 local) { return shapeField(local, uHalf, uRadius); }
vec4 sceneHere() { return texelFetch(uScene, ivec2(gl_FragCoord.xy), 0); }
vec4 filled(vec4 scene) { return over(scene, vec4(uBackdropFill.rgb, 1.0) * uBackdropFill.a); }
vec4 filledAt(vec2 local) {
  vec2 page = uCenter + local * uScale;
  return filled(texture(uScene, vec2(page.x, uResolution.y - page.y) / uResolution));
}`;

/** Bends the scene beneath the risen knob, and lays the flat knob over it as far as it still rests. */
export const LENS_BASE_SHADER = `${LENS_GLSL}
uniform bool uActive;
uniform bool uDark;
uniform float uWarpHeight;
uniform float uWarpAmount;
uniform float uWarpSigma;
uniform float uRestAlpha;
uniform vec3 uRestColor;

vec4 blurredAt(vec2 local) {
  if (uWarpSigma < 0.6) return filledAt(local);
  vec4 sum = vec4(0.0);
  float weights = 0.0;
  for (int x = -4; x <= 4; x++) {
    for (int y = -4; y <= 4; y++) {
      vec2 offset = vec2(x, y);
      float weight = exp(-0.125 * dot(offset, offset));
      sum += filledAt(local + offset * 0.5 * uWarpSigma) * weight;
      weights += weight;
    }
  }
  return sum / weights;
}

void main() {
  vec2 local = localPoint();
  vec3 field = knobField(local);
  float coverage = coverageOf(field);
  color = sceneHere();
  if (coverage <= 0.001) return;
  if (uActive) {
    vec2 normal = normalOf(field);
    vec2 outwards = normal + (length(local) > 0.00001 ? 0.5 * local / length(local) : vec2(0.0));
    outwards = length(outwards) > 0.00001 ? normalize(outwards) : normal;
    float inwards = sat(1.0 + bendDistance(field) / uWarpHeight);
    float bend = 1.0 - sqrt(max(0.0, 1.0 - inwards * inwards));
    vec2 warp = clamp((uDark ? field.yz : outwards) * bend, -1.0, 1.0);
    color = mix(color, blurredAt(local + uWarpAmount * warp), coverage);
  }
  color = over(vec4(uRestColor, 1.0) * sat(uRestAlpha) * coverage, color);
}`;

const GLASS_GLSL = `${LENS_GLSL}
uniform float uPt;
uniform float uPair;
uniform float uInnerAmount;
uniform float uInnerHeight;
uniform float uFaceOpacity;
uniform float uFaceBlack;
uniform float uRingOpacity;
uniform float uRingSigma;
uniform float uRingOffset;
uniform float uRingStroke;
uniform float uRingMask;
uniform float uRespHeight;
uniform float uRespOffset;
uniform float uRespAmount;
uniform float uRespSpread;
uniform float uRespBias;
${GLASS_SHADOW_GLSL}

float luma(vec3 rgb) { return dot(rgb, vec3(0.2126, 0.7152, 0.0722)); }

float highlightBias(float value, float amount) {
  if (amount <= 0.0 || value <= 0.0) return 0.0;
  return amount >= 1.0 ? 1.0 : value / ((1.0 / amount - 2.0) * (1.0 - value) + 1.0);
}

/** The scene as the inner rim of the glass bends it. */
vec4 refracted(vec2 local, vec3 field) {
  float rim = 1.0 - sat(-bendDistance(field) / max(uInnerHeight, 0.000001));
  float profile = uInnerHeight > 0.0 ? rim * rim / (1.0 + sqrt(max(1.0 - rim * rim, 0.0))) : 0.0;
  vec4 scene = filledAt(local + normalOf(field) * uInnerAmount * profile);
  return vec4(scene.rgb + uFaceBlack * (scene.a - luma(scene.rgb)), scene.a);
}

/** Lit glass is brighter, and its colours are stronger. */
vec4 vibrant(vec4 lit, float least, float most) {
  const mat3 COLORS = mat3(1.1201999, -0.0563, -0.0563, -0.1894, 0.9870999, -0.1893, -0.019, -0.0191, 1.1574);
  vec3 straight = lit.a > 0.0 ? lit.rgb / lit.a : vec3(0.0);
  return vec4(clamp(COLORS * straight + ${glsl(GLASS_KEY_FILL_BIAS)}, least, most), 1.0) * sat(lit.a);
}`;

/** The glass of the light theme, in one step: its face, a soft shadow within, and light along its upper and lower edge. */
export const LENS_LIGHT_SHADER = `${GLASS_GLSL}
float erfc(float x) {
  float a = abs(x);
  float t = 1.0 / (1.0 + 0.3275911 * a);
  float tail = t * (0.254829592 + t * (-0.284496736 + t * (1.421413741 + t * (-1.453152027 + 1.061405429 * t)))) * exp(-a * a);
  return x >= 0.0 ? tail : 2.0 - tail;
}

float lobe(vec3 field, float height, vec2 light, float spread, float amount, float curvature) {
  if (height <= 0.0 || spread <= 0.0) return 0.0;
  float angular = sat((dot(field.yz, light) - cos(spread)) / max(1.0 - cos(spread), 0.000001));
  float radial = 1.0 + (sat(1.0 + distanceOf(field) / height) - 1.0) * curvature;
  return highlightBias(radial * angular, amount);
}

const vec2 UP = vec2(0.0, -1.0);
const vec2 RIGHT = vec2(1.0, 0.0);

void main() {
  vec2 local = localPoint();
  vec3 field = knobField(local);
  float outside = distanceOf(field), coverage = coverageOf(field), edge = edgeWidth(field);
  vec4 base = sceneHere();
  vec4 glass = vec4(0.0);
  float ring = 0.0;
  color = base;
  if (uPair <= 0.0) return;

  if (coverage > 0.001) {
    vec4 face = refracted(local, field);
    float shifted = outside + uRespOffset;
    float band = max(0.0, sat(0.5 - shifted / edge) - sat(0.5 - (shifted + uRespHeight) / edge));
    if (band > 0.0) {
      float response = sat(lobe(field, uRespHeight, RIGHT, uRespSpread, uRespAmount, ${glsl(CURVATURE)})
        + lobe(field, uRespHeight, -RIGHT, uRespSpread, uRespAmount, ${glsl(CURVATURE)})) * band;
      vec3 adjusted = face.rgb * min(1.0, 1.0 / max(luma(face.rgb), 0.000001)) + uRespBias;
      face.rgb = mix(face.rgb, max(adjusted, 0.0), response);
    }
    glass = face * coverage * uFaceOpacity;
  }

  if (coverage > 0.0 || uRingMask < 1.0) {
    float lower = distanceOf(knobField(local - vec2(0.0, uRingOffset)));
    float blur = uRingSigma * sqrt(2.0);
    float profile = 0.5 * (erfc(lower / blur) - erfc((lower + uRingStroke) / blur));
    ring = uRingOpacity * sat(profile) * (1.0 + (coverage - 1.0) * uRingMask);
    glass = over(vec4(0.0, 0.0, 0.0, ring), glass);
  }

  float soft = ${glsl(DIFFUSE_HEIGHT_SCALE)} * uPt;
  if (coverage > 0.001 && abs(outside) < 1.5 * soft + 2.0 * uPt) {
    float sharpBand = sat(0.5 + (outside + uPt) / edge);
    float light = (lobe(field, uPt, UP, ${glsl(SPREAD)}, ${glsl(AMOUNT)}, ${glsl(CURVATURE)})
      + lobe(field, uPt, -UP, ${glsl(SPREAD)}, ${glsl(AMOUNT)}, ${glsl(CURVATURE)})) * sharpBand
      + lobe(field, soft, UP, ${glsl(SPREAD * DIFFUSE_SPREAD_SCALE)}, ${glsl(AMOUNT * DIFFUSE_AMOUNT_SCALE)}, 1.0) * sat(0.5 + (outside + soft) / edge);
    vec4 beneath = over(glass, filled(base) * (1.0 - coverage * uFaceOpacity));
    glass = over(vibrant(beneath, 0.0, 1.0) * sat(light) * coverage, glass);
  }

  float cover = sat((ring + coverage * uFaceOpacity * (1.0 - ring)) * uPair);
  color = glass * uPair + base * (1.0 - cover);
}`;

/** The glass of the dark theme, first its face with what surrounds it: a shadow, and a rim at its sides. */
export const LENS_DARK_BACK_SHADER = `${GLASS_GLSL}
void main() {
  vec2 local = localPoint();
  vec3 field = knobField(local);
  float coverage = coverageOf(field);
  vec4 glass = coverage > 0.001 ? refracted(local, field) * coverage * uFaceOpacity : vec4(0.0);

  float lower = knobField(local - vec2(0.0, uRingOffset)).x;
  float blur = uRingSigma * sqrt(2.0);
  float profile = sat(glassShadowTail(lower / blur) - glassShadowTail((lower + uRingStroke) / blur));
  glass = over(vec4(0.0, 0.0, 0.0, uRingOpacity * profile * (1.0 + (coverage - 1.0) * uRingMask)), glass);

  float shadow = 0.001 * glassShadowTail(knobField(local - vec2(0.0, 7.0 * uPt)).x / (8.0 * uPt)) * (1.0 - coverage);
  vec4 face = over(glass * uPair, over(vec4(0.0, 0.0, 0.0, shadow * uPair), sceneHere()));

  float band = (1.0 - coverage) * sat(0.5 - (field.x + uRespOffset) / edgeWidth(field));
  float threshold = cos(uRespSpread);
  float right = band * sat((field.y - threshold) / (1.0 - threshold));
  float left = band * sat((-field.y - threshold) / (1.0 - threshold));
  float response = (highlightBias(right, uRespAmount) + highlightBias(left, uRespAmount)) * uPair;
  vec3 backdrop = filled(face).rgb;
  vec3 rim = backdrop * (1.0 + uRespBias * (3.0 - 2.0 * backdrop));
  color = over(vec4(rim, 1.0) * response, face);
}`;

/** And then its edge, which parts the colours a little, and the light on it. */
export const LENS_DARK_FRONT_SHADER = `${GLASS_GLSL}
${GLASS_KEY_FILL_HIGHLIGHT_GLSL}

void main() {
  vec2 local = localPoint();
  vec3 field = knobField(local);
  float outside = distanceOf(field);
  float antialias = max(fwidth(outside), 0.0001);
  float height = 2.0 * uHalf.y;
  color = sceneHere();

  float edge = sat(1.0 + outside / (0.2 * height)) * coverageOf(field) * uPair;
  if (edge > 0.0) {
    const float TURN = radians(-15.0);
    vec2 way = mat2(cos(TURN), sin(TURN), -sin(TURN), cos(TURN)) * field.yz;
    float amount = height / 19.0;
    vec2 size = 2.0 * (uHalf + amount);
    vec2 offset = -outside <= height / 1.8 ? -amount * vec2(way.y * size.x / size.y, way.x * size.y / size.x) : vec2(0.0);
    vec4 sum = vec4(0.0);
    for (int tapIndex = -3; tapIndex <= 3; tapIndex++) {
      float t = float(tapIndex) / 3.0;
      vec4 tap = filledAt(local + t * offset);
      vec3 weights = vec3(max(t, 0.0) / 2.0, (1.0 - abs(t)) / 3.0, max(-t, 0.0) / 2.0);
      sum += vec4(tap.rgb / max(tap.a, 0.000001) * weights, tap.a / 7.0);
    }
    color = over(vec4(sum.rgb, 1.0) * sum.a * edge, color);
  }

  float light = sampleGlassKeyFillHighlight(outside, -normalOf(field).y, antialias, uPt) * uPair;
  color = mix(color, vibrant(color, -0.75, 1.2), light);
}`;
