import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { inject } from 'vitest';
import { encodeZeluPreloadState } from '../../common/preload-state.ts';
import { PageRequests } from '../../main/bridge/requests.ts';
import { pageHeaders } from '../../main/shell/content-security-policy.ts';
import { createPageStartState } from '../../main/shell/page-start-state.ts';
import type { ServerRuntimeConfig } from '../../main/shell/server-config.ts';
import type { DesktopShell } from '../../platform/desktop/shell.ts';
import { buildDirectory } from '../../scripts/build.mjs';
import { connectToWindows, loadedPages, type TestHome } from './application.ts';
import type { Journey } from './journey.ts';
import { openShell } from './shell.ts';
import { until } from './wait.ts';

/**
 * Application windows with a page of the tests, over the real bridge. The test itself is their main process:
 * it registers in `requests` what the page is to find in `window.zelu`.
 */
export class TestWindows {
  readonly shell: DesktopShell;
  readonly requests: PageRequests;
  readonly #home: TestHome;
  readonly #config: ServerRuntimeConfig;
  #browser: Browser | undefined;

  /** `page` is a folder below `tests/pages`. The windows end with the journey. */
  static async prepare(journey: Journey, page: string, config: ServerRuntimeConfig): Promise<TestWindows> {
    const shell = await openShell(journey, { buildDirectory: join(inject('testPages'), page) });
    shell.setPageHeaders(pageHeaders(config));
    return new TestWindows(shell, journey.home, config);
  }

  private constructor(shell: DesktopShell, home: TestHome, config: ServerRuntimeConfig) {
    this.shell = shell;
    this.requests = new PageRequests(shell);
    this.#home = home;
    this.#config = config;
  }

  /** Opens a window and answers its page, ready to be driven. */
  async open(query = ''): Promise<Page> {
    const known = new Set(this.#pages());
    this.shell.openWindow({
      path: `/${query}`,
      bridgeScript: readFileSync(join(buildDirectory, 'bridge.js'), 'utf8'),
      scriptArguments: [encodeZeluPreloadState(createPageStartState(this.#config, 'test', 'system'))],
    });
    this.#browser ??= await connectToWindows(this.#home);
    return until(() => this.#pages().find((page) => !known.has(page)), 'the page of the new window');
  }

  #pages(): Page[] {
    return this.#browser ? loadedPages(this.#browser) : [];
  }
}
