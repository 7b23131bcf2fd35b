import type { Shape, XEvent } from 'x11';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Generation } from '../../../common/concurrency/generation.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { sleep } from '../../../common/time.ts';
import type { Point, Rectangle, WindowPart } from '../api.ts';
import type { Frame, FrameState, SizeLimits } from '../frame.ts';
import { placeWithRoom } from '../room.ts';
import { type AtomName, ask, type XConnection } from './connection.ts';
import { SENT, type XFrameOptions } from './frame.ts';
import { XFullScreenOwner } from './full-screen-owner.ts';
import { scaled } from './geometry.ts';
import { XKeptProperties } from './kept-properties.ts';
import { XLastPress } from './last-press.ts';
import type { XScreen } from './screen.ts';
import { toShape } from './shape.ts';

/** Only the word about decorations counts, and there are to be none. */
const WITHOUT_DECORATIONS = [2, 0, 0, 0, 0];
const EVERY_DESKTOP = 0xffff_ffff;
/** A window that its user has never touched gets no focus when it appears. */
const NEVER = 0;
const STATES = ['_NET_WM_STATE_ABOVE', '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'] as const;
const VIEWABLE = 2;
/** What isn't painted yet shows what was there, and no ground for a moment. */
const UNPAINTED = { backgroundPixmap: 0 };
const FOCUS_TO_PARENT = 2;
/** An event that nobody has to have asked for. */
const TO_OWNER = 0;
/** The place is where the user wants the window, so no window manager looks for another one. */
const PLACED_BY_USER = [1, ...Array<number>(17).fill(0)];
/** The shell itself passes the focus on, and the window manager asks it to. */
const WITHOUT_INPUT = [1, 0, 0, 0, 0, 0, 0, 0, 0];
/** A window that its window manager shows as usual. */
const NORMAL = [1, 0];

/** The window is some pixels behind a fast pointer for each of these, and a screen shows a picture every 16 ms at most. */
const DRAG_INTERVAL_MS = 4;

/**
 * A window without a frame, above all others and of any shape. Chromium takes the shape of its window away whenever the
 * window manager says something about it, which would be a block that flashes up. So its window stands inside one of the
 * shell's own, which has the shape, and is the one that the window manager knows.
 *
 * While it is hidden, it waits out of the window manager's reach. So it comes back each time like a new window, which is
 * what keeps the focus where it is.
 */
export class XFloatingFrame implements Frame {
  readonly #connection: XConnection;
  /** The shell's window. */
  readonly #window: number;
  /** Chromium's, which fills it. */
  readonly #page: number;
  readonly #scale: number;
  readonly #shape: Shape;
  readonly #screen: XScreen;
  readonly #changes: Listeners<[FrameState]>;
  readonly #properties: XKeptProperties;
  readonly #owner: XFullScreenOwner;
  readonly #lastPress: XLastPress;
  readonly #stopListening: Disposer;
  readonly #readings = new Generation();
  #isHidden = true;
  #parts: readonly WindowPart[] = [];
  /** Where the window's corner is from the pointer that drags it. */
  #grip: Point | undefined;
  /** The window manager has yet to take a new place. */
  #isOnItsWay = false;
  #state: FrameState;

