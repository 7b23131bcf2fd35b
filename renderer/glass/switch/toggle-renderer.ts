import { GRADIENT_OFF_CENTER, GRADIENT_SPAN, GRADIENT_WIDTH, SWITCH_HEIGHT, SWITCH_WIDTH } from '../material/constants.ts';
import { FULLSCREEN_VERTEX_SHADER } from '../material/fullscreen-shader.ts';
import { ShaderProgram, type UniformValue } from '../material/shader-program.ts';
import type { Toggle } from './toggle.ts';
import { LENS_BASE_SHADER, LENS_DARK_BACK_SHADER, LENS_DARK_FRONT_SHADER, LENS_LIGHT_SHADER, TRACK_SHADER } from './toggle-shaders.ts';

/** Red, green and blue from 0 to 1. */
export type Rgb = readonly [red: number, green: number, blue: number];

export interface SwitchColors {
  readonly onColor: Rgb;
  readonly offColor: Rgb;
  readonly knobColor: Rgb;
  /** What is assumed behind the switch where the lens bends what lies beneath. */
  readonly backdropFill: Rgb;
}

const LEAST_FLEX = 0.2;

interface Target {
  readonly texture: WebGLTexture;
  readonly framebuffer: WebGLFramebuffer;
}

/** Draws one switch at a time on a canvas that no page shows, from where each switch takes its picture in the same task. */
export class ToggleRenderer {
  readonly canvas = document.createElement('canvas');
  readonly #gl: WebGL2RenderingContext;
  readonly #track: ShaderProgram;
  readonly #lensBase: ShaderProgram;
  readonly #lensLight: ShaderProgram;
  readonly #lensDarkBack: ShaderProgram;
  readonly #lensDarkFront: ShaderProgram;
  /** The track with its caption, and the same with the bent picture under the knob. */
  readonly #targets: readonly [Target, Target];

