import { spawn } from 'node:child_process';
import { constants } from 'node:os';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from 'devtools-protocol';
import type { Logger } from '../../common/logger.ts';
import type { ChildProcessFailure, PageEnd } from './api.ts';
import {
  type ChromiumProcess,
  type ChromiumStart,
  chromiumSwitches,
  endOf,
  killChromium,
  type ProcessEnd,
  profileOf,
  spawnChromium,
} from './chromium-process.ts';
import { DevToolsPipe, type DevToolsSession } from './devtools.ts';
import { handOver } from './hand-over.ts';
import { heldProfile, prepareProfile, releaseProfile, removeForgottenProfile } from './profile.ts';
import { programEnvironment } from './program-environment.ts';

export interface ChromiumOptions extends ChromiumStart {
  readonly logger: Logger;
  /** Called when the process of a window's page has ended, though nobody closed the window. */
  readonly onPageGone: (sessionId: string, end: PageEnd) => void;
  /** Called when a window has gone, however that came about. */
  readonly onWindowGone: (sessionId: string, reason: string) => void;
  /** Called when Chromium itself has crashed. */
  readonly onProcessFailed: (failure: ChildProcessFailure) => void;
}

const WINDOW_TIMEOUT_MS = 20_000;
/** A Chromium that has not ended by then hangs, and must not keep the application from quitting. */
const CLOSING_TIMEOUT_MS = 10_000;
/** How much of Chromium's last words the log keeps when it ends unasked. */
const LAST_WORDS_LENGTH = 2000;

/** The pages end with Chromium, and in the same way. */
const pageEnd = ({ code, signal }: ProcessEnd): PageEnd => ({
  reason: signal === 'SIGKILL' ? 'killed' : 'crashed',
  exitCode: code ?? constants.signals[signal ?? 'SIGABRT'],
  hasTakenWindow: true,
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
  readonly #process: ChromiumProcess;
  readonly #expectedWindows = new Map<string, (session: DevToolsSession) => void>();
  /** The target of each window, by its session. */
  readonly #windows = new Map<string, string>();
  #isEnding = false;

  static async launch(options: ChromiumOptions): Promise<Chromium> {
    const profile = profileOf(options.directory);
    await releaseProfile(profile);
    prepareProfile(profile);
    const child = spawnChromium(options);
    const [, , errors, output, input] = child.stdio as [null, null, Readable, Writable, Readable];
    return new Chromium(options, { pid: child.pid, errors, output, input, ended: endOf(child) });
  }

  /** Takes over a Chromium that has been started with these options. */
  constructor(options: ChromiumOptions, running: ChromiumProcess) {
    this.#options = options;
    this.#process = running;
    const { logger } = options;
    process.once('exit', this.#kill);
    let lastWords = '';
    running.errors.on('data', (text) => {
      lastWords = (lastWords + text).slice(-LAST_WORDS_LENGTH);
    });
    this.#pipe = new DevToolsPipe(running.output, running.input, (failure) => logger.error('A DevTools listener failed:', failure));
    this.browser = this.#pipe.browser;
    this.ended = running.ended.then(
      (end) => this.#ended(end, lastWords),
      (failure) => logger.error('Chromium could not be started:', failure),
    );
    this.browser.on('Target.attachedToTarget', (attached) => this.#attached(attached));
    this.browser.on('Target.detachedFromTarget', ({ sessionId }) => this.#detached(sessionId));
    this.browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      logger.error(`Target ${targetId} crashed: ${status} (${errorCode})`);
      for (const [sessionId, target] of this.#windows) {
        if (target === targetId) options.onPageGone(sessionId, { reason: status, exitCode: errorCode });
      }
    });
    // Chromium obeys in this order. It takes long to answer while it starts, so nobody waits for that.
    Promise.all([
      this.browser.send('Target.setDiscoverTargets', { discover: true }),
      this.browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
      // An empty list denies every permission to every page.
      this.browser.send('Browser.grantPermissions', { permissions: [] }),
    ]).catch((failure) => {
      if (this.#isEnding) return;
      logger.error('Chromium does not obey:', failure.message);
      void this.close();
    });
  }

  /** The last window has closed, so no other can be opened here. */
  get isEnding(): boolean {
    return this.#isEnding;
  }

  get processId(): number | undefined {
    return this.#process.pid;
  }

  get scale(): number | undefined {
    return this.#options.scale;
  }

  /** Opens an application window, which waits on the empty page of that address. */
  async openWindow(address: string): Promise<DevToolsSession> {
    const window = this.#expectWindow(address);
    const profile = profileOf(this.#options.directory);
    const switches = chromiumSwitches(this.#options);
    // No other start has the port of its pages.
    const ownSwitch = switches.find((word) => word.startsWith('--host-resolver-rules=')) as string;
    // DevTools can only open windows with a browser's bars.
    const words = [...switches, `--app=${address}`];
    const isTaken = heldProfile(profile, ownSwitch).then(() => handOver(profile, words));
    if ((await Promise.race([isTaken, window])) || this.#isEnding) return window;
    // A second start hands the words over itself, and ends. Without a first one, it is a browser of its own, for as long as its pipe is open.
    const opener = spawn(this.#options.executable, ['--remote-debugging-pipe', ...words], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: true,
      env: programEnvironment(),
    });
    opener.on('error', () => {});
    try {
      return await window;
    } catch (failure) {
      killChromium(opener.pid);
      throw failure;
    }
  }

  async close(): Promise<void> {
    this.#isEnding = true;
    const timer = setTimeout(this.#kill, CLOSING_TIMEOUT_MS);
    await this.browser.send('Browser.close').catch(() => {});
    await this.ended;
    clearTimeout(timer);
  }

  /** Before its first window is there, it has nothing to save, and notices late that its pipe has closed. */
  readonly #kill = () => killChromium(this.#process.pid);

  #ended(end: ProcessEnd, lastWords: string): void {
    const { logger, onPageGone, onWindowGone, onProcessFailed } = this.#options;
    const reason = `Chromium ended with ${end.signal ?? `code ${end.code}`}`;
    if (this.#isEnding) logger.info(reason);
    else logger.error(`${reason} although it had windows. Its last words:\n${lastWords}`);
    // After an orderly end, the windows had been closed.
    const hasFailed = !this.#isEnding && end.code !== 0;
    this.#isEnding = true;
    process.off('exit', this.#kill);
    removeForgottenProfile(profileOf(this.#options.directory));
    const { reason: failure, exitCode } = pageEnd(end);
    if (hasFailed && failure !== 'killed') onProcessFailed({ type: 'browser', name: 'Chromium', reason: failure, exitCode });
    for (const sessionId of this.#windows.keys()) {
      if (hasFailed) onPageGone(sessionId, pageEnd(end));
      onWindowGone(sessionId, reason);
    }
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
    if (this.#windows.size === 0 && this.#expectedWindows.size === 0) void this.close();
    this.#options.onWindowGone(sessionId, 'it was closed');
  }
}
