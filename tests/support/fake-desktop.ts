import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { ThemePreference } from '../../common/theme.ts';
import type {
  Desktop,
  DesktopWindow,
  Display,
  PageDocument,
  Point,
  Rectangle,
  Size,
  Tray,
  TrayItem,
  WindowEvents,
  WindowOptions,
  WindowPart,
} from '../../platform/desktop/api.ts';

const rethrow = (failure: unknown) => {
  throw failure;
};

/** A desktop without windows on a screen, for unit tests: requests are asked of it, pushes are read from it. */
export class FakeDesktop {
  readonly windows: FakeWindow[] = [];
  readonly trays: FakeTray[] = [];
  readonly pushes: [channel: string, value: unknown][] = [];
  readonly #handlers = new Map<string, (payload: never, sender: never) => unknown>();
  readonly #themeListeners = new Listeners<[]>(rethrow);
  #themeSource: ThemePreference = 'system';
  readonly #displayListeners = new Listeners<[]>(rethrow);
  displays: readonly Display[] = [display(1, { x: 0, y: 0, width: 1440, height: 900 })];
  pointer: Point = { x: 10, y: 10 };
  hasTray = true;
  /** How many ask for a display that stays awake. */
  sleepBlockers = 0;

  get primaryDisplay(): Display {
    return this.displays[0] as Display;
  }

  onDisplaysChanged(listener: () => void): Disposer {
    return this.#displayListeners.add(listener);
  }

  changeDisplays(displays: readonly Display[]): void {
    this.displays = displays;
    this.#displayListeners.emit();
  }

  get themeSource(): ThemePreference {
    return this.#themeSource;
  }

  set themeSource(theme: ThemePreference) {
    this.#themeSource = theme;
    this.#themeListeners.emit();
  }

  get shouldUseDarkColors(): boolean {
    return this.#themeSource === 'dark';
  }

  onThemeUpdated(listener: () => void): Disposer {
    return this.#themeListeners.add(listener);
  }

  handle(channel: string, handler: (payload: never, sender: never) => unknown): Disposer {
    this.#handlers.set(channel, handler);
    return () => void this.#handlers.delete(channel);
  }

  /** Asks as a page of the given window would. */
  async ask(channel: string, payload?: unknown, window?: FakeWindow): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`Nothing answers ${channel}`);
    return handler(payload as never, { window } as never);
  }

  broadcast(channel: string, value?: unknown): void {
    this.pushes.push([channel, value]);
  }

  preventDisplaySleep(): Disposer {
    this.sleepBlockers++;
    return () => void this.sleepBlockers--;
  }

  readonly shortcuts = new Map<string, () => void>();

  registerShortcut(accelerator: string, listener: () => void): Disposer | undefined {
    if (this.shortcuts.has(accelerator)) return undefined;
    this.shortcuts.set(accelerator, listener);
    return () => void this.shortcuts.delete(accelerator);
  }

  createTray(icon: string, onClick?: () => void): Tray {
    const tray = new FakeTray(icon, onClick);
    this.trays.push(tray);
    return tray;
  }

  openWindow(options: WindowOptions): FakeWindow {
    const window = new FakeWindow(options);
    this.windows.push(window);
    return window;
  }

  /** As the type that the main process knows. */
  get api(): Desktop {
    return this as unknown as Desktop;
  }
}

export class FakeTray implements Tray {
  readonly icon: string;
  readonly onClick: (() => void) | undefined;
  toolTip = '';
  menu: readonly (TrayItem | null)[] = [];
  isDisposed = false;

  constructor(icon: string, onClick: (() => void) | undefined) {
    this.icon = icon;
    this.onClick = onClick;
  }

  /** The menu's texts, with a line for each separator. */
  get labels(): string[] {
    return this.menu.map((item) => item?.label ?? '—');
  }
  click(label: string): void {
    this.menu.find((item) => item?.label === label)?.click();
  }
  setToolTip(text: string): void {
    this.toolTip = text;
  }
  setMenu(items: readonly (TrayItem | null)[]): void {
    this.menu = items;
  }
  dispose(): void {
    this.isDisposed = true;
  }
}

export const display = (id: number, workArea: Rectangle): Display => ({ id, bounds: workArea, workArea });

const NO_SIZE: Size = { width: 0, height: 0 };

