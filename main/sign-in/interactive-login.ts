import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { AppleUserInfo, type AuthProxy } from '../../common/services/auth.ts';
import type { SignInAnswer, SignInState } from '../../common/sign-in.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../analytics/analytics.ts';
import type { AppleIdentity, AppleWebOAuthCoordinator } from './apple.ts';
import { BrowserSignInError } from './browser.ts';
import {
  type LoginExchange,
  loginEmailExchange,
  NETWORK_FAILURE,
  NOT_CONFIGURED_FAILURE,
  providerLoginExchange,
  SUPERSEDED_FAILURE,
} from './failures.ts';
import type { GoogleOAuthCoordinator } from './google.ts';
import type { AuthReports } from './reports.ts';
import type { AuthSession, SessionState } from './session-state.ts';

const PROVIDER_NAMES = { email: 'Email', google: 'Google', apple: 'Apple' };
export type LoginMethod = keyof typeof PROVIDER_NAMES;

interface Attempt {
  readonly method: LoginMethod;
  readonly isCurrent: () => boolean;
  /** Where a sign-in that fails returns to. */
  readonly sessionBefore: AuthSession;
  isCancelled: boolean;
}

export interface InteractiveLoginOptions {
  /** None where sign-in isn't configured. */
  readonly auth: AuthProxy | undefined;
  readonly google: GoogleOAuthCoordinator;
  readonly apple: AppleWebOAuthCoordinator;
  readonly state: SessionState;
  readonly reports: AuthReports;
  /** Reads the profile of the new session. */
  readonly confirm: () => Promise<SignInState>;
  /** A sign-in has ended without a user. */
  readonly onEnded: () => void;
}

/** The sign-in that the user has asked for: one at a time, and whoever asks meanwhile gets its answer. */
export class InteractiveLogin {
  readonly #options: InteractiveLoginOptions;
  readonly #flight = new SingleFlight<SignInAnswer>();
  #attempt: Attempt | undefined;

  constructor(options: InteractiveLoginOptions) {
    this.#options = options;
  }

  get isActive(): boolean {
    return this.#attempt !== undefined;
  }

  email(email: string, code: string): Promise<SignInAnswer> {
    return this.#run('email', async (auth) => loginEmailExchange(await auth.loginEmail({ email, code, nickname: '' })));
  }

  google(): Promise<SignInAnswer> {
    return this.#run('google', async (auth, isCurrent) => {
      const identity = await this.#options.google.requestIdToken();
      return isCurrent() ? providerLoginExchange(await auth.loginGoogle(identity)) : SUPERSEDED_FAILURE;
    });
  }

  apple(): Promise<SignInAnswer> {
    return this.#run('apple', async (auth, isCurrent) => {
      const identity = await this.#options.apple.requestIdToken();
      return isCurrent() ? providerLoginExchange(await auth.loginApple(toAppleRequest(identity))) : SUPERSEDED_FAILURE;
    });
  }

  /** Ends a browser sign-in at once. One of another method goes on. */
  cancel(method: 'google' | 'apple'): void {
    const attempt = this.#attempt;
    if (attempt?.method !== method) return this.#options[method].cancel();
    attempt.isCancelled = true;
    this.#options.state.set(this.interrupt());
  }

  /** Makes a running sign-in worthless, and answers the session that was there before it. */
  interrupt(): AuthSession {
    const { state, google, apple } = this.#options;
    const before = this.#attempt?.sessionBefore ?? state.session;
    state.startAnew();
    google.cancel();
    apple.cancel();
    return before;
  }

  #run(method: LoginMethod, exchange: (auth: AuthProxy, isCurrent: () => boolean) => Promise<LoginExchange>): Promise<SignInAnswer> {
    return this.#flight.run(async () => {
      const { auth, state, onEnded } = this.#options;
      if (!auth) return NOT_CONFIGURED_FAILURE;
      const sessionBefore = state.session;
      const attempt = { method, sessionBefore, isCurrent: state.startAnew(), isCancelled: false };
      this.#attempt = attempt;
      state.set({ phase: 'logging-in' });
      const answer = await this.#signIn(attempt, async () => {
        const outcome = await exchange(auth, attempt.isCurrent);
        // The server was faster than the user's change of mind.
        if (attempt.isCancelled && 'isNewUser' in outcome) await auth.signOut({});
        return outcome;
      });
      this.#attempt = undefined;
      if (!answer.ok) onEnded();
      return answer;
    });
  }

  async #signIn(attempt: Attempt, exchange: () => Promise<LoginExchange>): Promise<SignInAnswer> {
    const { state, reports, confirm } = this.#options;
    const { method, isCurrent, sessionBefore } = attempt;
    const invalidated = (): SignInAnswer =>
      attempt.isCancelled
        ? { ok: false, reason: 'cancelled', message: `${PROVIDER_NAMES[method]} sign-in was cancelled.` }
        : SUPERSEDED_FAILURE;
    const message = `[auth] ${method} login failed.`;
    try {
      const outcome = await exchange();
      if (!isCurrent()) return invalidated();
      if ('reason' in outcome) {
        reports.refusal(message, outcome);
        state.set(sessionBefore);
        return outcome;
      }
      reports.restored();
      const { isNewUser } = outcome;
      const confirmed = await confirm();
      if (!isCurrent()) return invalidated();
      if (confirmed.isValidating || !confirmed.userinfo) return NETWORK_FAILURE;
      captureMainEvent(ANALYTICS_EVENTS.USER_LOGGED_IN, { method, is_new_user: isNewUser });
      return { ok: true, state: confirmed, isNewUser };
    } catch (failure) {
      if (!isCurrent()) return invalidated();
      state.set(sessionBefore);
      const { code, message: text } =
        failure instanceof BrowserSignInError ? failure : { code: 'network' as const, message: NETWORK_FAILURE.message };
      if (code !== 'cancelled') reports.server(message, failure);
      return { ok: false, reason: code, message: text };
    }
  }
}

function toAppleRequest({ idToken, userInfo }: AppleIdentity) {
  if (!userInfo) return { idToken };
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const { firstName, lastName } = (typeof userInfo.name === 'object' ? (userInfo.name ?? {}) : {}) as Record<string, unknown>;
  const name = { firstName: text(firstName), lastName: text(lastName) };
  return { idToken, userInfo: AppleUserInfo.create({ name, email: text(userInfo.email) }) };
}
