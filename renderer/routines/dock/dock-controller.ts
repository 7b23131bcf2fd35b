import { isEqual } from '../../../common/equal.ts';
import type { Spring } from '../../ui/choreographies.ts';
import { offsetWithin } from '../../ui/offset-within.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { type DockTargets, RoutineDockAnimator } from './dock-animator.ts';
import { type DockGeometry, type DockLayout, routineDockLayout, routineDockPointerFocus } from './dock-layout.ts';

export interface DockSprings extends Pick<DockTargets, 'presence' | 'flight' | 'follow'> {
  /** For changes of the row, and while the pointer comes or goes. */
  readonly settle: Spring;
  /** Under the moving pointer. */
  readonly track: Spring;
}

/** What the dock shows at present. */
export interface DockState extends Pick<DockTargets, 'keys' | 'order' | 'flightLeader'> {
  readonly geometry: DockGeometry;
  readonly springs: DockSprings;
}

/** When the dock is moved by less, its icons move with it. */
const MIN_FLIGHT_DISTANCE = 8;
const NO_LAYOUT: DockLayout = { slots: [], width: 0 };

/** Decides where the icons of one dock are to be: by its items, by what has the focus, and by the dock's place on the page. */
export class DockController {
  readonly animator: RoutineDockAnimator;
  readonly #onFocus: (key: string | null) => void;
  #state: DockState | undefined;
  #rest = NO_LAYOUT;
  /** In places of the row, also between two icons. */
  #focus: number | null = null;
  #focusKey: string | null = null;
  /** When the focus has come or gone last. */
  #transitionAt = -Infinity;
  #isPointerInside = false;
  #dock: HTMLElement | null = null;
  #place: { readonly left: number; readonly top: number } | null = null;

  constructor({ onLeft, onFocus }: { readonly onLeft: (key: string) => void; readonly onFocus: (key: string | null) => void }) {
    this.animator = new RoutineDockAnimator(onLeft);
    this.#onFocus = onFocus;
  }

  attach(dock: HTMLElement | null): void {
    this.#dock = dock;
    this.animator.attachDock(dock);
  }

  get parent(): HTMLElement | null {
    return this.#dock?.parentElement ?? null;
  }

  /** After each drawing and before it shows. What appears for the first time doesn't move. */
  show(state: DockState, isAnimated: boolean): void {
    if (!isEqual(state, this.#state)) {
      const isFirst = this.#state === undefined;
      this.#state = state;
      this.#rest = routineDockLayout(state.geometry, null);
      if (this.#focusKey !== null && !state.keys.includes(this.#focusKey)) this.#setFocus(null, null);
      this.#push(state.springs.settle, isFirst || !isAnimated);
    }
    this.#follow(isAnimated);
  }

  enter(): void {
    this.#isPointerInside = true;
    this.rebase();
  }

  /** The pointer is held against the row at rest, so that magnification doesn't move the focus. */
  point(clientX: number): void {
    if (this.#dock) this.#focusAt(routineDockPointerFocus(this.#rest, clientX - this.#dock.getBoundingClientRect().left));
  }

  leave(): void {
    this.#isPointerInside = false;
    this.#focusAt(null);
  }

  /** The keyboard is at that icon, or at none. While the pointer is inside, that doesn't matter. */
  focusByKeyboard(index: number | null): void {
    if (!this.#isPointerInside) this.#focusAt(index);
  }

  /** The page was scrolled or has another size: the icons move with it. */
  readonly rebase = (): void => this.#follow(false);

  #focusAt(focus: number | null): void {
    if (!this.#state) return;
    const { keys, springs } = this.#state;
    if ((focus === null) !== (this.#focus === null)) this.#transitionAt = performance.now();
    this.#setFocus(focus, focus === null ? null : (keys[Math.round(focus)] ?? null));
    const isSettling = performance.now() - this.#transitionAt < springs.settle.response * 1000;
    this.#push(isSettling ? springs.settle : springs.track);
  }

  #setFocus(focus: number | null, key: string | null): void {
    this.#focus = focus;
    if (key === this.#focusKey) return;
    this.#focusKey = key;
    this.#onFocus(key);
  }

  #push(spring: Spring, isInstant = false): void {
    if (!this.#state) return;
    const { geometry, springs, ...shown } = this.#state;
    const { presence, flight, follow } = springs;
    this.animator.update({
      ...{ ...shown, presence, flight, follow, spring },
      layout: this.#focus === null ? this.#rest : routineDockLayout(geometry, this.#focus),
      restWidth: this.#rest.width,
      itemSize: geometry.itemSize,
      focusKey: this.#focusKey,
      instant: isInstant || prefersReducedMotion(),
    });
  }

  /** Notes where the dock is. When it has been moved elsewhere, its icons can fly after it. */
  #follow(canFly: boolean): void {
    const last = this.#place;
    this.#place = this.#dock && offsetWithin(this.#dock, document.documentElement);
    if (!canFly || !last || !this.#place || prefersReducedMotion()) return;
    const [dx, dy] = [last.left - this.#place.left, last.top - this.#place.top];
    if (Math.hypot(dx, dy) >= MIN_FLIGHT_DISTANCE) this.animator.fly(dx, dy);
  }
}
