import type { StartNativeAuthorizationResponse } from '../../common/services/connector.ts';
import { openAuthorizationUrl } from './authorization-page.ts';
import { connectorSdk, isConnected } from './connectors.ts';

/** Looks again and again whether the user has done what connects an app. A page that they have closed looks like an untouched one. */

export const AUTHORIZATION_POLL_INTERVAL_MS = 2000;
export const AUTHORIZATION_POLL_TIMEOUT_MS = 5 * 60_000;

/** "authorization-opened": the page was opened, and nobody watches it. */
export type AuthorizationOutcome = 'connected' | 'timed-out' | 'cancelled' | 'authorization-opened';

/** The step on whose page the user allows the app itself. */
export const AUTH_STEP = 'auth';

/** Ends once, whatever comes first. One look waits for the other. */
class AuthorizationWatch {
  readonly completion: Promise<AuthorizationOutcome>;
  readonly #look: () => Promise<void>;
  readonly #signal: AbortSignal | undefined;
  readonly #polling: ReturnType<typeof setInterval>;
  #resolve: (outcome: AuthorizationOutcome) => void = () => {};
  #reject: (failure: unknown) => void = () => {};
  #expiry: ReturnType<typeof setTimeout> | undefined;
  #isLooking = false;
  #isOver = false;

  constructor(look: () => Promise<void>, signal: AbortSignal | undefined) {
    this.#look = look;
    this.#signal = signal;
    this.completion = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
    this.#polling = setInterval(() => void this.look(), AUTHORIZATION_POLL_INTERVAL_MS);
    signal?.addEventListener('abort', this.cancel);
    if (signal?.aborted) this.cancel();
  }

  get isOver(): boolean {
    return this.#isOver;
  }

  readonly cancel = (): void => this.end('cancelled');

  end(outcome: AuthorizationOutcome): void {
    this.#stop();
    this.#resolve(outcome);
  }

  fail(failure: unknown): void {
    this.#stop();
    this.#reject(failure);
  }

  #stop(): void {
    this.#isOver = true;
    clearInterval(this.#polling);
    clearTimeout(this.#expiry);
    this.#signal?.removeEventListener('abort', this.cancel);
  }

  /** Takes the place of an earlier limit. */
  expireIn(seconds: number | undefined): void {
    clearTimeout(this.#expiry);
    if (seconds !== undefined && !this.#isOver) this.#expiry = setTimeout(() => this.end('timed-out'), Math.max(0, seconds) * 1000);
  }

  /** A look that fails tells nothing. The next one may. */
  async look(): Promise<void> {
    if (this.#isLooking || this.#isOver) return;
    this.#isLooking = true;
    await this.#look().catch(() => {});
    this.#isLooking = false;
  }
}

/** Waits until an app is connected that has one page. */
export function waitForConnectedEvent(toolkit: string, bundle: boolean, signal?: AbortSignal): AuthorizationWatch {
  const watch = new AuthorizationWatch(async () => {
    if (isConnected(await connectorSdk.get(toolkit, bundle))) watch.end('connected');
  }, signal);
  watch.expireIn(AUTHORIZATION_POLL_TIMEOUT_MS / 1000);
  void watch.look();
  return watch;
}

/**
 * Leads through an authorisation of several steps, each with a page and a time of its own. `started` is the first one, whose page the
 * caller opens. Without `monitorConnection` it ends when the last page is open.
 */
export function waitForNativeAuthorization(
  toolkit: string,
  started: StartNativeAuthorizationResponse,
  bundle: boolean,
  monitorConnection: boolean,
  signal?: AbortSignal,
): AuthorizationWatch {
  let { step } = started;
  const watch = new AuthorizationWatch(async () => {
    if (step === AUTH_STEP) {
      if (isConnected(await connectorSdk.get(toolkit, bundle))) watch.end('connected');
      return;
    }
    const next = await connectorSdk.startNative(toolkit);
    if (watch.isOver) return;
    if (next.alreadyActive) return watch.end('connected');
    if (next.step === step) return;
    step = next.step;
    watch.expireIn(next.expiresInSeconds);
    try {
      await openAuthorizationUrl(next.verificationUrl);
    } catch (failure) {
      return watch.fail(failure);
    }
    if (!monitorConnection && step === AUTH_STEP) watch.end('authorization-opened');
  }, signal);
  watch.expireIn(started.expiresInSeconds);
  if (step === AUTH_STEP) void watch.look();
  return watch;
}
