import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

/** An application that has not even answered by then hangs. */
const QUIT_ANSWER_MS = 10_000;

/**
 * The application as its launcher sees it: one main process, and the next one whenever it has asked to be started anew.
 * Each ends with this process, also when this one is killed.
 */
export class Application {
  #buildDirectory;
  #chromium;
  #process;
  /** Resolves with the exit code when the process has ended and its last message has been heard. */
  #ended;
  /** The Chromium that the main process has inherited, if one has been started before it. */
  #browser;
  /** With which arguments it starts again after its end, if it does. */
  #nextWords;
  /** The newer version that it has downloaded, if any. */
  #update;
  /** Why it goes on as it is, although it was to start anew as that version. */
  #installFailure;
  #isQuitting = false;
  #startBeta = async () => {};

  /** Starts the main process, which reads its first code and waits. It inherits the browser. */
  constructor(buildDirectory, words, browser) {
    this.#buildDirectory = buildDirectory;
    this.#load(words, browser);
  }

  /** Has it prepare its window, which shows nothing before `run`. */
  prepare(chromium) {
    this.#chromium = chromium;
    this.tell({ type: 'prepare', chromium, started: this.#browser?.chromium });
  }

  /**
   * Lets the application open its window, and starts the local service beside it. Ends with the application, and answers
   * its exit code. `times` are the moments of the start so far.
   */
  async run({ service, times }) {
    const open = (times) => {
      const { ZELU_INSTANCE_SOCKET } = process.env;
      // An address that the user has set stays.
      const env = { ...service.env, ...process.env, ZELU_INSTANCE_SOCKET };
      this.tell({ type: 'open', env, times, installFailure: this.#installFailure });
    };
    this.#startBeta = () => service.startBeta();
    try {
      const isKnown = service.env !== undefined;
      if (isKnown) open(times);
      const started = service.start().catch((failure) => {
        // A Ctrl+C in the terminal ends the service, too.
        if (!this.#isQuitting) throw failure;
      });
      await Promise.race([this.#ended, started]);
      if (!isKnown) open(times);
      for (;;) {
        this.tell({ type: 'service-ready' });
        const code = await this.#ended;
        const end = Date.now();
        const isUpdated = await this.#install();
        if (!this.#nextWords || this.#isQuitting) return code;
        if (isUpdated) await service.moveTo(this.#buildDirectory);
        if (this.#isQuitting) return code;
        this.#load(this.#nextWords);
        this.prepare(this.#chromium);
        open({ end });
      }
    } finally {
      // Without its service, it has no use.
      this.quit();
      await this.#ended;
      await service.stop();
    }
  }

  tell(message) {
    // One that has just been killed hears no more, which its end tells.
    if (this.#process.connected) this.#process.send(message, () => {});
  }

  /** Ends the application in order and for good, however long that takes; only one that hangs is killed. */
  quit() {
    const process = this.#process;
    this.#isQuitting = true;
    process.kill('SIGTERM');
    const timer = setTimeout(() => process.kill('SIGKILL'), QUIT_ANSWER_MS).unref();
    for (const sign of ['message', 'exit']) process.once(sign, () => clearTimeout(timer));
  }

  /** Ends an application that doesn't run yet, with what it has prepared. */
  discard() {
    this.#browser?.kill();
    this.#process.kill('SIGTERM');
  }

  /** Goes on with the newer version, if there is one. Answers whether it does. */
  async #install() {
    const update = this.#update;
    this.#update = this.#installFailure = undefined;
    if (!update) return false;
    try {
      const { installUpdate } = await import('./install-update.mjs');
      this.#buildDirectory = await installUpdate(update, this.#buildDirectory);
      return true;
    } catch ({ message, code, syscall }) {
      console.error(`The update could not be installed: ${message}`);
      this.#installFailure = { message, code, syscall };
      return false;
    }
  }

  #load(words, browser) {
    this.#nextWords = undefined;
    this.#browser = browser;
    const env = { ...process.env, ZELU_INSTANCE_SOCKET: undefined };
    this.#process = fork(join(this.#buildDirectory, 'main.js'), words, {
      env,
      stdio: ['inherit', 'inherit', 'inherit', 'ipc', ...(browser?.handles ?? [])],
    });
    browser?.release();
    browser?.ended.then((end) => this.tell({ type: 'chromium-ended', ...end }));
    this.#process.on('message', ({ type, words, update }) => {
      if (type === 'start-anew') this.#nextWords = words;
      // Where it can't start, the application finds its servers out of reach, and can go back to the usual ones.
      if (type === 'start-beta') {
        this.#startBeta().then(
          () => this.tell({ type: 'beta-ready', isRunning: true }),
          ({ message }) => {
            console.error(message);
            this.tell({ type: 'beta-ready', isRunning: false });
          },
        );
      }
      if (type === 'install-at-end') this.#update = update;
    });
    this.#ended = once(this.#process, 'close').then(([code]) => code ?? 1);
  }
}
