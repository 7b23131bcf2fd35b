import { clamp } from '../../../common/clamp.ts';
import { glassFlexMotion } from '../../ui/choreographies.ts';
import { ValueSpring } from '../../ui/value-spring.ts';
import type { Vector } from './geometry.ts';
import {
  FlexSprings,
  GLASS_FLEX_IDENTITY,
  type GlassFlexTransform,
  LensMovementIntegrator,
  lensFlexTarget,
  lensSpec,
} from './lens-flex.ts';

/** How a pressed or moving surface of glass stretches, rises and glows. Lengths are pixels, times seconds. */

/** Farther from where it began, a touch lights a wider spot, and more softly. */
const DISSIPATION_DISTANCE = 50;
const MOVEMENT_QUIET_SECONDS = 0.15;
const MACOS_SMALL_CONTROL_EXTENT = 120;
const MACOS_LARGE_CONTROL_EXTENT = 240;
const MACOS_LARGE_CONTROL_GLOW_SPREAD = 1.5;
/** Less of a motion than this, in pixels, nobody sees. */
const REST_TOLERANCE = 0.05;

const mix = (a: number, b: number, t: number): number => a + (b - a) * t;
const distanceBetween = (a: Vector, b: Vector): number => Math.hypot(a.x - b.x, a.y - b.y);

interface FlexMotion {
  readonly response: number;
  readonly damping: number;
  readonly trackingResponse: number;
  readonly trackingDamping: number;
}

interface GlassFlexMetrics extends FlexMotion {
  readonly bigGlowOpacity: number;
  readonly littleGlowOpacity: number;
  /** How far a pressed surface rises towards the eye. */
  readonly liftPoints: number;
  /** The drag that would stretch it to twice its size. */
  readonly threshold: number;
}

export function glassFlexMetrics(width: number, height: number): GlassFlexMetrics {
  const { ultraSmall, small, large } = glassFlexMotion;
  const side = Math.min(width, height);
  if (side <= 100) return { ...ultraSmall, bigGlowOpacity: 1, littleGlowOpacity: 1, liftPoints: 16, threshold: 2000 };
  if (side >= 160) return { ...large, bigGlowOpacity: 0, littleGlowOpacity: 0.2, liftPoints: 4, threshold: 24_000 };
  const t = (side - 44) / 116;
  return {
    response: mix(small.response, large.response, t),
    damping: mix(small.damping, large.damping, t),
    trackingResponse: mix(small.trackingResponse, large.trackingResponse, t),
    trackingDamping: small.trackingDamping,
    bigGlowOpacity: mix(1, 0, t),
    littleGlowOpacity: mix(0.3, 0.2, t),
    liftPoints: mix(16, 4, t),
    threshold: mix(6000, 24_000, t),
  };
}

/** What a drag makes of a surface: it rises, and follows the pointer a little, the more so beyond its edge. */
export function glassGestureTarget(width: number, height: number, origin: Vector, point: Vector): GlassFlexTransform {
  const { threshold, liftPoints } = glassFlexMetrics(width, height);
  const stretch = (axis: 'x' | 'y', size: number) => {
    const inside = Math.abs(clamp(point[axis], 0, size) - origin[axis]);
    return inside / (4 * threshold) + (Math.abs(point[axis] - origin[axis]) - inside) / threshold;
  };
  const [stretchX, stretchY] = [stretch('x', width), stretch('y', height)];
  const lift = 1 + liftPoints / Math.max(1, Math.min(width, height));
  return {
    scaleX: lift + stretchX - stretchY,
    scaleY: lift - stretchX + stretchY,
    driftX: stretchX * width * Math.sign(point.x - origin.x),
    driftY: stretchY * height * Math.sign(point.y - origin.y),
  };
}

/** 0 for a small control, 1 for one that is large for that system. */
export function macOSControlSizeProgress(width: number, height: number): number {
  const reach = MACOS_LARGE_CONTROL_EXTENT - MACOS_SMALL_CONTROL_EXTENT;
  const t = clamp((Math.max(width, height) - MACOS_SMALL_CONTROL_EXTENT) / reach, 0, 1);
  return t * t * (3 - 2 * t);
}

/** The glow of one touch, for whoever paints it. `side` is that of its square at a scale of 1. */
export interface TouchGlowSnapshot {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly scale: number;
  readonly opacity: number;
  readonly side: number;
}

