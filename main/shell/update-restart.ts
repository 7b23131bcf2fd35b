import { captureMainException, flushMainAnalytics } from '../analytics/analytics.ts';
import { flushDesktopRuntimeAnalyticsForExit } from '../analytics/runtime-sampler.ts';
import { startRuntimeSummary } from '../analytics/start.ts';
import type { Application } from '../application.ts';

/** What an update does with this process before it restarts Zelu, and undoes when it doesn't restart it after all. */
export interface RestartForUpdate {
  /** Listening goes on after a restart that nobody has asked for. */
  prepare(preserveListening: boolean): Promise<void>;
  cancel(): void;
}

type Host = Pick<Application, 'desktop' | 'main' | 'lifecycle' | 'listening' | 'localAgent'>;

/** The restart into a newer version, from the moment when it is certain to the end of this process. */
export class UpdateRestart implements RestartForUpdate {
  readonly #host: () => Host;
  #isPending = false;
  #isPrepared = false;
  #isUnasked = false;

  /** `host` is asked each time: features come and go. */
  constructor(host: () => Host) {
    this.#host = host;
  }

  /** Nothing may be recorded from then on. */
  get isPending(): boolean {
    return this.#isPending;
  }

  /** Quitting then finds everything flushed, and leaves listening as it is. */
  get isPrepared(): boolean {
    return this.#isPrepared;
  }

  /** Nobody has asked for the restart, and the user works in another program, which is to keep the focus. */
  get isUnnoticed(): boolean {
    return this.#isUnasked && !this.#host().desktop.windows.some(({ isFocused }) => isFocused);
  }

  async prepare(preserveListening: boolean): Promise<void> {
    const { main, listening, localAgent } = this.#host();
    this.#isPending = true;
    this.#isUnasked = preserveListening;
    main.closesForGood = true;
    try {
      flushDesktopRuntimeAnalyticsForExit();
    } catch (failure) {
      captureMainException(failure, { error_origin: 'auto-update', action: 'flush_runtime_analytics' });
    }
    if (!preserveListening) listening?.supervisor.abandonForQuit();
    await localAgent?.suspend();
    await flushMainAnalytics().catch(() => {});
    this.#isPrepared = true;
  }

  cancel(): void {
    const host = this.#host();
    const { main, lifecycle, localAgent } = host;
    // The user may have quit meanwhile.
    if (!main.closesForGood || lifecycle.isQuitting) return;
    main.closesForGood = false;
    this.#isPrepared = false;
    startRuntimeSummary(host);
    this.#isPending = false;
    localAgent?.activate();
  }
}
