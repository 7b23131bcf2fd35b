import { ValueSpring } from '../../ui/value-spring.ts';

/** Moving glass stretches along its way while it speeds up, and across it while it slows down. */

/** A scale about the middle of a shape, and then a move in pixels. */
export interface GlassFlexTransform {
  readonly scaleX: number;
  readonly scaleY: number;
  readonly driftX: number;
  readonly driftY: number;
}

export const GLASS_FLEX_IDENTITY: GlassFlexTransform = { scaleX: 1, scaleY: 1, driftX: 0, driftY: 0 };

const FIELDS = ['scaleX', 'scaleY', 'driftX', 'driftY'] as const;

export const isSameFlex = (a: GlassFlexTransform, b: GlassFlexTransform): boolean => FIELDS.every((field) => a[field] === b[field]);

export const isGlassFlexIdentity = (flex: GlassFlexTransform): boolean => isSameFlex(flex, GLASS_FLEX_IDENTITY);

/** For an element whose transform begins in its middle. */
export const glassFlexTransformCss = ({ scaleX, scaleY, driftX, driftY }: GlassFlexTransform): string =>
  `translate(${driftX}px, ${driftY}px) scale(${scaleX}, ${scaleY})`;

const SMALL_SIDE = 37;
const LARGE_SIDE = 70;
/** A longer pause ends a movement, in seconds. */
const LONGEST_STEP = 0.05;
const NEWEST_SHARE = 0.3;

interface LensSpec {
  /** The acceleration that flexes it in full. */
  readonly normalization: number;
  /** How many pixels it may stretch. */
  readonly movementPoints: number;
  readonly minScale: number;
  readonly maxScale: number;
  readonly response: number;
  readonly damping: number;
  readonly trackingResponse: number;
  readonly trackingDamping: number;
}

export function lensSpec(width: number, height: number): LensSpec {
  const t = Math.min(1, Math.max(0, (Math.min(width, height) - SMALL_SIDE) / (LARGE_SIDE - SMALL_SIDE)));
  const between = (small: number, large: number) => small + (large - small) * t;
  return {
    normalization: between(2000, 2500),
    movementPoints: between(10, 100),
    minScale: between(0.9, 0.75),
    maxScale: between(1.1, 1.15),
    response: between(0.444, 0.5),
    damping: between(0.56, 1),
    trackingResponse: between(0.444, 0.5),
    trackingDamping: between(0.56, 0.9),
  };
}

/** Beyond its bounds a value gets on ever more slowly, and never farther than a third of the range. */
export function lensSoftLimit(value: number, lower: number, upper: number): number {
  if (!(upper > lower)) return lower;
  const tail = (upper - lower) / 3;
  const bound = Math.min(upper, Math.max(lower, value));
  return bound + tail * Math.tanh((0.55 * (value - bound)) / tail);
}

export function lensFlexTarget(
  width: number,
  height: number,
  velocityX: number,
  velocityY: number,
  accelerationX: number,
  accelerationY: number,
): GlassFlexTransform {
  const areFinite = [width, height, velocityX, velocityY, accelerationX, accelerationY].every(Number.isFinite);
  if (!areFinite || width <= 0 || height <= 0) return GLASS_FLEX_IDENTITY;
  const { normalization, movementPoints, minScale, maxScale } = lensSpec(width, height);
  const least = (length: number) => Math.max(minScale, 1 - movementPoints / length);
  const most = (length: number) => Math.min(maxScale, 1 + movementPoints / length);
  const [forceX, forceY] = [accelerationX / normalization, accelerationY / normalization];
  const stretchX = lensSoftLimit(1 + forceX * (most(width) - 1), least(width), most(width));
  const squashY = lensSoftLimit(1 + forceX * (least(height) - 1), least(height), most(height));
  const stretchY = lensSoftLimit(1 + forceY * (most(height) - 1), least(height), most(height));
  const squashX = lensSoftLimit(1 + forceY * (least(height) - 1), least(height), most(width));
  return {
    scaleX: stretchX + squashX - 1,
    scaleY: squashY + stretchY - 1,
    // The leading edge stays where it would be without the stretch.
    driftX: (1 - stretchX) * width * 0.5 * (velocityX < 0 ? -1 : 1),
    driftY: (1 - stretchY) * height * 0.5 * (velocityY < 0 ? -1 : 1),
  };
}

