import { GLASS_GLOW_STRENGTH, GLASS_GUTTER, glassSmallGlowSaturation, type LiquidGlassOptics } from '../material/constants.ts';
import type { TouchGlowSnapshot } from '../material/flex-model.ts';
import type { GlassGeometry } from '../material/geometry.ts';
import { GLASS_FLEX_IDENTITY, type GlassFlexTransform, isGlassFlexIdentity, isSameFlex } from '../material/lens-flex.ts';
import glowMask from '../paint/glass-glow-mask.png';
import { drawGlassOpticsGpu } from '../paint/glass-optics-gpu.ts';
import type { HighlightLimitTarget } from '../paint/key-fill-image.ts';
import { drawLiquidGlassButton } from '../paint/liquid-glass-button.ts';
import { HighlightLimit } from './highlight-limit.ts';

const SVG = 'http://www.w3.org/2000/svg';
const LEAST_OPACITY = 0.0001;

const show = (element: HTMLElement, isVisible: boolean): void => {
  element.style.visibility = isVisible ? 'visible' : 'hidden';
};

let isGlowMaskAsked = false;

/** A glow that begins must not wait for its picture. */
function warmGlowMask(): void {
  if (isGlowMaskAsked) return;
  isGlowMaskAsked = true;
  Object.assign(new Image(), { src: glowMask })
    .decode()
    .catch(() => {});
}

/** Writes shape, light and glows into the layers of one `GlassArtwork` and its canvas. What hasn't changed costs nothing. */
export class GlassSurfaceRenderer {
  readonly #plane: HTMLElement;
  readonly #canvas: HTMLCanvasElement;
  readonly #masks: readonly SVGMaskElement[];
  readonly #maskPath: SVGElement;
  readonly #sprites: SVGElement;
  readonly #saturationMatrix: SVGElement;
  readonly #bigGlow: HTMLElement;
  readonly #smallGlows: readonly HTMLElement[];
  readonly #limit: HighlightLimit;
  readonly #glows = new Map<number, SVGImageElement>();
  #clip: { readonly geometry: GlassGeometry; readonly x: number; readonly y: number } | undefined;
  #painted: { readonly geometry: GlassGeometry; readonly optics: LiquidGlassOptics; readonly key: string } | undefined;
  #flex = GLASS_FLEX_IDENTITY;

  constructor(plane: HTMLElement, canvas: HTMLCanvasElement) {
    const layer = <Layer extends Element = HTMLElement>(name: string) => plane.querySelector(`[data-glass-${name}]`) as Layer;
    this.#plane = plane;
    this.#canvas = canvas;
    this.#masks = [...plane.querySelectorAll('mask')];
    this.#maskPath = layer('mask-path');
    this.#sprites = layer('glow-sprites');
    this.#saturationMatrix = layer('glow-color-matrix');
    this.#bigGlow = layer('glow="big"');
    this.#smallGlows = [layer('glow="local"'), layer('glow="saturation"')];
    this.#limit = new HighlightLimit(layer('highlight-limit'));
    warmGlowMask();
    // The graphics driver began anew, and the picture is gone.
    canvas.addEventListener('contextrestored', () => this.#drawKeyFill(this.#limit));
  }

  dispose(): void {
    this.#limit.dispose();
  }

  holdHighlightLimit(isHeld: boolean): void {
    this.#limit.hold(isHeld);
  }

  /** Cuts the layers to a shape, whose corner lies at a place in their owner. */
  setClip(geometry: GlassGeometry, x = 0, y = 0): void {
    if (this.#clip?.geometry === geometry && this.#clip.x === x && this.#clip.y === y) return;
    this.#clip = { geometry, x, y };
    const [width, height] = [geometry.width + 2 * GLASS_GUTTER, geometry.height + 2 * GLASS_GUTTER];
    for (const { style } of [this.#plane, this.#canvas]) {
      style.left = `${x - GLASS_GUTTER}px`;
      style.top = `${y - GLASS_GUTTER}px`;
      style.width = `${width}px`;
      style.height = `${height}px`;
    }
    this.#plane.style.setProperty('--glass-outline', `path("${geometry.path}")`);
    this.#maskPath.setAttribute('d', geometry.path);
    for (const mask of this.#masks) setAttributes(mask, { width, height });
  }

  setGeometry(geometry: GlassGeometry, optics: LiquidGlassOptics, x = 0, y = 0): void {
    this.setClip(geometry, x, y);
    const { highlightWidth, highlightOpacity, lightAngle, shadowOpacity, scheme } = optics;
    const key = [devicePixelRatio, highlightWidth, highlightOpacity, lightAngle, shadowOpacity, scheme].join('/');
    if (this.#painted?.geometry === geometry && this.#painted.key === key) return;
    this.#painted = { geometry, optics, key };
    this.#drawKeyFill(this.#limit);
  }

  setFlex(flex: GlassFlexTransform): void {
    if (isSameFlex(flex, this.#flex)) return;
    this.#flex = flex;
    this.#limit.suspend(!isGlassFlexIdentity(flex));
    this.#drawKeyFill();
  }

  setGlows(glows: readonly TouchGlowSnapshot[], bigOpacity: number): void {
    const bigStrength = bigOpacity * GLASS_GLOW_STRENGTH;
    this.#saturationMatrix.setAttribute('values', String(glassSmallGlowSaturation(bigStrength)));
    this.#bigGlow.style.opacity = String(bigStrength);
    show(this.#bigGlow, bigStrength > LEAST_OPACITY);
    const areLit = glows.some(({ opacity }) => opacity > LEAST_OPACITY);
    for (const layer of this.#smallGlows) show(layer, areLit);
    for (const [id, sprite] of this.#glows) {
      if (glows.some((glow) => glow.id === id)) continue;
      sprite.remove();
      this.#glows.delete(id);
    }
    for (const { id, x, y, scale, opacity, side } of glows) {
      const width = side * 4 * scale;
      setAttributes(this.#glows.get(id) ?? this.#addGlow(id), {
        opacity: opacity * GLASS_GLOW_STRENGTH,
        width,
        height: width,
        x: x + GLASS_GUTTER - width / 2,
        y: y + GLASS_GUTTER - width / 2,
      });
    }
  }

  #addGlow(id: number): SVGImageElement {
    const sprite = document.createElementNS(SVG, 'image');
    setAttributes(sprite, { 'data-glass-glow-sprite': id, href: glowMask });
    this.#sprites.append(sprite);
    this.#glows.set(id, sprite);
    return sprite;
  }

  #drawKeyFill(limit?: HighlightLimitTarget): void {
    if (!this.#painted) return;
    const { geometry, optics } = this.#painted;
    if (drawGlassOpticsGpu(this.#canvas, geometry, optics, devicePixelRatio, limit, this.#flex)) return;
    drawLiquidGlassButton(this.#canvas, geometry, optics, devicePixelRatio, limit);
  }
}

function setAttributes(element: Element, attributes: Readonly<Record<string, string | number>>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
}