class TouchGlow {
  readonly id: number;
  readonly origin: Vector;
  readonly side: number;
  readonly x = new ValueSpring();
  readonly y = new ValueSpring();
  readonly scale = new ValueSpring();
  readonly opacity = new ValueSpring();
  phase: 'tracking' | 'diffusing' | 'released' = 'tracking';

  constructor(id: number, origin: Vector, side: number) {
    this.id = id;
    this.origin = origin;
    this.side = side;
    this.x.snap(origin.x);
    this.y.snap(origin.y);
    this.scale.snap(1);
  }

  get settled(): boolean {
    return this.#springs.every((spring) => spring.settled);
  }

  get snapshot(): TouchGlowSnapshot {
    const { id, x, y, scale, opacity, side } = this;
    return { id, x: x.value, y: y.value, scale: scale.value, opacity: opacity.value, side };
  }

  get #springs(): readonly ValueSpring[] {
    return [this.x, this.y, this.scale, this.opacity];
  }

  spread(phase: 'diffusing' | 'released', scale: number, opacity: number): void {
    this.phase = phase;
    this.scale.retarget(scale, glassFlexMotion.glowDissipation, 1);
    this.opacity.retarget(opacity, glassFlexMotion.glowDissipation, 1);
  }

  advance(seconds: number): void {
    for (const spring of this.#springs) spring.advance(seconds);
  }
}

interface Gesture {
  readonly glow: TouchGlow;
  readonly origin: Vector;
  point: Vector;
}

export class GlassFlexModel {
  /** What stretches it: a press that drags, or its own movement on the screen. */
  source: 'gestureDisplacement' | 'movement' = 'gestureDisplacement';
  profile: 'touch' | 'macOS' = 'touch';
  /** Of the whole effect, from 0 to 1. */
  intensity = 1;
  width = 1;
  height = 1;
  /** Follows its movement without a gesture, too. */
  movementTracking = false;
  readonly #flex = new FlexSprings();
  readonly #bigGlow = new ValueSpring();
  #touches: readonly TouchGlow[] = [];
  #lastId = 0;
  #gesture: Gesture | undefined;
  readonly #movement = new LensMovementIntegrator();
  #previousCenter: Vector | undefined;
  #quietTime = 0;

  get isActive(): boolean {
    return this.#gesture !== undefined;
  }

  get glows(): readonly TouchGlowSnapshot[] {
    return this.#touches.map(({ snapshot }) => snapshot);
  }

  get bigGlowOpacity(): number {
    return this.#bigGlow.value;
  }

  /** As it is seen. A surface that seems to rest has the very record of rest. */
  get transform(): GlassFlexTransform {
    const amount = this.intensity * (this.profile === 'macOS' ? glassFlexMotion.macOS.amplitude : 1);
    const scaleAmount = amount * mix(1, glassFlexMotion.macOS.largeControlScale, this.#sizeProgress);
    const pixels = { scaleX: (scaleAmount * this.width) / 2, scaleY: (scaleAmount * this.height) / 2, driftX: amount, driftY: amount };
    const seemsAtRest = this.#flex.every(
      (spring, field) => spring.target === GLASS_FLEX_IDENTITY[field] && spring.oscillationAmplitude * pixels[field] < REST_TOLERANCE,
    );
    if (seemsAtRest) return GLASS_FLEX_IDENTITY;
    const { scaleX, scaleY, driftX, driftY } = this.#flex.value;
    return {
      scaleX: 1 + (scaleX - 1) * scaleAmount,
      scaleY: 1 + (scaleY - 1) * scaleAmount,
      driftX: driftX * amount,
      driftY: driftY * amount,
    };
  }

