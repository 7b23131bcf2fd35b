/** One WebGL program that computes the colour of every pixel of a canvas. */
export interface FullscreenProgram {
  readonly gl: WebGLRenderingContext;
  uniform(name: string): WebGLUniformLocation | null;
  draw(): void;
}

const FULLSCREEN_VERT = `
attribute vec2 a;
void main() {
  gl_Position = vec4(a, 0.0, 1.0);
}`;

function compile(gl: WebGLRenderingContext, type: number, source: string): WebGLShader | null {
  const shader = gl.createShader(type);
  if (!shader) return null;
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  if (gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return shader;
  console.error(gl.getShaderInfoLog(shader));
  return null;
}

function createContext(canvas: HTMLCanvasElement, attributes: WebGLContextAttributes): WebGLRenderingContext | null {
  try {
    const gl = canvas.getContext('webgl', attributes);
    return gl?.isContextLost() === false ? gl : null;
  } catch {
    return null;
  }
}

/** Answers null where WebGL can't be used or the program can't be made. */
export function createFullscreenProgram(
  canvas: HTMLCanvasElement,
  fragmentSource: string,
  attributes: WebGLContextAttributes,
): FullscreenProgram | null {
  const gl = createContext(canvas, attributes);
  const vertex = gl && compile(gl, gl.VERTEX_SHADER, FULLSCREEN_VERT);
  const fragment = gl && compile(gl, gl.FRAGMENT_SHADER, fragmentSource);
  const program = gl?.createProgram();
  if (!gl || !vertex || !fragment || !program) return null;
  gl.attachShader(program, vertex);
  gl.attachShader(program, fragment);
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) return null;

  // biome-ignore lint/correctness/useHookAtTopLevel: WebGL's name only looks like a hook's
  gl.useProgram(program);
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1]), gl.STATIC_DRAW);
  const corner = gl.getAttribLocation(program, 'a');
  gl.enableVertexAttribArray(corner);
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0);

  const locations = new Map<string, WebGLUniformLocation | null>();
  return {
    gl,
    uniform(name) {
      const known = locations.get(name);
      if (known !== undefined) return known;
      const location = gl.getUniformLocation(program, name);
      locations.set(name, location);
      return location;
    },
    draw: () => gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4),
  };
}

/** Makes a texture on the given unit, smooth in both directions and without repetition. */
export function createTexture(gl: WebGLRenderingContext, unit: number): WebGLTexture | null {
  const texture = gl.createTexture();
  gl.activeTexture(gl.TEXTURE0 + unit);
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  return texture;
}
