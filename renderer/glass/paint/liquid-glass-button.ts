import {
  DIFFUSE_HEIGHT_SCALE,
  GLASS_GUTTER,
  GLASS_KEY_FILL_BIAS,
  GLASS_KEY_FILL_OPACITY,
  GLASS_RIM,
  GLASS_SHADOW_COLOR_ALPHA,
} from '../material/constants.ts';
import { type GlassGeometry, sampleGlassDistance } from '../material/geometry.ts';
import {
  glassHighlightLimitMask,
  glassShadowTail,
  sampleGlassBackgroundRim,
  sampleGlassKeyFillHighlight,
  sat,
} from '../material/key-fill.ts';
import { createEmissiveImageData, putEmissiveImageData } from './emissive.ts';
import {
  type HighlightLimitTarget,
  type KeyFillOptics,
  keyFillSize,
  RING_RADIUS,
  RING_STROKE,
  RING_TO_SHADOW_OPACITY,
  SHADOW_OFFSET,
  SHADOW_RADIUS,
} from './key-fill-image.ts';

/** How far from the outline the shadow lies outside the surface, and the ring within it. */
const SHADOW_REACH = SHADOW_OFFSET + 2 * SHADOW_RADIUS;
const RING_REACH = SHADOW_OFFSET + RING_STROKE + 2 * Math.SQRT2 * RING_RADIUS;

/**
 * Paints the light on a surface with the processor, for as long as the graphics card can't. That takes too long for
 * something that moves, so it always paints the surface at rest.
 */
export function drawLiquidGlassButton(
  canvas: HTMLCanvasElement,
  geometry: GlassGeometry,
  optics: KeyFillOptics,
  deviceScale: number,
  limit?: HighlightLimitTarget,
): void {
  const context = canvas.getContext('2d');
  if (!context || geometry.width <= 0 || geometry.height <= 0) return;
  const { extent, pixels } = keyFillSize(geometry, deviceScale);
  const [width, height] = pixels;
  const [stepX, stepY] = [extent[0] / width, extent[1] / height];
  const image = createEmissiveImageData(width, height);
  const mask = limit && new ImageData(width, height);
  const sampler = new KeyFillSampler(geometry, optics, stepX, stepY);
  for (let row = 0, index = 0; row < height; row++) {
    const y = (row + 0.5) * stepY - GLASS_GUTTER;
    for (let column = 0; column < width; column++, index += 4) {
      sampler.moveTo((column + 0.5) * stepX - GLASS_GUTTER, y);
      const { highlight, darkening } = sampler;
      const opacity = GLASS_KEY_FILL_OPACITY * highlight;
      const alpha = opacity + darkening * (1 - opacity);
      if (alpha > 0) {
        const light = (GLASS_KEY_FILL_BIAS * highlight) / alpha;
        image.data[index] = image.data[index + 1] = image.data[index + 2] = light;
        image.data[index + 3] = alpha;
      }
      if (mask && highlight > 0) mask.data.fill(Math.round(255 * glassHighlightLimitMask(highlight)), index, index + 4);
    }
  }
  [canvas.width, canvas.height] = pixels;
  putEmissiveImageData(context, image);
  if (!limit || !mask) return;
  [limit.canvas.width, limit.canvas.height] = pixels;
  limit.canvas.getContext('2d')?.putImageData(mask, 0, 0);
  limit.onDrawn();
}

/** Light and shade at one point after the other. Most points are far from the edge, and cost next to nothing. */
class KeyFillSampler {
  highlight = 0;
  darkening = 0;
  readonly #geometry: GlassGeometry;
  readonly #optics: KeyFillOptics;
  readonly #lightX: number;
  readonly #lightY: number;
  /** Half the size of a pixel of the picture. */
  readonly #halfX: number;
  readonly #halfY: number;
  /** Farther from the outline, a pixel is wholly inside or wholly outside, and beside the dark line. */
  readonly #edge: number;
  readonly #wayOut = { x: 0, y: 0 };

  constructor(geometry: GlassGeometry, optics: KeyFillOptics, stepX: number, stepY: number) {
    this.#geometry = geometry;
    this.#optics = optics;
    const angle = (optics.lightAngle * Math.PI) / 180;
    this.#lightX = Math.cos(angle);
    this.#lightY = Math.sin(angle);
    this.#halfX = stepX / 2;
    this.#halfY = stepY / 2;
    this.#edge = stepX + stepY + 1;
  }

  moveTo(x: number, y: number): void {
    const { highlightWidth, highlightOpacity, scheme, shadowOpacity } = this.#optics;
    const distance = this.#distanceAt(x, y);
    let coverage = distance < 0 ? 1 : 0;
    this.highlight = this.darkening = 0;
    if (distance < this.#edge && distance > -Math.max(this.#edge, highlightWidth * DIFFUSE_HEIGHT_SCALE)) {
      const antialias = this.#changeOf(this.#distanceAt, x, y);
      const opticalAntialias = this.#changeOf(this.#opticalDistanceAt, x, y);
      const opticalDistance = this.#opticalDistanceAt(x, y);
      const { x: outX, y: outY } = this.#wayOut;
      const alignment = (outX * this.#lightX + outY * this.#lightY) / (Math.sqrt(outX * outX + outY * outY) || 1);
      const { threshold, darkening } = GLASS_RIM[scheme];
      coverage = sat(0.5 - distance / antialias);
      this.darkening = sampleGlassBackgroundRim(distance, outX, antialias, threshold, darkening);
      this.highlight = highlightOpacity * sampleGlassKeyFillHighlight(opticalDistance, alignment, opticalAntialias, highlightWidth);
    }
    if (shadowOpacity > 0 && distance < SHADOW_REACH && distance > -RING_REACH)
      this.darkening += this.#shadowAt(x, y, coverage) * (1 - this.darkening);
  }

  /** Below the surface its shadow, and within it the ring. */
  #shadowAt(x: number, y: number, coverage: number): number {
    const { shadowOpacity } = this.#optics;
    const distance = this.#distanceAt(x, y - SHADOW_OFFSET);
    const drop = shadowOpacity * GLASS_SHADOW_COLOR_ALPHA * glassShadowTail(distance / SHADOW_RADIUS) * (1 - coverage);
    const fade = (from: number) => glassShadowTail((from / RING_RADIUS) * Math.SQRT1_2);
    const ring = shadowOpacity * RING_TO_SHADOW_OPACITY * coverage * (fade(distance) - fade(distance + RING_STROKE));
    return drop + ring * (1 - drop);
  }

  readonly #distanceAt = (x: number, y: number): number => sampleGlassDistance(this.#geometry, x, y);

  /** As far as the way out is long. Notes that way, too. */
  readonly #opticalDistanceAt = (x: number, y: number): number => {
    const way = this.#wayOut;
    const distance = sampleGlassDistance(this.#geometry, x, y, way);
    return distance / Math.max(Math.sqrt(way.x * way.x + way.y * way.y), 1e-4);
  };

  /** How much a distance changes over the pixel around a point. */
  #changeOf(distanceAt: (x: number, y: number) => number, x: number, y: number): number {
    const [halfX, halfY] = [this.#halfX, this.#halfY];
    const change =
      Math.abs(distanceAt(x + halfX, y) - distanceAt(x - halfX, y)) + Math.abs(distanceAt(x, y + halfY) - distanceAt(x, y - halfY));
    return Math.max(change, 1e-4);
  }
}
