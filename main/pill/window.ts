import { Retry } from '../../common/concurrency/retry.ts';
import { isEqual } from '../../common/equal.ts';
import { durationMs } from '../../common/motion.ts';
import {
  FIRST_FLOATING_WINDOW_GROWTH,
  FLOATING_WINDOW_QUERY_PARAM,
  FLOATING_WINDOW_QUERY_VALUE,
  FLOATING_WINDOW_VIEWPORT,
  type FloatingWindowPart,
} from '../../common/pill.ts';
import { sleep } from '../../common/time.ts';
import type { Desktop, DesktopWindow, Display, Point, Rectangle, WindowOptions } from '../../platform/desktop/api.ts';
import { placeWithRoom } from '../../platform/desktop/room.ts';
import { attachWindowDiagnosticLogging } from '../diagnostics/window-failures.ts';
import { firstPlaceOf, floatingWindowPosition, growthAt, heldCorner, isOnDisplay, onScreen } from './geometry.ts';

/** A window that the desktop doesn't take away in time is left in the picture. */
const LEAVING_PATIENCE_MS = 1000;
/** The windows below draw again what the pill has covered. */
const REPAINT_MS = 100;

/** A pill that is higher than its controls doesn't turn: they would leave the pointer. */
const CONTROLS_MAX_HEIGHT = 80;

const needsRoom = (part: FloatingWindowPart) => part.needsRoom;
const isSamePlace = (one: Point, other: Point) => one.x === other.x && one.y === other.y;

export interface FloatingWindowOptions {
  readonly desktop: Pick<Desktop, 'openWindow' | 'displays' | 'primaryDisplay' | 'onDisplaysChanged'>;
  /** What a window needs to show a page of the application. */
  readonly pageAt: (path: string) => Pick<WindowOptions, 'path' | 'bridgeScript' | 'scriptArguments'>;
  readonly icon?: string;
}

/** The pill's window. It is made when it is first wanted, and from then on only hidden and shown. */
export class FloatingWindow {
  readonly #options: FloatingWindowOptions;
  #window: DesktopWindow | undefined;
  #isReady = false;
  #isWanted = false;
  /** What the window was last told, which it follows a little later. */
  #isShown = false;
  #region: readonly FloatingWindowPart[] = [];
  #growth = FIRST_FLOATING_WINDOW_GROWTH;
  /** Where the user has put the window, and where it had to go from there to have room. */
  #move: { readonly from: Point; readonly to: Point } | undefined;
  #hiding: NodeJS.Timeout | undefined;
  readonly #replacing = new Retry();
  /** How many screenshots are being taken, each without the pill. */
  #absences = 0;

  constructor(options: FloatingWindowOptions) {
    this.#options = options;
  }

  get isVisible(): boolean {
    return this.#window?.isVisible ?? false;
  }

  /** Whether this window is the pill's. */
  shows(window: DesktopWindow): boolean {
    return window === this.#window;
  }

  /** Shows the pill, or hides it once its page has faded. */
  setWanted(isWanted: boolean): void {
    this.#isWanted = isWanted;
    if (isWanted) this.#show();
    else this.#hideFaded();
  }

  /** The parts of the window that are there for eye and mouse. */
  setHitRegion(region: readonly FloatingWindowPart[]): void {
    const before = this.#region;
    this.#region = region;
    this.#window?.setShape(region);
    if (!isEqual(region.filter(needsRoom), before.filter(needsRoom))) this.#makeRoom(before);
  }

  startDrag(): void {
    this.#window?.startDrag();
  }

