import { existsSync, readFileSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { PageRequests } from '../../main/bridge/requests.ts';
import { registerAppearanceIpc } from '../../main/shell/appearance.ts';
import { DesktopShell } from '../../platform/desktop/shell.ts';
import { buildPages } from '../../scripts/build.mjs';
import { connectToWindows, loadedPages, projectRoot, TestHome } from './application.ts';
import { startDesktop, type TestDesktop } from './desktop.ts';
import { pageState } from './page-state.ts';
import { until } from './wait.ts';

export interface KitOptions {
  readonly desktop: TestDesktop;
  readonly home: TestHome;
  readonly windows?: number;
  /** Further switches for Chromium, such as "--force-prefers-reduced-motion". */
  readonly switches?: readonly string[];
}

/** The kit page in application windows, over the real bridge. Of the main process, only the theme is there. */
export class Kit {
  readonly pages: readonly Page[];
  readonly #shell: DesktopShell;
  readonly #browser: Browser;
  #release: () => Promise<void> = async () => {};

  static async open({ desktop, home, windows = 1, switches = [] }: KitOptions): Promise<Kit> {
    const build = join(projectRoot, 'build');
    const buildDirectory = join(home.directory, 'kit');
    if (!existsSync(buildDirectory)) {
      await buildPages('tests/pages/kit', join(buildDirectory, 'pages'));
      symlinkSync(join(build, 'shell'), join(buildDirectory, 'shell'));
    }
    process.env.DISPLAY = desktop.display;
    const chromium = join(import.meta.dirname, 'chromium.sh');
    const shell = new DesktopShell({ buildDirectory, userDataDirectory: home.userData, chromium, switches });
    await registerAppearanceIpc(new PageRequests(shell), shell, home.userData);
    const bridgeScript = readFileSync(join(build, 'bridge.js'), 'utf8');
    for (let each = 0; each < windows; each++)
      shell.openWindow({ path: '/', bridgeScript, scriptArguments: [pageState(shell.themeSource)] });
    const browser = await connectToWindows(home);
    const pages = await until(() => {
      const loaded = loadedPages(browser);
      return loaded.length === windows && loaded;
    }, 'all windows');
    await Promise.all(pages.map((page) => page.locator('.kit').waitFor()));
    return new Kit(shell, browser, pages);
  }

  /** Opens it on a screen and in a home of its own, which go with it. */
  static async start(): Promise<Kit> {
    const desktop = await startDesktop();
    const home = new TestHome();
    const kit = await Kit.open({ desktop, home });
    kit.#release = async () => {
      await desktop.close();
      home.remove();
    };
    return kit;
  }

  private constructor(shell: DesktopShell, browser: Browser, pages: readonly Page[]) {
    this.#shell = shell;
    this.#browser = browser;
    this.pages = pages;
  }

  get page(): Page {
    return this.pages[0] as Page;
  }

  async close(): Promise<void> {
    await this.#browser.close();
    await this.#shell.close();
    await this.#release();
  }
}
