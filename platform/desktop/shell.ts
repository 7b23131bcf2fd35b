import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { ThemePreference } from '../../common/theme.ts';
import type { Desktop, Display, Point, Tray, WindowOptions } from './api.ts';
import { Appearance } from './appearance.ts';
import { Chromium } from './chromium.ts';
import type { DevToolsSession } from './devtools.ts';
import { DevToolsFrame } from './devtools-frame.ts';
import { Messaging, type RequestHandler } from './messaging.ts';
import { PageServer } from './page-server.ts';
import { PageWindow, type WindowHost } from './page-window.ts';

export { PageDocument } from './page-document.ts';
export { PageWindow } from './page-window.ts';
export { platform } from './system.ts';

export interface DesktopShellOptions {
  /** The built application: the pages, and the shell's own scripts. */
  readonly buildDirectory: string;
  readonly userDataDirectory: string;
  readonly chromium: string;
  /** Further switches for Chromium. */
  readonly switches?: readonly string[];
}

const logger = createLogger('desktop');

const ONLY_DISPLAY: Display = {
  id: 1,
  bounds: { x: 0, y: 0, width: 1280, height: 800 },
  workArea: { x: 0, y: 0, width: 1280, height: 800 },
};

/** The desktop as the main process sees it: windows that show pages, and messages between the pages and this process. */
export class DesktopShell implements Desktop {
  readonly #options: DesktopShellOptions;
  readonly #server: PageServer;
  readonly #messaging: Messaging;
  readonly #appearance = new Appearance(logger);
  readonly #host: WindowHost;
  readonly #windows = new Set<PageWindow>();
  readonly #allClosed = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #pagePort: Promise<number>;
  #chromium: Promise<Chromium> | undefined;

  constructor(options: DesktopShellOptions) {
    this.#options = options;
    this.#server = new PageServer(join(options.buildDirectory, 'pages'));
    this.#messaging = new Messaging(this.#server.bytes);
    const script = (name: string) => readFileSync(join(options.buildDirectory, 'shell', name), 'utf8');
    this.#host = {
      logger,
      scripts: { relay: script('relay.js'), port: script('port.js') },
      open: () => this.#openFrame(),
      receive: (document, message) => void this.#messaging.receive(document, message),
      push: (document, channel, value) => this.#messaging.push([document], channel, value),
    };
    this.#pagePort = this.#server.listen();
  }

  get windows(): readonly PageWindow[] {
    return [...this.#windows];
  }

  openWindow(options: WindowOptions): PageWindow {
    const window = new PageWindow(options, this.#host);
    this.#windows.add(window);
    window.on('closed', () => {
      this.#windows.delete(window);
      if (this.#windows.size === 0) this.#allClosed.emit();
    });
    return window;
  }

  onAllWindowsClosed(listener: () => void): Disposer {
    return this.#allClosed.add(listener);
  }

  handle(channel: string, handler: RequestHandler): Disposer {
    return this.#messaging.handle(channel, handler);
  }

  broadcast(channel: string, value?: unknown): void {
    this.#messaging.push(
      this.windows.flatMap(({ document }) => document ?? []),
      channel,
      value,
    );
  }

  setPageHeaders(headers: Readonly<Record<string, string>>): void {
    this.#server.headers = headers;
  }

  get displays(): readonly Display[] {
    return [this.primaryDisplay];
  }

  get primaryDisplay(): Display {
    return ONLY_DISPLAY;
  }

  get pointer(): Point {
    const { x, y, width, height } = this.primaryDisplay.bounds;
    return { x: x + width / 2, y: y + height / 2 };
  }

  get themeSource(): ThemePreference {
    return this.#appearance.themeSource;
  }

  set themeSource(theme: ThemePreference) {
    this.#appearance.themeSource = theme;
  }

  get shouldUseDarkColors(): boolean {
    return this.#appearance.shouldUseDarkColors;
  }

  onThemeUpdated(listener: () => void): Disposer {
    return this.#appearance.onUpdated(listener);
  }

  get hasTray(): boolean {
    return false;
  }

  createTray(): Tray {
    return { setToolTip() {}, setMenu() {}, dispose() {} };
  }

  onSuspend(): Disposer {
    return () => {};
  }

  onResume(): Disposer {
    return () => {};
  }

  preventDisplaySleep(): Disposer {
    return () => {};
  }

  async openExternal(url: string): Promise<void> {
    throw new Error(`Nothing opens ${new URL(url).protocol} addresses yet`);
  }

  async close(): Promise<void> {
    await (await this.#chromium?.catch(() => undefined))?.close();
    this.#server.close();
  }

  async #openFrame() {
    const session = await this.#openSession();
    const [frame] = await Promise.all([
      DevToolsFrame.open(session, logger),
      this.#appearance.adopt(session).then((forget) => this.#find(session.id)?.on('closed', forget)),
    ]);
    return { session, frame };
  }

  /** A window on its empty page. Chromium ends with its last window, so it may have to be started first. */
  async #openSession(): Promise<DevToolsSession> {
    if (this.#chromium) return (await this.#chromium).openWindow();
    const launched = this.#pagePort.then((pagePort) =>
      Chromium.launch({
        executable: this.#options.chromium,
        directory: this.#options.userDataDirectory,
        pagePort,
        switches: this.#options.switches ?? [],
        logger,
      }),
    );
    const chromium = launched.then(({ chromium }) => chromium);
    this.#chromium = chromium;
    chromium.then(
      ({ browser, ended }) => {
        browser.on('Target.detachedFromTarget', ({ sessionId }) => this.#find(sessionId)?.markClosed());
        void ended.then(() => {
          this.#chromium = undefined;
          for (const window of this.windows) window.markClosed();
        });
      },
      () => {
        this.#chromium = undefined;
      },
    );
    return (await launched).window;
  }

  #find(sessionId: string): PageWindow | undefined {
    return this.windows.find((window) => window.shows(sessionId));
  }
}
