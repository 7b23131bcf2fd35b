import type { Disposer } from '../../../../common/concurrency/disposers.ts';
import { easingFunction } from '../../../../common/motion.ts';
import { effectiveColorScheme, onColorSchemeChange } from '../../../ui/color-scheme.ts';
import { prefersReducedMotion } from '../../../ui/reduced-motion.ts';
import { clampIndex, DetentState } from './detent-state.ts';
import { SliderEffects } from './slider-effects.ts';
import {
  getDragMetrics,
  getGeometry,
  PRESSED_THUMB_DIAMETER,
  PRESSED_TRACK_HEIGHT,
  SLIDER_HEIGHT,
  THUMB_DIAMETER,
  TRACK_HEIGHT,
  thumbSize,
} from './slider-geometry.ts';
import { SpringValue, springOfMass, springOfResponse } from './spring-value.ts';

const SNAP_SPRING = springOfMass(0.8, 580, 34);
/** For what goes straight to another step, without a drag. */
const SELECTION_SPRING = springOfResponse(0.36, 0.86);
const PRESS_SPRING = springOfResponse(0.4, 0.5);
const EMPHASIS_SPRING = springOfMass(1, 300, 14);

const HALO_REACH = 10;
const HALO_DURATION_SECONDS = 0.55;
const HALO_START_BORDER = 4.5;
const HALO_END_BORDER = 0.75;
const HALO_START_OPACITY = 0.85;
const easeHalo = easingFunction('cardHover');

/** How far the lights may fly beyond the slider. */
const EFFECTS_OUTSET = 64;
const PARTICLE_COLOR_LIGHT = [0.18, 0.35, 0.29] as const;
const PARTICLE_COLOR_DARK = [0.71, 0.89, 0.8] as const;
const PARTICLE_HIGHLIGHT_COLOR = [0.89, 0.96, 0.93] as const;

/** A press nearer than this to the knob takes hold of it; one further away calls it. */
const GRIP_REACH = Math.max(18, THUMB_DIAMETER / 2 + 8);
const DRAG_SLOP = 6;
const LONGEST_FRAME_SECONDS = 1 / 20;

const now = () => performance.now() / 1000;

export interface SliderParts {
  readonly root: HTMLElement;
  readonly track: HTMLElement;
  readonly fill: HTMLElement;
  readonly gradient: HTMLElement;
  /** Holds one element for each step. */
  readonly markers: HTMLElement;
  readonly glow: HTMLElement;
  readonly halo: HTMLElement;
  readonly thumb: HTMLElement;
  readonly effects: HTMLElement;
}

export interface SliderEvents {
  /** The step under the knob while the user holds it, and nothing once they let go. */
  onPreviewIndex(index: number | undefined): void;
  onChange(index: number): void;
}

/** A pointer that holds the knob. */
interface Grip {
  readonly pointerId: number;
  readonly startIndex: number;
  readonly startX: number;
  lastX: number;
  /** The press has called the knob to another step, and hasn't become a drag since. */
  isDirect: boolean;
  readonly release: Disposer;
}

/** Moves the parts of a slider, frame by frame, without the component being drawn again. */
export class SliderEngine {
  readonly #parts: SliderParts;
  readonly #events: SliderEvents;
  readonly #effects: SliderEffects;
  readonly #disposers: Disposer[] = [];
  #detent: DetentState;
  #width = 0;
  #height = SLIDER_HEIGHT;
  #grip: Grip | undefined;
  #reducesMotion = prefersReducedMotion();

  /** How far the knob is still from where it belongs, and how much more it is stretched. */
  readonly #translation = new SpringValue(0);
  readonly #deformation = new SpringValue(0);
  readonly #diameter = new SpringValue(THUMB_DIAMETER);
  readonly #trackHeight = new SpringValue(TRACK_HEIGHT);
  /** 1 at the last step. */
  readonly #emphasis: SpringValue;
  readonly #springs: readonly SpringValue[];
  #rippleStart: number | undefined;
  #frame: number | undefined;
  #lastFrameTime: number | undefined;

  constructor(parts: SliderParts, stepCount: number, selectedIndex: number, events: SliderEvents) {
    this.#parts = parts;
    this.#events = events;
    this.#detent = new DetentState(stepCount, selectedIndex);
    this.#emphasis = new SpringValue(Number(this.#detent.isLast));
    this.#springs = [this.#translation, this.#deformation, this.#diameter, this.#trackHeight, this.#emphasis];
    this.#effects = new SliderEffects(parts.effects);
    this.#followSurroundings();
  }

