import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { environment } from '../environment.mjs';

/** A program that still runs after this time has taken the address. */
const ACCEPTED_MS = 1500;

/** The system's own way to the program for an address. None of these is a shell, so no address can become a command. */
const OPENERS: Readonly<Record<string, readonly [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};
const OPENER_ELSEWHERE = ['xdg-open'] as const;

/**
 * Opens addresses outside the application. The makers' own web sites are played by the local service, so they open
 * in a browser that looks for them there: the program `ZELU_BROWSER`, or Chromium with a profile that goes with its window.
 */
export class ExternalAddresses {
  readonly #chromium: string;
  readonly #browsers = new Set<{ process: ChildProcess; gone: Promise<void> }>();

  constructor(chromium: string) {
    this.#chromium = chromium;
  }

  async open(address: string): Promise<void> {
    const url = new URL(address);
    if (!url.hostname.endsWith('.zelu.localhost')) {
      const [program, ...words] = OPENERS[process.platform] ?? OPENER_ELSEWHERE;
      return accepts(spawn(program, [...words, url.href], { stdio: 'ignore', detached: true }));
    }
    const local = atLocalService(url);
    const { ZELU_BROWSER: browser } = environment;
    return accepts(browser ? spawn(browser, [local], { stdio: 'ignore', detached: true }) : await this.#openBrowser(local));
  }

  /** Closes the browsers that were opened for the makers' web sites. */
  async close(): Promise<void> {
    const browsers = [...this.#browsers];
    for (const { process } of browsers) process.kill();
    await Promise.all(browsers.map(({ gone }) => gone));
  }

  async #openBrowser(address: string): Promise<ChildProcess> {
    const profile = await mkdtemp(join(tmpdir(), 'zelu-browser-'));
    const root = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
    // These sites are single cards, which would be lost in a window of the usual size.
    const look = ['--window-size=560,640', `--app=${address}`];
    const words = [`--user-data-dir=${profile}`, '--no-first-run', '--no-default-browser-check', ...root, ...look];
    // It ends with this process, because its DevTools pipe closes then.
    const browser = spawn(this.#chromium, ['--remote-debugging-pipe', ...words], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: true,
    });
    const gone = once(browser, 'exit')
      .catch(() => {}) // It never started.
      .then(() => rm(profile, { recursive: true, force: true, maxRetries: 5 }))
      .finally(() => this.#browsers.delete(entry));
    const entry = { process: browser, gone };
    this.#browsers.add(entry);
    gone.catch(() => {});
    return browser;
  }
}

function atLocalService(url: URL): string {
  const local = new URL(url);
  local.protocol = 'http:';
  local.port = new URL(environment.ZELU_API_BASE_URL ?? '').port;
  return local.href;
}

/** Waits until a program has taken its address. Fails when it can't be started, or soon ends with a failure. */
async function accepts(child: ChildProcess): Promise<void> {
  child.unref();
  await new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, ACCEPTED_MS);
    child.once('error', reject);
    child.once('exit', (code) => {
      clearTimeout(timer);
      if (code === 0) resolve();
      else reject(new Error(`${child.spawnfile} ended with code ${code}`));
    });
  });
}
