import { type ChildProcess, spawn } from 'node:child_process';
import { constants } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from 'devtools-protocol';
import { APPLICATION_HOST } from '../../common/addresses.ts';
import type { Logger } from '../../common/logger.ts';
import type { PageEnd } from './api.ts';
import { commonSwitches, graphicsSwitches, logSwitches } from './chromium-switches.ts';
import { DevToolsPipe, type DevToolsSession } from './devtools.ts';
import { heldProfile, prepareProfile, releaseProfile } from './profile.ts';
import { programEnvironment } from './program-environment.ts';

export interface ChromiumOptions {
  readonly executable: string;
  /** The user-data directory of the application; Chromium keeps its profile below it. */
  readonly directory: string;
  readonly pagePort: number;
  /** Physical pixels for each of the pages' own; Chromium's own guess without it. */
  readonly scale: number | undefined;
  readonly switches: readonly string[];
  readonly logger: Logger;
  /** Where Chromium writes its own log; nowhere without it. */
  readonly logFile: string | undefined;
  readonly crashDumpDirectory: string;
  /** Called when the process of a window's page has ended, though nobody closed the window. */
  readonly onPageGone: (sessionId: string, end: PageEnd) => void;
  /** Called when a window has gone, however that came about. */
  readonly onWindowGone: (sessionId: string, reason: string) => void;
}

const WINDOW_TIMEOUT_MS = 20_000;
/** A Chromium that has not ended by then hangs, and must not keep the application from quitting. */
const CLOSING_TIMEOUT_MS = 10_000;
/** How much of Chromium's last words the log keeps when it ends unasked. */
const LAST_WORDS_LENGTH = 2000;

const profileOf = ({ directory }: ChromiumOptions) => join(directory, 'Chromium');

