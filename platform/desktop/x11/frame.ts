import type { XEvent } from 'x11';
import type { Disposer } from '../../../common/disposers.ts';
import { Listeners } from '../../../common/listeners.ts';
import type { Logger } from '../../../common/logger.ts';
import { SerialQueue } from '../../../common/serial-queue.ts';
import { sleep } from '../../../common/time.ts';
import type { Point, Rectangle } from '../api.ts';
import type { FirstLook, Frame, FrameState, SizeLimits } from '../frame.ts';
import { sameBounds } from '../rectangles.ts';
import { type AtomName, ask, type XConnection } from './connection.ts';
import { type Extents, fromBounds, toBounds } from './geometry.ts';
import { XKeptProperties } from './kept-properties.ts';

const ICONIC = 3;
/** What `WM_HINTS` says of the state in which a window is to begin: that it says so, and where. */
const HAS_FIRST_STATE = 1 << 1;
const FIRST_STATE = 2;
const HINTS_LENGTH = 9;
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
/** How long a window may take until the window manager has it. */
const MANAGED_MS = 2000;
/** The mark of an event that another client has sent. */
const SENT = 0x80;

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
  #isManaged = false;
  /** The window has not been shown yet. */
  #beginsHidden: boolean;
  #corner: Point | undefined;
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
    await frame.#whenManaged();
    frame.#isManaged = true;
    if (options.look.isHidden) frame.#listInTasks(false);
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
    client.ConfigureWindow(window, fromBounds(bounds, [], [], scale));
    // The window manager answers with the width of its title bar, in time to put the window under it before it appears.
    connection.tellManager(window, '_NET_REQUEST_FRAME_EXTENTS', 0, 0, 0, 0, 0);
    if (title) this.#properties.setTitle(title);
    if (icon) this.#properties.setIcon(icon);
    if (backgroundColor) this.setBackgroundColor(backgroundColor);
    if (parent instanceof XFrame) client.ChangeProperty(0, window, atoms.WM_TRANSIENT_FOR, atoms.WINDOW, 32, [parent.#window]);
    this.#beginsHidden = isHidden;
    if (isHidden) this.#beginHidden().catch(() => {}); // The window has gone.
    this.#stopListening = connection.onEvent(({ name, wid, atom, x = 0, y = 0, rawData }) => {
      if (wid !== window) return;
      // A window manager says where the window is. It says nothing of the ways that it moves a window to animate it.
      if (name === 'ConfigureNotify') this.#corner = (rawData[0] ?? 0) & SENT ? { x, y } : undefined;
      if (atom === atoms._NET_FRAME_EXTENTS && !this.#isManaged) void this.#placeFirst(bounds).catch(() => {});
      if (this.#beginsHidden && atom === atoms.WM_HINTS) this.#beginHidden().catch(() => {});
      // Chromium presents each window that it has opened, and that brings it up. Nor does every window manager heed the hint.
      if (this.#beginsHidden && name === 'MapNotify') this.#minimize(true);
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
        await this.#properties.setFixedSize(bounds);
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
  }

  setLimits(limits: SizeLimits): void {
    this.#run(() => this.#properties.setLimits(limits, this.#state.bounds));
  }

  setHidden(hidden: boolean): void {
    const isFirst = this.#beginsHidden && !hidden;
    if (isFirst) this.#beginsHidden = false;
    // In this order the window is never minimised in the task list on its way.
    this.#order(
      () => {
        if (hidden) this.#listInTasks(false);
        this.#minimize(hidden);
        if (!hidden) this.#listInTasks(true);
      },
      (state) => state.isVisible === !hidden,
    );
    // While Chromium's window first appears, it still asks for bounds of its own; a change on top of that would lead astray.
    if (isFirst) this.#run(() => sleep(FIRST_SHOWN_MS));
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

  /** Chromium opens only windows that show at once, so the window manager is asked to begin with this one minimised. */
  async #beginHidden(): Promise<void> {
    const { client, atoms } = this.#connection;
    const hints = await this.#connection.words(this.#window, 'WM_HINTS');
    if (this.#isManaged || hints[FIRST_STATE] === ICONIC) return;
    const words = Array.from({ length: HINTS_LENGTH }, (_, index) => hints[index] ?? 0);
    words[0] = (words[0] ?? 0) | HAS_FIRST_STATE;
    words[FIRST_STATE] = ICONIC;
    client.ChangeProperty(0, this.#window, atoms.WM_HINTS, atoms.WM_HINTS, 32, words);
  }

  async #placeFirst(bounds: Rectangle): Promise<void> {
    const extents = await this.#connection.words(this.#window, '_NET_FRAME_EXTENTS');
    if (!this.#isManaged) this.#connection.client.ConfigureWindow(this.#window, fromBounds(bounds, extents, [], this.#scale));
  }

  #whenManaged(): Promise<void> {
    return new Promise((resolve) => {
      const done = () => {
        stop();
        clearTimeout(timer);
        resolve();
      };
      // A window that begins minimised gets a state and doesn't appear.
      const isManaged = ({ name, atom }: XEvent) => name === 'MapNotify' || atom === this.#connection.atoms.WM_STATE;
      const stop = this.#connection.onEvent((event) => event.wid === this.#window && isManaged(event) && done());
      const timer = setTimeout(done, MANAGED_MS);
    });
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
    const [size, corner, [managed], states, extents, shadow, { focus }] = await Promise.all([
      ask<{ width: number; height: number }>((answer) => client.GetGeometry(window, answer)),
      this.#corner ?? this.#findCorner(),
      this.#connection.words(window, 'WM_STATE'),
      this.#connection.words(window, '_NET_WM_STATE'),
      this.#connection.words(window, '_NET_FRAME_EXTENTS'),
      this.#connection.words(window, '_GTK_FRAME_EXTENTS'),
      ask<{ focus: number }>((answer) => client.GetInputFocus(answer)),
    ]);
    this.#extents = extents;
    this.#shadow = shadow;
    const has = (name: AtomName) => states.includes(atoms[name]);
    const isIconic = managed === ICONIC;
    const isHidden = this.#beginsHidden || (isIconic && has('_NET_WM_STATE_SKIP_TASKBAR'));
    const before = this.#state;
    this.#state = {
      bounds: toBounds({ ...corner, width: size.width, height: size.height }, extents, shadow, this.#scale),
      normalBounds: before.normalBounds,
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

  async #findCorner(): Promise<Point> {
    const { client, root } = this.#connection;
    const { destX: x, destY: y } = await ask<{ destX: number; destY: number }>((answer) =>
      client.TranslateCoordinates(this.#window, root, 0, 0, answer),
    );
    this.#corner = { x, y };
    return this.#corner;
  }

  #settle(): void {
    const { bounds, normalBounds, isMaximized, isFullScreen } = this.#state;
    if (isMaximized || isFullScreen || sameBounds(bounds, normalBounds)) return;
    this.#state = { ...this.#state, normalBounds: bounds };
    this.#changes.emit(this.#state);
  }
}
