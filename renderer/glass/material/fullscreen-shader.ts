/** Covers the whole picture with one triangle. */
export const FULLSCREEN_VERTEX_SHADER = `#version 300 es
void main() {
  gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0);
}`;

/** What every shader that computes the pixels of a picture begins with. */
export const FRAGMENT_HEAD_GLSL = `#version 300 es
precision highp float;
out vec4 color;

float sat(float value) { return clamp(value, 0.0, 1.0); }`;
