import type { Spring } from '../../ui/choreographies.ts';
import { ValueSpring } from '../../ui/value-spring.ts';
import type { DockLayout } from './dock-layout.ts';

/** Scale and blur of an icon that is about to come, or has just gone. */
const PRESENCE_MIN_SCALE = 0.5;
const PRESENCE_BLUR = 3;
/** Between an icon and its label, and how much lower and smaller the label is while it is hidden. */
const TOOLTIP_OFFSET = 6;
const TOOLTIP_RISE = 4;
const TOOLTIP_MIN_SCALE = 0.9;
/** Between a label and the edge of the window. */
const TOOLTIP_MARGIN = 8;
const MAX_FRAME_SECONDS = 1 / 20;
const FIRST_FRAME_SECONDS = 1 / 60;

/** Where the dock's icons are to be, and how they get there. */
export interface DockTargets {
  /** Of the live icons, in their order. */
  readonly keys: readonly string[];
  /** Of all that are drawn, also of those that leave. */
  readonly order: readonly string[];
  /** A slot for each live icon. */
  readonly layout: DockLayout;
  readonly restWidth: number;
  readonly itemSize: number;
  readonly focusKey: string | null;
  readonly spring: Spring;
  readonly presence: Spring;
  /** For the icon that leads when the dock has moved, and for those that follow it. */
  readonly flight: Spring;
  readonly follow: Spring;
  readonly flightLeader: 'first' | 'last';
  readonly instant: boolean;
}

/** One icon. */
interface Motion {
  readonly center: ValueSpring;
  readonly size: ValueSpring;
  /** From 0, where it isn't there, to 1. */
  readonly presence: ValueSpring;
  readonly flightX: ValueSpring;
  readonly flightY: ValueSpring;
  /** From 0, where its label is hidden, to 1. */
  readonly tooltip: ValueSpring;
  /** Where its label can have its middle. */
  labelRoom: Room;
  leaving: boolean;
}

/** From the dock's left edge. */
interface Room {
  readonly from: number;
  readonly to: number;
}
const ANYWHERE: Room = { from: -Infinity, to: Infinity };

const springAt = (value: number): ValueSpring => {
  const spring = new ValueSpring();
  spring.snap(value);
  return spring;
};

const send = (spring: ValueSpring, target: number, { response, damping }: Spring) => spring.retarget(target, response, damping);

/** Lets time pass for all of them, and answers whether any still moves. */
function step(springs: readonly ValueSpring[], seconds: number): boolean {
  for (const spring of springs) spring.advance(seconds);
  return springs.some(({ settled }) => !settled);
}

/** Ends all movement at once. */
function finish(springs: readonly ValueSpring[]): void {
  for (const spring of springs) spring.snap(spring.target);
}

const clamped = (share: number) => Math.min(Math.max(0, share), 1);

/**
 * Moves the icons of a dock, their labels and the dock's own box, frame by frame and past React: it only writes styles.
 * It asks for frames only while something moves.
 */
export class RoutineDockAnimator {
  readonly #onLeft: (key: string) => void;
  readonly #motions = new Map<string, Motion>();
  readonly #items = new Map<string, HTMLElement>();
  readonly #tooltips = new Map<string, HTMLElement>();
  readonly #width = springAt(0);
  readonly #height = springAt(0);
  #dock: HTMLElement | null = null;
  /** Each icon flies after the one before it here. */
  #chain: readonly string[] = [];
  #flight: Spring = { response: 0.5, damping: 1 };
  #follow: Spring = { response: 0.5, damping: 1 };
  /** The side of an icon's element. */
  #boxSize = 0;
  #frame: number | undefined;
  #lastFrame: number | undefined;

  /** `onLeft` hears of each icon that has faded out. */
  constructor(onLeft: (key: string) => void) {
    this.#onLeft = onLeft;
  }

  attachDock(element: HTMLElement | null): void {
    this.#dock = element;
    this.#draw();
    // What was on its way when the page was hidden goes on when it is back.
    if (element) this.#schedule();
  }

  attachItem(key: string, element: HTMLElement | null): void {
    this.#attach(this.#items, key, element);
  }

  attachTooltip(key: string, element: HTMLElement | null): void {
    this.#attach(this.#tooltips, key, element);
  }

