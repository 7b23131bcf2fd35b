/**
 * Paints the horizon, pixel by pixel: paper above, and below it a wash of the picture's strokes
 * with a ragged edge, a faint relief and a brush pass that runs across it.
 */
export const HORIZON_FRAG = `
precision highp float;

uniform sampler2D uBg;
uniform vec2 uRes;
uniform float uDpr, uTime, uProgress;
uniform float uStart, uDepth, uTilt, uLean, uSoftness, uStrength, uChroma, uGlaze, uTint;
uniform float uReach, uSweep, uEdge, uSag, uSheen, uSheenDelay;

const vec3 PAPER = vec3(0.976, 0.969, 0.961);
const float PANEL_WIDTH = 420.0;
const float SHEEN_PERIOD = 3.0;
const float SHEEN_PASS = 3.0;

float hash(vec2 p) {
  p = fract(p * vec2(123.34, 456.21));
  p += dot(p, p + 45.32);
  return fract(p.x * p.y);
}

float valueNoise(vec2 p) {
  vec2 cell = floor(p);
  vec2 f = fract(p);
  vec2 weight = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(hash(cell), hash(cell + vec2(1.0, 0.0)), weight.x),
    mix(hash(cell + vec2(0.0, 1.0)), hash(cell + vec2(1.0, 1.0)), weight.x),
    weight.y);
}

float fractalNoise(vec2 p) {
  float sum = 0.0;
  float amplitude = 0.5;
  for (int octave = 0; octave < 4; octave++) {
    sum += amplitude * valueNoise(p);
    p = p * 2.03 + vec2(17.1, 9.2);
    amplitude *= 0.5;
  }
  return sum;
}

float luma(vec3 colour) {
  return dot(colour, vec3(0.299, 0.587, 0.114));
}

// The picture is a panel that repeats across the window, every other time mirrored.
vec3 paintAt(vec2 q) {
  float u = q.x / PANEL_WIDTH;
  float panel = floor(u);
  u = fract(u);
  if (mod(panel, 2.0) == 1.0) u = 1.0 - u;
  float v = clamp((q.y - uStart) / (uDepth - uStart), 0.0, 1.0);
  return texture2D(uBg, vec2(u, 0.01 + 0.98 * v)).rgb;
}

void main() {
  vec2 screen = vec2(gl_FragCoord.x, uRes.y * uDpr - gl_FragCoord.y) / uDpr;
  vec2 centre = uRes * 0.5;
  float c = cos(uTilt);
  float s = sin(uTilt);
  vec2 stroke = mat2(c, s, -s, c) * (screen - centre) + centre;
  float height = screen.y / uRes.y;

  // The strokes waver a little.
  vec2 wavered = stroke + vec2(3.0 * (fractalNoise(stroke * vec2(0.004, 0.03)) - 0.5), 0.0);
  vec3 raw = paintAt(wavered);
  float light = luma(raw);
  vec3 painted = mix(light * vec3(1.022, 1.0, 0.962), raw, uChroma) + uGlaze * (raw - light);
  painted = mix(painted, painted * vec3(0.88, 0.94, 0.91), uTint * smoothstep(0.45, 1.0, height));
  painted = mix(PAPER, painted, uStrength);

  // The edge follows the window, not the slant of the strokes.
  float cx = 2.0 * screen.x / uRes.x - 1.0;
  float edge = 1.0 - height
    + uSag * (1.0 - cx * cx + 0.7 * (fractalNoise(vec2(1.1 * cx, 7.3)) - 0.5))
    + uLean * cx
    + uEdge * (0.8 * (0.88 - light) + 0.12 * (fractalNoise(stroke * vec2(0.004, 0.02)) - 0.5));
  float front = mix(uProgress * (uReach + 0.15) - 0.15, uReach, uSweep);
  float coverage = 1.0 - smoothstep(front - uSoftness, front + uSoftness, edge);

  // Each band of strokes is a little ahead of or behind the brush.
  float band = fractalNoise(vec2(0.012 * stroke.y, 3.1));
  float xs = stroke.x / uRes.x + 0.25 * (0.88 - light) + 0.35 * (band - 0.5);
  float brush = 2.3 * uProgress - 0.6;
  coverage *= mix(1.0, 1.0 - smoothstep(brush - 0.3, brush + 0.3, xs), uSweep);

  vec3 colour = mix(PAPER, painted, coverage);

  float right = luma(paintAt(wavered + vec2(5.0, 0.0)));
  float below = luma(paintAt(wavered + vec2(0.0, 4.0)));
  vec3 normal = normalize(vec3((light - right) * 5.0, (light - below) * 6.0, 1.0));
  vec3 lamp = normalize(vec3(1.0, -0.35, 0.6));
  colour += 0.025 * coverage * (dot(normal, lamp) - lamp.z);

  if (uSheen > 0.0 && uTime > uSheenDelay) {
    float pass = min(mod(uTime - uSheenDelay, SHEEN_PERIOD) / SHEEN_PASS, 1.0);
    float behind = 2.3 * pass - 0.6 - xs;
    float trail = smoothstep(-0.3, 0.0, behind) * (1.0 - smoothstep(0.2, 0.9, behind));
    vec3 wet = painted * vec3(0.9, 0.94, 0.91) + 0.3 * (raw - light);
    colour = mix(colour, wet, trail * sin(3.14159265 * pass) * uSheen * coverage);
  }

  colour += 0.012 * (hash(floor(screen * 2.0)) - 0.5);
  colour += 0.012 * (fractalNoise(stroke * vec2(0.9, 0.25)) - 0.5);
  gl_FragColor = vec4(clamp(colour, 0.0, 1.0), 1.0);
}`;
