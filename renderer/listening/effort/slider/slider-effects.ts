import { createMoteProgram, type MoteProgram } from './mote-program.ts';
import { FLOATS_PER_INSTANCE, Motes, type SliderEffectsState } from './motes.ts';

type Color = readonly [red: number, green: number, blue: number];
type Layout = readonly [width: number, height: number, originX: number, originY: number];

const LEAST_EMPHASIS = 0.001;
const LONGEST_FRAME_SECONDS = 1 / 20;
const LARGEST_PIXEL_RATIO = 3;
const VERTICES = 4;

const now = () => performance.now() / 1000;

/** The lights around the slider at its last step. Without WebGL2 there are none. */
export class SliderEffects {
  /** Its own: a canvas never gets a second context, and components are mounted twice in the development build. */
  readonly #canvas = document.createElement('canvas');
  readonly #gl: WebGL2RenderingContext | null;
  readonly #program: MoteProgram | undefined;
  readonly #motes = new Motes();
  #state: SliderEffectsState | undefined;
  #particle: Color = [0, 0, 0];
  #highlight: Color = [0, 0, 0];
  #isDark = false;
  #layout: Layout = [0, 0, 0, 0];
  /** 1 while the knob is held: the stream is faster then. */
  #boost = 0;
  #lastFrameTime: number | undefined;
  #frame: number | undefined;
  /** The canvas is clear, and there is no need to clear it again. */
  #isClear = true;
  #isDisposed = false;

  constructor(host: HTMLElement) {
    host.append(this.#canvas);
    this.#gl = this.#canvas.getContext('webgl2', { alpha: true, premultipliedAlpha: true, antialias: false, depth: false, stencil: false });
    this.#program = this.#gl ? createMoteProgram(this.#gl) : undefined;
  }

  setState(state: SliderEffectsState): void {
    this.#state = state;
    if (!this.#isVisible) this.#motes.clear();
    this.#schedule();
  }

  setColors(particle: Color, highlight: Color, isDark: boolean): void {
    [this.#particle, this.#highlight, this.#isDark] = [particle, highlight, isDark];
    this.#drawAnew();
  }

  /** Takes the size of the canvas and the place of its corner in the slider. */
  setLayout(...layout: Layout): void {
    const [width, height] = layout;
    const ratio = Math.min(window.devicePixelRatio || 1, LARGEST_PIXEL_RATIO);
    const [pixelWidth, pixelHeight] = [width, height].map((length) => Math.max(1, Math.round(length * ratio))) as [number, number];
    const isSame = layout.every((value, index) => value === this.#layout[index]);
    if (isSame && this.#canvas.width === pixelWidth && this.#canvas.height === pixelHeight) return;
    this.#layout = layout;
    [this.#canvas.width, this.#canvas.height] = [pixelWidth, pixelHeight];
    this.#drawAnew();
  }

  /** The knob has reached the last step. */
  ignite(): void {
    this.#motes.ignite(now());
    this.#schedule();
  }

  dispose(): void {
    this.#isDisposed = true;
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    const gl = this.#gl;
    if (gl && this.#program && !gl.isContextLost()) {
      gl.deleteBuffer(this.#program.buffer);
      gl.deleteVertexArray(this.#program.vertexArray);
      gl.deleteProgram(this.#program.program);
    }
    // The browser keeps contexts that nobody uses, and of too many it ends the oldest, which may be in use.
    gl?.getExtension('WEBGL_lose_context')?.loseContext();
    this.#canvas.remove();
  }

  get #isVisible(): boolean {
    return this.#state !== undefined && this.#state.emphasis > LEAST_EMPHASIS;
  }

  #drawAnew(): void {
    this.#isClear = false;
    this.#schedule();
  }

  #schedule(): void {
    if (this.#isDisposed || this.#frame !== undefined || !this.#state || (!this.#isVisible && this.#isClear)) return;
    this.#lastFrameTime = undefined;
    this.#request();
  }

  #request(): void {
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined;
      if (this.#isDisposed || !this.#state) return;
      this.#draw(this.#state, now());
      if (this.#isVisible && !this.#state.reducesMotion) this.#request();
    });
  }

  #draw(state: SliderEffectsState, time: number): void {
    const frameSeconds = Math.min(Math.max(time - (this.#lastFrameTime ?? time), 0), LONGEST_FRAME_SECONDS);
    this.#lastFrameTime = time;
    this.#boost += (Number(state.isBoosted) - this.#boost) * (1 - Math.exp(-8 * frameSeconds));
    const flows = this.#isVisible && !state.reducesMotion && state.trackRadius > 0;
    if (flows) this.#motes.advance(frameSeconds * (1 + 0.5 * this.#boost), time, state);

    const gl = this.#gl;
    if (!gl || !this.#program || gl.isContextLost()) return;
    gl.viewport(0, 0, this.#canvas.width, this.#canvas.height);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    const [width, height, originX, originY] = this.#layout;
    if (flows && width > 0 && height > 0) {
      const count = this.#motes.pack({ state, originX, originY, now: time, frameSeconds });
      if (count > 0) this.#drawMotes(gl, this.#program, state, count);
    }
    this.#isClear = !this.#isVisible;
  }

  #drawMotes(
    gl: WebGL2RenderingContext,
    { program, vertexArray, buffer, uniforms }: MoteProgram,
    state: SliderEffectsState,
    count: number,
  ): void {
    const [width, height, originX, originY] = this.#layout;
    const { trackStart, trackEnd, trackCenterY, trackRadius, knobCenterX, knobCenterY, knobWidth, knobHeight } = state;
    // biome-ignore lint/correctness/useHookAtTopLevel: no hook of React's
    gl.useProgram(program);
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.uniform4f(uniforms.uCanvas, width, height, this.#canvas.width / width, this.#canvas.height / height);
    gl.uniform4f(uniforms.uTrack, trackStart - originX, trackEnd - originX, trackCenterY - originY, trackRadius);
    gl.uniform4f(uniforms.uKnob, knobCenterX - originX, knobCenterY - originY, knobWidth / 2, knobHeight / 2);
    gl.uniform3f(uniforms.uParticle, ...this.#particle);
    gl.uniform4f(uniforms.uHighlight, ...this.#highlight, Number(this.#isDark));
    gl.bindVertexArray(vertexArray);
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    gl.bufferSubData(gl.ARRAY_BUFFER, 0, this.#motes.instances, 0, count * FLOATS_PER_INSTANCE);
    gl.drawArraysInstanced(gl.TRIANGLE_STRIP, 0, VERTICES, count);
  }
}
