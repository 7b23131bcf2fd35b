import { createContext } from 'react';
import { clamp } from '../../../common/clamp.ts';
import { Disposers } from '../../../common/concurrency/disposers.ts';
import type { LiquidGlassOptics } from '../material/constants.ts';
import { GlassFlexModel } from '../material/flex-model.ts';
import { createGlassGeometry, type GlassGeometry, type Vector } from '../material/geometry.ts';
import { glassFlexTransformCss, isGlassFlexIdentity } from '../material/lens-flex.ts';
import { canStretchGlass } from '../paint/glass-optics-gpu.ts';
import { onPixelRatioChange } from './pixel-ratio.ts';
import { followPresses, type ScreenPoint } from './presses.ts';
import { GlassSurfaceRenderer } from './surface-renderer.ts';

/** In seconds. */
const FIRST_STEP = 1 / 60;
/** A page that stood still for longer throws nothing far. */
const LONGEST_STEP = 0.05;

export interface GlassSurfaceLook {
  readonly optics: LiquidGlassOptics;
  /** From 0 for corners that are parts of a circle to 1 for the softest ones. */
  readonly smoothing: number;
  /** The name of the variable with the radius. Without it, the surface is a capsule. */
  readonly cornerRadius: string | undefined;
  /** Whether it stretches and glows under a press. */
  readonly flex: boolean;
  readonly flexProfile: GlassFlexModel['profile'];
  readonly flexIntensity: number;
  readonly flexSource: GlassFlexModel['source'];
  readonly movementTracking: boolean;
}

/** A surface that is part of a larger piece of glass. */
export interface GlassMember {
  readonly visual: HTMLElement;
  readonly model: GlassFlexModel;
  readonly geometry: GlassGeometry | undefined;
}

export interface GlassGroup {
  /** Answers what ends the membership. */
  register(member: GlassMember): () => void;
  /** Something has changed that the group must draw. */
  invalidate(): void;
}

export const GlassGroupContext = createContext<GlassGroup | null>(null);

export interface GlassSurfaceElements {
  /** Stands still and takes the presses. */
  readonly host: HTMLElement;
  /** Stretches, with all that lies on the glass. */
  readonly visual: HTMLElement;
  readonly plane: HTMLElement;
  readonly keyFill: HTMLCanvasElement;
}

export function setFlexTransform({ style }: HTMLElement, flex: GlassFlexModel['transform']): void {
  const transform = isGlassFlexIdentity(flex) ? '' : glassFlexTransformCss(flex);
  if (style.transform !== transform) style.transform = transform;
}

/** One surface of drawn glass, from its size and its presses to its picture. It asks for frames only while it moves. */
export class GlassSurface implements GlassMember {
  readonly model = new GlassFlexModel();
  geometry: GlassGeometry | undefined;
  readonly visual: HTMLElement;
  readonly #elements: GlassSurfaceElements;
  readonly #group: GlassGroup | null;
  readonly #renderer: GlassSurfaceRenderer;
  readonly #disposers = new Disposers();
  readonly #stillness = matchMedia('(prefers-reduced-motion: reduce)');
  #look: GlassSurfaceLook;
  #geometryKey = '';
  #frame: number | undefined;
  #lastFrameTime: number | undefined;

