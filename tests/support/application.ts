import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Writable } from 'node:stream';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { inject } from 'vitest';
import type { TestDesktop } from './desktop.ts';
import { askControl } from './service.ts';
import { takeTurn, waiting } from './turns.ts';
import { until } from './wait.ts';

export const projectRoot = join(import.meta.dirname, '..', '..');

/** Copies the project, without anything that has been built. */
export function copyProject(directory: string): string {
  const left = ['.git', 'build', 'builds', 'node_modules'].map((name) => join(projectRoot, name));
  cpSync(projectRoot, directory, { recursive: true, filter: (path) => !left.includes(path) });
  symlinkSync(join(projectRoot, 'node_modules'), join(directory, 'node_modules'));
  return directory;
}

/** A home of its own for one application: settings, session, the local service's data. */
export class TestHome {
  readonly directory = mkdtempSync(join(tmpdir(), 'zelu-journey-'));
  readonly userData = join(this.directory, 'user-data');
  readonly preferences = join(this.userData, 'zelu-preference.json');
  readonly serviceData = join(this.directory, 'service');

  constructor() {
    mkdirSync(this.userData);
    // Whoever signs in here has seen what Zelu shows to new users of a computer.
    const seen = {
      onboardingPermissionsCompleted: true,
      // The pill would come whenever a journey leaves the main window.
      floatingWindowEnabled: false,
      listeningGuideCompletedUserIds: Array.from({ length: 50 }, (_, index) => index + 1),
    };
    writeFileSync(this.preferences, JSON.stringify(seen));
  }

  remove(): void {
    rmSync(this.directory, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Drives the windows of the application that keeps its data in that folder. */
export async function attachToWindows(userData: string): Promise<Browser> {
  const [port] = readFileSync(join(userData, 'Chromium', 'DevToolsActivePort'), 'utf8').split('\n');
  // Without the first, Playwright would make every page believe that it has the focus and a light theme. Where windows come and go
  // meanwhile, it can wait in vain: its users try again.
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true, timeout: 10_000 });
  // Without a listener, Playwright would answer the question whether a window may close, which is for Zelu to answer.
  for (const context of browser.contexts()) {
    context.on('dialog', () => {});
    await addStyle(context, process.env.JOURNEY_STYLE);
  }
  return browser;
}

/** Gives the pages of now and of later another look. */
async function addStyle(context: BrowserContext, style: string | undefined): Promise<void> {
  if (!style) return;
  const add = (style: string) => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(style);
    document.adoptedStyleSheets.push(sheet);
  };
  await context.addInitScript(add, style);
  // One that closes or moves on needs none.
  for (const page of context.pages()) page.evaluate(add, style).catch(() => {});
}

/** The same, once there are any. */
export const connectToWindows = ({ userData }: TestHome): Promise<Browser> => until(() => attachToWindows(userData), 'a window');

/** The application's pages that have left their empty start. */
export function loadedPages(browser: Browser): Page[] {
  const pages = browser.contexts().flatMap((context) => context.pages());
  return pages.filter((page) => page.url().startsWith('http://app.zelu.localhost/') && !page.url().includes('~blank'));
}

export interface ApplicationOptions {
  readonly desktop: TestDesktop;
  readonly home: TestHome;
  readonly env?: NodeJS.ProcessEnv;
  readonly arguments?: readonly string[];
  /** A page of the tests that takes the place of Zelu's own, and for which the local service must run already. */
  readonly page?: string;
  /** The project from which it is started. */
  readonly root?: string;
  /** It is the user's own Zelu, which finds its data by itself. */
  readonly isUsers?: boolean;
}

/** Zelu as "npm start" starts it, with its windows driven from outside. */
export class TestApplication {
  readonly launcher: ChildProcess;
  readonly #home: TestHome;
  /** Marks every process that this start has brought along. */
  readonly #mark = `JOURNEY_RUN=${randomUUID()}`;
  /** Others may have to start before it. */
  readonly #begun: Promise<void> | undefined;
  #output = '';
  #browser: Browser | undefined;

