import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Generation } from '../../../common/concurrency/generation.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { SerialQueue } from '../../../common/concurrency/serial-queue.ts';
import type { Logger } from '../../../common/logger.ts';
import { sleep } from '../../../common/time.ts';
import type { Point, Rectangle } from '../api.ts';
import type { FirstLook, Frame, FrameState, SizeLimits } from '../frame.ts';
import { sameBounds } from '../rectangles.ts';
import { type AtomName, ask, type XConnection } from './connection.ts';
import { type Extents, fromBounds, toBounds } from './geometry.ts';
import { XKeptProperties } from './kept-properties.ts';

const ICONIC = 3;
const REMOVE = 0;
const ADD = 1;
/** Tells the window manager that an order comes from the user, by way of the application. */
const FROM_APPLICATION = 1;
/** A window manager may refuse an application that moves the focus by itself. */
const FROM_PAGER = 2;
/** Chromium's windows have this gravity. With another one here, openbox misplaces them when they return from being maximised. */
const STATIC = 10;
const ALL_OF_BOUNDS = 0b1111 << 8;

/** A window manager that has not obeyed by then won't. */
const OBEDIENCE_MS = 400;
/** How long bounds must stand before they count as the normal ones: a window grows before it says that it is maximised, or after. */
const SETTLED_MS = 100;

/** How long a window that has been shown for the first time is left alone. */
const FIRST_SHOWN_MS = 300;
/** The mark of an event that another client has sent. */
export const SENT = 0x80;

const NOWHERE: Rectangle = { x: 0, y: 0, width: 0, height: 0 };

export interface XFrameOptions {
  readonly connection: XConnection;
  readonly window: number;
  readonly scale: number;
  readonly logger: Logger;
  readonly look: FirstLook;
}

