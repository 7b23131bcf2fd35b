import type { ColorScheme } from '../../ui/color-scheme.ts';
import { ValueSpring } from '../../ui/value-spring.ts';
import {
  DRAG_THRESHOLD,
  KNOB_CENTER_Y,
  KNOB_ENDPOINT_OFF,
  KNOB_ENDPOINT_ON,
  KNOB_HELD_HEIGHT,
  KNOB_HELD_WIDTH,
  KNOB_REST_HEIGHT,
  KNOB_REST_WIDTH,
  type KnobMaterial,
  MATERIAL_HELD_LIGHT,
  MATERIAL_IDENTITY,
  materialHeldDark,
  SWITCH_WIDTH,
} from '../material/constants.ts';
import { type GlassFlexTransform, SwitchFlex } from '../material/lens-flex.ts';
import { rubberBand } from './switch-layout.ts';

/** Even after a quick tap the knob is seen to rise, for so many seconds. */
const LEAST_LIFT = 0.22;
const LONGEST_STEP = 0.1;
const DISABLED_OPACITY = 0.3;

const clamp = (value: number): number => Math.min(1, Math.max(0, value));
const clock = (): number => performance.now() / 1000;

export interface KnobGeometry {
  readonly width: number;
  readonly height: number;
  readonly radius: number;
  readonly centerX: number;
  readonly centerY: number;
  readonly flex: GlassFlexTransform;
  /** It is more than a flat capsule. */
  readonly active: boolean;
  readonly sizeProgress: number;
  readonly liftProgress: number;
  /** How much of the glass there is. */
  readonly pair: number;
  readonly warpAmount: number;
  readonly warpBlur: number;
  /** How much of the flat knob there is. */
  readonly restAlpha: number;
}

/** A switch as springs and a press: what moves when, without a page. Its lengths are points, its times seconds. */
export class Toggle {
  on: boolean;
  scheme: ColorScheme = 'light';
  /** The corner of the track in the canvas, in the canvas's pixels. */
  origin = { x: 0, y: 0 };
  /** Pixels of the canvas in a point. */
  scaleX = 1;
  scaleY = 1;
  restWidth = KNOB_REST_WIDTH;
  restHeight = KNOB_REST_HEIGHT;
  dragThreshold = DRAG_THRESHOLD;
  endpointOff = KNOB_ENDPOINT_OFF;
  endpointOn = KNOB_ENDPOINT_ON;
  /** The middle of the knob. */
  readonly centerSpring = new ValueSpring(0.3, 1);
  readonly sizeSpring = new ValueSpring(0.27, 0.625);
  readonly liftSpring = new ValueSpring(0.27, 0.625);
  /** The colour of the track, from off to on. */
  readonly trackSpring = new ValueSpring(0.4, 1);
  readonly flex = new SwitchFlex();
  pressed = false;
  #enabled = true;
  /** What the owner was told last, or has said. */
  #committed: boolean;
  #startedOn: boolean;
  /** No drag has turned it, so the release will. */
  #isTap = false;
  /** How far the pointer had come when the drag turned it last. */
  #panOrigin = 0;
  #liftStart = 0;
  #unliftAt: number | undefined;
  #lastTime: number | undefined;
  readonly #changed: (on: boolean) => void;

  constructor(on: boolean, changed: (on: boolean) => void = () => {}) {
    this.on = this.#committed = this.#startedOn = on;
    this.#changed = changed;
    this.centerSpring.snap(this.endpoint(on));
    this.trackSpring.snap(Number(on));
  }

  get enabled(): boolean {
    return this.#enabled;
  }

  get opacity(): number {
    return this.#enabled ? 1 : DISABLED_OPACITY;
  }

  get settled(): boolean {
    return !this.pressed && [this.centerSpring, this.sizeSpring, this.liftSpring, this.trackSpring].every((spring) => spring.settled);
  }

  endpoint(on: boolean): number {
    return on ? this.endpointOn : this.endpointOff;
  }

