import * as v from 'valibot';
import { Disposers } from '../../common/concurrency/disposers.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import type { DesktopWindow, Rectangle, Size } from '../../platform/desktop/api.ts';
import { sameBounds, sameSize } from '../../platform/desktop/rectangles.ts';
import type { MainWindowPlacement } from './window-placement.ts';

/** The longest wait for a window to do what it was asked. */
const WINDOW_TRANSITION_TIMEOUT_MS = 5000;
/** How long to wait for a new size: a window manager may ignore it without an event. */
const RESIZE_GRACE_MS = 250;

const NO_LIMIT: Size = { width: 0, height: 0 };

/** What the window may do outside its entry sizes. */
type NormalState = Pick<
  DesktopWindow,
  'maximumSize' | 'isResizable' | 'isMaximizable' | 'isFullScreenable' | 'isMaximized' | 'isFullScreen'
>;

type TransitionEvent = 'enter-full-screen' | 'leave-full-screen' | 'maximize' | 'unmaximize' | 'move' | 'resize';

const pixels = (least: number) => v.pipe(v.number(), v.integer(), v.minValue(least), v.maxValue(4096));
/** The size that a page asks for; null is the size of the workspace. */
export const EntryWindowSize = v.nullable(v.object({ width: pixels(320), height: pixels(240) }));

/** The window has gone while something was waited for. */
class WindowGone extends Error {}

/**
 * Holds a main window at a fixed entry size, and gives it back its workspace afterwards.
 * Changes run one after another. After a failed change, the next one starts from the state in which the window was left.
 */
export class EntryWindowController {
  readonly #window: DesktopWindow;
  readonly #placement: MainWindowPlacement;
  readonly #changes = new SerialQueue();
  #normal: NormalState | undefined;
  /** What the page has asked for last. The window may have less, where the screen is small. */
  #size: Size | null = null;
  #noteAsked = () => {};
  /** Told which size the page has asked for, before the window takes it. */
  beforeResize: (size: Size | null) => void = () => {};
  /** Resolves when the page first asks for a size: it knows by then who is signed in, and hears what it is sent. */
  readonly asked = new Promise<void>((resolve) => {
    this.#noteAsked = resolve;
  });

  constructor(window: DesktopWindow, placement: MainWindowPlacement) {
    this.#window = window;
    this.#placement = placement;
  }

  /** Whether an entry size is in force. */
  get active(): boolean {
    return this.#normal !== undefined;
  }