/** A window that obeys a little later, as real ones do. */
export class FakeWindow implements DesktopWindow {
  readonly id = Math.random();
  readonly options: WindowOptions;
  document: PageDocument | undefined;
  readonly pushes: [channel: string, value: unknown][] = [];
  isDestroyed = false;
  isVisible = false;
  isFocused = false;
  isMinimized = false;
  isMaximized = false;
  isFullScreen = false;
  isResizable = true;
  isMaximizable = true;
  isFullScreenable = true;
  minimumSize: Size;
  maximumSize: Size = NO_SIZE;
  bounds: Rectangle;
  normalBounds: Rectangle;
  /** Events whose change never comes, as with a window manager that doesn't obey. */
  readonly ignored = new Set<keyof WindowEvents>();
  readonly #events = new Map<string, Listeners<unknown[]>>();

  constructor(options: WindowOptions) {
    this.options = options;
    this.minimumSize = options.minimumSize ?? NO_SIZE;
    this.bounds = options.bounds ?? { x: 0, y: 0, width: 800, height: 600 };
    this.normalBounds = this.bounds;
  }

  on<E extends keyof WindowEvents>(event: E, listener: (...values: WindowEvents[E]) => void): Disposer {
    const listeners = this.#events.get(event) ?? new Listeners<unknown[]>(rethrow);
    this.#events.set(event, listeners);
    return listeners.add(listener as (...values: unknown[]) => void);
  }

  once<E extends keyof WindowEvents>(event: E, listener: (...values: WindowEvents[E]) => void): Disposer {
    const stop = this.on(event, (...values) => {
      stop();
      listener(...values);
    });
    return stop;
  }

  emit<E extends keyof WindowEvents>(event: E, ...values: WindowEvents[E]): void {
    this.#events.get(event)?.emit(...values);
  }

  #later(event: keyof WindowEvents, change: () => void): void {
    if (this.ignored.has(event)) return;
    setTimeout(() => {
      if (this.isDestroyed) return;
      change();
      this.emit(event as 'show');
    }, 1);
  }

  setBounds(bounds: Rectangle): void {
    this.#later('resize', () => {
      this.bounds = bounds;
      this.normalBounds = bounds;
    });
  }
  setMinimumSize(size: Size): void {
    this.minimumSize = size;
  }
  setMaximumSize(size: Size): void {
    this.maximumSize = size;
  }
  setResizable(resizable: boolean): void {
    this.isResizable = resizable;
  }
  setMaximizable(maximizable: boolean): void {
    this.isMaximizable = maximizable;
  }
  setFullScreenable(fullScreenable: boolean): void {
    this.isFullScreenable = fullScreenable;
  }
  setBackgroundColor(): void {}
  show(): void {
    this.#later('show', () => {
      this.isVisible = true;
      this.isFocused = true;
    });
  }
  showInactive(): void {
    this.#later('show', () => {
      this.isVisible = true;
    });
  }
  hide(): void {
    this.#later('hide', () => {
      this.isVisible = false;
      this.isFocused = false;
    });
  }
  focus(): void {
    this.#later('focus', () => {
      this.isFocused = true;
    });
  }
  minimize(): void {
    this.#later('minimize', () => {
      this.isMinimized = true;
    });
  }
  restore(): void {
    this.#later('restore', () => {
      this.isMinimized = false;
    });
  }
  maximize(): void {
    this.#later('maximize', () => {
      this.isMaximized = true;
    });
  }
  unmaximize(): void {
    this.#later('unmaximize', () => {
      this.isMaximized = false;
    });
  }
  setFullScreen(fullScreen: boolean): void {
    this.#later(fullScreen ? 'enter-full-screen' : 'leave-full-screen', () => {
      this.isFullScreen = fullScreen;
    });
  }
  /** The parts that a floating window was last cut to. */
  shape: readonly WindowPart[] = [];
  isDragged = false;
  setShape(parts: readonly WindowPart[]): void {
    this.shape = parts;
  }
  startDrag(): void {
    this.isDragged = true;
  }
  reload(): void {}
  endPage(): void {}
  openDevTools(): void {}
  paste(): void {}
  close(): void {
    let closes = true;
    this.emit('close', {
      preventDefault() {
        closes = false;
      },
    });
    if (closes) this.destroy();
  }
  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.emit('closed');
  }
  push(channel: string, value?: unknown): void {
    this.pushes.push([channel, value]);
  }
}