  constructor(elements: GlassSurfaceElements, look: GlassSurfaceLook, group: GlassGroup | null) {
    this.#elements = elements;
    this.visual = elements.visual;
    this.#look = look;
    this.#group = group;
    const { host, plane, keyFill } = elements;
    this.#renderer = new GlassSurfaceRenderer(plane, keyFill);
    const sizes = new ResizeObserver(this.invalidate);
    sizes.observe(host, { box: 'border-box' });
    this.#stillness.addEventListener('change', this.invalidate);
    this.#disposers.add(() => {
      this.#renderer.dispose();
      sizes.disconnect();
      this.#stillness.removeEventListener('change', this.invalidate);
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    });
    this.#disposers.add(onPixelRatioChange(this.invalidate));
    if (group) this.#disposers.add(group.register(this));
    this.#disposers.add(
      followPresses(host, {
        begin: (point) => {
          if (!this.#canFlex) return false;
          this.#syncMotion();
          this.#feel(point, (inHost, inVisual) => this.model.begin(inHost, inVisual));
          return true;
        },
        move: (point) => this.#feel(point, (inHost, inVisual) => this.model.move(inHost, inVisual)),
        end: () => {
          this.model.end();
          this.invalidate();
        },
      }),
    );
    this.invalidate();
  }

  show(look: GlassSurfaceLook): void {
    this.#look = look;
    this.invalidate();
  }

  dispose(): void {
    this.#disposers.dispose();
  }

  readonly invalidate = (): void => {
    this.#frame ??= requestAnimationFrame(this.#tick);
  };

  /** The processor is too slow to paint a surface that moves. */
  get #canFlex(): boolean {
    return this.#look.flex && !this.#stillness.matches && canStretchGlass();
  }

  /** Takes a point of the screen to the surface as it rests, and as it is stretched now. */
  #feel({ clientX, clientY }: ScreenPoint, tell: (inHost: Vector, inVisual: Vector) => void): void {
    const { host } = this.#elements;
    const { left, top, width, height } = host.getBoundingClientRect();
    const [x, y] = [((clientX - left) * host.offsetWidth) / width, ((clientY - top) * host.offsetHeight) / height];
    const { scaleX, scaleY, driftX, driftY } = this.model.transform;
    const [centerX, centerY] = [this.model.width / 2, this.model.height / 2];
    tell({ x, y }, { x: (x - centerX - driftX) / scaleX + centerX, y: (y - centerY - driftY) / scaleY + centerY });
    this.invalidate();
  }

  readonly #tick = (now: number): void => {
    this.#frame = undefined;
    this.#syncMotion();
    this.#updateGeometry();
    const { left, top, width, height } = this.#elements.visual.getBoundingClientRect();
    const step = this.#lastFrameTime === undefined ? FIRST_STEP : Math.min(LONGEST_STEP, (now - this.#lastFrameTime) / 1000);
    this.model.advance(step, now / 1000, { x: left + width / 2, y: top + height / 2 });
    this.#paint();
    const moves = this.model.needsFrame;
    this.#lastFrameTime = moves ? now : undefined;
    if (moves) this.invalidate();
  };

  #syncMotion(): void {
    const { model } = this;
    const { flexProfile, flexIntensity, flexSource, movementTracking } = this.#look;
    const canFlex = this.#canFlex;
    if (!canFlex || model.source !== flexSource) model.reset();
    model.source = flexSource;
    model.profile = flexProfile;
    model.intensity = Number.isFinite(flexIntensity) ? clamp(flexIntensity, 0, 1) : 1;
    model.movementTracking = movementTracking && canFlex;
  }

  #updateGeometry(): void {
    const { host } = this.#elements;
    const { offsetWidth: width, offsetHeight: height } = host;
    const { smoothing, cornerRadius } = this.#look;
    if (width <= 0 || height <= 0) return;
    const radius = cornerRadius ? Number.parseFloat(getComputedStyle(host).getPropertyValue(cornerRadius)) : Math.min(width, height) / 2;
    const key = [width, height, radius, smoothing].join('/');
    if (key === this.#geometryKey) return;
    this.#geometryKey = key;
    this.geometry = createGlassGeometry(width, height, radius, smoothing);
    [this.model.width, this.model.height] = [width, height];
  }

  #paint(): void {
    const { host, visual } = this.#elements;
    const { geometry, model } = this;
    host.dataset.pressed = host.dataset.glassFlexActive = String(model.isActive);
    host.dataset.glassFlexAnimating = String(model.needsFrame);
    this.#renderer.setGlows(model.glows, model.bigGlowOpacity);
    if (!geometry) return;
    if (this.#group) {
      this.#renderer.setClip(geometry);
      this.#group.invalidate();
    } else {
      this.#renderer.setGeometry(geometry, this.#look.optics);
      setFlexTransform(visual, model.transform);
      this.#renderer.setFlex(model.transform);
    }
  }
}