  constructor({ desktop, home, env = {}, arguments: words = [], page, root = projectRoot, isUsers = false }: ApplicationOptions) {
    this.#home = home;
    const [name, value] = this.#mark.split('=') as [string, string];
    const program = page ? join(inject('testPages'), page, 'main.js') : 'scripts/start.mjs';
    const command = [process.execPath, program, ...(isUsers ? [] : [`--user-data-dir=${home.userData}`]), ...words];
    const takesTurn = Boolean(process.env.JOURNEY_STARTS_AT_ONCE);
    const [file = '', ...rest] = takesTurn ? waiting(command) : command;
    this.launcher = spawn(file, rest, {
      cwd: root,
      stdio: ['ignore', 'pipe', 'pipe', takesTurn ? 'pipe' : 'ignore'],
      // A process group of its own, so that a journey can press Ctrl+C.
      detached: true,
      env: {
        ...process.env,
        ...desktop.env,
        ZELU_SERVICE_DATA: home.serviceData,
        ZELU_CHROMIUM: join(import.meta.dirname, 'chromium.sh'),
        [name]: value,
        ...env,
      },
    });
    for (const stream of [this.launcher.stdout, this.launcher.stderr]) stream?.on('data', (text) => (this.#output += text));
    if (takesTurn) this.#begun = this.#begin();
  }

  /** Begins when its turn has come, which ends as soon as Zelu is ready, or isn't going to be. */
  async #begin(): Promise<void> {
    const turn = await takeTurn();
    // Whoever stops it as it waits needs no turn any more.
    (this.launcher.stdio[3] as Writable).on('error', () => {}).end('\n');
    const isReady = () => ['main services ready', 'first painted page'].every((step) => this.#output.includes(step));
    const isOver = () => this.#hasEnded || isReady();
    until(isOver, 'the end of the start', 20_000)
      .catch(() => {})
      .finally(() => turn.destroy());
  }

  /** Everything that launcher, service and application have printed. */
  get output(): string {
    return this.#output;
  }

  async waitForOutput(text: string | RegExp): Promise<void> {
    await this.#begun;
    await until(
      () => (typeof text === 'string' ? this.#output.includes(text) : text.test(this.#output)),
      `the output ${text}\n${this.#output}`,
    );
  }

  /** All pages that are open, once that many have loaded. */
  async pages(count = 1): Promise<Page[]> {
    await this.#begun;
    if (!this.#browser?.isConnected()) this.#browser = await Promise.race([connectToWindows(this.#home), this.#earlyEnd()]);
    const browser = this.#browser;
    const pages = await until(() => {
      const pages = loadedPages(browser);
      return (pages.length >= count || !browser.isConnected()) && pages;
    }, `${count} loaded pages`);
    // On a screen of another scale than the last one, Chromium starts anew before it shows a window.
    return pages.length >= count ? pages : this.pages(count);
  }

  async page(): Promise<Page> {
    const [page] = await this.pages();
    return page as Page;
  }

  /** The page of the main window, and that of the smaller one that `ZELU_DEV_PAGE: '/'` opens. */
  async twoPages(): Promise<[main: Page, other: Page]> {
    const pages = await this.pages(2);
    const [first = 0, second = 0] = await Promise.all(pages.map((page) => page.evaluate(() => outerWidth)));
    return (first < second ? pages.reverse() : pages) as [Page, Page];
  }

  /** The pages of the main window and of the second one that `ZELU_DEV_PAGE: '/?floating=1'` opens. */
  async bothPages(): Promise<{ main: Page; other: Page }> {
    const pages = await this.pages(2);
    const [main, other] = [false, true].map((isOther) => pages.find((page) => page.url().includes('floating=1') === isOther));
    return { main: main as Page, other: other as Page };
  }

  /** The page after Zelu has started itself anew, so that it has started so many times. */
  async relaunchedPage(starts = 2): Promise<Page> {
    await until(() => this.#output.split('main services ready').length > starts, `start ${starts}\n${this.#output}`);
    await this.#browser?.close().catch(() => {});
    this.#browser = undefined;
    return this.page();
  }

  async #earlyEnd(): Promise<never> {
    await this.ended();
    throw new Error(`Zelu ended before its window opened:\n${this.#output}`);
  }

  /** Asks the control interface of the local service. */
  async control<T>(path: string, body?: unknown): Promise<T> {
    await this.#begun;
    const [, api, secret] = (await until(
      () => /(http:\S+)control\/mail\?secret=(\w+)/.exec(this.#output),
      'the local service',
    )) as unknown as string[];
    return askControl(api as string, secret as string, path, body);
  }

  /** The processes of this start that are still there, by their command lines. */
  processes(): { pid: number; command: string }[] {
    return readdirSync('/proc')
      .filter((name) => /^\d+$/.test(name))
      .flatMap((pid) => {
        try {
          if (!readFileSync(`/proc/${pid}/environ`, 'utf8').includes(this.#mark)) return [];
          return { pid: Number(pid), command: readFileSync(`/proc/${pid}/cmdline`, 'utf8').replaceAll('\0', ' ') };
        } catch {
          return [];
        }
      });
  }

  processOf(part: 'main.js' | 'service.js' | 'capture-helper'): number {
    const found = this.processes().find(({ command }) => command.includes(`/${part}`));
    if (!found) throw new Error(`No process runs ${part}`);
    return found.pid;
  }

  get #hasEnded(): boolean {
    return this.launcher.exitCode !== null || this.launcher.signalCode !== null;
  }

  /** Waits until the launcher has ended, and answers its exit code. */
  async ended(): Promise<number | null> {
    if (!this.#hasEnded) await once(this.launcher, 'exit');
    return this.launcher.exitCode;
  }

  async waitUntilGone(): Promise<void> {
    await until(() => this.processes().length === 0, `the end of all processes: ${JSON.stringify(this.processes())}`);
  }

  /** Ends the application in order, whatever state it is in. */
  async stop(): Promise<void> {
    await this.#browser?.close().catch(() => {});
    this.#browser = undefined;
    if (this.launcher.exitCode === null) this.launcher.kill('SIGTERM');
    await this.waitUntilGone();
  }
}
