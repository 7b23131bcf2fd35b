import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { environment } from '../environment.mjs';
import { commonSwitches } from './chromium-switches.ts';
import { programEnvironment } from './program-environment.ts';

/** A program that still runs after this time has taken the address. */
const ACCEPTED_MS = 1500;
/** A browser that has not ended by then hangs, and must not keep the application from quitting. */
const CLOSING_TIMEOUT_MS = 10_000;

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
  readonly #closingTimeout: number;
  /** The API server of this launch, which plays the makers' web sites, too. */
  apiServer = '';

  constructor(chromium: string, closingTimeout = CLOSING_TIMEOUT_MS) {
    this.#chromium = chromium;
    this.#closingTimeout = closingTimeout;
  }

  async open(address: string): Promise<void> {
    const url = new URL(address);
    if (!url.hostname.endsWith('.zelu.localhost')) {
      const opener = OPENERS[process.platform];
      if (!opener) await checkProgramFor(url.protocol);
      const [program, ...words] = opener ?? OPENER_ELSEWHERE;
      return accepts(start(program, ...words, url.href));
    }
    const local = this.#atLocalService(url);
    const { ZELU_BROWSER: browser } = environment;
    return accepts(browser ? start(browser, local) : await this.#openBrowser(local));
  }

  /** Closes the browsers that were opened for the makers' web sites. */
  async close(): Promise<void> {
    const browsers = [...this.#browsers];
    for (const { process } of browsers) process.kill();
    const timer = setTimeout(() => {
      for (const { process } of browsers) process.kill('SIGKILL');
    }, this.#closingTimeout);
    await Promise.all(browsers.map(({ gone }) => gone));
    clearTimeout(timer);
  }

  #atLocalService(url: URL): string {
    const local = new URL(url);
    local.protocol = 'http:';
    local.port = new URL(this.apiServer).port;
    return local.href;
  }

  async #openBrowser(address: string): Promise<ChildProcess> {
    const profile = await mkdtemp(join(tmpdir(), 'zelu-browser-'));
    // These sites are single cards, which would be lost in a window of the usual size.
    const look = ['--window-size=560,640', `--app=${address}`];
    // It ends with this process, because its DevTools pipe closes then.
    const browser = spawn(this.#chromium, ['--remote-debugging-pipe', ...commonSwitches(profile), ...look], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: true,
      env: programEnvironment(),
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

/** Without a program for mail and the like, "xdg-open" gives the address to the browser, which does nothing, and reports success. */
async function checkProgramFor(protocol: string): Promise<void> {
  if (protocol === 'https:' || protocol === 'http:') return;
  const scheme = protocol.slice(0, -1);
  const { stdout } = await promisify(execFile)('xdg-mime', ['query', 'default', `x-scheme-handler/${scheme}`], {
    env: programEnvironment(),
  });
  if (!stdout.trim()) throw new Error(`No program opens "${scheme}" addresses`);
}

/** Programs that were given an address, while they run. The user's browser may be one of them, or have come from one. */
const outsidePrograms = new Set<number | undefined>();

export const isOutsideProgram = (processId: number): boolean => outsidePrograms.has(processId);

function start(program: string, ...words: string[]): ChildProcess {
  const child = spawn(program, words, { stdio: 'ignore', detached: true, env: programEnvironment() });
  outsidePrograms.add(child.pid);
  return child.once('exit', () => outsidePrograms.delete(child.pid));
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
