import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { createFullscreenProgram, createTexture } from './fullscreen-program.ts';
import type { HorizonLook } from './horizon-look.ts';
import { HORIZON_FRAG } from './horizon-shader.ts';
import { runWhileVisible } from './run-while-visible.ts';

const MAX_PIXEL_RATIO = 2;
const pixelRatio = () => Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO);

/** Calls `onImage` as soon as the image can be drawn. */
function whenImageReady(image: HTMLImageElement, onImage: () => void): () => void {
  if (image.complete && image.naturalWidth > 0) {
    onImage();
    return () => {};
  }
  image.addEventListener('load', onImage, { once: true });
  return () => image.removeEventListener('load', onImage);
}

/** The uniforms that follow from the look alone, by name. */
function lookUniforms(look: HorizonLook): Record<string, number> {
  return {
    uTilt: (look.tilt * Math.PI) / 180,
    uSweep: look.sweep ? 1 : 0,
    uSheenDelay: look.revealSeconds,
    uLean: look.lean,
    uSoftness: look.softness,
    uStrength: look.strength,
    uChroma: look.chroma,
    uGlaze: look.glaze,
    uTint: look.tint,
    uReach: look.reach,
    uEdge: look.edge,
    uSag: look.sag,
    uSheen: look.sheen,
  };
}

/** Starts painting and answers its end, or null where WebGL can't be used. */
export function createHorizonRenderer(canvas: HTMLCanvasElement, image: HTMLImageElement, look: HorizonLook): (() => void) | null {
  const ratio = pixelRatio();
  const program = createFullscreenProgram(canvas, HORIZON_FRAG, { alpha: false, antialias: false });
  if (!program) return null;
  const { gl, uniform, draw } = program;
  let isDirty = true;
  let isImageReady = false;
  let progress = look.revealSeconds === 0 || prefersReducedMotion() ? 1 : 0;
  const start = performance.now();

  const resizes = new ResizeObserver(() => {
    isDirty = true;
  });
  resizes.observe(canvas);

  createTexture(gl, 0);
  gl.uniform1i(uniform('uBg'), 0);
  gl.uniform1f(uniform('uDpr'), ratio);
  for (const [name, value] of Object.entries(lookUniforms(look))) gl.uniform1f(uniform(name), value);
  const stopWaiting = whenImageReady(image, () => {
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image);
    isImageReady = true;
    isDirty = true;
  });

  const stopFrames = runWhileVisible(canvas, (now, dt) => {
    const isRevealing = progress < 1;
    if (isRevealing) progress = Math.min(1, progress + dt / look.revealSeconds);
    if (!isImageReady || canvas.clientWidth === 0 || !(look.drift || isRevealing || isDirty)) return;
    if (isDirty) {
      // A canvas that takes a size is black until it is drawn.
      canvas.width = Math.round(canvas.clientWidth * ratio);
      canvas.height = Math.round(canvas.clientHeight * ratio);
    }
    isDirty = false;
    const height = canvas.height / ratio;
    gl.viewport(0, 0, canvas.width, canvas.height);
    gl.uniform2f(uniform('uRes'), canvas.width / ratio, height);
    gl.uniform1f(uniform('uStart'), look.start * height);
    gl.uniform1f(uniform('uDepth'), look.depth * height);
    gl.uniform1f(uniform('uTime'), look.drift && !prefersReducedMotion() ? (now - start) / 1000 : 0);
    gl.uniform1f(uniform('uProgress'), progress);
    draw();
    canvas.dataset.painted = 'true';
  });

  return () => {
    stopFrames();
    stopWaiting();
    resizes.disconnect();
  };
}
