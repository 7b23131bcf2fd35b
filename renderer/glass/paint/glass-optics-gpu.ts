import { GLASS_GUTTER, GLASS_RIM } from '../material/constants.ts';
import { FULLSCREEN_VERTEX_SHADER } from '../material/fullscreen-shader.ts';
import type { GlassGeometry } from '../material/geometry.ts';
import { GLASS_FLEX_IDENTITY, type GlassFlexTransform } from '../material/lens-flex.ts';
import { ShaderProgram } from '../material/shader-program.ts';
import { type HighlightLimitTarget, type KeyFillOptics, keyFillSize, MAX_CANVAS_PIXELS } from './key-fill-image.ts';
import { KEY_FILL_SHADER } from './key-fill-program.ts';
import { drawLiquidGlassButton } from './liquid-glass-button.ts';

/** One graphics context paints the light on all surfaces of the page, since Chromium takes the oldest ones away when there are many. */

interface Request {
  readonly geometry: GlassGeometry;
  readonly optics: KeyFillOptics;
  readonly deviceScale: number;
  readonly limit: HighlightLimitTarget | undefined;
  readonly flex: GlassFlexTransform;
}

type Size = readonly [width: number, height: number];

const DRAW_BUFFER_STEP = 128;
const DISTANCE_TEXTURE_STEP = 64;
/** Between two looks at whether the driver has made the program, in milliseconds. */
const LINK_POLL_MS = 4;

/** The size of a buffer that only grows, and in steps, so that surfaces of similar sizes share it. A huge one fits exactly. */
export function bufferCapacity(width: number, height: number, previousWidth: number, previousHeight: number, step: number): Size {
  const grow = (length: number, previous: number) => Math.max(previous, Math.ceil(length / step) * step);
  const next = [grow(width, previousWidth), grow(height, previousHeight)] as const;
  return next[0] * next[1] <= MAX_CANVAS_PIXELS ? next : [width, height];
}

class GlassOpticsGpu {
  readonly #canvas = document.createElement('canvas');
  readonly #gl: WebGL2RenderingContext;
  /** Without one, the processor has to paint. */
  #program: ShaderProgram | undefined;
  #isReady = false;
  /** What was to be painted while the driver made the program: of each canvas the latest. */
  readonly #parked = new Map<HTMLCanvasElement, Request>();
  #textureSize: Size = [0, 0];
  /** What the texture holds. */
  #field: Float32Array | undefined;

