import { cpSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { encodeZeluPreloadState } from '../../common/preload-state.ts';
import { PageRequests } from '../../main/bridge/requests.ts';
import { pageHeaders } from '../../main/shell/content-security-policy.ts';
import { createPageStartState } from '../../main/shell/page-start-state.ts';
import type { ServerRuntimeConfig } from '../../main/shell/server-config.ts';
import { DesktopShell } from '../../platform/desktop/shell.ts';
import { buildPages } from '../../scripts/build.mjs';
import { projectRoot, type TestHome } from './application.ts';
import type { TestDesktop } from './desktop.ts';
import { until } from './wait.ts';

export interface TestWindowsOptions {
  readonly desktop: TestDesktop;
  readonly home: TestHome;
  /** A folder below `tests/pages`. */
  readonly page: string;
  readonly config: ServerRuntimeConfig;
}

/**
 * Application windows with a page of the tests, over the real bridge. The test itself is their main process:
 * it registers in `requests` what the page is to find in `window.zelu`.
 */
export class TestWindows {
  readonly shell: DesktopShell;
  readonly requests: PageRequests;
  readonly #options: TestWindowsOptions;
  #browser: Browser | undefined;

  static async prepare(options: TestWindowsOptions): Promise<TestWindows> {
    const build = join(options.home.directory, 'build');
    for (const name of ['shell', 'bridge.js']) cpSync(join(projectRoot, 'build', name), join(build, name), { recursive: true });
    // Vitest's own value would bring the slow development build of React along.
    const { NODE_ENV } = process.env;
    process.env.NODE_ENV = 'production';
    await buildPages(join('tests', 'pages', options.page), join(build, 'pages'));
    process.env.NODE_ENV = NODE_ENV;
    return new TestWindows(options, build);
  }

  private constructor(options: TestWindowsOptions, buildDirectory: string) {
    this.#options = options;
    Object.assign(process.env, options.desktop.env);
    const chromium = join(import.meta.dirname, 'chromium.sh');
    this.shell = new DesktopShell({ buildDirectory, userDataDirectory: options.home.userData, chromium });
    this.shell.setPageHeaders(pageHeaders(options.config));
    this.requests = new PageRequests(this.shell);
  }

  /** Opens a window and answers its page, ready to be driven. */
  async open(query = ''): Promise<Page> {
    const known = new Set(this.#pages());
    this.shell.openWindow({
      path: `/${query}`,
      bridgeScript: readFileSync(join(projectRoot, 'build', 'bridge.js'), 'utf8'),
      scriptArguments: [encodeZeluPreloadState(createPageStartState(this.#options.config, 'test', 'system'))],
    });
    this.#browser ??= await until(() => connect(this.#options.home), 'a window');
    return until(() => this.#pages().find((page) => !known.has(page)), 'the page of the new window');
  }

  async close(): Promise<void> {
    await this.#browser?.close().catch(() => {});
    await this.shell.close();
  }

  #pages(): Page[] {
    const pages = this.#browser?.contexts().flatMap((context) => context.pages()) ?? [];
    return pages.filter((page) => page.url().startsWith('http://app.zelu.localhost/') && !page.url().includes('~blank'));
  }
}

async function connect({ userData }: TestHome): Promise<Browser> {
  const [port] = readFileSync(join(userData, 'Chromium', 'DevToolsActivePort'), 'utf8').split('\n');
  // Without this, Playwright would make every page believe that it has the focus and a light theme.
  return chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
}