  update(targets: DockTargets): void {
    const { keys, order, layout, restWidth, itemSize, focusKey, spring, presence, flight, follow, flightLeader, instant } = targets;
    this.#boxSize = itemSize;
    this.#flight = flight;
    this.#follow = follow;
    this.#chain = flightLeader === 'first' ? order : order.toReversed();
    const left: string[] = [];
    const live = new Set(keys);
    for (const [key, motion] of this.#motions) {
      if (live.has(key)) continue;
      if (instant) {
        this.#motions.delete(key);
        left.push(key);
        continue;
      }
      motion.leaving = true;
      send(motion.presence, 0, presence);
      send(motion.tooltip, 0, spring);
    }
    for (const [index, key] of keys.entries()) {
      const { center = 0, scale = 1 } = layout.slots[index] ?? {};
      const size = scale * itemSize;
      const motion = this.#motions.get(key) ?? this.#arrive(key, center, size);
      motion.leaving = false;
      send(motion.center, center, spring);
      send(motion.size, size, spring);
      if (key === focusKey && motion.tooltip.target === 0) motion.labelRoom = this.#labelRoomOf(key);
      send(motion.tooltip, Number(key === focusKey), spring);
      // Two labels would cover each other.
      if (focusKey !== null && key !== focusKey) motion.tooltip.snap(0);
      send(motion.presence, 1, presence);
      if (instant) finish([motion.center, motion.size, motion.presence, motion.tooltip]);
    }
    send(this.#width, restWidth, spring);
    send(this.#height, itemSize, spring);
    if (instant) {
      finish([this.#width, this.#height]);
      for (const { flightX, flightY } of this.#motions.values()) for (const each of [flightX, flightY]) each.snap(0);
    }
    this.#draw();
    this.#schedule();
    for (const key of left) this.#onLeft(key);
  }

  /** Keeps the icons where they are on the screen while the dock has moved the other way, and lets them fly after it. */
  fly(dx: number, dy: number): void {
    for (const { flightX, flightY } of this.#motions.values()) {
      flightX.value += dx;
      flightX.target += dx;
      flightY.value += dy;
      flightY.target += dy;
    }
    this.#draw();
    this.#schedule();
  }

  dispose(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.#lastFrame = undefined;
  }

  #attach(elements: Map<string, HTMLElement>, key: string, element: HTMLElement | null): void {
    if (!element) return void elements.delete(key);
    elements.set(key, element);
    const motion = this.#motions.get(key);
    if (motion) this.#drawItem(key, motion);
  }

  /** A new icon grows at its own slot. While the others fly, it joins them behind the one before it. */
  #arrive(key: string, center: number, size: number): Motion {
    const before = this.#chain.slice(0, this.#chain.indexOf(key)).findLast((each) => this.#motions.has(each));
    const { flightX, flightY } = this.#motions.get(before ?? '') ?? {};
    const motion: Motion = {
      center: springAt(center),
      size: springAt(size),
      presence: springAt(0),
      flightX: springAt(flightX?.value ?? 0),
      flightY: springAt(flightY?.value ?? 0),
      tooltip: springAt(0),
      labelRoom: ANYWHERE,
      leaving: false,
    };
    this.#motions.set(key, motion);
    return motion;
  }

  /** Measured when the label is about to show: frames only write. */
  #labelRoomOf(key: string): Room {
    const label = this.#tooltips.get(key);
    if (!this.#dock || !label) return ANYWHERE;
    const { left } = this.#dock.getBoundingClientRect();
    const edge = TOOLTIP_MARGIN + label.offsetWidth / 2;
    return { from: edge - left, to: innerWidth - edge - left };
  }

  readonly #tick = (time: number): void => {
    this.#frame = undefined;
    const seconds = this.#lastFrame === undefined ? FIRST_FRAME_SECONDS : Math.min(MAX_FRAME_SECONDS, (time - this.#lastFrame) / 1000);
    this.#lastFrame = time;
    let isMoving = this.#stepFlight(seconds);
    const left: string[] = [];
    for (const [key, { center, size, presence, tooltip, leaving }] of this.#motions) {
      const isUnsettled = step([center, size, presence, tooltip], seconds);
      if (leaving && !isUnsettled && presence.value <= 0) {
        this.#motions.delete(key);
        left.push(key);
      } else isMoving ||= isUnsettled;
    }
    isMoving = step([this.#width, this.#height], seconds) || isMoving;
    this.#draw();
    if (isMoving) this.#schedule();
    else this.#lastFrame = undefined;
    for (const key of left) this.#onLeft(key);
  };

  /** The leader goes to its slot, and each other icon to where the one before it is now. */
  #stepFlight(seconds: number): boolean {
    let isMoving = false;
    let [x, y] = [0, 0];
    let spring = this.#flight;
    for (const key of this.#chain) {
      const { flightX, flightY } = this.#motions.get(key) ?? {};
      if (!flightX || !flightY) continue;
      send(flightX, x, spring);
      send(flightY, y, spring);
      isMoving = step([flightX, flightY], seconds) || isMoving;
      [x, y] = [flightX.value, flightY.value];
      spring = this.#follow;
    }
    return isMoving;
  }

  #schedule(): void {
    this.#frame ??= requestAnimationFrame(this.#tick);
  }

  #draw(): void {
    if (this.#dock) {
      this.#dock.style.width = `${this.#width.value}px`;
      this.#dock.style.height = `${this.#height.value}px`;
    }
    for (const [key, motion] of this.#motions) this.#drawItem(key, motion);
  }

  #drawItem(key: string, { center, size, presence, flightX, flightY, tooltip, labelRoom }: Motion): void {
    const box = this.#boxSize;
    if (box <= 0) return;
    const x = center.value + flightX.value;
    const y = this.#height.value / 2 + flightY.value;
    const side = Math.max(0, size.value);
    const share = Math.max(0, presence.value);
    const shown = clamped(share);

    const item = this.#items.get(key);
    if (item) {
      const scale = (side / box) * (PRESENCE_MIN_SCALE + (1 - PRESENCE_MIN_SCALE) * share);
      item.style.transform = `translate3d(${x - box / 2}px, ${y - box / 2}px, 0) scale(${scale})`;
      item.style.opacity = shown === 1 ? '' : `${shown}`;
      item.style.filter = shown === 1 ? '' : `blur(${(1 - shown) * PRESENCE_BLUR}px)`;
    }
    const label = this.#tooltips.get(key);
    if (label) {
      const visible = clamped(tooltip.value) * shown;
      const top = y - side / 2 - TOOLTIP_OFFSET + (1 - visible) * TOOLTIP_RISE;
      const scale = TOOLTIP_MIN_SCALE + (1 - TOOLTIP_MIN_SCALE) * visible;
      const middle = Math.max(labelRoom.from, Math.min(x, labelRoom.to));
      label.style.transform = `translate3d(${middle}px, ${top}px, 0) translate(-50%, -100%) scale(${scale})`;
      label.style.opacity = `${visible}`;
      label.style.visibility = visible > 0 ? 'visible' : 'hidden';
    }
  }
}
