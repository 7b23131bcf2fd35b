import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { ChildProcessFailure, PageEnd } from './api.ts';
import { Chromium, type ChromiumOptions } from './chromium.ts';
import type { ChromiumProcess } from './chromium-process.ts';
import type { DevToolsSession } from './devtools.ts';
import { PageServer } from './page-server.ts';
import { keepScale, lastScale } from './screen-scale.ts';

export interface BrowserOptions {
  /** The built application: the pages, and the shell's own scripts. */
  readonly buildDirectory: string;
  readonly userDataDirectory: string;
  readonly chromium: string;
  /** Further switches for Chromium. */
  readonly switches?: readonly string[];
  /** Where Chromium writes its own log; nowhere without it. */
  readonly logFile?: string | undefined;
}

/** A Chromium that was started before this process, with these options, and the server socket on which it looks for its pages. */
export interface StartedBrowser {
  readonly chromium: ChromiumProcess;
  readonly scale: number;
  readonly pageSocket: number;
}

const logger = createLogger('desktop');

/**
 * Chromium with the server of its pages, for as long as there are windows: it ends with the last one, and is started
 * again for the next. Since it takes longer to start than all the rest, this part of the shell can begin alone.
 */
export class Browser {
  readonly options: BrowserOptions;
  readonly server: PageServer;
  /** Hears of the process of a window's page that has ended, though nobody closed the window. */
  readonly pageGone = new Listeners<[sessionId: string, end: PageEnd]>((failure) => logger.error('A listener failed:', failure));
  /** Hears of a window that has gone, however that came about. */
  readonly windowGone = new Listeners<[sessionId: string, reason: string]>((failure) => logger.error('A listener failed:', failure));
  readonly processFailed = new Listeners<[ChildProcessFailure]>((failure) => logger.error('A listener failed:', failure));
  /** That of Chromium, once there is one. */
  processId: number | undefined;
  readonly #pagePort: Promise<number>;
  #scale: number | undefined;
  #running: Promise<Chromium> | undefined;

  constructor(options: BrowserOptions, started?: StartedBrowser) {
    this.options = options;
    this.server = new PageServer(options.buildDirectory);
    this.#pagePort = this.server.listen(started?.pageSocket);
    this.#scale = started?.scale ?? lastScale(options.userDataDirectory);
    if (started) void this.#run((options) => new Chromium(options, started.chromium));
  }

  /**
   * How many physical pixels the screen has for each of the pages' own. Chromium must know that when it starts,
   * and the X server takes its time to say it, so it starts with what held the last time.
   */
  set scale(scale: number) {
    if (scale === this.#scale) return;
    this.#scale = scale;
    keepScale(this.options.userDataDirectory, scale);
  }

  /** Starts Chromium, which shows nothing yet. */
  start(): Promise<Chromium> {
    return this.#run((options) => Chromium.launch(options));
  }

  /** Opens a window, which waits on the empty page of that address. */
  async open(address: string): Promise<DevToolsSession> {
    const running = this.#running;
    const chromium = await running?.catch(() => undefined);
    // Only before the first window can that have changed.
    if (chromium && chromium.scale !== this.#scale) await chromium.close();
    if (chromium && !chromium.isEnding) {
      try {
        return await chromium.openWindow(address);
      } catch (failure) {
        if (!chromium.isEnding) throw failure;
      }
    }
    await chromium?.ended;
    // Another window may have started it again meanwhile.
    if (this.#running !== running) return this.open(address);
    return (await this.start()).openWindow(address);
  }

  /** The session of the browser itself, while it runs. */
  async session(): Promise<DevToolsSession> {
    const chromium = await this.#running;
    if (!chromium) throw new Error('Chromium does not run');
    return chromium.browser;
  }

  async close(): Promise<void> {
    await (await this.#running?.catch(() => undefined))?.close();
    this.server.close();
  }

  #run(start: (options: ChromiumOptions) => Chromium | Promise<Chromium>): Promise<Chromium> {
    const running = this.#chromiumOptions().then(start);
    running.then(
      (chromium) => (this.processId = chromium.processId),
      () => {}, // Whoever opens a window hears of it.
    );
    this.#running = running;
    return running;
  }

  async #chromiumOptions(): Promise<ChromiumOptions> {
    const { userDataDirectory, chromium, switches = [], logFile } = this.options;
    return {
      executable: chromium,
      directory: userDataDirectory,
      pagePort: await this.#pagePort,
      scale: this.#scale,
      switches,
      logFile,
      logger,
      onPageGone: (sessionId, end) => this.pageGone.emit(sessionId, end),
      onWindowGone: (sessionId, reason) => this.windowGone.emit(sessionId, reason),
      onProcessFailed: (failure) => this.processFailed.emit(failure),
    };
  }
}