/** A window of the X server. What it tells is always read anew as a whole, whichever event says that something has changed. */
export class XFrame implements Frame {
  readonly #connection: XConnection;
  readonly #window: number;
  readonly #scale: number;
  readonly #logger: Logger;
  readonly #changes: Listeners<[FrameState]>;
  readonly #properties: XKeptProperties;
  readonly #orders = new SerialQueue();
  readonly #stopListening: Disposer;
  #reading: Promise<void> | undefined;
  #readAgain = false;
  #extents: Extents = [];
  #shadow: Extents = [];
  #settling: NodeJS.Timeout | undefined;
  /** Whether the window still waits for its first showing, out of the window manager's reach. */
  #isHeldBack: boolean;
  #hasAppeared = false;
  /** What the window is to appear with; nothing once its true bounds are known. */
  #firstBounds: Rectangle | undefined;
  #corner: Point | undefined;
  readonly #corners = new Generation();
  /** The window that had the focus before this one appeared. */
  #focusBefore: number | undefined;
  #state: FrameState = {
    bounds: NOWHERE,
    normalBounds: NOWHERE,
    isVisible: false,
    isFocused: false,
    isMinimized: false,
    isMaximized: false,
    isFullScreen: false,
  };

  /** Takes a window that has just been created. */
  static async open(options: XFrameOptions): Promise<XFrame> {
    const frame = new XFrame(options);
    // Of one that doesn't show yet, all is known.
    if (options.look.isHidden) return frame;
    await options.connection.happens(options.window, ({ name }) => name === 'MapNotify');
    await frame.#read();
    return frame;
  }

  private constructor({ connection, window, scale, logger, look }: XFrameOptions) {
    this.#connection = connection;
    this.#window = window;
    this.#scale = scale;
    this.#logger = logger;
    this.#properties = new XKeptProperties(connection, window, scale, logger);
    this.#changes = new Listeners((failure) => logger.error('A listener to a window failed:', failure));
    const { client, atoms } = connection;
    const { bounds, title, icon, backgroundColor, isHidden, parent } = look;
    const { StructureNotify, PropertyChange, FocusChange } = client.eventMask;
    client.ChangeWindowAttributes(window, { eventMask: StructureNotify | PropertyChange | FocusChange });
    this.#firstBounds = bounds;
    this.#state = { ...this.#state, bounds, normalBounds: bounds };
    client.ConfigureWindow(window, fromBounds(bounds, [], [], scale));
    this.#askForExtents();
    if (title) this.#properties.setTitle(title);
    if (icon) this.#properties.setIcon(icon);
    if (backgroundColor) this.setBackgroundColor(backgroundColor);
    if (parent instanceof XFrame) client.ChangeProperty(0, window, atoms.WM_TRANSIENT_FOR, atoms.WINDOW, 32, [parent.#window]);
    // Chromium opens only windows that show at once. Inside one that doesn't show, they can't.
    this.#isHeldBack = isHidden;
    if (isHidden) this.#moveTo(connection.hideout);
    this.#stopListening = connection.onEvent(({ name, wid, parent, atom, x = 0, y = 0, rawData }) => {
      if (wid !== window) return;
      // A window manager says where the window is. It says nothing of the ways that it moves a window to animate it.
      if (name === 'ConfigureNotify') this.#noteCorner((rawData[0] ?? 0) & SENT ? { x, y } : undefined);
      // A busy window manager has only now come to Chromium's wish to show the window.
      if (name === 'ReparentNotify' && this.#isHeldBack && parent !== connection.hideout) this.#hold();
      if (name === 'MapNotify' && !this.#isHeldBack && !this.#hasAppeared) {
        this.#hasAppeared = true;
        // What is known is a place on its way there.
        this.#noteCorner(undefined);
      }
      if (!this.#hasAppeared && atom === atoms._NET_FRAME_EXTENTS) this.#placeFirst().catch(() => {});
      this.#properties.restore(atom);
      void this.#read();
    });
  }

  get state(): FrameState {
    return this.#state;
  }

  onChange(listener: (state: FrameState) => void): Disposer {
    return this.#changes.add(listener);
  }

  async refresh(): Promise<void> {
    await this.#read();
    this.#settle();
  }

  setBackgroundColor(color: string): void {
    this.#connection.client.ChangeWindowAttributes(this.#window, { backgroundPixel: Number.parseInt(`ff${color.slice(1, 7)}`, 16) });
  }

  setBounds(bounds: Rectangle): void {
    this.#order(
      async () => {
        const { x, y, width, height } = fromBounds(bounds, this.#extents, this.#shadow, this.#scale);
        await this.#properties.openPassage(this.#state.bounds, bounds);
        if (!this.#hasAppeared) {
          this.#firstBounds = bounds;
          return this.#placeFirst();
        }
        this.#connection.tellManager(
          this.#window,
          '_NET_MOVERESIZE_WINDOW',
          STATIC | ALL_OF_BOUNDS | (FROM_APPLICATION << 12),
          x,
          y,
          width,
          height,
        );
      },
      (state) => sameBounds(state.bounds, bounds),
    );
    this.#run(() => this.#properties.closePassage(bounds));
  }

  setLimits(limits: SizeLimits): void {
    this.#run(() => this.#properties.setLimits(limits, this.#state.bounds));
  }

  setHidden(hidden: boolean): void {
    if (!hidden) this.#run(() => this.#appear());
    // In this order the window is never minimised in the task list on its way.
    this.#order(
      () => {
        if (hidden) this.#listInTasks(false);
        this.#minimize(hidden);
        if (!hidden) this.#listInTasks(true);
      },
      (state) => state.isVisible === !hidden,
    );
  }

  showInactive(): void {
    this.#run(async () => {
      this.#focusBefore ??= await this.#activeWindow();
    });
    this.setHidden(false);
    this.#run(() => this.#returnFocus());
  }

  setMinimized(minimized: boolean): void {
    this.#order(
      () => this.#minimize(minimized),
      (state) => state.isMinimized === minimized,
    );
  }

  setMaximized(maximized: boolean): void {
    this.#order(
      () => this.#changeState(maximized ? ADD : REMOVE, '_NET_WM_STATE_MAXIMIZED_VERT', '_NET_WM_STATE_MAXIMIZED_HORZ'),
      (state) => state.isMaximized === maximized,
    );
  }

  setFullScreen(fullScreen: boolean): void {
    this.#order(
      () => this.#changeState(fullScreen ? ADD : REMOVE, '_NET_WM_STATE_FULLSCREEN'),
      (state) => state.isFullScreen === fullScreen,
    );
  }

  /** Asks for the focus also while the window has it: the window manager may be about to give it back. */
  focus(): void {
    this.#run(() => this.#activate(this.#window));
  }

  dispose(): void {
    clearTimeout(this.#settling);
    this.#stopListening();
    this.#changes.clear();
  }

  async #appear(): Promise<void> {
    if (!this.#isHeldBack) return;
    const { client, root } = this.#connection;
    // Where a busy one was late to say how wide its title bar is, the window would jump.
    await this.#connection.managerIsDone();
    // Until nothing changes any more, Chromium may be busy with bounds of its own.
    await this.#placeFirst();
    this.#isHeldBack = false;
    const appeared = this.#connection.happens(this.#window, ({ name }) => name === 'MapNotify');
    // On a busy machine, Chromium has given it a size of its own after it got this one.
    if (this.#firstBounds) client.ConfigureWindow(this.#window, fromBounds(this.#firstBounds, this.#extents, [], this.#scale));
    this.#moveTo(root);
    client.MapWindow(this.#window);
    await appeared;
    // Chromium's window still asks for bounds of its own; a change on top of that would lead astray.
    await sleep(FIRST_SHOWN_MS);
  }

  /** Takes the window out of the window manager's reach again, which then forgets what it has said of it. */
  #hold(): void {
    this.#moveTo(this.#connection.hideout);
    this.#askForExtents();
  }

  /** The window manager answers with the width of its title bar, so that the window can be put under it before it appears. */
  #askForExtents(): void {
    this.#connection.tellManager(this.#window, '_NET_REQUEST_FRAME_EXTENTS', 0, 0, 0, 0, 0);
  }

  /** Puts a window that hasn't appeared yet into another one, at the place that it is to have on the screen. */
  #moveTo(parent: number): void {
    const { x, y } = fromBounds(this.#firstBounds ?? NOWHERE, this.#extents, [], this.#scale);
    this.#connection.client.ReparentWindow(this.#window, parent, x, y);
  }

  /** Puts a window where it is to appear, its title bar included. */
  async #placeFirst(): Promise<void> {
    const extents = await this.#connection.words(this.#window, '_NET_FRAME_EXTENTS');
    if (this.#hasAppeared || !this.#firstBounds) return;
    this.#extents = extents;
    this.#connection.client.ConfigureWindow(this.#window, fromBounds(this.#firstBounds, this.#extents, [], this.#scale));
    await this.#read();
  }

  async #activeWindow(): Promise<number | undefined> {
    const [window] = await this.#connection.words(this.#connection.root, '_NET_ACTIVE_WINDOW');
    return window || undefined;
  }

  /** Window managers give the focus to a window that appears; this one was not to take it. */
  #returnFocus(): void {
    const window = this.#focusBefore;
    this.#focusBefore = undefined;
    if (window && window !== this.#window) this.#activate(window);
  }

  #activate(window: number): void {
    this.#connection.tellManager(window, '_NET_ACTIVE_WINDOW', FROM_PAGER, 0, 0, 0, 0);
  }

  #listInTasks(listed: boolean): void {
    this.#changeState(listed ? REMOVE : ADD, '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER');
  }

  #minimize(minimized: boolean): void {
    if (minimized) this.#connection.tellManager(this.#window, 'WM_CHANGE_STATE', ICONIC, 0, 0, 0, 0);
    else this.#connection.client.MapWindow(this.#window);
  }

  #changeState(change: typeof ADD | typeof REMOVE, first: AtomName, second?: AtomName): void {
    const { atoms } = this.#connection;
    this.#connection.tellManager(this.#window, '_NET_WM_STATE', change, atoms[first], second ? atoms[second] : 0, FROM_APPLICATION, 0);
  }

  /** Gives one order after another, each once the window manager has obeyed the last one or had time to. */
  #order(send: () => void | Promise<void>, hasHappened: (state: FrameState) => boolean): void {
    this.#run(async () => {
      await this.refresh();
      if (hasHappened(this.#state)) return;
      const obeyed = new Promise<void>((resolve) => {
        const done = () => {
          stop();
          clearTimeout(timer);
          resolve();
        };
        const stop = this.onChange((state) => hasHappened(state) && done());
        const timer = setTimeout(done, OBEDIENCE_MS);
      });
      await send();
      await obeyed;
      this.#settle();
    });
  }

  /** Runs once all earlier orders have been given. A window that has gone meanwhile refuses, and nobody has to know. */
  #run(operation: () => void | Promise<void>): void {
    this.#orders.run(operation).catch((failure) => this.#logger.debug('A window could not be changed:', failure));
  }

  /** Reads the present state. Requests that come while one is being read share the next reading. */
  #read(): Promise<void> {
    this.#readAgain = true;
    this.#reading ??= (async () => {
      while (this.#readAgain) {
        this.#readAgain = false;
        await this.#readOnce();
      }
    })()
      .catch(() => {}) // The window has gone.
      .finally(() => {
        this.#reading = undefined;
      });
    return this.#reading;
  }

  async #readOnce(): Promise<void> {
    const { client, atoms } = this.#connection;
    const window = this.#window;
    // What is read while the window appears is still of its way there.
    const hasAppeared = this.#hasAppeared;
    const [size, corner, [managed], states, extents, shadow, { focus }] = await Promise.all([
      ask<{ width: number; height: number }>((answer) => client.GetGeometry(window, answer)),
      this.#corner ?? this.#findCorner(),
      this.#connection.words(window, 'WM_STATE'),
      this.#connection.words(window, '_NET_WM_STATE'),
      this.#connection.words(window, '_NET_FRAME_EXTENTS'),
      this.#connection.words(window, '_GTK_FRAME_EXTENTS'),
      ask<{ focus: number }>((answer) => client.GetInputFocus(answer)),
    ]);
    if (hasAppeared) this.#extents = extents;
    this.#shadow = shadow;
    const has = (name: AtomName) => states.includes(atoms[name]);
    const isIconic = managed === ICONIC;
    const isHidden = !hasAppeared || (isIconic && has('_NET_WM_STATE_SKIP_TASKBAR'));
    const before = this.#state;
    const first = this.#firstBounds;
    if (hasAppeared) this.#firstBounds = undefined;
    const bounds = this.#firstBounds ?? toBounds({ ...corner, width: size.width, height: size.height }, this.#extents, shadow, this.#scale);
    this.#state = {
      bounds,
      // A window that has just appeared may still be on its way, and one that is maximised there is to return to its place.
      normalBounds: first ?? before.normalBounds,
      isVisible: !isHidden,
      isFocused: focus === window,
      isMinimized: isIconic && !isHidden,
      isMaximized: has('_NET_WM_STATE_MAXIMIZED_VERT') && has('_NET_WM_STATE_MAXIMIZED_HORZ'),
      isFullScreen: has('_NET_WM_STATE_FULLSCREEN'),
    };
    if (!sameBounds(before.bounds, this.#state.bounds)) {
      clearTimeout(this.#settling);
      // On a busy machine, the news that explains the bounds may still wait to be read.
      this.#settling = setTimeout(() => void this.refresh(), SETTLED_MS).unref();
    }
    this.#changes.emit(this.#state);
  }

  #noteCorner(corner: Point | undefined): void {
    this.#corners.next();
    this.#corner = corner;
  }

  async #findCorner(): Promise<Point> {
    const { client, root } = this.#connection;
    const isNewest = this.#corners.next();
    const { destX: x, destY: y } = await ask<{ destX: number; destY: number }>((answer) =>
      client.TranslateCoordinates(this.#window, root, 0, 0, answer),
    );
    // News that came along with the answer is read before it.
    if (isNewest()) this.#corner = { x, y };
    return this.#corner ?? { x, y };
  }

  #settle(): void {
    const { bounds, normalBounds, isMaximized, isFullScreen } = this.#state;
    if (isMaximized || isFullScreen || sameBounds(bounds, normalBounds)) return;
    this.#state = { ...this.#state, normalBounds: bounds };
    this.#changes.emit(this.#state);
  }
}
