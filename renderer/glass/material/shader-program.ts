/** A number, or up to four of them. */
export type UniformValue = number | readonly number[];

/** A pair of shaders. The driver makes it while the page goes on; only its first use waits, and throws if it was refused. */
export class ShaderProgram {
  readonly #gl: WebGL2RenderingContext;
  readonly #program: WebGLProgram;
  readonly #shaders: readonly WebGLShader[];
  #uniforms: ReadonlyMap<string, WebGLUniformLocation> | undefined;

  constructor(gl: WebGL2RenderingContext, vertexSource: string, fragmentSource: string) {
    this.#gl = gl;
    this.#program = gl.createProgram();
    this.#shaders = [[gl.VERTEX_SHADER, vertexSource] as const, [gl.FRAGMENT_SHADER, fragmentSource] as const].map(([type, source]) =>
      this.#attach(type, source),
    );
    gl.linkProgram(this.#program);
  }

  /** Whether the driver is done, so that the first use won't wait. Drivers that don't tell count as done. */
  get isLinked(): boolean {
    const extension = this.#gl.getExtension('KHR_parallel_shader_compile');
    return !extension || this.#gl.getProgramParameter(this.#program, extension.COMPLETION_STATUS_KHR) !== false;
  }

  /** Makes it the one that draws. Values that it has no use for are left out. */
  start(values: Readonly<Record<string, UniformValue>>): void {
    const gl = this.#gl;
    this.#uniforms ??= this.#finish();
    // biome-ignore lint/correctness/useHookAtTopLevel: no hook of React's
    gl.useProgram(this.#program);
    for (const [name, value] of Object.entries(values)) {
      const location = this.#uniforms.get(name);
      if (!location) continue;
      if (typeof value === 'number') gl.uniform1f(location, value);
      else if (value.length === 2) gl.uniform2fv(location, value);
      else if (value.length === 3) gl.uniform3fv(location, value);
      else gl.uniform4fv(location, value);
    }
  }

  #attach(type: number, source: string): WebGLShader {
    const shader = this.#gl.createShader(type);
    if (!shader) throw new Error('shader compile failed');
    this.#gl.shaderSource(shader, source);
    this.#gl.compileShader(shader);
    this.#gl.attachShader(this.#program, shader);
    return shader;
  }

  #finish(): Map<string, WebGLUniformLocation> {
    const gl = this.#gl;
    if (!gl.getProgramParameter(this.#program, gl.LINK_STATUS)) {
      const words = [...this.#shaders.map((shader) => gl.getShaderInfoLog(shader)), gl.getProgramInfoLog(this.#program)];
      throw new Error(words.join('').trim() || 'program link failed');
    }
    for (const shader of this.#shaders) gl.deleteShader(shader);
    const locations = new Map<string, WebGLUniformLocation>();
    for (let index = 0; index < gl.getProgramParameter(this.#program, gl.ACTIVE_UNIFORMS); index++) {
      const name = gl.getActiveUniform(this.#program, index)?.name;
      const location = name && gl.getUniformLocation(this.#program, name);
      if (location) locations.set(name, location);
    }
    return locations;
  }
}