  /** The owner's word. It ends no press, and changes nothing unless it is news. */
  setOn(on: boolean): void {
    if (on === this.#committed) return;
    this.on = this.#committed = on;
    this.#isTap = false;
    this.centerSpring.target = this.endpoint(on);
    this.#animateTrack();
  }

  setEnabled(enabled: boolean): void {
    this.#enabled = enabled;
    if (!enabled) this.cancel();
  }

  /** A knob that rests is at its new place at once. */
  setEndpoints(off: number, on: number): void {
    if (off === this.endpointOff && on === this.endpointOn) return;
    const isAtRest = this.centerSpring.settled;
    this.endpointOff = off;
    this.endpointOn = on;
    this.centerSpring.target = this.endpoint(this.on);
    if (isAtRest) this.centerSpring.snap(this.centerSpring.target);
  }

  pointerDown(time = clock()): void {
    if (!this.#enabled) return;
    this.#startedOn = this.on;
    this.#isTap = true;
    this.#panOrigin = 0;
    this.pressed = true;
    this.#liftStart = time;
    this.#unliftAt = undefined;
    this.sizeSpring.retarget(1, 0.27, 0.625, 0.032);
    this.liftSpring.retarget(1, 0.27, 0.625, 0.032);
  }

  /** Takes the way from where the press began. */
  pointerMove(translationX: number): void {
    if (!this.pressed) return;
    const towardsOther = this.on ? -1 : 1;
    if ((translationX - this.#panOrigin) * towardsOther > this.dragThreshold) {
      this.#isTap = false;
      this.#panOrigin = translationX;
      this.#turn(!this.on);
    }
    this.centerSpring.target = rubberBand(this.endpoint(this.#startedOn) + translationX, this.endpointOff, this.endpointOn);
  }

  pointerUp(time = clock()): void {
    if (!this.pressed) return;
    if (this.#isTap) this.#turn(!this.on);
    this.#release(time);
    if (this.on === this.#committed) return;
    this.#committed = this.on;
    this.#changed(this.on);
  }

  /** Ends a press that something else interrupted. It has changed nothing. */
  cancel(time = clock()): void {
    if (!this.pressed) return;
    this.#turn(this.#committed);
    this.#release(time);
  }

  /** The frames stop here, so the next one is a first one. */
  pause(): void {
    this.#lastTime = undefined;
  }

  update(now: number): void {
    const seconds = Math.min(LONGEST_STEP, Math.max(0, now - (this.#lastTime ?? now)));
    this.#lastTime = now;
    if (this.#unliftAt !== undefined && now >= this.#unliftAt) this.#unlift();
    for (const spring of [this.centerSpring, this.sizeSpring, this.liftSpring, this.trackSpring]) spring.advance(seconds);
    if (this.pressed || !this.sizeSpring.settled || !this.liftSpring.settled) {
      const [width, height] = this.sizeSpring.target > 0 ? [KNOB_HELD_WIDTH, KNOB_HELD_HEIGHT] : [KNOB_REST_WIDTH, KNOB_REST_HEIGHT];
      this.flex.advance(this.centerSpring.value, KNOB_CENTER_Y, width, height, now, seconds);
    } else {
      this.flex.reset();
    }
  }

  /** At rest, the edges of the knob fall on whole pixels of the canvas. */
  geometry(): KnobGeometry {
    const { restWidth, restHeight, centerSpring, sizeSpring } = this;
    const [size, lift] = [sizeSpring.value, this.liftSpring.value];
    const heldWidth = Math.min(SWITCH_WIDTH, restWidth + KNOB_HELD_WIDTH - KNOB_REST_WIDTH);
    const heldHeight = restHeight + KNOB_HELD_HEIGHT - KNOB_REST_HEIGHT;
    const height = restHeight + (heldHeight - restHeight) * size;
    const alignment = (center: number, length: number, scale: number) =>
      Math.round((center - length / 2) * scale) / scale + length / 2 - center;
    return {
      width: restWidth + (heldWidth - restWidth) * size,
      height,
      radius: height / 2,
      centerX: centerSpring.value + alignment(centerSpring.target, this.pressed ? heldWidth : restWidth, this.scaleX),
      centerY: KNOB_CENTER_Y + alignment(KNOB_CENTER_Y, this.pressed ? heldHeight : restHeight, this.scaleY),
      flex: this.flex.output,
      active: this.pressed || lift > 1e-5 || size > 1e-5 || Math.abs(sizeSpring.velocity) > 1e-4,
      sizeProgress: size,
      liftProgress: lift,
      pair: clamp(4 * lift),
      warpAmount: 50 - 41 * size,
      warpBlur: Math.max(0, 6 * (1 - size)),
      restAlpha: 1 - lift,
    };
  }

  material({ liftProgress, height }: Pick<KnobGeometry, 'liftProgress' | 'height'>): KnobMaterial {
    const held = this.scheme === 'dark' ? materialHeldDark(height) : MATERIAL_HELD_LIGHT;
    const fields = Object.entries(MATERIAL_IDENTITY) as [keyof KnobMaterial, number][];
    return Object.fromEntries(
      fields.map(([field, rest]) => [field, rest + (held[field] - rest) * liftProgress]),
    ) as unknown as KnobMaterial;
  }

  #turn(on: boolean): void {
    this.on = on;
    this.#animateTrack();
  }

  #animateTrack(): void {
    const target = Number(this.on);
    if (target !== this.trackSpring.target) this.trackSpring.velocity = 0;
    this.trackSpring.target = target;
    this.trackSpring.setParameters(this.on ? 0.68 : 0.4, 1);
  }

  #release(time: number): void {
    this.pressed = false;
    this.centerSpring.target = this.endpoint(this.on);
    if (time - this.#liftStart < LEAST_LIFT) this.#unliftAt = this.#liftStart + LEAST_LIFT;
    else this.#unlift();
  }

  #unlift(): void {
    this.#unliftAt = undefined;
    this.sizeSpring.retarget(0, 0.5, 0.7, 0.016);
    this.liftSpring.retarget(0, 0.4, 1);
  }
}
