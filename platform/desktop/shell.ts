import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { Chromium } from './chromium.ts';
import { Messaging, type RequestHandler } from './messaging.ts';
import { PageServer } from './page-server.ts';
import { PageWindow, type PageWindowOptions, type ShellScripts } from './page-window.ts';

export { PageDocument, PageWindow } from './page-window.ts';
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

/** The desktop as the main process sees it: windows that show pages, and messages between the pages and this process. */
export class DesktopShell {
  readonly #options: DesktopShellOptions;
  readonly #server: PageServer;
  readonly #messaging: Messaging;
  readonly #scripts: ShellScripts;
  readonly #windows = new Set<PageWindow>();
  readonly #allClosed = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #pagePort: Promise<number>;
  #chromium: Promise<Chromium> | undefined;

  constructor(options: DesktopShellOptions) {
    this.#options = options;
    this.#server = new PageServer(join(options.buildDirectory, 'pages'));
    this.#messaging = new Messaging(this.#server.bytes);
    const script = (name: string) => readFileSync(join(options.buildDirectory, 'shell', name), 'utf8');
    this.#scripts = { relay: script('relay.js'), port: script('port.js') };
    this.#pagePort = this.#server.listen();
  }

  get windows(): readonly PageWindow[] {
    return [...this.#windows];
  }

  /** Called when the last window has closed. */
  onAllWindowsClosed(listener: () => void): Disposer {
    return this.#allClosed.add(listener);
  }

  handle(channel: string, handler: RequestHandler): Disposer {
    return this.#messaging.handle(channel, handler);
  }

  push(window: PageWindow, channel: string, value?: unknown): void {
    if (window.document) this.#messaging.push([window.document], channel, value);
  }

  broadcast(channel: string, value?: unknown): void {
    this.#messaging.push(
      this.windows.flatMap(({ document }) => document ?? []),
      channel,
      value,
    );
  }

  async openWindow(options: PageWindowOptions): Promise<PageWindow> {
    const session = await this.#openSession();
    const window = new PageWindow(session, logger, (document, message) => void this.#messaging.receive(document, message));
    this.#windows.add(window);
    window.onClosed(() => {
      this.#windows.delete(window);
      if (this.#windows.size === 0) this.#allClosed.emit();
    });
    await window.load(options, this.#scripts);
    return window;
  }

  async close(): Promise<void> {
    await (await this.#chromium?.catch(() => undefined))?.close();
    this.#server.close();
  }

  /** A window on its empty page. Chromium ends with its last window, so it may have to be started first. */
  async #openSession() {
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
    this.#chromium = launched.then(({ chromium }) => chromium);
    this.#chromium.then(
      (chromium) => {
        chromium.browser.on('Target.detachedFromTarget', ({ sessionId }) => this.#find(sessionId)?.markClosed());
        void chromium.ended.then(() => {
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
    return this.windows.find(({ session }) => session.id === sessionId);
  }
}