  constructor() {
    const gl = this.canvas.getContext('webgl2', { alpha: true, premultipliedAlpha: true, antialias: false, depth: false, stencil: false });
    if (!gl || gl.isContextLost()) throw new Error('WebGL2 is not available');
    this.#gl = gl;
    const program = (fragmentSource: string) => new ShaderProgram(gl, FULLSCREEN_VERTEX_SHADER, fragmentSource);
    this.#track = program(TRACK_SHADER);
    this.#lensBase = program(LENS_BASE_SHADER);
    this.#lensLight = program(LENS_LIGHT_SHADER);
    this.#lensDarkBack = program(LENS_DARK_BACK_SHADER);
    this.#lensDarkFront = program(LENS_DARK_FRONT_SHADER);
    this.#targets = [createTarget(gl), createTarget(gl)];
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, true);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
    this.#resize(1, 1);
  }

  /** A caption is a picture as large as the canvas. */
  render(toggle: Toggle, colors: SwitchColors, width: number, height: number, pixelRatio: number, caption?: HTMLCanvasElement): void {
    if (width !== this.canvas.width || height !== this.canvas.height) this.#resize(width, height);
    const [scene, bent] = this.#targets;
    this.#drawTrack(toggle, colors, scene, caption);
    const { active, ...geometry } = toggle.geometry();
    const { origin, scaleX, scaleY, scheme } = toggle;
    const { flex } = geometry;
    const isDark = scheme === 'dark';
    const half = [(geometry.width / 2) * scaleX, (geometry.height / 2) * scaleY] as const;
    const lens = {
      uCenter: [origin.x + (geometry.centerX + flex.driftX) * scaleX, origin.y + (geometry.centerY + flex.driftY) * scaleY],
      uHalf: half,
      uRadius: Math.min(geometry.radius * scaleY, ...half),
      uScale: [flex.scaleX, flex.scaleY].map((scale) => Math.max(LEAST_FLEX, Math.abs(scale))),
      uBackdropFill: [...colors.backdropFill, 1],
    };
    this.#pass(this.#lensBase, active ? bent : undefined, scene, {
      ...lens,
      uActive: Number(active),
      uDark: Number(isDark),
      uWarpHeight: (isDark ? geometry.height : 36) * scaleY,
      uWarpAmount: (isDark ? geometry.height / 4 : geometry.warpAmount) * scaleY,
      uWarpSigma: isDark ? 0 : geometry.warpBlur * scaleY,
      uRestAlpha: geometry.restAlpha,
      uRestColor: colors.knobColor,
    });
    if (!active) return;

    const material = toggle.material(geometry);
    const point = isDark ? pixelRatio : scaleY;
    const glass = {
      ...lens,
      uPt: point,
      uPair: geometry.pair,
      uInnerAmount: material.innerRefractionAmount * scaleY,
      uInnerHeight: material.innerRefractionHeight * scaleY,
      uFaceOpacity: material.faceOpacity,
      uFaceBlack: material.faceBlack,
      uRingOpacity: material.ringShadowOpacity,
      uRingSigma: material.ringShadowBlurRadius * point,
      uRingOffset: material.ringShadowOffset * point,
      uRingStroke: material.ringShadowStrokeWidth * point,
      uRingMask: material.ringShadowMask,
      uRespHeight: material.keyFillHeight * point,
      uRespOffset: material.keyFillOffset * point,
      uRespAmount: material.keyFillAmount,
      uRespSpread: material.keyFillSpread,
      uRespBias: material.keyFillBias,
    };
    if (isDark) {
      this.#pass(this.#lensDarkBack, scene, bent, glass);
      this.#pass(this.#lensDarkFront, undefined, scene, glass);
    } else {
      this.#pass(this.#lensLight, undefined, bent, glass);
    }
  }

  #drawTrack(toggle: Toggle, { onColor, offColor }: SwitchColors, target: Target, caption: HTMLCanvasElement | undefined): void {
    const gl = this.#gl;
    const { origin, scaleX, scaleY, trackSpring } = toggle;
    gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
    if (caption) {
      gl.bindTexture(gl.TEXTURE_2D, target.texture);
      gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, gl.RGBA, gl.UNSIGNED_BYTE, caption);
    } else {
      gl.clear(gl.COLOR_BUFFER_BIT);
    }
    const half = [(SWITCH_WIDTH / 2) * scaleX, (SWITCH_HEIGHT / 2) * scaleY] as const;
    const stripCenter = GRADIENT_OFF_CENTER + GRADIENT_SPAN * Math.min(1, Math.max(0, trackSpring.value));
    gl.enable(gl.BLEND);
    this.#pass(this.#track, target, undefined, {
      uTrackCenter: [origin.x + half[0], origin.y + half[1]],
      uTrackHalf: half,
      uStrip: [origin.x + (stripCenter - GRADIENT_WIDTH / 2) * scaleX, GRADIENT_WIDTH * scaleX],
      uOnColor: onColor,
      uOffColor: [...offColor, 1],
    });
    gl.disable(gl.BLEND);
  }

  /** Without a target, it draws on the canvas. */
  #pass(program: ShaderProgram, target: Target | undefined, source: Target | undefined, values: Record<string, UniformValue>) {
    const gl = this.#gl;
    gl.bindFramebuffer(gl.FRAMEBUFFER, target?.framebuffer ?? null);
    gl.bindTexture(gl.TEXTURE_2D, source?.texture ?? null);
    program.start({ ...values, uResolution: [this.canvas.width, this.canvas.height] });
    gl.drawArrays(gl.TRIANGLES, 0, 3);
  }

  #resize(width: number, height: number): void {
    const gl = this.#gl;
    [this.canvas.width, this.canvas.height] = [width, height];
    gl.viewport(0, 0, width, height);
    for (const { texture } of this.#targets) {
      gl.bindTexture(gl.TEXTURE_2D, texture);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
    }
  }
}

function createTarget(gl: WebGL2RenderingContext): Target {
  const texture = gl.createTexture();
  const framebuffer = gl.createFramebuffer();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE);
  for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) gl.texParameteri(gl.TEXTURE_2D, filter, gl.LINEAR);
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
  return { texture, framebuffer };
}
