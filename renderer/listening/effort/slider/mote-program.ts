/*
 * Prepares the WebGL 2 program, buffer and vertex array for drawing the motes as instanced quads.
 * Each instance is one record as `Motes.pack` writes it; the vertex shader turns it into a
 * stretched and rotated quad, and the fragment shader shapes the spot and tints or hides it by the
 * track and the knob. `createMoteProgram` builds on `link` and `compile`, which clean up after a
 * failure and answer nothing. The caller fills the buffer, sets the uniforms and draws.
 */
import { FLOATS_PER_INSTANCE, MOTE_COUNT } from './motes.ts';

/** Draws each light as a round spot, in one call for all of them. */

const VERTEX_SHADER = `#version 300 es
layout(location = 0) in vec2 center;
layout(location = 1) in vec4 look; // radius, alpha, depth, defocus
layout(location = 2) in vec4 motion; // stretch, rotation, colour variation, free
uniform vec4 uCanvas; // width, height, and device pixels per pixel in both directions
out vec2 corner;
out vec4 mote; // alpha, depth, defocus, colour variation

void main() {
  corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  mote = vec4(look.yzw, motion.z);
  vec2 reach = corner * look.x * vec2(motion.x, 1.0);
  float c = cos(motion.y), s = sin(motion.y);
  vec2 at = center + mat2(c, s, -s, c) * reach;
  gl_Position = vec4(at.x / uCanvas.x * 2.0 - 1.0, 1.0 - at.y / uCanvas.y * 2.0, 0.0, 1.0);
}`;

/**
 * `r` is the distance in units of the mote's own size. The factor 3 - 1.85 * defocus is also in
 * the radius that `Motes` writes, 3 sizes in focus and 1.15 out of focus, so both must change
 * together. `gl_FragCoord` counts device pixels from the bottom, hence the flip to pixels from the
 * top. A mote with negative depth is behind the axis, so track and knob cover it. The colour
 * leaves already multiplied by alpha, and needs blending that expects this.
 */
const FRAGMENT_SHADER = `#version 300 es
precision highp float;
uniform vec4 uCanvas;
uniform vec4 uTrack; // start, end, middle line, radius of the filled part
uniform vec4 uKnob; // middle, half width, half height
uniform vec3 uParticle;
uniform vec4 uHighlight; // and 1 on a dark background
in vec2 corner;
in vec4 mote;
out vec4 color;

// How much of the pixel lies within a capsule. Its edge is one device pixel wide.
float coverage(vec2 at, vec2 from, vec2 to, float radius) {
  vec2 axis = to - from;
  float along = clamp(dot(at - from, axis) / max(dot(axis, axis), 0.0001), 0.0, 1.0);
  return clamp(0.5 - (distance(at, from + axis * along) - radius) * uCanvas.z, 0.0, 1.0);
}

void main() {
  float edge = length(corner);
  if (edge >= 1.0) discard;
  float depth = mote.y, defocus = mote.z;
  float r = edge * (3.0 - 1.85 * defocus);
  float sharp = exp(-1.4 * r * r) + 0.16 * exp(-1.1 * r);
  float disc = (1.0 - smoothstep(0.8, 1.0, r)) * (0.55 + 0.35 * smoothstep(0.5, 0.95, r));
  float alpha = clamp(mix(sharp, disc, smoothstep(0.15, 0.85, defocus)) * mote.x, 0.0, 1.0);

  vec2 at = vec2(gl_FragCoord.x / uCanvas.z, uCanvas.y - gl_FragCoord.y / uCanvas.w);
  float track = coverage(at, uTrack.xz, uTrack.yz, uTrack.w);
  vec2 reach = vec2(max(uKnob.z - uKnob.w, 0.0), 0.0);
  float knob = coverage(at, uKnob.xy - reach, uKnob.xy + reach, uKnob.w);
  if (depth < 0.0) alpha *= 1.0 - max(track, knob);

  float dark = max(track, uHighlight.w);
  // Beside the track they are only a hint, or they would look like dust on light paper.
  alpha *= mix(mix(0.15, 0.5, uHighlight.w), 1.0, track);
  // On light paper, what is out of focus is faint.
  alpha *= mix(0.45, 1.0, max(dark, 1.0 - defocus));
  vec3 tone = mix(uParticle, uHighlight.rgb, track);
  tone = mix(tone, tone * vec3(0.86, 1.0, 1.08), mote.w);
  tone = mix(tone, vec3(1.0), exp(-2.5 * r * r) * (1.0 - defocus) * 0.6 * dark);
  // Over dark areas a light adds more than it hides.
  color = vec4(tone * alpha, alpha * (1.0 - 0.45 * dark));
}`;

