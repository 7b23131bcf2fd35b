import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from 'devtools-protocol';
import type { Logger } from '../../common/logger.ts';
import { DevToolsPipe, type DevToolsSession } from './devtools.ts';
import { APPLICATION_HOST, APPLICATION_ORIGIN, BLANK_PATH } from './page/protocol.ts';

export interface ChromiumOptions {
  readonly executable: string;
  /** The user-data directory of the application; Chromium keeps its profile below it. */
  readonly directory: string;
  readonly pagePort: number;
  readonly switches: readonly string[];
  readonly logger: Logger;
}

const WINDOW_TIMEOUT_MS = 20_000;

function switches({ directory, pagePort, switches }: ChromiumOptions): string[] {
  return [
    `--user-data-dir=${join(directory, 'Chromium')}`,
    `--host-resolver-rules=MAP ${APPLICATION_HOST}:80 127.0.0.1:${pagePort}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-breakpad',
    '--disable-features=Translate,MediaRouter,OptimizationHints,AutofillServerCommunication',
    '--use-mock-keychain',
    '--password-store=basic',
    // A warning bar would otherwise tell root about the missing sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...(process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
    ...switches,
  ];
}

/**
 * One running Chromium with application windows only. It ends with its last window,
 * and when this process ends, because its DevTools pipe closes then.
 */
export class Chromium {
  readonly browser: DevToolsSession;
  readonly ended: Promise<void>;
  readonly #options: ChromiumOptions;
  readonly #pipe: DevToolsPipe;
  readonly #process: ChildProcess;
  readonly #expectedWindows = new Map<string, (attached: Protocol.Target.AttachedToTargetEvent) => void>();
  #nextWindow = 1;

  /** Starts Chromium with its first window, which waits on an empty page. */
  static async launch(options: ChromiumOptions): Promise<{ chromium: Chromium; window: DevToolsSession }> {
    const address = windowAddress(0);
    const chromium = new Chromium(options, address);
    const window = chromium.#expectWindow(address);
    await chromium.browser.send('Target.setDiscoverTargets', { discover: true });
    await chromium.browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
    return { chromium, window: await window };
  }

  private constructor(options: ChromiumOptions, address: string) {
    this.#options = options;
    const { executable, logger } = options;
    // A process group of its own: a Ctrl+C in the terminal is for the main process, which then closes the windows in order.
    this.#process = spawn(executable, ['--remote-debugging-pipe', ...switches(options), `--app=${address}`], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      detached: true,
    });
    this.#process.stderr?.resume();
    const [, , , output, input] = this.#process.stdio;
    this.#pipe = new DevToolsPipe(output as Writable, input as Readable, (failure) => logger.error('A DevTools listener failed:', failure));
    this.browser = this.#pipe.browser;
    this.ended = new Promise((resolve) => {
      this.#process.once('error', (failure) => {
        logger.error('Chromium could not be started:', failure);
        resolve();
      });
      this.#process.once('exit', (code, signal) => {
        logger.info(`Chromium ended with ${signal ?? `code ${code}`}`);
        resolve();
      });
    });
    this.browser.on('Target.attachedToTarget', (attached) => this.#attached(attached));
    this.browser.on('Target.targetDestroyed', ({ targetId }) => logger.debug(`Target ${targetId} has gone`));
    this.browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) =>
      logger.error(`Target ${targetId} crashed: ${status} (${errorCode})`),
    );
  }

  /** Opens one more application window, which waits on an empty page. */
  async openWindow(): Promise<DevToolsSession> {
    const address = windowAddress(this.#nextWindow++);
    const window = this.#expectWindow(address);
    // DevTools can only open windows with a browser's bars. A second start hands this address over to the running Chromium and ends.
    spawn(this.#options.executable, [...switches(this.#options), `--app=${address}`], { stdio: 'ignore', detached: true }).on(
      'error',
      () => {},
    );
    return window;
  }

  async close(): Promise<void> {
    await this.browser.send('Browser.close').catch(() => {});
    await this.ended;
  }

  #expectWindow(address: string): Promise<DevToolsSession> {
    return new Promise((resolve, reject) => {
      const fail = (message: string) => {
        this.#expectedWindows.delete(address);
        clearTimeout(timer);
        reject(new Error(message));
      };
      const timer = setTimeout(() => fail('The window did not open in time'), WINDOW_TIMEOUT_MS);
      void this.ended.then(() => fail('Chromium ended before its window opened'));
      this.#expectedWindows.set(address, ({ sessionId }) => {
        clearTimeout(timer);
        resolve(this.#pipe.session(sessionId));
      });
    });
  }

  #attached(attached: Protocol.Target.AttachedToTargetEvent): void {
    const { sessionId, targetInfo, waitingForDebugger } = attached;
    // The pipe learns the session here, so that no early event of the target is lost.
    const session = this.#pipe.session(sessionId);
    if (waitingForDebugger) void session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
    if (targetInfo.type !== 'page') return;
    const expected = this.#expectedWindows.get(targetInfo.url);
    this.#expectedWindows.delete(targetInfo.url);
    if (expected) return expected(attached);
    this.#options.logger.warn('Closed a window that the application did not open');
    void this.browser.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
  }
}

const windowAddress = (number: number) => `${APPLICATION_ORIGIN}${BLANK_PATH}?${number}`;
