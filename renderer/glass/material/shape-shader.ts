import { FRAGMENT_HEAD_GLSL } from './fullscreen-shader.ts';

/**
 * What every shader of glass shapes begins with. Corners bend gradually, as those of the system's own controls:
 * `shapeField` tells how far a point is from the outline of such a shape (below 0 inside), and the way out of it.
 */
export const GLASS_SHAPE_GLSL = `${FRAGMENT_HEAD_GLSL}
vec4 over(vec4 front, vec4 back) { return front + back * (1.0 - front.a); }

const float EXPANSION = 1.528665;

vec3 sharpField(vec2 p, vec2 reach) {
  vec2 beyond = abs(p) - reach;
  if (max(beyond.x, beyond.y) <= 0.0) {
    return beyond.x > beyond.y ? vec3(beyond.x, 1.0, 0.0) : vec3(beyond.y, 0.0, 1.0);
  }
  vec2 outside = max(beyond, 0.0);
  return vec3(length(outside), outside / max(length(outside), 1e-12));
}

vec3 roundField(vec2 p, vec2 reach, float radius) {
  // Where a side is too short for the whole bend, the corner becomes a part of a circle.
  vec2 circular = clamp(2.8915570351735034 * (1.0 - reach / (EXPANSION * radius)), 0.0, 1.0);
  float size = EXPANSION * radius;
  vec2 q = abs(p) - reach + size;
  if (max(q.x, q.y) <= 0.0) return q.x > q.y ? vec3(q.x - size, 1.0, 0.0) : vec3(q.y - size, 0.0, 1.0);

  vec2 u = max(q / size, 0.0);
  float far = max(u.x, u.y);
  float t = min(u.x, u.y) / far;
  float bend = (((0.926054 * t - 3.15601) * t + 3.64122) * t - 1.26803) * t - 0.268531;
  float slope = ((4.0 * 0.926054 * t - 3.0 * 3.15601) * t + 2.0 * 3.64122) * t - 1.26803;
  float scale = 1.0 / (1.0 + t * t * bend);
  float scaleSlope = -(2.0 * t * bend + t * t * slope) * scale * scale;
  vec2 steepness = (u.x >= u.y ? vec2(-t, 1.0) : vec2(1.0, -t)) / far;
  float field = length(u) - scale;
  vec2 gradient = u / length(u) - scaleSlope * steepness;

  float weight = u.y > u.x ? circular.x : circular.y;
  if (weight > 0.0) {
    vec2 v = max(EXPANSION * u - (EXPANSION - 1.0), 0.0);
    float away = length(v);
    vec2 wayOut = away > 0.0 ? EXPANSION * 0.654165565 * v / away : vec2(0.0);
    field = mix(field, away * 0.654165565 + 0.345834434 - 1.0, weight);
    gradient = mix(gradient, wayOut, weight);
  }
  return vec3(size * field, gradient * step(1e-20, q));
}

vec3 shapeField(vec2 p, vec2 reach, float radius) {
  vec3 field = radius > 0.0 ? roundField(p, reach, radius) : sharpField(p, reach);
  return vec3(field.x, field.yz * vec2(p.x < 0.0 ? -1.0 : 1.0, p.y < 0.0 ? -1.0 : 1.0));
}

/** Over how much the outline is blurred, so that it shows no steps. */
float edgeWidth(vec3 field) { return max(abs(field.y) + abs(field.z), 0.0001); }
float coverageOf(vec3 field) { return sat(0.5 - field.x / edgeWidth(field)); }
float distanceOf(vec3 field) { return length(field.yz) > 1e-8 ? field.x / length(field.yz) : field.x; }
vec2 normalOf(vec3 field) { return length(field.yz) > 1e-8 ? field.yz / length(field.yz) : vec2(0.0); }`;
