/** A number, or up to four of them. */
export type UniformValue = number | readonly number[];

export interface ShaderProgram {
  readonly program: WebGLProgram;
  readonly uniforms: ReadonlyMap<string, WebGLUniformLocation>;
}

/** Makes programs that share a vertex shader, all side by side. Throws the driver's words where it refuses one. */
export function createPrograms<Name extends string>(
  gl: WebGL2RenderingContext,
  vertexSource: string,
  fragmentSources: Readonly<Record<Name, string>>,
): Record<Name, ShaderProgram> {
  const vertex = compile(gl, gl.VERTEX_SHADER, vertexSource);
  const started = Object.entries<string>(fragmentSources).map(([name, source]) => {
    const fragment = compile(gl, gl.FRAGMENT_SHADER, source);
    const program = gl.createProgram();
    gl.attachShader(program, vertex);
    gl.attachShader(program, fragment);
    gl.linkProgram(program);
    return { name, fragment, program };
  });
  // To ask for the outcome is to wait for it, so nobody asks before all have begun.
  const finished = started.map(({ name, fragment, program }) => {
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
      const reason = [vertex, fragment].map((shader) => gl.getShaderInfoLog(shader)).join('') || gl.getProgramInfoLog(program);
      throw new Error(reason || 'program link failed');
    }
    gl.deleteShader(fragment);
    return [name, { program, uniforms: uniformsOf(gl, program) }];
  });
  gl.deleteShader(vertex);
  return Object.fromEntries(finished);
}

function compile(gl: WebGL2RenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type);
  if (!shader) throw new Error('shader compile failed');
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  return shader;
}

function uniformsOf(gl: WebGL2RenderingContext, program: WebGLProgram): Map<string, WebGLUniformLocation> {
  const locations = new Map<string, WebGLUniformLocation>();
  for (let index = 0; index < gl.getProgramParameter(program, gl.ACTIVE_UNIFORMS); index++) {
    const name = gl.getActiveUniform(program, index)?.name;
    const location = name && gl.getUniformLocation(program, name);
    if (location) locations.set(name, location);
  }
  return locations;
}

/** Values that the program has no use for are left out. */
export function startProgram(
  gl: WebGL2RenderingContext,
  { program, uniforms }: ShaderProgram,
  values: Readonly<Record<string, UniformValue>>,
) {
  // biome-ignore lint/correctness/useHookAtTopLevel: no hook of React's
  gl.useProgram(program);
  for (const [name, value] of Object.entries(values)) {
    const location = uniforms.get(name);
    if (!location) continue;
    const [x = 0, y = 0, z = 0, w = 0] = typeof value === 'number' ? [value] : value;
    if (typeof value === 'number') gl.uniform1f(location, x);
    else if (value.length === 2) gl.uniform2f(location, x, y);
    else if (value.length === 3) gl.uniform3f(location, x, y, z);
    else gl.uniform4f(location, x, y, z, w);
  }
}