  needsResize(size: Size | null): boolean {
    this.#noteAsked();
    const { isDestroyed, isMaximized, isFullScreen, bounds } = this.#window;
    if (isDestroyed || (size === null && !this.#normal)) return false;
    if (isMaximized || isFullScreen) return true;
    if (size) return !sameSize(bounds, this.#placement.entryBoundsAround(bounds, size));
    const workspace = this.#placement.workspaceBounds();
    return !sameBounds(bounds, workspace) || this.#normal?.isMaximized === true || this.#normal?.isFullScreen === true;
  }

  /** Gives the window an entry size, or with null its workspace. Fails when the window doesn't follow. */
  setSize(size: Size | null): Promise<void> {
    return this.#changes.run(async () => {
      try {
        this.#mustExist();
        this.#size = size;
        this.beforeResize(size);
        if (size) await this.#enter(size);
        else if (this.#normal) await this.#leave(this.#normal);
      } catch (failure) {
        if (!(failure instanceof WindowGone)) throw failure;
        this.#normal = undefined;
      }
    });
  }

  /** The screen has changed: the window moves and shrinks into what is left of it. */
  async followScreen(): Promise<void> {
    const window = this.#window;
    if (this.#size) return this.setSize(this.#size);
    await this.#changes.run(async () => {
      if (window.isDestroyed || this.#normal) return;
      window.setMinimumSize(this.#placement.minimumSize);
      // The window manager looks after it meanwhile, but not after the bounds that it returns to.
      if (window.isFullScreen) return void window.once('leave-full-screen', () => void this.followScreen());
      if (window.isMaximized) return void window.once('unmaximize', () => void this.followScreen());
      this.#placement.leaveWorkspace();
      await this.#place(this.#placement.boundsLeftFor(window.bounds));
      this.#placement.enterWorkspace();
    });
  }

  #mustExist(): void {
    if (this.#window.isDestroyed) throw new WindowGone();
  }

  async #enter(size: Size): Promise<void> {
    const window = this.#window;
    if (!this.#normal) {
      this.#placement.leaveWorkspace();
      const { maximumSize, isResizable, isMaximizable, isFullScreenable, isMaximized, isFullScreen } = window;
      this.#normal = { maximumSize, isResizable, isMaximizable, isFullScreenable, isMaximized, isFullScreen };
    }
    // A window that was maximised says so before its size and place have followed.
    const bounds = this.#placement.entryBoundsAround(window.normalBounds, size);
    const { width, height } = bounds;
    await this.#unlock();
    await this.#place(bounds);
    window.setMinimumSize({ width, height });
    window.setMaximumSize({ width, height });
    window.setResizable(false);
  }

  async #leave(normal: NormalState): Promise<void> {
    const window = this.#window;
    await this.#unlock();
    await this.#place(this.#placement.workspaceBounds());
    window.setMinimumSize(this.#placement.minimumSize);
    window.setMaximumSize(normal.maximumSize);
    window.setResizable(normal.isResizable);
    window.setMaximizable(normal.isMaximizable);
    window.setFullScreenable(normal.isFullScreenable);
    await this.#setMaximized(normal.isMaximized);
    await this.#setFullScreen(normal.isFullScreen);
    this.#normal = undefined;
    this.#placement.enterWorkspace();
  }

  /** Makes the window ready to take any size, and keeps the user from changing it meanwhile. */
  async #unlock(): Promise<void> {
    const window = this.#window;
    await this.#setFullScreen(false);
    await this.#setMaximized(false);
    window.setFullScreenable(false);
    window.setMaximizable(false);
    window.setMinimumSize(NO_LIMIT);
    window.setMaximumSize(NO_LIMIT);
  }

  async #setMaximized(maximized: boolean): Promise<void> {
    const window = this.#window;
    if (window.isMaximized === maximized) return;
    const start = () => (maximized ? window.maximize() : window.unmaximize());
    await this.#transition(maximized ? 'maximize' : 'unmaximize', start, () => window.isMaximized === maximized);
  }

  async #setFullScreen(fullScreen: boolean): Promise<void> {
    const window = this.#window;
    if (window.isFullScreen === fullScreen) return;
    const start = () => window.setFullScreen(fullScreen);
    await this.#transition(fullScreen ? 'enter-full-screen' : 'leave-full-screen', start, () => window.isFullScreen === fullScreen);
  }

  async #place(bounds: Rectangle): Promise<void> {
    const window = this.#window;
    if (sameBounds(window.bounds, bounds)) return;
    const event = sameSize(window.bounds, bounds) ? 'move' : 'resize';
    await this.#reaches(
      event,
      () => window.setBounds(bounds),
      () => sameSize(window.bounds, bounds),
      RESIZE_GRACE_MS,
    );
  }

  async #transition(event: TransitionEvent, start: () => void, reached: () => boolean): Promise<void> {
    if (await this.#reaches(event, start, reached, WINDOW_TRANSITION_TIMEOUT_MS)) return;
    throw new Error(`Window transition did not complete: ${event}`);
  }

  /** Starts a change and waits until an event tells that it is done. When none comes in time, the window's actual state decides. */
  async #reaches(event: TransitionEvent, start: () => void, reached: () => boolean, timeout: number): Promise<boolean> {
    this.#mustExist();
    const waiting = new Disposers();
    const done = new Promise<boolean>((resolve, reject) => {
      // An event may still tell of the change before.
      waiting.add(this.#window.on(event, () => reached() && resolve(true)));
      waiting.add(this.#window.once('closed', () => reject(new WindowGone())));
      const timer = setTimeout(() => resolve(reached()), timeout);
      waiting.add(() => clearTimeout(timer));
    });
    start();
    return done.finally(() => waiting.dispose());
  }
}