const BYTES_PER_FLOAT = 4;
/** Numbers of each attribute, by its location. */
const ATTRIBUTES = [2, 4, 4];
/**
 * The order matters: the locations are taken apart by position in `createMoteProgram`.
 */
const UNIFORMS = ['uCanvas', 'uTrack', 'uKnob', 'uParticle', 'uHighlight'] as const;

export interface MoteProgram {
  readonly program: WebGLProgram;
  readonly vertexArray: WebGLVertexArrayObject;
  readonly buffer: WebGLBuffer;
  /**
   * A location is null where the linked program doesn't use the uniform; WebGL ignores values set
   * for null.
   */
  readonly uniforms: Readonly<Record<(typeof UNIFORMS)[number], WebGLUniformLocation | null>>;
}

/** Answers nothing, and leaves nothing behind, where the graphics driver refuses. */
export function createMoteProgram(gl: WebGL2RenderingContext): MoteProgram | undefined {
  const program = link(gl);
  if (!program) return undefined;
  const vertexArray = gl.createVertexArray();
  const buffer = gl.createBuffer();
  if (!vertexArray || !buffer) {
    // WebGL's delete calls ignore null, so it doesn't matter which of the two is missing.
    gl.deleteVertexArray(vertexArray);
    gl.deleteBuffer(buffer);
    gl.deleteProgram(program);
    return undefined;
  }
  // Must be bound before the attributes are set up, because it records them, each with the buffer
  // bound at that moment. Both are still bound on return.
  gl.bindVertexArray(vertexArray);
  gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
  const stride = FLOATS_PER_INSTANCE * BYTES_PER_FLOAT;
  // Reserves room for all motes, 180 * 10 * 4 = 7200 bytes, without giving it content.
  gl.bufferData(gl.ARRAY_BUFFER, MOTE_COUNT * stride, gl.DYNAMIC_DRAW);
  let offset = 0;
  // The offsets come to 0, 8 and 24 bytes, and the sum of 40 equals the stride. Sizes and order
  // must match the shader's locations and the record in `Motes`.
  for (const [location, size] of ATTRIBUTES.entries()) {
    gl.enableVertexAttribArray(location);
    gl.vertexAttribPointer(location, size, gl.FLOAT, false, stride, offset);
    // Steps once per instance, not per vertex, so the four corners share one record.
    gl.vertexAttribDivisor(location, 1);
    offset += size * BYTES_PER_FLOAT;
  }
  // `map` loses the fixed length of the list, and the cast restores it.
  const [uCanvas, uTrack, uKnob, uParticle, uHighlight] = UNIFORMS.map((name) => gl.getUniformLocation(program, name)) as [
    WebGLUniformLocation | null,
    WebGLUniformLocation | null,
    WebGLUniformLocation | null,
    WebGLUniformLocation | null,
    WebGLUniformLocation | null,
  ];
  return { program, vertexArray, buffer, uniforms: { uCanvas, uTrack, uKnob, uParticle, uHighlight } };
}

/**
 * Compiles both shaders before it looks at the results, so one cleanup serves every outcome.
 */
function link(gl: WebGL2RenderingContext): WebGLProgram | undefined {
  const shaders = [compile(gl, gl.VERTEX_SHADER, VERTEX_SHADER), compile(gl, gl.FRAGMENT_SHADER, FRAGMENT_SHADER)];
  const program = gl.createProgram();
  const isComplete = program !== null && shaders.every((shader) => shader !== null);
  if (isComplete) {
    for (const shader of shaders) if (shader) gl.attachShader(program, shader);
    gl.linkProgram(program);
  }
  // A shader attached to the program is only marked here, and goes when the program does; others
  // go at once, and null is ignored.
  for (const shader of shaders) gl.deleteShader(shader);
  // Linking can fail although both shaders compiled, for example when their shared variables don't
  // match.
  if (isComplete && gl.getProgramParameter(program, gl.LINK_STATUS)) return program;
  gl.deleteProgram(program);
  return undefined;
}

/**
 * Answers null for a shader that can't be created or compiled, and deletes the failed one, so
 * `link` only has to check for null.
 */
function compile(gl: WebGL2RenderingContext, type: number, source: string): WebGLShader | null {
  const shader = gl.createShader(type);
  if (!shader) return null;
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  if (gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return shader;
  gl.deleteShader(shader);
  return null;
}
