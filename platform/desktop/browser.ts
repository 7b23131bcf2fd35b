import { Chromium, type ChromiumOptions } from './chromium.ts';
import type { DevToolsSession } from './devtools.ts';

/** Chromium for as long as there are windows: it ends with the last one, and is started again for the next. */
export class Browser {
  readonly #options: () => Promise<ChromiumOptions>;
  #running: Promise<Chromium> | undefined;

  constructor(options: () => Promise<ChromiumOptions>) {
    this.#options = options;
  }

  /** Opens a window, which waits on the empty page of that address. */
  async open(address: string): Promise<DevToolsSession> {
    const running = this.#running;
    const chromium = await running?.catch(() => undefined);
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
    const launched = this.#options().then((options) => Chromium.launch(options, address));
    this.#running = launched.then(({ chromium }) => chromium);
    this.#running.catch(() => {}); // Whoever opens the window hears of it.
    return (await launched).window;
  }

  /** The session of the browser itself, while it runs. */
  async session(): Promise<DevToolsSession> {
    const chromium = await this.#running;
    if (!chromium) throw new Error('Chromium does not run');
    return chromium.browser;
  }

  async close(): Promise<void> {
    await (await this.#running?.catch(() => undefined))?.close();
  }
}
