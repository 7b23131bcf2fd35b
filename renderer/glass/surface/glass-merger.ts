import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { LiquidGlassOptics } from '../material/constants.ts';
import { mergeGlassGeometry, type PlacedGlass } from '../material/geometry.ts';
import { type GlassGroup, type GlassMember, setFlexTransform } from './glass-surface.ts';
import { observeGlassLayoutAnimations } from './layout-animations.ts';
import { onPixelRatioChange } from './pixel-ratio.ts';
import { GlassSurfaceRenderer } from './surface-renderer.ts';

/** In pixels, over place and size together. */
const LEAST_CHANGE = 0.001;
const OWN_LAYERS = ':is([data-glass-layer="plane"], [data-glass-layer="optics"])';

/** Draws several surfaces as one piece of glass, and follows all that moves them. It asks for frames only while something does. */
export class GlassMerger implements GlassGroup {
  readonly #members = new Set<GlassMember>();
  #paint: FrameRequestCallback | undefined;
  #frame: number | undefined;
  #look: { readonly optics: LiquidGlassOptics; readonly spacing: number } | undefined;

  register(member: GlassMember): Disposer {
    this.#members.add(member);
    this.invalidate();
    return () => {
      this.#members.delete(member);
      this.invalidate();
    };
  }

  show(optics: LiquidGlassOptics, spacing: number): void {
    this.#look = { optics, spacing };
    this.invalidate();
  }

  readonly invalidate = (): void => {
    if (this.#paint) this.#frame ??= requestAnimationFrame(this.#paint);
  };

  /** Answers what ends the drawing. */
  start(host: HTMLElement, plane: HTMLElement, keyFill: HTMLCanvasElement): Disposer {
    const renderer = new GlassSurfaceRenderer(plane, keyFill);
    const animations = observeGlassLayoutAnimations(host, this.invalidate);
    const sizes = new ResizeObserver(this.invalidate);
    sizes.observe(host);
    // What the glass writes into its own layers must not make it paint again.
    const structure = new MutationObserver((changes) => {
      if (changes.some(({ target }) => !(target as Element).closest(OWN_LAYERS))) this.invalidate();
    });
    structure.observe(host, { subtree: true, childList: true, attributeFilter: ['class', 'style', 'hidden'] });
    const stopPixelRatio = onPixelRatioChange(this.invalidate);

    let [lastShapes, lastKey]: [readonly PlacedGlass[], string] = [[], ''];
    this.#paint = () => {
      this.#frame = undefined;
      if (!this.#look) return;
      const { optics, spacing } = this.#look;
      const shapes = this.#measure(host);
      host.dataset.glassMemberCount = String(shapes.length);
      plane.hidden = keyFill.hidden = shapes.length === 0;
      const isMoving = animations.isRunning();
      renderer.holdHighlightLimit(isMoving || [...this.#members].some(({ model }) => model.needsFrame));
      const { offsetWidth, offsetHeight } = host;
      const key = JSON.stringify([offsetWidth, offsetHeight, devicePixelRatio, spacing, optics]);
      if ((key !== lastKey || !areSame(shapes, lastShapes)) && offsetWidth > 0 && offsetHeight > 0) {
        const left = Math.min(0, ...shapes.map(({ x }) => x));
        const top = Math.min(0, ...shapes.map(({ y }) => y));
        const right = Math.max(offsetWidth, ...shapes.map(({ x, scaleX, geometry }) => x + geometry.width * scaleX));
        const bottom = Math.max(offsetHeight, ...shapes.map(({ y, scaleY, geometry }) => y + geometry.height * scaleY));
        const placed = shapes.map((shape) => ({ ...shape, x: shape.x - left, y: shape.y - top }));
        const merged = mergeGlassGeometry(right - left, bottom - top, placed, optics.scheme === 'dark' ? spacing / 2 : spacing);
        renderer.setGeometry(merged, optics, left, top);
        host.dataset.glassContourCount = String(merged.path.split('M ').length - 1);
        [lastShapes, lastKey] = [shapes, key];
      }
      if (isMoving) this.invalidate();
    };
    this.invalidate();

    return () => {
      this.#paint = undefined;
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
      this.#frame = undefined;
      stopPixelRatio();
      structure.disconnect();
      sizes.disconnect();
      animations.disconnect();
      renderer.dispose();
    };
  }

  /** Where each member is in the host, as it is stretched now. */
  #measure(host: HTMLElement): PlacedGlass[] {
    const origin = host.getBoundingClientRect();
    const unitX = host.offsetWidth / origin.width || 1;
    const unitY = host.offsetHeight / origin.height || 1;
    const shapes: PlacedGlass[] = [];
    for (const { geometry, visual, model } of this.#members) {
      setFlexTransform(visual, model.transform);
      const { left, top, width, height } = visual.getBoundingClientRect();
      if (!geometry || width === 0 || height === 0) continue;
      shapes.push({
        geometry,
        x: (left - origin.left) * unitX,
        y: (top - origin.top) * unitY,
        scaleX: (width * unitX) / geometry.width,
        scaleY: (height * unitY) / geometry.height,
      });
    }
    return shapes;
  }
}

const FIELDS = ['x', 'y', 'scaleX', 'scaleY'] as const;

const areSame = (shapes: readonly PlacedGlass[], others: readonly PlacedGlass[]): boolean =>
  shapes.length === others.length &&
  shapes.every((shape, index) => {
    const other = others[index] as PlacedGlass;
    const change = FIELDS.reduce((sum, field) => sum + Math.abs(shape[field] - other[field]), 0);
    return shape.geometry === other.geometry && change <= LEAST_CHANGE;
  });
