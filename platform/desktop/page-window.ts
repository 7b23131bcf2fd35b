import { setTimeout as sleep } from 'node:timers/promises';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { Logger } from '../../common/logger.ts';
import type { DesktopWindow, EditingCommand, PageEnd, Rectangle, Size, WindowEvents, WindowOptions, WindowPart } from './api.ts';
import type { DevToolsSession } from './devtools.ts';
import { EventListeners } from './events.ts';
import type { FirstLook, Frame, FrameState, SizeLimits } from './frame.ts';
import { BLANK_PATH, type ChannelMessage, type MenuMessage, type PageMessage } from './page/protocol.ts';
import type { LoadedDocument } from './page-document.ts';
import { PageView, type ShellScripts } from './page-view.ts';

/** What the shell gives to each of its windows. */
export interface WindowHost {
  readonly scripts: ShellScripts;
  readonly logger: Logger;
  /** Opens the real window, with an empty page in it. */
  open(look: FirstLook): Promise<{ session: DevToolsSession; frame: Frame }>;
  /** Keeps pages from being answered until then. */
  readonly holdPages: (until: Promise<unknown>) => void;
  receive(document: LoadedDocument, message: ChannelMessage): void;
  /** The user wants the whole application to end. */
  quit(): void;
  /** The user has pressed these keys. */
  shortcut(accelerator: string): void;
  menu(window: PageWindow, message: MenuMessage): void;
  openDevTools(targetId: string): Promise<void>;
  push(document: LoadedDocument, channel: string, value: unknown): void;
}

const NO_SIZE: Size = { width: 0, height: 0 };
const DEFAULT_BOUNDS: Rectangle = { x: 0, y: 0, width: 800, height: 600 };

/** The longest wait for a hidden page to draw itself. */
const DRAWING_PATIENCE_MS = 3000;
/** How long a page may take to store what it has. */
const FAREWELL_PATIENCE_MS = 500;
/** How long the picture of a page may take that has drawn itself. */
const PICTURE_PATIENCE_MS = 250;

/** The events that a change of each state brings: when it becomes true, and when it becomes false. */
const STATE_EVENTS = [
  ['isVisible', 'show', 'hide'],
  ['isMinimized', 'minimize', 'restore'],
  ['isMaximized', 'maximize', 'unmaximize'],
  ['isFullScreen', 'enter-full-screen', 'leave-full-screen'],
  ['isFocused', 'focus', 'blur'],
] as const;

const hiddenAt = (bounds: Rectangle): FrameState => ({
  bounds,
  normalBounds: bounds,
  isVisible: false,
  isFocused: false,
  isMinimized: false,
  isMaximized: false,
  isFullScreen: false,
});

let nextId = 1;

/** An application window. It can be used at once: what is asked before the real window has opened waits for it. */
export class PageWindow implements DesktopWindow {
  readonly id = nextId++;
  /** Resolves when the real window has begun to load its page. */
  readonly opened: Promise<DevToolsSession>;
  /** The real window, which still shows an empty page at first. */
  #real: Promise<{ session: DevToolsSession; frame: Frame }>;
  readonly #host: WindowHost;
  readonly #options: WindowOptions;
  readonly #events: EventListeners<WindowEvents>;
  readonly #icon: string | undefined;
  /** The shell's own windows have none, and in a floating one there is no room. */
  readonly #hasMenu: boolean;
  #frame: Frame | undefined;
  #view: PageView | undefined;
  #sessionId: string | undefined;
  #state: FrameState;
  #limits: SizeLimits;
  #isMaximizable = true;
  #isFullScreenable = true;
  #wasReady = false;
  /** Settles when the first page has drawn something. */
  #painted: Promise<void> = new Promise(() => {});
  #isDestroyed = false;
  /** The real window has gone, and this one is about to close. */
  #hasLostWindow = false;
  /** Whoever keeps the window open may hide it instead, or close it later. Chromium takes that only once it has its answer. */
  #closingQuestion: Promise<unknown> | undefined;

