import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { ThemePreference } from '../../common/theme.ts';
import type {
  ChildProcessFailure,
  ComputerCondition,
  Desktop,
  Display,
  EmbeddedPicture,
  Menu,
  MessageOptions,
  OpenDialogOptions,
  Point,
  ProcessMetric,
  RegionCaptureLabels,
  SaveDialogOptions,
  ServePreview,
  SystemNotification,
  Tray,
  WindowOptions,
} from './api.ts';
import { Appearance } from './appearance.ts';
import { ApplicationMenu } from './application-menu.ts';
import type { Browser } from './browser.ts';
import { crashDumpsOf, profileOf } from './chromium-process.ts';
import { decodeHtml, filesIn, picturesIn } from './clipboard-content.ts';
import type { DevToolsSession } from './devtools.ts';
import { DevToolsFrame } from './devtools-frame.ts';
import { ExternalAddresses } from './external.ts';
import { showOpenDialog, showSaveDialog } from './file-dialogs.ts';
import type { FirstLook, Frame } from './frame.ts';
import { showMessage } from './message.ts';
import { Messaging, type RequestHandler } from './messaging.ts';
import { APPLICATION_ORIGIN, BLANK_PATH } from './page/protocol.ts';
import { PageWindow, type WindowHost } from './page-window.ts';
import { permissionCards } from './permission-cards.ts';
import { readIcon } from './png.ts';
import { printToPdf } from './print.ts';
import { permissionAt, privacySettings } from './privacy-settings.ts';
import { ProcessMetrics } from './process-metrics.ts';
import { forgetProfile } from './profile.ts';
import { captureRegion } from './region-capture.ts';
import { SecondStarts } from './second-starts.ts';
import { DesktopServices } from './services.ts';
import { platform } from './system.ts';
import { XDesktop } from './x11/desktop.ts';

export { PageWindow } from './page-window.ts';
export { platform } from './system.ts';

const logger = createLogger('desktop');

/** The longest wait for the X server to show a window that DevTools knows already. */
const FRAME_PATIENCE_MS = 5000;

const ONLY_DISPLAY: Display = {
  id: 1,
  bounds: { x: 0, y: 0, width: 1280, height: 800 },
  workArea: { x: 0, y: 0, width: 1280, height: 800 },
};

/**
 * The empty page from which a window begins, and the word in its window's class that comes of it.
 * Two editions may open theirs at the same moment, so the number of the process is in it.
 */
const addressOf = (number: number) => `${APPLICATION_ORIGIN}${BLANK_PATH}/${process.pid}_${number}`;
const wordOf = (number: number) => `${BLANK_PATH.slice(1)}_${process.pid}_${number}`;

