import { setTimeout as sleep } from 'node:timers/promises';
import * as v from 'valibot';
import { APPLE_SIGN_IN_HOST } from '../../common/addresses.ts';
import { toAsciiSafeClientInfoHeader } from '../../common/client-info.ts';
import { fitting } from '../../common/fitting.ts';
import { isRecord } from '../../common/server/answers.ts';
import { createRequestSignal } from '../../common/server/http-client.ts';
import { BrowserSignInError, type Delay, MAX_ATTEMPT_MS, type OpenPage, POLL_INTERVAL_MS } from './browser.ts';

/** The one site on which Apple's users say who they are. */
const APPLE_AUTHORIZATION_ORIGIN = `https://${APPLE_SIGN_IN_HOST}`;
const APPLE_AUTHORIZATION_PATH = '/auth/authorize';
const PATHS = {
  start: 'user/login_apple/desktop/start',
  poll: 'user/login_apple/desktop/poll',
  cancel: 'user/login_apple/desktop/cancel',
};
const CANCEL_TIMEOUT_MS = 5000;

type Loose = Readonly<Record<string, unknown>>;

export interface AppleIdentity {
  readonly idToken: string;
  /** What Apple says about the user, at the first sign-in only. */
  readonly userInfo?: Loose;
}

export class AppleWebOAuthError extends BrowserSignInError {
  constructor(code: BrowserSignInError['code'], message: string) {
    super('AppleWebOAuthError', code, message);
  }
}

export interface AppleWebOAuthOptions {
  /** The API server; without one, sign-in isn't configured. */
  readonly baseUrl?: string;
  readonly fetch: typeof fetch;
  readonly clientInfo?: () => object;
  readonly openPage: OpenPage;
  readonly now?: () => number;
  readonly delay?: Delay;
}

interface Attempt {
  readonly abort: AbortController;
  credentials?: { readonly attempt_id: string; readonly poll_token: string };
}

const text = v.pipe(v.string(), v.trim(), v.nonEmpty());
const StartAnswer = v.object({
  attempt_id: text,
  poll_token: text,
  authorization_url: v.pipe(text, v.transform(validAppleAuthorizationUrl), v.string()),
  expires_in: v.pipe(v.number(), v.finite(), v.gtValue(0)),
});
const IDENTITY = { id_token: text, user_info: v.custom<Loose>(isRecord) };

const cancelled = () => new AppleWebOAuthError('cancelled', 'Apple sign-in was cancelled.');
const timedOut = () => new AppleWebOAuthError('network', 'Apple sign-in timed out.');
const refused = (code: BrowserSignInError['code']) => new AppleWebOAuthError(code, 'The Apple sign-in service rejected the request.');

/** Gets an Apple identity through the system's browser, one at a time. The API server brokers it. */
export class AppleWebOAuthCoordinator {
  readonly #options: AppleWebOAuthOptions;
  #active: Attempt | undefined;

  constructor(options: AppleWebOAuthOptions) {
    this.#options = options;
  }