  dispose(): void {
    this.#grip?.release();
    for (const dispose of this.#disposers) dispose();
    this.#stop();
    this.#effects.dispose();
  }

  /** Takes the step from outside, unless the user holds the knob. */
  follow(stepCount: number, selectedIndex: number): void {
    const next = new DetentState(stepCount, selectedIndex);
    if (next.count !== this.#detent.count) {
      this.#grip?.release();
      this.#grip = undefined;
      this.#detent = next;
      this.#syncMarkers();
      this.#reset();
      return;
    }
    if (!this.#grip && next.index !== this.#detent.index) {
      this.#change(() => this.#detent.select(next.index), SELECTION_SPRING);
      this.#updateEmphasis();
    }
    this.#syncMarkers();
  }

  // What the user does

  press(event: PointerEvent): void {
    if (event.button !== 0 || this.#geometry.spacing <= 0) return;
    event.preventDefault();
    this.#parts.root.focus({ preventScroll: true });
    const x = this.#positionOf(event);
    const { startX, spacing } = this.#geometry;
    const { index, count } = this.#detent;
    const nearest = clampIndex(Math.floor((x - startX) / spacing + 0.5), count);
    const isDirect = Math.abs(x - (startX + index * spacing)) > GRIP_REACH && nearest !== index;
    this.#change(
      () => {
        const startIndex = this.#grip?.startIndex ?? index;
        this.#grip?.release();
        this.#grip = { pointerId: event.pointerId, startIndex, startX: x, lastX: x, isDirect, release: this.#followPointer() };
        this.#detent.select(isDirect ? nearest : index);
      },
      isDirect ? SELECTION_SPRING : SNAP_SPRING,
    );
    if (isDirect) this.#preview();
  }

  /** Answers whether it is a key of the slider. */
  pressKey(key: string): boolean {
    const { index, count } = this.#detent;
    const targets: Readonly<Record<string, number>> = {
      ArrowRight: index + 1,
      ArrowUp: index + 1,
      ArrowLeft: index - 1,
      ArrowDown: index - 1,
      Home: 0,
      End: count - 1,
    };
    const target = targets[key];
    if (target === undefined) return false;
    if (clampIndex(target, count) !== index) {
      this.#change(() => this.#detent.select(target), SELECTION_SPRING);
      this.#commit();
    }
    return true;
  }

  #followPointer(): Disposer {
    const listening = new AbortController();
    const { signal } = listening;
    const ofGrip = (run: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === this.#grip?.pointerId) run(event);
    };
    const drag = (event: PointerEvent) => this.#drag(this.#positionOf(event));
    const cancel = () => this.#letGo(false);
    window.addEventListener('pointermove', ofGrip(drag), { signal });
    window.addEventListener(
      'pointerup',
      ofGrip((event) => {
        drag(event);
        this.#letGo(true);
      }),
      { signal },
    );
    window.addEventListener('pointercancel', ofGrip(cancel), { signal });
    window.addEventListener('blur', cancel, { signal });
    return () => listening.abort();
  }