  constructor() {
    const gl = this.#canvas.getContext('webgl2', { alpha: true, premultipliedAlpha: true, antialias: false, depth: false, stencil: false });
    if (!gl) throw new Error('WebGL2 unavailable');
    this.#gl = gl;
    this.#initialize();
    this.#canvas.addEventListener('webglcontextlost', (event) => {
      // Only so does it ever come back.
      event.preventDefault();
      this.#program = undefined;
      this.#paintParked();
    });
    this.#canvas.addEventListener('webglcontextrestored', () => this.#initialize());
  }

  get canDraw(): boolean {
    return this.#program !== undefined && !this.#gl.isContextLost();
  }

  draw(target: HTMLCanvasElement, request: Request): boolean {
    if (!this.#program || !this.canDraw) return false;
    if (this.#isReady) this.#paint(this.#program, target, request);
    else this.#parked.set(target, { ...request, limit: request.limit ?? this.#parked.get(target)?.limit });
    return true;
  }

  #initialize(): void {
    const gl = this.#gl;
    this.#isReady = false;
    this.#textureSize = [0, 0];
    this.#field = undefined;
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
    for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) gl.texParameteri(gl.TEXTURE_2D, filter, gl.NEAREST);
    for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE);
    this.#program = new ShaderProgram(gl, FULLSCREEN_VERTEX_SHADER, KEY_FILL_SHADER);
    this.#awaitProgram(this.#program);
  }

  #awaitProgram(program: ShaderProgram, delay = 0): void {
    setTimeout(() => {
      if (program !== this.#program || this.#gl.isContextLost()) return;
      if (!program.isLinked) {
        this.#awaitProgram(program, LINK_POLL_MS);
        return;
      }
      try {
        program.start({ uGutter: GLASS_GUTTER });
        this.#isReady = true;
      } catch (error) {
        console.warn('Liquid Glass shader link failed; using CPU fallback.', error);
        this.#program = undefined;
      }
      this.#paintParked();
    }, delay);
  }

  #paintParked(): void {
    const parked = [...this.#parked];
    this.#parked.clear();
    for (const [target, request] of parked) {
      const { geometry, optics, deviceScale, limit } = request;
      if (!this.draw(target, request)) drawLiquidGlassButton(target, geometry, optics, deviceScale, limit);
    }
  }

  #paint(program: ShaderProgram, target: HTMLCanvasElement, { geometry, optics, deviceScale, limit, flex }: Request): void {
    const gl = this.#gl;
    const canvas = this.#canvas;
    const { extent, pixels } = keyFillSize(geometry, deviceScale);
    resize(canvas, bufferCapacity(...pixels, canvas.width, canvas.height, DRAW_BUFFER_STEP));
    gl.viewport(0, 0, ...pixels);
    this.#upload(geometry);
    const { threshold, darkening } = GLASS_RIM[optics.scheme];
    program.start({
      uGrid: [geometry.columns, geometry.rows],
      uExtent: extent,
      uPixels: pixels,
      uStep: geometry.step,
      uOptics: [optics.highlightWidth, optics.highlightOpacity, (optics.lightAngle * Math.PI) / 180, optics.shadowOpacity],
      uRim: [threshold, darkening],
      uFlex: valuesOf(flex),
      uCenter: [geometry.width / 2, geometry.height / 2],
      uPass: 0,
    });
    this.#drawTo(target, pixels);
    if (!limit) return;
    // It belongs to the surface at rest.
    program.start({ uFlex: valuesOf(GLASS_FLEX_IDENTITY), uPass: 1 });
    this.#drawTo(limit.canvas, pixels);
    limit.onDrawn();
  }

  /** A surface that stretches keeps its field, so it is sent only once. */
  #upload({ columns, rows, field }: GlassGeometry): void {
    if (field === this.#field) return;
    const gl = this.#gl;
    const size = bufferCapacity(columns, rows, ...this.#textureSize, DISTANCE_TEXTURE_STEP);
    if (size[0] !== this.#textureSize[0] || size[1] !== this.#textureSize[1]) {
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA32F, ...size, 0, gl.RGBA, gl.FLOAT, null);
      this.#textureSize = size;
    }
    gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, columns, rows, gl.RGBA, gl.FLOAT, field);
    this.#field = field;
  }

  /** Copies at once, as the picture is gone when the page's next one begins. */
  #drawTo(target: HTMLCanvasElement, size: Size): void {
    const gl = this.#gl;
    const [width, height] = size;
    gl.drawArrays(gl.TRIANGLES, 0, 3);
    resize(target, size);
    const context = target.getContext('2d');
    if (!context) return;
    context.globalCompositeOperation = 'copy';
    context.drawImage(this.#canvas, 0, this.#canvas.height - height, width, height, 0, 0, width, height);
    context.globalCompositeOperation = 'source-over';
  }
}

const valuesOf = ({ scaleX, scaleY, driftX, driftY }: GlassFlexTransform) => [scaleX, scaleY, driftX, driftY] as const;

function resize(canvas: HTMLCanvasElement, [width, height]: Size): void {
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}

/** Null once it could not be made. */
let shared: GlassOpticsGpu | null | undefined;

function getSharedGpu(): GlassOpticsGpu | null {
  if (shared === undefined) {
    try {
      shared = new GlassOpticsGpu();
    } catch (error) {
      console.warn('Liquid Glass GPU optics unavailable; using CPU fallback.', error);
      shared = null;
    }
  }
  return shared;
}

/** Whether the graphics card paints now. Only then may surfaces stretch: the processor takes too long for each picture of it. */
export const canStretchGlass = (): boolean => getSharedGpu()?.canDraw ?? false;

/** Paints the light on a surface, now or very soon. Answers false when `drawLiquidGlassButton` has to do it. */
export const drawGlassOpticsGpu = (
  canvas: HTMLCanvasElement,
  geometry: GlassGeometry,
  optics: KeyFillOptics,
  deviceScale: number,
  limit?: HighlightLimitTarget,
  flex: GlassFlexTransform = GLASS_FLEX_IDENTITY,
): boolean => getSharedGpu()?.draw(canvas, { geometry, optics, deviceScale, limit, flex }) ?? false;
