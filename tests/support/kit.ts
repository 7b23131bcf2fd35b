import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { inject } from 'vitest';
import { PageRequests } from '../../main/bridge/requests.ts';
import { registerAppearanceIpc } from '../../main/shell/appearance.ts';
import type { DesktopShell } from '../../platform/desktop/shell.ts';
import { buildDirectory } from '../../scripts/build.mjs';
import { connectToWindows, loadedPages } from './application.ts';
import type { Journey } from './journey.ts';
import { pageState } from './page-state.ts';
import { openShell } from './shell.ts';
import { until } from './wait.ts';

export interface KitOptions {
  readonly windows?: number;
  /** Further switches for Chromium, such as "--force-prefers-reduced-motion". */
  readonly switches?: readonly string[];
  /** What the pages take the computer for. A "darwin" has a graphics card. */
  readonly platform?: string;
}

/** The kit page in application windows, over the real bridge. Of the main process, only the theme is there. */
export class Kit {
  readonly pages: readonly Page[];
  readonly #shell: DesktopShell;
  readonly #browser: Browser;

  /** Opens it until the end of the journey. */
  static async open(journey: Journey, { windows = 1, switches = [], platform }: KitOptions = {}): Promise<Kit> {
    const { home } = journey;
    const shell = await openShell(journey, { buildDirectory: join(inject('testPages'), 'kit'), switches });
    await registerAppearanceIpc(new PageRequests(shell), shell, home.userData);
    const bridgeScript = readFileSync(join(buildDirectory, 'bridge.js'), 'utf8');
    for (let each = 0; each < windows; each++)
      shell.openWindow({ path: '/', bridgeScript, scriptArguments: [pageState(shell.themeSource, platform)] });
    const browser = await connectToWindows(home);
    const pages = await until(() => {
      const loaded = loadedPages(browser);
      return loaded.length === windows && loaded;
    }, 'all windows');
    await Promise.all(pages.map((page) => page.locator('.kit').waitFor()));
    return new Kit(shell, browser, pages);
  }

  private constructor(shell: DesktopShell, browser: Browser, pages: readonly Page[]) {
    this.#shell = shell;
    this.#browser = browser;
    this.pages = pages;
  }

  get page(): Page {
    return this.pages[0] as Page;
  }

  /** Ends it early, so that it can be opened again with what it has stored. */
  async close(): Promise<void> {
    await this.#browser.close();
    await this.#shell.close();
  }
}