  get needsFrame(): boolean {
    return (
      this.movementTracking ||
      (this.source === 'movement' && (this.isActive || this.#previousCenter !== undefined)) ||
      !this.#flex.settled ||
      !this.#bigGlow.settled ||
      this.#touches.some(({ settled, phase }) => !settled || phase === 'released')
    );
  }

  get #sizeProgress(): number {
    return this.profile === 'macOS' ? macOSControlSizeProgress(this.width, this.height) : 0;
  }

  clamp({ x, y }: Vector): Vector {
    return { x: clamp(x, 0, this.width), y: clamp(y, 0, this.height) };
  }

  /** `visualPoint` is the same point on the surface as it is stretched now. */
  begin(point: Vector, visualPoint: Vector = point): void {
    // Another press, such as one of a key, gives way to this one.
    this.end();
    const { bigGlowOpacity, littleGlowOpacity } = glassFlexMetrics(this.width, this.height);
    const side = Math.min(160, 1.5 * Math.min(this.width, this.height)) * mix(1, MACOS_LARGE_CONTROL_GLOW_SPREAD, this.#sizeProgress);
    const glow = new TouchGlow(++this.#lastId, visualPoint, side);
    const inside = this.clamp(visualPoint);
    glow.x.snap(inside.x);
    glow.y.snap(inside.y);
    glow.opacity.retarget(littleGlowOpacity, glassFlexMotion.glowEntry, 1);
    this.#bigGlow.retarget(bigGlowOpacity, glassFlexMotion.glowEntry, 1);
    this.#touches = [...this.#touches, glow];
    this.#gesture = { glow, origin: point, point };
    this.#followGesture();
  }

  move(point: Vector, visualPoint: Vector = point): void {
    if (!this.#gesture) return;
    const { glow } = this.#gesture;
    this.#gesture.point = point;
    if (glow.phase === 'tracking' && distanceBetween(visualPoint, glow.origin) > DISSIPATION_DISTANCE)
      glow.spread('diffusing', 2, glassFlexMetrics(this.width, this.height).littleGlowOpacity / 2);
    const { x, y } = this.clamp(visualPoint);
    glow.x.retarget(x, glassFlexMotion.glowTracking, 1);
    glow.y.retarget(y, glassFlexMotion.glowTracking, 1);
    this.#followGesture();
  }

  end(): void {
    if (!this.#gesture) return;
    this.#gesture.glow.spread('released', 4, 0);
    this.#gesture = undefined;
    this.#bigGlow.retarget(0, glassFlexMotion.glowDissipation, 1);
    this.#followGesture();
  }

  /** Takes the time since the last call, the time now, and the middle of the surface on the screen. */
  advance(seconds: number, time: number, center: Vector): void {
    if (!this.needsFrame) return;
    if (this.source === 'movement') this.#followMovement(seconds, time, center);
    this.#flex.advance(seconds);
    this.#bigGlow.advance(seconds);
    for (const touch of this.#touches) touch.advance(seconds);
    this.#touches = this.#touches.filter(({ phase, settled }) => !(phase === 'released' && settled));
  }

  reset(): void {
    this.#gesture = undefined;
    this.#touches = [];
    this.#bigGlow.snap(0);
    this.#rest();
  }

  #followGesture(): void {
    if (this.source !== 'gestureDisplacement') return;
    const { width, height } = this;
    const target = this.#gesture ? glassGestureTarget(width, height, this.#gesture.origin, this.#gesture.point) : GLASS_FLEX_IDENTITY;
    this.#retarget(target, this.isActive, glassFlexMetrics(width, height));
  }

  #followMovement(seconds: number, time: number, center: Vector): void {
    const { vx, vy, ax, ay } = this.#movement.sample(center.x, center.y, time);
    const isTracking = this.isActive || this.movementTracking;
    this.#retarget(lensFlexTarget(this.width, this.height, vx, vy, ax, ay), isTracking, lensSpec(this.width, this.height));
    const isQuiet =
      !isTracking &&
      this.#previousCenter !== undefined &&
      distanceBetween(center, this.#previousCenter) < 0.01 &&
      Math.hypot(vx, vy) < 0.1 &&
      Math.hypot(ax, ay) < 1 &&
      this.#flex.every(({ value, velocity }, field) => Math.abs(value - GLASS_FLEX_IDENTITY[field]) < 1e-4 && Math.abs(velocity) < 1e-3);
    this.#quietTime = isQuiet ? this.#quietTime + Math.min(seconds, 0.05) : 0;
    this.#previousCenter = center;
    if (this.#quietTime >= MOVEMENT_QUIET_SECONDS) this.#rest();
  }

  #retarget(target: GlassFlexTransform, isTracking: boolean, motion: FlexMotion): void {
    const { response, damping, trackingResponse, trackingDamping } = this.profile === 'macOS' ? glassFlexMotion.macOS : motion;
    if (isTracking) this.#flex.retarget(target, trackingResponse, trackingDamping);
    else this.#flex.retarget(target, response, damping);
  }

  #rest(): void {
    this.#flex.reset();
    this.#movement.reset();
    this.#previousCenter = undefined;
    this.#quietTime = 0;
  }
}