function switches(options: ChromiumOptions): string[] {
  const { pagePort, scale, switches } = options;
  return [
    ...commonSwitches(profileOf(options), [`MAP ${APPLICATION_HOST}:80 127.0.0.1:${pagePort}`]),
    '--class=Zelu',
    ...graphicsSwitches(),
    ...(process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
    ...(scale ? [`--force-device-scale-factor=${scale}`] : []),
    ...switches,
  ];
}

/** The pages end with Chromium, and in the same way. */
const pageEnd = (code: number | null, signal: NodeJS.Signals | null): PageEnd => ({
  reason: signal === 'SIGKILL' ? 'killed' : 'crashed',
  exitCode: code ?? constants.signals[signal ?? 'SIGABRT'],
});

/**
 * One running Chromium with application windows only, at first without any. It ends with its last window,
 * and when this process ends, because its DevTools pipe closes then.
 */
export class Chromium {
  readonly browser: DevToolsSession;
  readonly ended: Promise<void>;
  readonly #options: ChromiumOptions;
  readonly #pipe: DevToolsPipe;
  readonly #process: ChildProcess;
  readonly #expectedWindows = new Map<string, (session: DevToolsSession) => void>();
  /** The target of each window, by its session. */
  readonly #windows = new Map<string, string>();
  #isEnding = false;

  static async launch(options: ChromiumOptions): Promise<Chromium> {
    prepareProfile(profileOf(options));
    await releaseProfile(profileOf(options));
    const chromium = new Chromium(options);
    // Chromium obeys in this order. It takes long to answer while it starts, so nobody waits for that.
    Promise.all([
      chromium.browser.send('Target.setDiscoverTargets', { discover: true }),
      chromium.browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
      // An empty list denies every permission to every page.
      chromium.browser.send('Browser.grantPermissions', { permissions: [] }),
    ]).catch((failure) => {
      if (chromium.isEnding) return;
      options.logger.error('Chromium does not obey:', failure.message);
      void chromium.close();
    });
    return chromium;
  }

  private constructor(options: ChromiumOptions) {
    this.#options = options;
    const { executable, logger, logFile, crashDumpDirectory } = options;
    // Only this one has the log: a Chromium that hands an address over to it would begin the file anew.
    const words = ['--remote-debugging-pipe', ...logSwitches(logFile), ...switches(options), '--no-startup-window'];
    // A process group of its own: a Ctrl+C in the terminal is for the main process, which then closes the windows in order.
    this.#process = spawn(executable, words, {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      detached: true,
      env: { ...programEnvironment(), BREAKPAD_DUMP_LOCATION: crashDumpDirectory },
    });
    process.once('exit', this.#kill);
    let lastWords = '';
    this.#process.stderr?.on('data', (text) => {
      lastWords = (lastWords + text).slice(-LAST_WORDS_LENGTH);
    });
    const [, , , output, input] = this.#process.stdio;
    this.#pipe = new DevToolsPipe(output as Writable, input as Readable, (failure) => logger.error('A DevTools listener failed:', failure));
    this.browser = this.#pipe.browser;
    this.ended = new Promise((resolve) => {
      this.#process.once('error', (failure) => {
        logger.error('Chromium could not be started:', failure);
        resolve();
      });
      this.#process.once('exit', (code, signal) => {
        const end = `Chromium ended with ${signal ?? `code ${code}`}`;
        if (this.#isEnding) logger.info(end);
        else logger.error(`${end} although it had windows. Its last words:\n${lastWords}`);
        // After an orderly end, the windows had been closed.
        const hasFailed = !this.#isEnding && code !== 0;
        for (const sessionId of this.#windows.keys()) {
          if (hasFailed) options.onPageGone(sessionId, pageEnd(code, signal));
          options.onWindowGone(sessionId, end);
        }
        this.#isEnding = true;
        process.off('exit', this.#kill);
        resolve();
      });
    });
    this.browser.on('Target.attachedToTarget', (attached) => this.#attached(attached));
    this.browser.on('Target.detachedFromTarget', ({ sessionId }) => this.#detached(sessionId));
    this.browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      logger.error(`Target ${targetId} crashed: ${status} (${errorCode})`);
      for (const [sessionId, target] of this.#windows) {
        if (target === targetId) options.onPageGone(sessionId, { reason: status, exitCode: errorCode });
      }
    });
  }

  /** The last window has closed, so no other can be opened here. */
  get isEnding(): boolean {
    return this.#isEnding;
  }

  get scale(): number | undefined {
    return this.#options.scale;
  }

  /** Opens an application window, which waits on the empty page of that address. */
  async openWindow(address: string): Promise<DevToolsSession> {
    const window = this.#expectWindow(address);
    await Promise.race([heldProfile(profileOf(this.#options)), window]);
    // DevTools can only open windows with a browser's bars. A second start hands this address over to the running Chromium and ends.
    const opener = spawn(this.#options.executable, [...switches(this.#options), `--app=${address}`], {
      stdio: 'ignore',
      detached: true,
      env: programEnvironment(),
    });
    opener.on('error', () => {});
    try {
      return await window;
    } catch (failure) {
      // With nobody there to take the address, it has become a browser of its own.
      opener.kill();
      throw failure;
    }
  }

  async close(): Promise<void> {
    this.#isEnding = true;
    const timer = setTimeout(() => this.#process.kill('SIGKILL'), CLOSING_TIMEOUT_MS);
    await this.browser.send('Browser.close').catch(() => {});
    await this.ended;
    clearTimeout(timer);
  }

  /** Before its first window is there, it has nothing to save, and notices late that its pipe has closed. */
  readonly #kill = () => {
    const { pid } = this.#process;
    try {
      // Its whole group: the other processes of Chromium would go on writing into the profile for a moment.
      if (pid !== undefined) process.kill(-pid, 'SIGKILL');
    } catch {} // It has ended, or this system knows no groups.
  };

  #expectWindow(address: string): Promise<DevToolsSession> {
    return new Promise((resolve, reject) => {
      const fail = (message: string) => {
        this.#expectedWindows.delete(address);
        clearTimeout(timer);
        reject(new Error(message));
      };
      const timer = setTimeout(() => fail('The window did not open in time'), WINDOW_TIMEOUT_MS);
      void this.ended.then(() => fail('Chromium ended before its window opened'));
      this.#expectedWindows.set(address, (session) => {
        clearTimeout(timer);
        resolve(session);
      });
    });
  }

  #attached({ sessionId, targetInfo, waitingForDebugger }: Protocol.Target.AttachedToTargetEvent): void {
    // The pipe learns the session here, so that no early event of the target is lost.
    const session = this.#pipe.session(sessionId, targetInfo.targetId);
    const expected = this.#expectedWindows.get(targetInfo.url);
    // Only the application opens them: no page can.
    const isDevTools = targetInfo.url.startsWith('devtools://');
    // A window that nobody expects is closed while it still waits, before anything in it has run.
    if (waitingForDebugger && (expected || isDevTools || targetInfo.type !== 'page')) {
      void session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
    }
    if (targetInfo.type !== 'page' || isDevTools) return;
    this.#expectedWindows.delete(targetInfo.url);
    if (expected) {
      process.off('exit', this.#kill);
      this.#windows.set(sessionId, targetInfo.targetId);
      return expected(session);
    }
    this.#options.logger.warn('Closed a window that the application did not open');
    void this.browser.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
  }

  #detached(sessionId: string): void {
    if (!this.#windows.delete(sessionId)) return;
    // Chromium ends with its last window. Saying so makes it certain, and tells a window that is opened now to wait for the next one.
    if (this.#windows.size === 0) void this.close();
    this.#options.onWindowGone(sessionId, 'it was closed');
  }
}