  async requestIdToken(): Promise<AppleIdentity> {
    if (!this.#options.baseUrl?.trim()) throw new AppleWebOAuthError('not-configured', 'Apple sign-in is not configured in this build.');
    if (this.#active) throw new AppleWebOAuthError('provider', 'Apple sign-in is already in progress.');
    const attempt: Attempt = { abort: new AbortController() };
    this.#active = attempt;
    try {
      return await this.#run(attempt);
    } catch (failure) {
      if (attempt.abort.signal.aborted) throw cancelled();
      if (failure instanceof AppleWebOAuthError) throw failure;
      throw new AppleWebOAuthError('network', 'Apple sign-in could not be completed.');
    } finally {
      if (this.#active === attempt) this.#active = undefined;
    }
  }

  cancel(): void {
    const attempt = this.#active;
    attempt?.abort.abort();
    if (!attempt?.credentials) return;
    const { signal, release } = createRequestSignal(undefined, CANCEL_TIMEOUT_MS);
    this.#post(PATHS.cancel, attempt.credentials, signal)
      .catch(() => {})
      .finally(release);
  }

  async #run(attempt: Attempt): Promise<AppleIdentity> {
    const { now = Date.now, openPage, delay = (milliseconds, signal) => sleep(milliseconds, undefined, { signal }) } = this.#options;
    const { signal } = attempt.abort;
    const start = readStart(await this.#post(PATHS.start, {}, signal));
    attempt.credentials = start.credentials;
    await openPage(start.url).catch(() => {
      throw new AppleWebOAuthError('provider', 'The Apple authorization page could not be opened.');
    });
    const deadline = now() + Math.min(Math.max(start.lifetimeMs, POLL_INTERVAL_MS), MAX_ATTEMPT_MS);
    while (now() < deadline) {
      await delay(POLL_INTERVAL_MS, signal);
      const identity = readPoll(await this.#post(PATHS.poll, start.credentials, signal));
      if (identity) return identity;
    }
    throw timedOut();
  }

  async #post(path: string, body: object, signal?: AbortSignal): Promise<Loose> {
    const { baseUrl = '', fetch, clientInfo } = this.#options;
    const base = new URL(baseUrl.trim());
    base.search = '';
    base.hash = '';
    if (!base.pathname.endsWith('/')) base.pathname += '/';
    const info = clientInfo?.();
    const headers = { 'Content-Type': 'application/json', ...(info && { 'Zelu-Client-Info': toAsciiSafeClientInfoHeader(info) }) };
    const response = await fetch(new URL(path, base), { method: 'POST', headers, body: JSON.stringify(body), signal }).catch(() => {
      throw new AppleWebOAuthError('network', 'The Apple sign-in service could not be reached.');
    });
    if (response.status === 404) throw refused('not-configured');
    if (!response.ok) throw refused(response.status >= 500 ? 'network' : 'provider');
    const answer: unknown = await response.json().catch(() => undefined);
    const payload = isRecord(answer) && 'code' in answer ? answer.code === 0 && answer.data : answer;
    if (isRecord(payload)) return payload;
    throw new AppleWebOAuthError('provider', 'The Apple sign-in service returned an invalid response.');
  }
}

function readStart(payload: Loose) {
  const { success, output } = v.safeParse(StartAnswer, payload);
  if (!success) throw new AppleWebOAuthError('provider', 'Apple sign-in returned an invalid start response.');
  const { attempt_id, poll_token, authorization_url: url, expires_in: seconds } = output;
  return { credentials: { attempt_id, poll_token }, url, lifetimeMs: seconds * 1000 };
}

/** The address as it is opened, or nothing when it isn't the authorization page of Apple's own site. */
export function validAppleAuthorizationUrl(address: string): string | undefined {
  if (!URL.canParse(address)) return undefined;
  const { origin, pathname, search, username, password, href } = new URL(address);
  const isApples = origin === APPLE_AUTHORIZATION_ORIGIN && pathname === APPLE_AUTHORIZATION_PATH;
  return isApples && search.length > 1 && !href.includes('#') && !username && !password ? href : undefined;
}

/** The identity that a poll has brought, or undefined while the user hasn't decided. */
function readPoll(payload: Loose): AppleIdentity | undefined {
  const { id_token: idToken, user_info: userInfo } = fitting(IDENTITY, payload);
  switch (payload.status) {
    case 'pending':
      return undefined;
    case 'completed':
      if (!idToken) throw new AppleWebOAuthError('provider', 'Apple sign-in returned an invalid completion response.');
      return { idToken, ...(userInfo && { userInfo }) };
    case 'cancelled':
      throw cancelled();
    case 'expired':
      throw timedOut();
    case 'failed':
      throw new AppleWebOAuthError('provider', 'Apple rejected the authorization request.');
    default:
      throw new AppleWebOAuthError('provider', 'Apple sign-in returned an invalid status response.');
  }
}
