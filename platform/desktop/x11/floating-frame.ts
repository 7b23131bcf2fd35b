import type { Shape, XEvent } from 'x11';
import type { Disposer } from '../../../common/disposers.ts';
import { Generation } from '../../../common/generation.ts';
import { Listeners } from '../../../common/listeners.ts';
import type { Point, Rectangle, WindowPart } from '../api.ts';
import type { Frame, FrameState, SizeLimits } from '../frame.ts';
import { type AtomName, ask, type XConnection } from './connection.ts';
import type { XFrameOptions } from './frame.ts';
import { XFullScreenOwner } from './full-screen-owner.ts';
import { XKeptProperties } from './kept-properties.ts';
import { toShape } from './shape.ts';

/** Only the word about decorations counts, and there are to be none. */
const WITHOUT_DECORATIONS = [2, 0, 0, 0, 0];
const EVERY_DESKTOP = 0xffff_ffff;
/** A window that its user has never touched gets no focus when it appears. */
const NEVER = 0;
const STATES = ['_NET_WM_STATE_ABOVE', '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'] as const;
const VIEWABLE = 2;
const LEFT_BUTTON = 1 << 8;

/** How long Chromium may take to wake the page of a window that is about to appear. */
const WAKING_MS = 100;
/** About once for each picture that a screen shows. */
const DRAG_INTERVAL_MS = 15;

/**
 * A window without a frame, above all others and of any shape. While it is hidden, it waits out of the window manager's
 * reach. So it comes back each time like a new window, which is what keeps the focus where it is.
 */
export class XFloatingFrame implements Frame {
  readonly #connection: XConnection;
  readonly #window: number;
  readonly #scale: number;
  readonly #shape: Shape;
  readonly #changes: Listeners<[FrameState]>;
  readonly #properties: XKeptProperties;
  readonly #owner: XFullScreenOwner;
  readonly #stopListening: Disposer;
  readonly #readings = new Generation();
  readonly #showings = new Generation();
  #parts: readonly WindowPart[] = [];
  #isHidden = true;
  /** Called when Chromium has taken the window's shape away, as it does whenever it wakes the page. */
  #whenAwake = () => {};
  #dragging: NodeJS.Timeout | undefined;
  #state: FrameState;

  /** Takes a window that has just been created, before it can be seen. */
  constructor({ connection, window, scale, logger, look }: XFrameOptions, shape: Shape) {
    const { client } = connection;
    const { bounds, title, icon, backgroundColor } = look;
    this.#connection = connection;
    this.#window = window;
    this.#scale = scale;
    this.#shape = shape;
    this.#changes = new Listeners((failure) => logger.error('A listener to a window failed:', failure));
    this.#properties = new XKeptProperties(connection, window, scale, logger);
    this.#owner = new XFullScreenOwner(connection, window);
    const hidden = { isVisible: false, isFocused: false, isMinimized: false, isMaximized: false, isFullScreen: false };
    this.#state = { bounds, normalBounds: bounds, ...hidden };
    const { StructureNotify, PropertyChange, FocusChange } = client.eventMask;
    client.ChangeWindowAttributes(window, { eventMask: StructureNotify | PropertyChange | FocusChange });
    shape.SelectInput(window, 1);
    this.#stopListening = connection.onEvent((event) => this.#hear(event));
    this.#hide();
    this.setBounds(bounds);
    this.#cut();
    if (title) this.#properties.setTitle(title);
    if (icon) this.#properties.setIcon(icon);
    if (backgroundColor) this.setBackgroundColor(backgroundColor);
  }

  get state(): FrameState {
    return this.#state;
  }

  onChange(listener: (state: FrameState) => void): Disposer {
    return this.#changes.add(listener);
  }