interface Axis {
  position: number;
  velocity: number;
  acceleration: number;
}

const smooth = (next: number, last: number): number => last + (next - last) * NEWEST_SHARE;

function follow(axis: Axis, position: number, seconds: number): void {
  const smoothed = smooth(position, axis.position);
  const velocity = smooth((smoothed - axis.position) / seconds, axis.velocity);
  axis.acceleration = smooth((Math.abs(velocity) - Math.abs(axis.velocity)) / seconds, axis.acceleration);
  axis.position = smoothed;
  axis.velocity = velocity;
}

/** Measures how a shape moves, from its places in time. */
export class LensMovementIntegrator {
  #time: number | undefined;
  #x: Axis = { position: 0, velocity: 0, acceleration: 0 };
  #y: Axis = { position: 0, velocity: 0, acceleration: 0 };

  reset(): void {
    this.#time = undefined;
  }

  sample(x: number, y: number, time: number): { readonly vx: number; readonly vy: number; readonly ax: number; readonly ay: number } {
    const seconds = time - (this.#time ?? Number.NEGATIVE_INFINITY);
    if (seconds > LONGEST_STEP) {
      this.#x = { position: x, velocity: 0, acceleration: 0 };
      this.#y = { position: y, velocity: 0, acceleration: 0 };
      this.#time = time;
    } else if (seconds > 0) {
      follow(this.#x, x, seconds);
      follow(this.#y, y, seconds);
      this.#time = time;
    }
    return { vx: this.#x.velocity, vy: this.#y.velocity, ax: this.#x.acceleration, ay: this.#y.acceleration };
  }
}

/** A flex that follows its target as a weight on a spring does. */
export class FlexSprings {
  readonly #springs = { scaleX: new ValueSpring(), scaleY: new ValueSpring(), driftX: new ValueSpring(), driftY: new ValueSpring() };

  constructor() {
    this.reset();
  }

  get value(): GlassFlexTransform {
    const { scaleX, scaleY, driftX, driftY } = this.#springs;
    return { scaleX: scaleX.value, scaleY: scaleY.value, driftX: driftX.value, driftY: driftY.value };
  }

  get settled(): boolean {
    return this.every(({ settled }) => settled);
  }

  every(test: (spring: ValueSpring, field: keyof GlassFlexTransform) => boolean): boolean {
    return FIELDS.every((field) => test(this.#springs[field], field));
  }

  reset(): void {
    for (const field of FIELDS) this.#springs[field].snap(GLASS_FLEX_IDENTITY[field]);
  }

  retarget(target: GlassFlexTransform, response: number, damping: number): void {
    for (const field of FIELDS) this.#springs[field].retarget(target[field], response, damping);
  }

  advance(seconds: number): void {
    for (const field of FIELDS) this.#springs[field].advance(seconds);
  }
}

/** The flex of a knob. */
export class SwitchFlex {
  readonly #movement = new LensMovementIntegrator();
  readonly #springs = new FlexSprings();

  get output(): GlassFlexTransform {
    return this.#springs.value;
  }

  reset(): void {
    this.#movement.reset();
    this.#springs.reset();
  }

  advance(x: number, y: number, width: number, height: number, time: number, seconds: number): void {
    const { vx, vy, ax, ay } = this.#movement.sample(x, y, time);
    const target = lensFlexTarget(width, height, vx, vy, ax, ay);
    const { trackingResponse, trackingDamping } = lensSpec(width, height);
    this.#springs.retarget(target, trackingResponse, trackingDamping);
    this.#springs.advance(seconds);
  }
}