  /** Takes a window that has just been created, before it can be seen. */
  constructor({ connection, window: page, scale, logger, look }: XFrameOptions, shape: Shape, screen: XScreen) {
    const { client, atoms, hideout } = connection;
    const { bounds, title, icon } = look;
    const window = client.AllocID();
    this.#connection = connection;
    this.#window = window;
    this.#page = page;
    this.#scale = scale;
    this.#shape = shape;
    this.#screen = screen;
    this.#changes = new Listeners((failure) => logger.error('A listener to a window failed:', failure));
    this.#properties = new XKeptProperties(connection, window, scale, logger);
    this.#owner = new XFullScreenOwner(connection, window);
    this.#lastPress = new XLastPress(connection);
    const hidden = { isVisible: false, isFocused: false, isMinimized: false, isMaximized: false, isFullScreen: false };
    this.#state = { bounds, normalBounds: bounds, ...hidden };
    const { StructureNotify, PropertyChange, FocusChange } = client.eventMask;
    client.CreateWindow(window, hideout, 0, 0, 1, 1);
    client.ChangeWindowAttributes(window, { ...UNPAINTED, eventMask: StructureNotify | PropertyChange | FocusChange });
    client.ChangeWindowAttributes(page, { ...UNPAINTED, eventMask: StructureNotify });
    this.#stopListening = connection.onEvent((event) => this.#hear(event));
    client.ChangeProperty(0, window, atoms.WM_NORMAL_HINTS, atoms.WM_SIZE_HINTS, 32, PLACED_BY_USER);
    client.ChangeProperty(0, window, atoms.WM_HINTS, atoms.WM_HINTS, 32, WITHOUT_INPUT);
    client.ChangeProperty(0, window, atoms.WM_PROTOCOLS, atoms.ATOM, 32, [atoms.WM_TAKE_FOCUS, atoms.WM_DELETE_WINDOW]);
    this.setBounds(bounds);
    this.setShape([]);
    client.ReparentWindow(page, window, 0, 0);
    this.#letPageRest(true);
    // Other programs look for the window with this mark where the user drops their files, and Chromium's is the one to take them.
    client.ChangeProperty(0, page, atoms.WM_STATE, atoms.WM_STATE, 32, NORMAL);
    if (title) this.#properties.setTitle(title);
    if (icon) this.#properties.setIcon(icon);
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
    // On its way, it counts as having arrived. A drag goes on beyond where the window manager stops it.
    const isThere = isVisible && !this.#isOnItsWay && !this.#grip;
    const place = isThere ? { x: Math.round(destX / this.#scale), y: Math.round(destY / this.#scale) } : {};
    const bounds = { ...this.#state.bounds, ...place };
    if (isVisible) this.#tellPage(destX, destY);
    this.#state = { ...this.#state, bounds, normalBounds: bounds, isVisible, isFocused: isVisible && focus === this.#page };
    this.#changes.emit(this.#state);
  }

  /** The page covers it all, and paints its own. */
  setBackgroundColor(): void {}

  setBounds(bounds: Rectangle): void {
    const { x, y } = this.#state.bounds;
    // During a drag, it goes on from there.
    if (this.#grip) this.#grip = { x: this.#grip.x + bounds.x - x, y: this.#grip.y + bounds.y - y };
    this.#place(bounds);
    this.#connection.client.ConfigureWindow(this.#page, { ...this.#physical(bounds), x: 0, y: 0 });
  }

  setLimits(limits: SizeLimits): void {
    void this.#properties.setLimits(limits, this.#state.bounds).catch(() => {}); // The window has gone.
  }

  setHidden(hidden: boolean): void {
    if (hidden) this.#hide();
    else this.#show();
  }

  showInactive(): void {
    this.#show();
  }

  setShape(parts: readonly WindowPart[]): void {
    this.#parts = parts;
    const { Op, Kind } = this.#shape;
    const shape = toShape(parts, this.#scale);
    for (const kind of [Kind.Bounding, Kind.Input]) this.#shape.Rectangles(Op.Set, kind, this.#window, 0, 0, shape);
  }

  /** Chromium holds the pointer while the button is down, so no window manager could move the window. */
  startDrag(): void {
    void this.#followPointer().catch(() => {}); // The X server has gone.
  }

  /** Only a click brings it the focus. */
  focus(): void {}

  setMinimized(): void {}

  setMaximized(): void {}

  setFullScreen(): void {}

  dispose(): void {
    this.#grip = undefined;
    this.#lastPress.dispose();
    this.#stopListening();
    this.#changes.clear();
    this.#connection.client.DestroyWindow(this.#window);
  }

  #hear({ name, wid, atom, state, x, y, message_type, data, rawData }: XEvent): void {
    const { client, atoms, root } = this.#connection;
    if (wid === root && (atom === atoms._NET_ACTIVE_WINDOW || atom === atoms._NET_CLIENT_LIST_STACKING)) void this.#followFullScreen();
    // Chromium places its window as if nothing were around it.
    const isPlaced = wid === this.#page && name === 'ConfigureNotify' && ((rawData[0] ?? 0) & SENT) === 0;
    if (isPlaced && (x || y)) client.ConfigureWindow(wid, { x: 0, y: 0 });
    if (wid !== this.#window) return;
    if (name === 'ConfigureNotify') this.#isOnItsWay = false;
    if (atom === atoms.WM_STATE && state === 0) client.DeleteProperty(wid, atom);
    if (message_type === atoms.WM_PROTOCOLS) {
      if (data?.[0] === atoms.WM_TAKE_FOCUS) client.SetInputFocus(this.#page, FOCUS_TO_PARENT);
      else client.SendClientMessage(this.#page, this.#page, message_type, 32, data ?? [], TO_OWNER);
    }
    this.#properties.restore(atom);
    void this.refresh();
  }

  async #followPointer(): Promise<void> {
    const press = (await this.#lastPress.place) ?? (await this.#connection.pointer());
    const { x, y } = this.#state.bounds;
    this.#grip = { x: x - press.x / this.#scale, y: y - press.y / this.#scale };
    for (let isPressed = true; isPressed; await sleep(DRAG_INTERVAL_MS)) {
      const physical = await this.#connection.pointer();
      if (!this.#grip) return;
      isPressed = physical.isPressed;
      const pointer = { x: physical.x / this.#scale, y: physical.y / this.#scale };
      const wanted = { x: pointer.x + this.#grip.x, y: pointer.y + this.#grip.y };
      const place = placeWithRoom(wanted, this.#parts, this.#screen.displayAt(pointer));
      const { bounds } = this.#state;
      if (place.x === bounds.x && place.y === bounds.y) continue;
      this.#place({ ...bounds, ...place });
      this.#changes.emit(this.#state);
    }
    this.#grip = undefined;
    await this.refresh();
  }

  async #followFullScreen(): Promise<void> {
    if (this.#isHidden || !(await this.#owner.follow().catch(() => false))) return; // A window has gone.
    await this.refresh();
    if (this.#isHidden || this.#state.isVisible) return;
    // A full-screen window that is minimized takes its dialogs along.
    this.#hide();
    this.#show();
  }

  #hide(): void {
    if (this.#isHidden) return;
    this.#owner.release();
    this.#isHidden = true;
    this.#grip = undefined;
    this.#lastPress.watch(false);
    this.#connection.client.ReparentWindow(this.#window, this.#connection.hideout, 0, 0);
    this.#letPageRest(true);
  }

  #show(): void {
    if (!this.#isHidden) return;
    this.#isHidden = false;
    const { client, atoms, root } = this.#connection;
    this.#letPageRest(false);
    this.#lastPress.watch(true);
    // The window manager reads all this when the window appears, and forgets it when the window goes.
    this.#write('_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', ...WITHOUT_DECORATIONS);
    this.#write('_NET_WM_DESKTOP', 'CARDINAL', EVERY_DESKTOP);
    this.#write('_NET_WM_USER_TIME', 'CARDINAL', NEVER);
    this.#write('_NET_WM_STATE', 'ATOM', ...STATES.map((state) => atoms[state]));
    const { x, y } = this.#physical(this.#state.bounds);
    client.ReparentWindow(this.#window, root, x, y);
    client.MapWindow(this.#window);
  }

  /** Chromium lets a page rest whose window says that it is hidden. */
  #letPageRest(rests: boolean): void {
    const { client, atoms } = this.#connection;
    client.ChangeProperty(0, this.#page, atoms._NET_WM_STATE, atoms.ATOM, 32, rests ? [atoms._NET_WM_STATE_HIDDEN] : []);
  }

  /** Tells Chromium where its window is, as a window manager would. */
  #tellPage(x: number, y: number): void {
    const { client } = this.#connection;
    const { width, height } = this.#physical(this.#state.bounds);
    client.SendEvent(this.#page, 0, client.eventMask.StructureNotify, {
      name: 'ConfigureNotify',
      wid: this.#page,
      wid1: this.#page,
      aboveSibling: 0,
      x,
      y,
      width,
      height,
      borderWidth: 0,
      overrideRedirect: 0,
    });
  }

  #place(bounds: Rectangle): void {
    this.#state = { ...this.#state, bounds, normalBounds: bounds };
    this.#isOnItsWay = true;
    this.#connection.client.ConfigureWindow(this.#window, this.#physical(bounds));
  }

  #physical(bounds: Rectangle): Rectangle {
    return scaled(bounds, this.#scale);
  }

  #write(property: AtomName, type: AtomName, ...words: readonly number[]): void {
    const { client, atoms } = this.#connection;
    client.ChangeProperty(0, this.#window, atoms[property], atoms[type], 32, words);
  }
}