  async refresh(): Promise<void> {
    const isLatest = this.#readings.next();
    const { client, root } = this.#connection;
    const window = this.#window;
    const found = await Promise.all([
      ask<{ mapState: number }>((answer) => client.GetWindowAttributes(window, answer)),
      ask<{ focus: number }>((answer) => client.GetInputFocus(answer)),
      ask<{ destX: number; destY: number }>((answer) => client.TranslateCoordinates(window, root, 0, 0, answer)),
    ]).catch(() => undefined); // The window has gone.
    if (!found || !isLatest()) return;
    const [{ mapState }, { focus }, { destX, destY }] = found;
    const isVisible = mapState === VIEWABLE;
    const place = isVisible ? { x: Math.round(destX / this.#scale), y: Math.round(destY / this.#scale) } : {};
    const bounds = { ...this.#state.bounds, ...place };
    this.#state = { ...this.#state, bounds, normalBounds: bounds, isVisible, isFocused: isVisible && focus === window };
    this.#changes.emit(this.#state);
  }

  setBackgroundColor(color: string): void {
    this.#connection.client.ChangeWindowAttributes(this.#window, { backgroundPixel: Number.parseInt(`ff${color.slice(1, 7)}`, 16) });
  }

  setBounds(bounds: Rectangle): void {
    this.#state = { ...this.#state, bounds, normalBounds: bounds };
    const { x, y, width, height } = bounds;
    const size = { width: this.#physical(width), height: this.#physical(height) };
    this.#connection.client.ConfigureWindow(this.#window, { x: this.#physical(x), y: this.#physical(y), ...size });
  }

  setLimits(limits: SizeLimits): void {
    void this.#properties.setLimits(limits, this.#state.bounds).catch(() => {}); // The window has gone.
  }

  setHidden(hidden: boolean): void {
    if (hidden) this.#hide();
    else void this.#show();
  }

  showInactive(): void {
    void this.#show();
  }

  setShape(parts: readonly WindowPart[]): void {
    this.#parts = parts;
    this.#cut();
  }

  /** Chromium holds the pointer while the button is down, so no window manager could move the window. */
  startDrag(): void {
    clearTimeout(this.#dragging);
    const { client, root } = this.#connection;
    let grip: Point | undefined;
    const follow = async () => {
      const { rootX, rootY, keyMask } = await ask<{ rootX: number; rootY: number; keyMask: number }>((answer) =>
        client.QueryPointer(root, answer),
      );
      if ((keyMask & LEFT_BUTTON) === 0) return;
      const { x, y } = this.#state.bounds;
      grip ??= { x: this.#physical(x) - rootX, y: this.#physical(y) - rootY };
      client.ConfigureWindow(this.#window, { x: grip.x + rootX, y: grip.y + rootY });
      this.#dragging = setTimeout(() => void follow().catch(() => {}), DRAG_INTERVAL_MS);
    };
    void follow().catch(() => {}); // The X server has gone.
  }

  /** Only a click brings it the focus. */
  focus(): void {}

  setMinimized(): void {}

  setMaximized(): void {}

  setFullScreen(): void {}

  dispose(): void {
    clearTimeout(this.#dragging);
    this.#stopListening();
    this.#changes.clear();
  }

  #hear({ name, wid, window, shaped, atom }: XEvent): void {
    if (name === 'ShapeNotify' && window === this.#window && shaped === 0) {
      this.#cut();
      this.#whenAwake();
    }
    const { atoms, root } = this.#connection;
    if (wid === root && (atom === atoms._NET_ACTIVE_WINDOW || atom === atoms._NET_CLIENT_LIST_STACKING)) void this.#followFullScreen();
    if (wid !== this.#window) return;
    this.#properties.restore(atom);
    // The window manager takes the states away from a window that it has lost.
    if (atom === atoms._NET_WM_STATE && this.#isHidden) void this.#markHidden();
    void this.refresh();
  }

  async #followFullScreen(): Promise<void> {
    if (this.#isHidden || !(await this.#owner.follow().catch(() => false))) return; // A window has gone.
    await this.refresh();
    if (this.#isHidden || this.#state.isVisible) return;
    // A full-screen window that is minimized takes its dialogs along.
    this.#hide();
    await this.#show();
  }

  #hide(): void {
    this.#owner.release();
    this.#showings.next();
    this.#isHidden = true;
    clearTimeout(this.#dragging);
    this.#connection.client.ReparentWindow(this.#window, this.#connection.hideout, 0, 0);
    void this.#markHidden();
  }

  /** Chromium lets a page rest whose window says that it is hidden. */
  async #markHidden(): Promise<void> {
    const hidden = this.#connection.atoms._NET_WM_STATE_HIDDEN;
    const states = await this.#connection.words(this.#window, '_NET_WM_STATE').catch(() => [hidden]); // The window has gone.
    if (this.#isHidden && !states.includes(hidden)) this.#write('_NET_WM_STATE', 'ATOM', hidden);
  }

  async #show(): Promise<void> {
    if (!this.#isHidden) return;
    const isLatest = this.#showings.next();
    this.#isHidden = false;
    const { client, atoms, root } = this.#connection;
    // The window manager reads all this when the window appears, and Chromium has changed some of it since the last time.
    this.#write('_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', ...WITHOUT_DECORATIONS);
    this.#write('_NET_WM_DESKTOP', 'CARDINAL', EVERY_DESKTOP);
    this.#write('_NET_WM_USER_TIME', 'CARDINAL', NEVER);
    this.#write('_NET_WM_STATE', 'ATOM', ...STATES.map((state) => atoms[state]));
    // Before it has its shape back, it would be a block for a moment.
    await new Promise<void>((resolve) => {
      this.#whenAwake = resolve;
      setTimeout(resolve, WAKING_MS);
    });
    if (!isLatest()) return;
    const { x, y } = this.#state.bounds;
    client.ReparentWindow(this.#window, root, this.#physical(x), this.#physical(y));
    client.MapWindow(this.#window);
  }

  #cut(): void {
    const { Op, Kind } = this.#shape;
    const shape = toShape(this.#parts, this.#scale);
    for (const kind of [Kind.Bounding, Kind.Input]) this.#shape.Rectangles(Op.Set, kind, this.#window, 0, 0, shape);
  }

  #physical(length: number): number {
    return Math.round(length * this.#scale);
  }

  #write(property: AtomName, type: AtomName, ...words: readonly number[]): void {
    const { client, atoms } = this.#connection;
    client.ChangeProperty(0, this.#window, atoms[property], atoms[type], 32, words);
  }
}