  /** Within the slider, also while it is drawn at another size. */
  #positionOf({ clientX }: PointerEvent): number {
    const { left, width } = this.#parts.root.getBoundingClientRect();
    const scale = width > 0 && this.#width > 0 ? width / this.#width : 1;
    return (clientX - left) / scale;
  }

  #drag(x: number): void {
    const grip = this.#grip;
    const { spacing } = this.#geometry;
    if (!grip || spacing <= 0) return;
    if (Math.abs(x - grip.startX) > DRAG_SLOP) grip.isDirect = false;
    const delta = (x - grip.lastX) / spacing;
    grip.lastX = x;
    const before = this.#metrics;
    if (this.#detent.move(delta).length === 0) return this.#draw();
    this.#transition(before, SNAP_SPRING);
    this.#preview();
  }

  #letGo(commits: boolean): void {
    const grip = this.#grip;
    if (!grip) return;
    grip.release();
    const hasChanged = this.#detent.index !== grip.startIndex;
    const release = () => {
      this.#grip = undefined;
      this.#detent.select(commits ? this.#detent.index : grip.startIndex);
    };
    if (commits) this.#change(release, grip.isDirect ? SELECTION_SPRING : SNAP_SPRING);
    else {
      release();
      this.#reset();
      this.#syncMarkers();
    }
    this.#events.onPreviewIndex(undefined);
    if (commits && hasChanged) this.#commit();
  }

  #preview(): void {
    this.#syncMarkers();
    this.#updateEmphasis();
    this.#events.onPreviewIndex(this.#detent.index);
  }

  #commit(): void {
    this.#syncMarkers();
    this.#updateEmphasis();
    this.#events.onChange(this.#detent.index);
  }

  // How it moves

  get #geometry() {
    return getGeometry(this.#width, this.#height, this.#detent.count);
  }

  get #metrics() {
    return getDragMetrics(this.#geometry, this.#detent, this.#grip !== undefined, !this.#reducesMotion);
  }

  /** Changes the step or the press. The knob goes on from where it is drawn. */
  #change(change: () => void, spring = SNAP_SPRING): void {
    const before = this.#metrics;
    change();
    this.#transition(before, spring);
  }

  #transition(before: ReturnType<typeof getDragMetrics>, spring: typeof SNAP_SPRING): void {
    if (this.#reducesMotion) return this.#reset();
    const after = this.#metrics;
    this.#translation.current += before.anchor - after.anchor;
    this.#deformation.current += before.deformation - after.deformation;
    this.#translation.animateTo(0, spring);
    this.#deformation.animateTo(0, spring);
    const [diameter, trackHeight] = this.#pressSize;
    if (this.#diameter.target !== diameter) {
      this.#diameter.animateTo(diameter, PRESS_SPRING);
      this.#trackHeight.animateTo(trackHeight, PRESS_SPRING);
    }
    this.#draw();
    this.#run();
  }

  get #pressSize() {
    return this.#grip ? ([PRESSED_THUMB_DIAMETER, PRESSED_TRACK_HEIGHT] as const) : ([THUMB_DIAMETER, TRACK_HEIGHT] as const);
  }

  /** Puts everything where it belongs at once. */
  #reset(): void {
    this.#stop();
    this.#rippleStart = undefined;
    const [diameter, trackHeight] = this.#pressSize;
    this.#translation.jumpTo(0);
    this.#deformation.jumpTo(0);
    this.#diameter.jumpTo(diameter);
    this.#trackHeight.jumpTo(trackHeight);
    this.#emphasis.jumpTo(Number(this.#detent.isLast));
    this.#draw();
  }

  #updateEmphasis(): void {
    const target = Number(this.#detent.isLast);
    if (this.#emphasis.target === target) return;
    if (this.#reducesMotion) {
      this.#emphasis.jumpTo(target);
      return this.#draw();
    }
    if (target === 1) {
      this.#rippleStart = now();
      this.#effects.ignite();
    }
    this.#emphasis.animateTo(target, target === 1 ? EMPHASIS_SPRING : SNAP_SPRING);
    this.#run();
  }

  #run(): void {
    if (this.#frame !== undefined || !this.#isMoving) return;
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined;
      const time = now();
      const seconds = Math.min(Math.max(time - (this.#lastFrameTime ?? time), 0), LONGEST_FRAME_SECONDS);
      this.#lastFrameTime = time;
      for (const spring of this.#springs) spring.advance(seconds);
      this.#draw(time);
      if (this.#isMoving) this.#run();
      else this.#lastFrameTime = undefined;
    });
  }

  get #isMoving(): boolean {
    return this.#rippleStart !== undefined || this.#springs.some(({ isActive }) => isActive);
  }

  #stop(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = this.#lastFrameTime = undefined;
  }

  // How it looks

  #draw(time = now()): void {
    if (this.#width <= 0) return;
    const { track, fill, gradient, glow, thumb } = this.#parts;
    const { midY, startX, endX } = this.#geometry;
    const { anchor, deformation } = this.#metrics;
    const stretch = deformation + this.#deformation.current;
    const center = anchor + this.#translation.current + stretch;
    const diameter = Math.max(0, this.#diameter.current);
    const { width: knobWidth, height: knobHeight } = thumbSize(diameter, stretch);
    const trackHeight = Math.max(0, this.#trackHeight.current);
    const trackRadius = trackHeight / 2;
    const emphasis = this.#emphasis.current;

    const trackLeft = startX - trackRadius;
    const trackWidth = endX - startX + trackHeight;
    place(track, trackLeft, midY - trackRadius, trackWidth, trackHeight);
    const fillLeft = Math.min(startX, center) - trackRadius;
    const fillWidth = Math.max(trackHeight, Math.abs(center - startX) + trackHeight);
    place(fill, fillLeft, midY - trackRadius, fillWidth, trackHeight);
    // The colours stay in place while the fill grows.
    place(gradient, trackLeft - fillLeft, 0, trackWidth, trackHeight);

    place(glow, fillLeft, midY - trackRadius, fillWidth, trackHeight);
    glow.style.opacity = `${round(Math.min(Math.max(emphasis, 0), 1))}`;
    place(thumb, center - knobWidth / 2, midY - knobHeight / 2, knobWidth, knobHeight);
    const lift = Math.min(Math.max((diameter - THUMB_DIAMETER) / (PRESSED_THUMB_DIAMETER - THUMB_DIAMETER), 0), 1.25);
    thumb.style.boxShadow = `0 ${round(1.2 + 2 * lift)}px ${round(5 + 7 * lift)}px rgb(0 0 0 / ${round(0.14 + 0.08 * lift)})`;
    this.#drawHalo(time, center, midY, knobWidth, knobHeight);
    this.#effects.setState({
      trackStart: startX,
      trackEnd: center,
      trackCenterY: midY,
      trackRadius,
      knobCenterX: center,
      knobCenterY: midY,
      knobWidth,
      knobHeight,
      peakSpan: endX - startX,
      emphasis,
      isBoosted: this.#grip !== undefined,
      reducesMotion: this.#reducesMotion,
    });
  }

  /** One ring that runs outwards from the knob and fades. */
  #drawHalo(time: number, x: number, y: number, knobWidth: number, knobHeight: number): void {
    const { halo } = this.#parts;
    const progress = (time - (this.#rippleStart ?? -Infinity)) / HALO_DURATION_SECONDS;
    if (progress >= 1) {
      this.#rippleStart = undefined;
      halo.style.opacity = '0';
      return;
    }
    const eased = easeHalo(Math.max(0, progress));
    const [width, height] = [knobWidth + 2 * HALO_REACH * eased, knobHeight + 2 * HALO_REACH * eased];
    place(halo, x - width / 2, y - height / 2, width, height);
    halo.style.borderWidth = `${round(HALO_START_BORDER + (HALO_END_BORDER - HALO_START_BORDER) * eased)}px`;
    halo.style.opacity = `${round(HALO_START_OPACITY * (1 - eased))}`;
  }

  #syncMarkers(): void {
    const { midY, startX, spacing } = this.#geometry;
    for (const [index, marker] of [...this.#parts.markers.children].entries()) {
      if (!(marker instanceof HTMLElement)) continue;
      marker.style.translate = `${round(startX + index * spacing)}px ${round(midY)}px`;
      marker.toggleAttribute('data-filled', index <= this.#detent.index);
    }
  }

  // What it stands in

  #followSurroundings(): void {
    const { root } = this.#parts;
    const measure = () => this.#measure();
    const adapt = () => this.#adapt();
    adapt();
    measure();
    const size = new ResizeObserver(measure);
    size.observe(root);
    const motion = matchMedia('(prefers-reduced-motion: reduce)');
    motion.addEventListener('change', adapt);
    this.#disposers.push(
      () => size.disconnect(),
      onColorSchemeChange(adapt),
      () => motion.removeEventListener('change', adapt),
    );
  }

  #adapt(): void {
    const isDark = effectiveColorScheme() === 'dark';
    this.#reducesMotion = prefersReducedMotion();
    this.#effects.setColors(isDark ? PARTICLE_COLOR_DARK : PARTICLE_COLOR_LIGHT, PARTICLE_HIGHLIGHT_COLOR, isDark);
    this.#draw();
  }

  #measure(): void {
    const { root } = this.#parts;
    const shown = root.getBoundingClientRect();
    const width = root.clientWidth || shown.width;
    const height = root.clientHeight || shown.height || SLIDER_HEIGHT;
    const hasChanged = width !== this.#width || height !== this.#height;
    [this.#width, this.#height] = [width, height];
    this.#effects.setLayout(width + 2 * EFFECTS_OUTSET, height + 2 * EFFECTS_OUTSET, -EFFECTS_OUTSET, -EFFECTS_OUTSET);
    this.#syncMarkers();
    if (hasChanged) this.#reset();
    else this.#draw();
  }
}

const round = (value: number) => Math.round(value * 1000) / 1000;

function place({ style }: HTMLElement, x: number, y: number, width: number, height: number): void {
  style.translate = `${round(x)}px ${round(y)}px`;
  style.width = `${round(width)}px`;
  style.height = `${round(height)}px`;
}
