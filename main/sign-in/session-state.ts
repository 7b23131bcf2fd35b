import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isEqual } from '../../common/equal.ts';
import type { AuthUserInfo, SignInState } from '../../common/sign-in.ts';
import type { AuthReports } from './reports.ts';

/**
 * The application's view of the session. "validating" means that there should be one, but the server
 * hasn't confirmed the profile yet; without a user nothing is known of whose it is.
 */
export type AuthSession =
  | { readonly phase: 'signed-out' }
  | { readonly phase: 'logging-in' }
  | { readonly phase: 'validating'; readonly userinfo: AuthUserInfo | null }
  | { readonly phase: 'signed-in'; readonly userinfo: AuthUserInfo };

export const SIGNED_OUT: AuthSession = { phase: 'signed-out' };

const sessionUser = (session: AuthSession): AuthUserInfo | null => ('userinfo' in session ? session.userinfo : null);

/** The session while the servers can't be reached: a user whose profile is known stays signed in. */
export const offlineSession = (userinfo: AuthUserInfo | null): AuthSession =>
  userinfo ? { phase: 'signed-in', userinfo } : { phase: 'validating', userinfo };

const toState = (session: AuthSession): SignInState => ({
  isValidating: session.phase === 'validating',
  isLoading: session.phase === 'logging-in',
  userinfo: sessionUser(session),
});

/** Holds the session, tells its changes, and knows which work may still change it. */
export class SessionState {
  readonly #listeners: Listeners<[SignInState]>;
  readonly #generation = new Generation();
  #isCurrent = this.#generation.next();
  #session = SIGNED_OUT;
  #state = toState(SIGNED_OUT);

  constructor(reports: AuthReports) {
    this.#listeners = new Listeners((failure) => reports.local('[auth] A listener to the sign-in state failed.', failure));
  }

  get session(): AuthSession {
    return this.#session;
  }

  get user(): AuthUserInfo | null {
    return sessionUser(this.#session);
  }

  get signInState(): SignInState {
    return this.#state;
  }

  /** Take it when work begins, and ask it after every wait: false means that the work belongs to an earlier session. */
  get isCurrent(): () => boolean {
    return this.#isCurrent;
  }

  /** Call it when a sign-in begins or a session ends. Work that is under way for the earlier session changes nothing any more. */
  startAnew(): () => boolean {
    this.#isCurrent = this.#generation.next();
    return this.#isCurrent;
  }

  /** Listeners are called only when the state that pages see has changed. */
  set(session: AuthSession): void {
    this.#session = session;
    const state = toState(session);
    if (isEqual(state, this.#state)) return;
    this.#state = state;
    this.#listeners.emit(state);
  }

  /** Gives the user another record in the same phase. */
  setUser(userinfo: AuthUserInfo): void {
    if ('userinfo' in this.#session) this.set({ ...this.#session, userinfo });
  }

  subscribe(listener: (state: SignInState) => void): Disposer {
    return this.#listeners.add(listener);
  }
}