/** The desktop as the main process sees it: windows that show pages, and messages between the pages and this process. */
export class DesktopShell implements Desktop {
  readonly whenReady: Promise<void>;
  readonly #connectedToX: Promise<void>;
  readonly #messaging: Messaging;
  readonly #appearance = new Appearance(logger);
  readonly #services = new DesktopServices(logger, (scheme) => (this.#appearance.systemScheme = scheme));
  readonly #external: ExternalAddresses;
  readonly #secondStarts = new SecondStarts(logger);
  readonly #host: WindowHost;
  readonly #readScript: (name: string) => string;
  readonly #windows = new Set<PageWindow>();
  readonly #quitRequested = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #shortcuts = new Map<string, () => void>();
  readonly #menu = new ApplicationMenu({
    windows: () => this.windows,
    quit: () => this.#quitRequested.emit(),
    script: () => this.#readScript('menu-bar.js'),
  });
  readonly #allClosed = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #browser: Browser;
  readonly #processMetrics = new ProcessMetrics();
  #x: XDesktop | undefined;
  #nextAddress = 0;
  #prepared: Promise<DevToolsSession> | undefined;

  /** Takes over a browser that may have been started. */
  constructor(browser: Browser) {
    const { buildDirectory, userDataDirectory, chromium } = browser.options;
    this.#browser = browser;
    this.#external = new ExternalAddresses(chromium);
    this.#messaging = new Messaging(browser.server.bytes, logger);
    this.#readScript = (name) => readFileSync(join(buildDirectory, 'shell', name), 'utf8');
    this.#host = {
      logger,
      scripts: { relay: this.#readScript('relay.js'), port: this.#readScript('port.js') },
      open: (look) => this.#openFrame(look),
      holdPages: (until) => browser.server.hold(until),
      receive: (document, message) => void this.#messaging.receive(document, message),
      quit: () => this.#quitRequested.emit(),
      shortcut: (accelerator) => this.#shortcuts.get(accelerator)?.(),
      menu: (window, message) => this.#menu.receive(window, message),
      openDevTools: async (targetId) => void (await (await browser.session()).send('Target.openDevTools', { targetId })),
      push: (document, channel, value) => this.#messaging.push([document], channel, value),
    };
    if (platform() !== 'linux') {
      privacySettings.serve({ desktop: this, userDataDirectory, script: () => this.#readScript('privacy-settings.js') });
      permissionCards.serve(this, () => this.#readScript('permission-cards.js'));
    }
    browser.pageGone.add((sessionId, end) => this.windows.find((window) => window.shows(sessionId))?.markPageGone(end));
    browser.windowGone.add((sessionId, reason) => this.windows.find((window) => window.shows(sessionId))?.markClosed(reason));
    this.#connectedToX = this.#connectToX();
    this.whenReady = this.#connectedToX.then(() => this.#services.connect());
  }

  get crashDumpDirectory(): string {
    return crashDumpsOf(this.#browser.options.userDataDirectory);
  }

  forgetPages(): Disposer {
    return forgetProfile(profileOf(this.#browser.options.userDataDirectory));
  }

  get windows(): readonly PageWindow[] {
    return [...this.#windows];
  }

  /**
   * Asks for the first window while its page and its place are still being found out.
   * It comes up hidden, so it must be one that opens so.
   */
  async prepareWindow(icon?: string): Promise<void> {
    try {
      // There is time for it while Chromium and the X server come up, and none once the window is asked for.
      if (icon) readIcon(icon);
    } catch {} // The window says why.
    await this.#connectedToX;
    this.#x?.expectWindow(wordOf(this.#nextAddress));
    this.#prepared = this.#browser.open(addressOf(this.#nextAddress));
    this.#prepared.catch(() => {}); // Whoever takes the window hears of it.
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

  get canFloat(): boolean {
    return this.#x?.canFloat ?? false;
  }

  onAllWindowsClosed(listener: () => void): Disposer {
    return this.#allClosed.add(listener);
  }

  onQuitRequested(listener: () => void): Disposer {
    return this.#quitRequested.add(listener);
  }

  registerShortcut(accelerator: string, listener: () => void): Disposer | undefined {
    if (this.#shortcuts.has(accelerator)) return undefined;
    this.#shortcuts.set(accelerator, listener);
    return () => void this.#shortcuts.delete(accelerator);
  }

  setApplicationMenu(menus: readonly Menu[]): void {
    this.#menu.menus = menus;
  }

  onSecondStart(listener: (words: readonly string[]) => void): Disposer {
    return this.#secondStarts.add(listener);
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
    this.#browser.server.headers = headers;
  }

  /** The API server of this launch. */
  set apiServer(address: string) {
    this.#external.apiServer = address;
  }

  servePreviews(serve: ServePreview): void {
    this.#browser.server.servePreview = serve;
  }

  get displays(): readonly Display[] {
    return this.#x?.screen.displays ?? [ONLY_DISPLAY];
  }

  get primaryDisplay(): Display {
    return this.#x?.screen.displays[0] ?? ONLY_DISPLAY;
  }

  onDisplaysChanged(listener: () => void): Disposer {
    return this.#x?.screen.onChange(listener) ?? (() => {});
  }

  get pointer(): Point {
    return this.#x?.screen.pointer ?? { x: 0, y: 0 };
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
    return this.#services.hasTray;
  }

  createTray(icon: string, onClick?: () => void): Tray {
    return this.#services.createTray(icon, onClick);
  }

  onSuspend(listener: () => void): Disposer {
    return this.#services.onSleep((isFallingAsleep) => isFallingAsleep && listener());
  }

  onResume(listener: () => void): Disposer {
    return this.#services.onSleep((isFallingAsleep) => !isFallingAsleep && listener());
  }

  get condition(): ComputerCondition {
    return this.#services.condition;
  }

  onConditionChanged(listener: () => void): Disposer {
    return this.#services.onConditionChanged(listener);
  }

  readProcessMetrics(): readonly ProcessMetric[] {
    return this.#processMetrics.read([process.pid, this.#browser.processId ?? 0].filter(Boolean));
  }

  onChildProcessFailure(listener: (failure: ChildProcessFailure) => void): Disposer {
    return this.#browser.processFailed.add(listener);
  }

  preventDisplaySleep(): Disposer {
    const disposers = new Disposers();
    disposers.add(this.#services.preventDisplaySleep());
    if (this.#x) disposers.add(this.#x.preventDisplaySleep());
    return () => disposers.dispose();
  }

  notify(notification: SystemNotification): Promise<Disposer> {
    return this.#services.notify(notification);
  }

  /** Only macOS asks. */
  async askForMicrophone(): Promise<boolean> {
    return platform() !== 'darwin' || privacySettings.ask('microphone');
  }

  async readCopiedFiles(): Promise<readonly string[] | undefined> {
    const list = await this.#x?.clipboard.read('text/uri-list');
    return list && filesIn(list.toString());
  }

  async readCopiedPictures(limit: number): Promise<readonly EmbeddedPicture[]> {
    const html = await this.#x?.clipboard.read('text/html');
    return html ? picturesIn(decodeHtml(html), limit) : [];
  }

  async openExternal(url: string): Promise<void> {
    const permission = platform() === 'linux' ? undefined : permissionAt(url);
    if (permission) void privacySettings.open(permission);
    else await this.#external.open(url);
  }

  showMessage(message: MessageOptions): Promise<number> {
    return showMessage(this, this.#readScript('message.js'), message);
  }

  showSaveDialog(options: SaveDialogOptions): Promise<string | undefined> {
    return showSaveDialog(this, this.#readScript('file-dialog.js'), options);
  }

  showOpenDialog(options: OpenDialogOptions): Promise<readonly string[]> {
    return showOpenDialog(this, this.#readScript('file-dialog.js'), options);
  }

  printToPdf(html: string): AsyncIterable<Uint8Array> {
    return printToPdf(this.#browser.options.chromium, html);
  }

  async captureRegion(labels: RegionCaptureLabels): Promise<Uint8Array<ArrayBuffer> | undefined> {
    // There, the X server knows only windows that were made for it, and shows black in place of all others.
    if (!this.#x || process.env.WAYLAND_DISPLAY) throw new Error('The screen can not be seen');
    const { screen } = this.#x;
    await screen.refreshPointer();
    const display = screen.displayAt(screen.pointer);
    return captureRegion(this, this.#readScript('region-capture.js'), display, await screen.photograph(display), labels);
  }

  async versions(): Promise<Readonly<Record<string, string>>> {
    const { product } = await (await this.#browser.session()).send('Browser.getVersion');
    return { chromium: product.replace(/^.*\//, ''), ...(process.versions as Record<string, string>) };
  }

  async close(): Promise<void> {
    // Who starts the application again from now on waits for its end, and gets a new one.
    this.#secondStarts.close();
    await Promise.all(this.windows.map((window) => window.sayFarewell()));
    await Promise.all([this.#browser.close(), this.#external.close()]);
    this.#x?.close();
    this.#services.close();
  }

  async #connectToX(): Promise<void> {
    const { DISPLAY: display } = process.env;
    if (!display) return;
    try {
      this.#x = await XDesktop.open(display, logger);
      this.#browser.scale = this.#x.screen.scale;
    } catch (failure) {
      logger.warn('There is no X server, so displays and window limits are unknown:', (failure as Error).message);
    }
  }

  async #openFrame(look: FirstLook) {
    await this.whenReady;
    const number = this.#nextAddress++;
    let session: DevToolsSession | undefined;
    let found: Promise<Frame> | undefined;
    const find = () => {
      found = this.#x?.findWindow(wordOf(number), look, () => {
        // Chromium doesn't notice when another program destroys a window: its page would live on unseen.
        if (session) return void session.send('Target.closeTarget', { targetId: session.targetId }).catch(() => {});
        // It was that of a Chromium that ended at once. The next one brings the window again.
        void found?.then((frame) => frame.dispose());
        find();
      });
    };
    find();
    const prepared = this.#prepared;
    this.#prepared = undefined;
    session = await (prepared ?? this.#browser.open(addressOf(number)));
    const inTime = found && Promise.race([found, sleep(FRAME_PATIENCE_MS, undefined, { ref: false })]);
    void this.#appearance.adopt(session);
    const frame = await inTime;
    if (inTime && !frame) logger.warn('The X server does not show a window that has opened, so DevTools alone moves it');
    return { session, frame: frame ?? (await DevToolsFrame.open(session, look.isHidden, logger)) };
  }
}