  constructor(options: WindowOptions, host: WindowHost) {
    this.#host = host;
    this.#options = options;
    this.#events = new EventListeners((failure) => host.logger.error('A listener to a window failed:', failure));
    this.#state = hiddenAt(options.bounds ?? DEFAULT_BOUNDS);
    this.#limits = { minimum: options.minimumSize ?? NO_SIZE, maximum: NO_SIZE, isResizable: !options.isFloating };
    const { parent, isFloating } = options;
    this.#icon = options.icon ?? (parent instanceof PageWindow ? parent.#icon : undefined);
    this.#hasMenu = options.path !== BLANK_PATH && !isFloating;
    this.#real = this.#openReal(isFloating || options.show === false);
    this.opened = this.#open();
  }

  get document(): LoadedDocument | undefined {
    return this.#view?.document;
  }
  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }
  get isVisible(): boolean {
    return this.#state.isVisible;
  }
  get isFocused(): boolean {
    return this.#state.isFocused;
  }
  get isMinimized(): boolean {
    return this.#state.isMinimized;
  }
  get isMaximized(): boolean {
    return this.#state.isMaximized;
  }
  get isFullScreen(): boolean {
    return this.#state.isFullScreen;
  }
  get bounds(): Rectangle {
    return this.#state.bounds;
  }
  get normalBounds(): Rectangle {
    return this.#state.normalBounds;
  }
  get minimumSize(): Size {
    return this.#limits.minimum;
  }
  get maximumSize(): Size {
    return this.#limits.maximum;
  }
  get isResizable(): boolean {
    return this.#limits.isResizable;
  }
  get isMaximizable(): boolean {
    return this.#isMaximizable;
  }
  get isFullScreenable(): boolean {
    return this.#isFullScreenable;
  }

  on<E extends keyof WindowEvents>(event: E, listener: (...values: WindowEvents[E]) => void): Disposer {
    return this.#events.on(event, listener);
  }

  once<E extends keyof WindowEvents>(event: E, listener: (...values: WindowEvents[E]) => void): Disposer {
    return this.#events.once(event, listener);
  }

  setBounds(bounds: Rectangle): void {
    if (!this.#frame) this.#state = { ...this.#state, bounds, normalBounds: bounds };
    this.#order((frame) => frame.setBounds(bounds));
  }

  setMinimumSize(minimum: Size): void {
    this.#setLimits({ minimum });
  }

  setMaximumSize(maximum: Size): void {
    this.#setLimits({ maximum });
  }

  setResizable(isResizable: boolean): void {
    this.#setLimits({ isResizable });
  }

  setMaximizable(maximizable: boolean): void {
    this.#isMaximizable = maximizable;
  }

  setFullScreenable(fullScreenable: boolean): void {
    this.#isFullScreenable = fullScreenable;
  }

  setBackgroundColor(color: string): void {
    this.#order((frame) => frame.setBackgroundColor(color));
    void this.#ask((session) => session.send('Emulation.setDefaultBackgroundColorOverride', { color: parseColor(color) }));
  }

  show(): void {
    this.#order((frame) => {
      frame.setHidden(false);
      frame.focus();
    });
  }

  showInactive(): void {
    this.#order((frame) => frame.showInactive());
  }

  hide(): void {
    this.#order((frame) => frame.setHidden(true));
  }

  focus(): void {
    this.#order((frame) => frame.focus());
  }

  setShape(parts: readonly WindowPart[]): void {
    this.#order((frame) => frame.setShape?.(parts));
  }

  startDrag(): void {
    this.#order((frame) => frame.startDrag?.());
  }

  minimize(): void {
    this.#order((frame) => frame.setMinimized(true));
  }

  restore(): void {
    this.#order((frame) => frame.setMinimized(false));
  }

  maximize(): void {
    if (this.#isMaximizable) this.#order((frame) => frame.setMaximized(true));
  }

  unmaximize(): void {
    this.#order((frame) => frame.setMaximized(false));
  }

  setFullScreen(fullScreen: boolean): void {
    if (this.#isFullScreenable || !fullScreen) this.#order((frame) => frame.setFullScreen(fullScreen));
  }

  reload(): void {
    if (this.#hasLostWindow) this.#comeBack();
    else void this.#ask((session) => session.send('Page.reload'));
  }

  endPage(): void {
    void this.#ask((session) => session.send('Page.crash'));
  }

  openDevTools(): void {
    void this.#ask(({ targetId }) => this.#host.openDevTools(targetId));
  }

  /** Reloads the page as the key for it does: the page may ask about unsaved text first, and then do it itself. */
  reloadByUser({ ignoreCache = false } = {}): void {
    const press = "() => dispatchEvent(new KeyboardEvent('keydown', { key: 'F5', cancelable: true }))";
    void this.#ask(async (session) => {
      if ((await this.document?.call(press)) !== false) await session.send('Page.reload', { ignoreCache });
    });
  }

  paste(): void {
    this.edit('paste');
  }

  /** Has the page do something with the text or the selection that has the focus. */
  edit(command: EditingCommand): void {
    void this.#ask((session) => session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }));
  }

  close(): void {
    void this.#mayClose().then((mayClose) => mayClose && this.destroy());
  }

  destroy(): void {
    void this.#ask(async (session) => {
      await this.sayFarewell();
      const { targetInfo } = await session.send('Target.getTargetInfo');
      // Unlike "Page.close", this asks no page. A question so soon after the last one would get lost.
      await session.send('Target.closeTarget', { targetId: targetInfo.targetId });
    });
  }

  /** Has the page store what it has. Chromium often ends a page before it could hear that its window closes. */
  async sayFarewell(): Promise<void> {
    const heard = this.document?.call("() => dispatchEvent(new Event('pagehide'))").catch(() => {});
    await Promise.race([heard, sleep(FAREWELL_PATIENCE_MS, undefined, { ref: false })]);
  }

  push(channel: string, value?: unknown): void {
    if (this.document) this.#host.push(this.document, channel, value);
  }

  /** Whether this window shows the target of a DevTools session. */
  shows(sessionId: string): boolean {
    return this.#sessionId === sessionId;
  }

  /** Called by the shell when the page's process has ended by itself. */
  markPageGone(end: PageEnd): void {
    this.#view?.end();
    // One that never showed anything would go on failing.
    this.#hasLostWindow = this.#wasReady && end.hasTakenWindow === true;
    this.#events.emit('render-process-gone', end);
    this.#hasLostWindow = false;
  }

  /** Called by the shell when the real window has gone. */
  markClosed(reason: string): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#host.logger.info(`Window ${this.id} has gone: ${reason}`);
    this.#frame?.dispose();
    this.#view?.end();
    this.#events.emit('closed');
  }

  #openReal(isHidden: boolean): Promise<{ session: DevToolsSession; frame: Frame }> {
    const { title, backgroundColor, parent, isFloating } = this.#options;
    const { bounds } = this.#state;
    const parentFrame = parent instanceof PageWindow ? parent.#frame : undefined;
    return this.#host.open({ title, icon: this.#icon, backgroundColor, isFloating, bounds, isHidden, parent: parentFrame });
  }

  /** Opens a new real window in place of the lost one, which looks as that did. */
  #comeBack(): void {
    const { normalBounds, isVisible, isFocused, isMinimized, isMaximized, isFullScreen } = this.#state;
    this.#frame?.dispose();
    this.#frame = undefined;
    this.#sessionId = undefined;
    this.#wasReady = false;
    this.#update(hiddenAt(normalBounds));
    this.#real = this.#openReal(true);
    void this.#open();
    this.once('ready-to-show', () => {
      if (isFocused) this.show();
      else if (isVisible || isMinimized) this.showInactive();
      if (isMaximized) this.maximize();
      if (isFullScreen) this.setFullScreen(true);
      if (isMinimized) this.minimize();
    });
  }

  #open(): Promise<DevToolsSession> {
    const { backgroundColor } = this.#options;
    if (backgroundColor) this.setBackgroundColor(backgroundColor);
    const opened = this.#load();
    opened.catch((failure) => {
      // It was closed meanwhile.
      if (this.#isDestroyed) return;
      this.#host.logger.error('A window could not be opened:', failure);
      this.markClosed('it never opened');
    });
    return opened;
  }

  async #load(): Promise<DevToolsSession> {
    const { scripts, logger, holdPages } = this.#host;
    const { session, frame } = await this.#real;
    this.#sessionId = session.id;
    this.#frame = frame;
    frame.onChange((state) => this.#update(state));
    frame.setLimits(this.#limits);
    frame.setBounds(this.#state.bounds);
    this.#view = new PageView({
      window: this,
      session,
      scripts,
      logger,
      holdPages,
      onMessage: (document, message) => this.#receive(document, message),
      onClosing: (answer) => {
        this.#closingQuestion = (async () => answer(await this.#mayClose()))();
      },
      events: this.#events,
    });
    this.#painted = new Promise((resolve) => this.once('first-paint', resolve));
    session.on('Page.lifecycleEvent', ({ name }) => name === 'firstContentfulPaint' && this.#events.emit('first-paint'));
    session.send('Page.setLifecycleEventsEnabled', { enabled: true }).catch(() => {}); // The window has just gone.
    await this.#view.load(this.#options);
    return session;
  }

  #receive(document: LoadedDocument, message: PageMessage): void {
    if (message.type === 'quit') return this.#host.quit();
    if (message.type === 'shortcut') return this.#host.shortcut(message.accelerator);
    if (message.type === 'menu' || message.type === 'menu-item') return this.#hasMenu ? this.#host.menu(this, message) : undefined;
    if (message.type === 'toggle-full-screen') return this.setFullScreen(!this.isFullScreen);
    if (message.type !== 'loaded') return this.#host.receive(document, message);
    if (!this.#wasReady) {
      this.#wasReady = true;
      // Nobody is to go back to the empty page from which the window began.
      void this.#ask((session) => session.send('Page.resetNavigationHistory'));
      void this.#drawn().then(() => this.#events.emit('ready-to-show'));
    }
    this.#events.emit('did-finish-load');
  }

  /** A hidden page draws nothing by itself. For a picture it does, so that its window appears with all that is in it. */
  async #drawn(): Promise<void> {
    if (this.isVisible) return;
    const picture = this.#ask((session) => session.send('Page.captureScreenshot', { format: 'jpeg', quality: 1, optimizeForSpeed: true }));
    // Now and then, Chromium owes the picture although the page has drawn itself.
    const painted = this.#painted.then(() => sleep(PICTURE_PATIENCE_MS, undefined, { ref: false }));
    await Promise.race([picture, painted, sleep(DRAWING_PATIENCE_MS, undefined, { ref: false })]);
  }

  /** Tells that somebody wants to close the window, and answers whether nobody keeps it open. */
  async #mayClose(): Promise<boolean> {
    await this.#frame?.refresh();
    let mayClose = true;
    this.#events.emit('close', { preventDefault: () => (mayClose = false) });
    return mayClose;
  }

  #setLimits(change: Partial<SizeLimits>): void {
    const limits = { ...this.#limits, ...change };
    this.#limits = limits;
    this.#order((frame) => frame.setLimits(limits));
  }

  /** Gives an order to the real window, once there is one. */
  #order(order: (frame: Frame) => void): void {
    void this.#ask(() => this.#frame && order(this.#frame));
  }

  async #ask(request: (session: DevToolsSession) => unknown): Promise<void> {
    try {
      const { session } = await this.#real;
      await this.#closingQuestion;
      if (!this.#isDestroyed) await request(session);
    } catch {} // The window has gone, or never came; the log tells why.
  }

  #update(state: FrameState): void {
    const before = this.#state;
    this.#state = state;
    const { x, y, width, height } = state.bounds;
    if (x !== before.bounds.x || y !== before.bounds.y) this.#events.emit('move');
    if (width !== before.bounds.width || height !== before.bounds.height) this.#events.emit('resize');
    for (const [name, begins, ends] of STATE_EVENTS) if (state[name] !== before[name]) this.#events.emit(state[name] ? begins : ends);
  }
}

/** Reads "#rrggbb" or "#rrggbbaa". */
function parseColor(color: string) {
  const [r = 0, g = 0, b = 0, a = 255] = (color.match(/[0-9a-f]{2}/gi) ?? []).map((digits) => Number.parseInt(digits, 16));
  return { r, g, b, a: a / 255 };
}
