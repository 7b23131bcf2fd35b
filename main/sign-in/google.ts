import { setTimeout as sleep } from 'node:timers/promises';
import {
  type AuthProxy,
  type GoogleDesktopLoginAttemptRequest,
  GoogleDesktopLoginError,
  GoogleDesktopLoginStatus,
  type PollGoogleDesktopLoginResponse,
  type StartGoogleDesktopLoginResponse,
} from '../../common/services/auth.ts';
import { abortable } from '../../common/time.ts';
import { BrowserSignInError, type Delay, MAX_ATTEMPT_MS, type OpenPage, POLL_INTERVAL_MS } from './browser.ts';

export interface GoogleIdentity {
  readonly idToken: string;
  readonly googleGrantId?: string;
}

export class GoogleOAuthError extends BrowserSignInError {
  constructor(code: BrowserSignInError['code'], message: string) {
    super('GoogleOAuthError', code, message);
  }
}

const failed = (code: BrowserSignInError['code']) => new GoogleOAuthError(code, 'Google sign-in could not be completed.');
const { GOOGLE_DESKTOP_LOGIN_ERROR_OK: OK, GOOGLE_DESKTOP_LOGIN_ERROR_UNAVAILABLE: UNAVAILABLE } = GoogleDesktopLoginError;
const STATUS = GoogleDesktopLoginStatus;

function checkError(error: number): void {
  if (error !== OK) throw failed(error === UNAVAILABLE ? 'network' : 'provider');
}

const aborted = () => new Error('Google sign-in aborted');

/** One sign-in, from its start to its one cancel or its identity. */
class Flow {
  readonly #auth: AuthProxy;
  readonly #abort = new AbortController();
  #attempt: GoogleDesktopLoginAttemptRequest | undefined;
  #isCancelSent = false;
  end: 'cancelled' | 'timed-out' | undefined;

  constructor(auth: AuthProxy) {
    this.#auth = auth;
  }

  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  stop(end: 'cancelled' | 'timed-out'): void {
    this.end ??= end;
    this.#abort.abort();
  }

  /** An attempt that the server makes after the flow was given up is cancelled as soon as it is known. */
  async start(): Promise<StartGoogleDesktopLoginResponse> {
    const answer = await this.#auth.startGoogleDesktopLogin({});
    if (answer.error === OK) {
      this.#attempt = { attemptId: answer.attemptId, pollToken: answer.pollToken };
      if (this.signal.aborted) this.sendCancel();
    }
    return answer;
  }

  poll(): Promise<PollGoogleDesktopLoginResponse> {
    if (!this.#attempt) throw failed('provider');
    return this.#auth.pollGoogleDesktopLogin(this.#attempt);
  }

  sendCancel(): void {
    if (!this.#attempt || this.#isCancelSent) return;
    this.#isCancelSent = true;
    this.#auth.cancelGoogleDesktopLogin(this.#attempt).catch(() => {});
  }
}

export interface GoogleOAuthOptions {
  /** None where sign-in isn't configured. */
  readonly auth?: AuthProxy;
  readonly openPage: OpenPage;
  readonly timeoutMs?: number;
  readonly delay?: Delay;
}

/** Gets a Google identity through the system's browser, one at a time. The native service talks to the server. */
export class GoogleOAuthCoordinator {
  readonly #options: GoogleOAuthOptions;
  #active: Flow | undefined;

  constructor(options: GoogleOAuthOptions) {
    this.#options = options;
  }

  async requestIdToken(): Promise<GoogleIdentity> {
    const { auth, timeoutMs = MAX_ATTEMPT_MS } = this.#options;
    if (!auth) throw new GoogleOAuthError('not-configured', 'Google sign-in is not configured in this build.');
    if (this.#active) throw new GoogleOAuthError('provider', 'Google sign-in is already in progress.');
    const flow = new Flow(auth);
    this.#active = flow;
    const timers = [setTimeout(() => flow.stop('timed-out'), timeoutMs).unref()];
    const expireAfter = (milliseconds: number) =>
      void timers.push(setTimeout(() => flow.stop('timed-out'), Math.min(milliseconds, timeoutMs)).unref());
    try {
      return await this.#run(flow, expireAfter);
    } catch (failure) {
      flow.sendCancel();
      if (flow.end === 'cancelled') throw new GoogleOAuthError('cancelled', 'Google sign-in was cancelled.');
      if (flow.end === 'timed-out') throw new GoogleOAuthError('network', 'Google sign-in timed out.');
      throw failure instanceof GoogleOAuthError ? failure : failed('network');
    } finally {
      for (const timer of timers) clearTimeout(timer);
      if (this.#active === flow) this.#active = undefined;
    }
  }

  cancel(): void {
    this.#active?.stop('cancelled');
    this.#active?.sendCancel();
  }

  async #run(flow: Flow, expireAfter: (milliseconds: number) => void): Promise<GoogleIdentity> {
    const { signal } = flow;
    const { error, expiresInSeconds, authorizationUrl } = await abortable(flow.start(), signal, aborted);
    checkError(error);
    if (!(expiresInSeconds > 0)) throw new GoogleOAuthError('provider', 'Google returned an invalid sign-in attempt.');
    expireAfter(expiresInSeconds * 1000);
    if (!isSafePage(authorizationUrl)) throw new GoogleOAuthError('provider', 'Google returned an invalid authorization page.');
    await abortable(this.#options.openPage(authorizationUrl), signal, aborted).catch(() => {
      throw new GoogleOAuthError('provider', 'The Google authorization page could not be opened.');
    });
    const delay: Delay = this.#options.delay ?? ((milliseconds, signal) => sleep(milliseconds, undefined, { signal }));
    for (;;) {
      const identity = toIdentity(await abortable(flow.poll(), signal, aborted));
      if (identity) return identity;
      await delay(POLL_INTERVAL_MS, signal);
    }
  }
}

function isSafePage(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, username, password } = new URL(address);
  return protocol === 'https:' && !username && !password;
}

/** The identity that a poll has brought, or undefined while the user hasn't decided. An outage doesn't end the sign-in. */
function toIdentity({ error, status, idToken, googleGrantId, errorCode }: PollGoogleDesktopLoginResponse): GoogleIdentity | undefined {
  if (error === UNAVAILABLE) return undefined;
  checkError(error);
  switch (status) {
    case STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_PENDING:
      return undefined;
    case STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_COMPLETED:
      if (!idToken?.trim()) throw new GoogleOAuthError('provider', 'Google returned an invalid identity token.');
      return { idToken, ...(googleGrantId && { googleGrantId }) };
    case STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_CANCELLED:
      throw new GoogleOAuthError('cancelled', 'Google sign-in was cancelled.');
    case STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_EXPIRED:
      throw new GoogleOAuthError('network', 'Google sign-in timed out.');
    case STATUS.GOOGLE_DESKTOP_LOGIN_STATUS_FAILED:
      throw errorCode === 'authorization_denied'
        ? new GoogleOAuthError('cancelled', 'Google sign-in was cancelled.')
        : new GoogleOAuthError('provider', 'Google rejected the authorization request.');
    default:
      throw new GoogleOAuthError('provider', 'Google returned an invalid sign-in result.');
  }
}