  /** Does something while the pill is not on the screen, and brings it back if it is still wanted. */
  async hideDuring<T>(work: () => Promise<T>): Promise<T> {
    this.#absences++;
    try {
      await this.#leave();
      return await work();
    } finally {
      this.#absences--;
      if (this.#isWanted) this.#show();
    }
  }

  /** Ends the window with its page and all that it has read. The next showing makes a new one. */
  close(): void {
    const window = this.#window;
    this.#forget();
    window?.destroy();
  }

  /** Leaves the window as it is: Zelu quits. */
  dispose(): void {
    this.#cancelHiding();
    this.#replacing.cancel();
  }

  #cancelHiding(): void {
    clearTimeout(this.#hiding);
    this.#hiding = undefined;
  }

  #show(): void {
    if (this.#absences > 0) return;
    this.#cancelHiding();
    this.#window ??= this.#open();
    if (!this.#isReady) return;
    const window = this.#window;
    if (!this.#isShown) {
      this.#isShown = true;
      this.#bringIntoReach(window);
      window.showInactive();
    }
    window.push('floatingWindow.onGrowthChanged', this.#growth);
    window.push('floatingWindow.onVisibilityChanged', true);
  }

  #hideFaded(): void {
    const window = this.#window;
    if (!window || !this.#isShown || this.#hiding) return;
    window.push('floatingWindow.onVisibilityChanged', false);
    this.#hiding = setTimeout(() => {
      this.#hiding = undefined;
      this.#isShown = false;
      window.hide();
    }, durationMs('floatingWindow'));
  }

  /** Resolves when the screen shows what is below the pill. */
  async #leave(): Promise<void> {
    const window = this.#window;
    if (!window || !this.#isShown) return;
    this.#cancelHiding();
    this.#isShown = false;
    window.push('floatingWindow.onVisibilityChanged', false);
    const hasLeft = Promise.race((['hide', 'closed'] as const).map((event) => new Promise<void>((resolve) => window.once(event, resolve))));
    window.hide();
    if (window.isVisible) await Promise.race([hasLeft, sleep(LEAVING_PATIENCE_MS)]);
    await sleep(REPAINT_MS);
  }

  #open(): DesktopWindow {
    const { desktop, pageAt, icon } = this.#options;
    const window = desktop.openWindow({
      ...pageAt(`/?${FLOATING_WINDOW_QUERY_PARAM}=${FLOATING_WINDOW_QUERY_VALUE}`),
      title: 'Zelu',
      icon,
      bounds: { ...floatingWindowPosition(desktop.primaryDisplay), ...FLOATING_WINDOW_VIEWPORT },
      isFloating: true,
    });
    attachWindowDiagnosticLogging(window, 'floating');
    window.once('ready-to-show', () => {
      if (window !== this.#window) return;
      this.#isReady = true;
      if (this.#isWanted) this.#show();
    });
    for (const failure of ['render-process-gone', 'unresponsive'] as const) window.once(failure, () => this.#replace(window));
    window.on('move', () => this.#turn(window));
    const stopFollowing = desktop.onDisplaysChanged(() => this.#bringIntoReach(window));
    window.once('closed', () => {
      stopFollowing();
      if (window === this.#window) this.#forget();
    });
    return window;
  }

  /** The last picture of a page that has failed would stay above everything, and answer nobody. */
  #replace(window: DesktopWindow): void {
    if (window !== this.#window) return;
    this.close();
    this.#replacing.plan(() => this.#isWanted && this.#show());
  }

  #forget(): void {
    this.#cancelHiding();
    this.#window = undefined;
    this.#isReady = false;
    this.#isShown = false;
    this.#region = [];
    this.#growth = FIRST_FLOATING_WINDOW_GROWTH;
    this.#move = undefined;
  }

  /**
   * The pill's corner stays where the user has put it, wherever the page draws it in the window. What has no room there moves
   * the pill, which goes back once it is small again.
   */
  #makeRoom(before = this.#region): void {
    const window = this.#window;
    const pill = this.#region.find(needsRoom);
    if (!window || !pill) return;
    const { bounds } = window;
    const last = this.#move && isSamePlace(bounds, this.#move.to) ? this.#move.from : bounds;
    const [was, is] = [before.find(needsRoom) ?? pill, pill].map((part) => heldCorner(part, this.#growth)) as [Point, Point];
    const from = { x: last.x + was.x - is.x, y: last.y + was.y - is.y };
    const display = this.#displayOf(onScreen(pill, from));
    const to = display ? placeWithRoom(from, this.#region, display) : from;
    this.#move = { from, to };
    if (isSamePlace(bounds, to)) this.#turn(window);
    else window.setBounds({ ...bounds, ...to });
  }

  #displayOf(pill: Rectangle): Display | undefined {
    return this.#options.desktop.displays.find((display) => isOnDisplay(pill, display));
  }

  /** Has the page draw the pill so that it grows to where the display has room. */
  #turn(window: DesktopWindow): void {
    const part = this.#region.find(needsRoom);
    if (!part || part.height > CONTROLS_MAX_HEIGHT) return;
    const pill = onScreen(part, window.bounds);
    const display = this.#displayOf(pill);
    const growth = display ? growthAt(pill, display, this.#growth) : this.#growth;
    if (isEqual(growth, this.#growth)) return;
    this.#growth = growth;
    window.push('floatingWindow.onGrowthChanged', growth);
  }

  /** The display on which the user left the pill may have gone, or become smaller. */
  #bringIntoReach(window: DesktopWindow): void {
    const { bounds } = window;
    const pill = this.#region.find(needsRoom);
    if (!pill) return;
    if (this.#displayOf(onScreen(pill, bounds))) this.#makeRoom();
    else window.setBounds({ ...bounds, ...firstPlaceOf(pill, this.#options.desktop.primaryDisplay) });
  }
}
