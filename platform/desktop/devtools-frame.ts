import type { Protocol } from 'devtools-protocol';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import type { Logger } from '../../common/logger.ts';
import { sleep } from '../../common/time.ts';
import type { Rectangle } from './api.ts';
import type { DevToolsSession } from './devtools.ts';
import type { Frame, FrameState } from './frame.ts';

const BINDING = 'zeluFrameChanged';
const WORLD = 'zelu-frame';
/** A window system that has not obeyed by then won't. */
const OBEDIENCE_MS = 400;

/** Tells of what a page can notice of its window. Nothing tells of a move; it is learnt with the next change. */
const REPORTER = `if (window === window.top) {
  const report = () => ${BINDING}(document.hasFocus() ? 'focused' : '');
  for (const event of ['focus', 'blur', 'resize', 'load']) addEventListener(event, report);
  document.addEventListener('visibilitychange', report);
}`;

/** A window as far as DevTools alone can handle it: where there is no X server. Sizes can't be limited there. */
export class DevToolsFrame implements Frame {
  readonly #session: DevToolsSession;
  readonly #logger: Logger;
  readonly #changes: Listeners<[FrameState]>;
  readonly #orders = new SerialQueue();
  #windowId = 0;
  #isMinimized = false;
  #boundsToTake: Rectangle | undefined;
  #hidden = false;
  #focused = false;
  #state: FrameState = {
    bounds: { x: 0, y: 0, width: 0, height: 0 },
    normalBounds: { x: 0, y: 0, width: 0, height: 0 },
    isVisible: true,
    isFocused: false,
    isMinimized: false,
    isMaximized: false,
    isFullScreen: false,
  };

  static async open(session: DevToolsSession, isHidden: boolean, logger: Logger): Promise<DevToolsFrame> {
    const frame = new DevToolsFrame(session, logger);
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name !== BINDING) return;
      frame.#focused = payload === 'focused';
      void frame.refresh();
    });
    await session.send('Runtime.addBinding', { name: BINDING, executionContextName: WORLD });
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: REPORTER, worldName: WORLD });
    await frame.refresh();
    if (isHidden) frame.setHidden(true);
    return frame;
  }

  private constructor(session: DevToolsSession, logger: Logger) {
    this.#session = session;
    this.#logger = logger;
    this.#changes = new Listeners((failure) => logger.error('A listener to a window failed:', failure));
  }

  get state(): FrameState {
    return this.#state;
  }

  onChange(listener: (state: FrameState) => void): Disposer {
    return this.#changes.add(listener);
  }

  async refresh(): Promise<void> {
    await this.#orders.run(() => this.#read());
  }

  setBounds(bounds: Rectangle): void {
    this.#boundsToTake = bounds;
    this.#order();
  }

  setBackgroundColor(): void {}

  setLimits(): void {}

  setHidden(hidden: boolean): void {
    this.#hidden = hidden;
    this.#order({ windowState: hidden ? 'minimized' : 'normal' });
  }

  showInactive(): void {
    this.setHidden(false);
  }

  setMinimized(minimized: boolean): void {
    this.#order({ windowState: minimized ? 'minimized' : 'normal' });
  }

  setMaximized(maximized: boolean): void {
    this.#order({ windowState: maximized ? 'maximized' : 'normal' });
  }

  setFullScreen(fullScreen: boolean): void {
    this.#order({ windowState: fullScreen ? 'fullscreen' : 'normal' });
  }

  focus(): void {
    void this.#session.send('Page.bringToFront').catch(() => {});
  }

  dispose(): void {
    this.#changes.clear();
  }

  #order(state?: Protocol.Browser.Bounds): void {
    this.#orders
      .run(async () => {
        if (state) await this.#set(state);
        // A minimised window takes no bounds, so they wait until it comes back.
        if (this.#boundsToTake && !this.#isMinimized) {
          const { x: left, y: top, width, height } = this.#boundsToTake;
          this.#boundsToTake = undefined;
          await this.#set({ left, top, width, height });
        }
      })
      .catch((failure) => this.#logger.warn('A window did not obey:', failure));
  }

  async #set(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.#session.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds });
    // The window system obeys a little later, and puts the window beside the place where its frame begins.
    const { windowState, width, height } = bounds;
    const hasObeyed = (found: Protocol.Browser.Bounds) =>
      windowState ? found.windowState === windowState : found.width === width && found.height === height;
    for (const end = Date.now() + OBEDIENCE_MS; ; await sleep(20)) {
      const found = await this.#read();
      if (!found || hasObeyed(found) || Date.now() > end) return;
    }
  }

  async #read(): Promise<Protocol.Browser.Bounds | undefined> {
    const found = await this.#session.send('Browser.getWindowForTarget').catch(() => undefined);
    if (!found) return; // The window has just gone.
    this.#windowId = found.windowId;
    this.#isMinimized = found.bounds.windowState === 'minimized';
    const { left = 0, top = 0, width = 0, height = 0, windowState } = found.bounds;
    const bounds = { x: left, y: top, width, height };
    this.#state = {
      bounds,
      normalBounds: windowState === 'normal' ? bounds : this.#state.normalBounds,
      isVisible: !this.#hidden,
      isFocused: this.#focused && windowState !== 'minimized',
      isMinimized: windowState === 'minimized' && !this.#hidden,
      isMaximized: windowState === 'maximized',
      isFullScreen: windowState === 'fullscreen',
    };
    this.#changes.emit(this.#state);
    return found.bounds;
  }
}
