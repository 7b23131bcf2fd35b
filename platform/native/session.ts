import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { createLogger } from '../../common/logger.ts';
import type { OpenedSession, RefreshedSession } from '../../common/server/api/auth.ts';
import { ERR_ACCOUNT_DELETED, ERR_TOKEN_INVALID } from '../../common/server/errors.ts';
import type { RequestOptions } from '../../common/server/http-client.ts';
import type { ZeluServerSdk } from '../../common/server/sdk.ts';
import {
  AuthPhase,
  AuthState,
  GetAccessTokenError,
  type GetAccessTokenResponse,
  type ImportedCredentials,
  RefreshAccessTokenError,
  RefreshAccessTokenResponse,
} from '../../common/services/auth.ts';
import type { ApiClient, Outcome } from './api-client.ts';
import type { CredentialFile, Credentials } from './credentials.ts';

const logger = createLogger('native');

export type SignInOutcome =
  | Outcome<{ readonly isNewUser: boolean }>
  /** The user has signed out meanwhile. */
  | { readonly kind: 'superseded'; readonly message: string }
  | { readonly kind: 'not-stored'; readonly message: string };

const SUPERSEDED = { kind: 'superseded', message: 'signed out meanwhile' } as const;

const refreshed = (error: number, fields: Partial<RefreshAccessTokenResponse> = {}) =>
  RefreshAccessTokenResponse.create({ error, ...fields });
const REFRESH = RefreshAccessTokenError;

const withTokens = (session: RefreshedSession, refreshToken: string): Credentials => ({
  userId: session.user_id,
  analyticsUserId: session.analytics_user_id,
  sessionId: session.session_id,
  refreshToken,
  accessToken: session.access_token,
});

function answerToken(credentials: Credentials | undefined): GetAccessTokenResponse {
  const { GET_ACCESS_TOKEN_ERROR_OK: OK, GET_ACCESS_TOKEN_ERROR_UNAVAILABLE: UNAVAILABLE } = GetAccessTokenError;
  if (!credentials) return Object.freeze({ error: GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT, accessToken: '' });
  const { accessToken } = credentials;
  return Object.freeze({ error: accessToken ? OK : UNAVAILABLE, accessToken });
}

/**
 * The one sign-in session of this device. Every change is stored first and reported afterwards, one at a time.
 * Signing out wins: what was under way when it was asked for opens, stores and reports nothing.
 */
export class Session {
  readonly #api: ApiClient;
  readonly #file: CredentialFile;
  readonly #changes = new SerialQueue();
  readonly #listeners = new Listeners<[AuthState]>((failure) => logger.error('A listener failed:', failure));
  readonly #generation = new Generation();
  #isWanted = this.#generation.next();
  #credentials: Credentials | undefined;
  #tokenAnswer = answerToken(undefined);
  /** Both belong to the present session: nobody waits for the refresh of an earlier one, and no token of that one is replaced. */
  #refreshes = new SingleFlight<RefreshAccessTokenResponse>();
  #givenTokens = new Set<string>();
  #restored: Promise<void> | undefined;
  #isRestoring = false;
  #state = AuthState.create({ phase: AuthPhase.AUTH_PHASE_RESTORING });

  /** `api` asks without a token. */
  constructor(api: ApiClient, file: CredentialFile) {
    this.#api = api;
    this.#file = file;
  }

  get state(): AuthState {
    return this.#state;
  }

  /** Names the present session; empty without one. */
  get id(): string {
    return this.#credentials?.sessionId ?? '';
  }

  onChange(listener: (state: AuthState) => void): Disposer {
    return this.#listeners.add(listener);
  }

  /** Takes up the stored session, or the imported one where nothing is stored. The first call counts. */
  restore(imported?: ImportedCredentials): Promise<void> {
    this.#restored ??= this.#restore(imported).finally(() => {
      this.#isRestoring = false;
    });
    return this.#restored;
  }

  /** Before the launch restore nobody is signed in, whatever is stored; while it runs, this waits. */
  accessToken(): GetAccessTokenResponse | Promise<GetAccessTokenResponse> {
    // Every request of the application begins here, so it costs neither a wait nor a new record.
    return this.#isRestoring ? this.restore().then(() => this.#tokenAnswer) : this.#tokenAnswer;
  }

  /**
   * Answers another token than the refused one, with at most one request to the server for all who ask. A token of an earlier
   * session is replaced by none: what its user has asked for must not be done to the next user's account.
   */
  async refresh(refusedToken: string): Promise<RefreshAccessTokenResponse> {
    await this.#restored;
    const credentials = this.#credentials;
    if (!credentials) return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT);
    if (refusedToken && !this.#givenTokens.has(refusedToken)) return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT);
    const { accessToken, refreshToken } = credentials;
    if (refusedToken && accessToken && refusedToken !== accessToken)
      return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_OK, { accessToken });
    if (!refreshToken) return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_NO_REFRESH_TOKEN);
    return this.#refreshes.run(() => this.#refresh(credentials));
  }

  async signIn(login: (server: ZeluServerSdk, options: RequestOptions) => Promise<OpenedSession>): Promise<SignInOutcome> {
    const isWanted = this.#isWanted;
    const outcome = await this.#api.ask(login);
    if (outcome.kind !== 'answered') return isWanted() ? outcome : SUPERSEDED;
    const { refresh_token: refreshToken, is_new_user: isNewUser } = outcome.data;
    return this.#changes.run(async () => {
      try {
        if (isWanted()) await this.#file.write(withTokens(outcome.data, refreshToken));
      } catch (failure) {
        void this.#revoke(refreshToken);
        return { kind: 'not-stored', message: (failure as Error).message };
      }
      if (!isWanted()) {
        // What was written just now is removed by the sign-out, which is next in the queue.
        void this.#revoke(refreshToken);
        return SUPERSEDED;
      }
      const replaced = this.#credentials?.refreshToken;
      this.#adopt(withTokens(outcome.data, refreshToken));
      if (replaced) void this.#revoke(replaced);
      return { kind: 'answered', data: { isNewUser } };
    });
  }

  /** Ends the session here, then on the server. Fails, and leaves the session, when its file can't be removed. */
  async signOut(): Promise<void> {
    this.#isWanted = this.#generation.next();
    await this.#changes.run(async () => {
      const ended = this.#credentials ?? (await this.#file.read());
      await this.#file.remove();
      this.#adopt(undefined);
      if (ended?.refreshToken) void this.#revoke(ended.refreshToken);
    });
  }

  async #restore(imported?: ImportedCredentials): Promise<void> {
    this.#isRestoring = true;
    const isStored = await this.#changes.run(() => this.#load(imported));
    const credentials = this.#credentials;
    if (credentials?.refreshToken) await this.#refreshes.run(() => this.#refresh(credentials));
    // A settled phase lets the application delete the file that the credentials came from.
    if (isStored) this.#report();
  }

  /** Answers false when imported credentials could not be stored; the next refresh tries again. */
  async #load(imported?: ImportedCredentials): Promise<boolean> {
    if (this.#credentials) return true;
    this.#hold(await this.#file.read());
    if (this.#credentials || !imported?.refreshToken) return true;
    const credentials = { ...imported, analyticsUserId: '', accessToken: '' };
    this.#hold(credentials);
    try {
      await this.#file.write(credentials);
      return true;
    } catch (failure) {
      logger.error('The imported session could not be stored:', failure);
      return false;
    }
  }

  async #refresh(credentials: Credentials): Promise<RefreshAccessTokenResponse> {
    const isWanted = this.#isWanted;
    const { refreshToken } = credentials;
    const outcome = await this.#api.ask(({ auth }, options) => auth.refresh(refreshToken, options));
    return this.#changes.run(async () => {
      if (!isWanted() || this.#credentials !== credentials) return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT);
      if (outcome.kind === 'answered') return this.#renew(withTokens(outcome.data, refreshToken), isWanted);
      const { message } = outcome;
      const isEnded = outcome.kind === 'refused' && (outcome.status === 401 || outcome.code === ERR_TOKEN_INVALID);
      if (!isEnded) return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_UNAVAILABLE, { message });
      // A file that stays is refused again at the next start.
      await this.#file.remove().catch((failure) => logger.warn('The ended session could not be removed:', failure));
      this.#adopt(undefined, outcome.code === ERR_ACCOUNT_DELETED ? credentials.userId : 0);
      return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_REJECTED, { message });
    });
  }

  async #renew(credentials: Credentials, isWanted: () => boolean): Promise<RefreshAccessTokenResponse> {
    try {
      await this.#file.write(credentials);
    } catch (failure) {
      // The access token alone is new. Where the rest is stored, a full disk keeps nobody out.
      const stored = await this.#file.read();
      if (stored?.refreshToken !== credentials.refreshToken)
        return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_PERSIST_FAILED, { message: (failure as Error).message });
    }
    if (!isWanted()) return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT);
    this.#adopt(credentials);
    return refreshed(REFRESH.REFRESH_ACCESS_TOKEN_ERROR_OK, { accessToken: credentials.accessToken });
  }

  async #revoke(refreshToken: string): Promise<void> {
    const outcome = await this.#api.ask(({ auth }, options) => auth.logout(refreshToken, options));
    if (outcome.kind !== 'answered') logger.warn(`An ended session could not be revoked on the server: ${outcome.message}`);
  }

  #adopt(credentials: Credentials | undefined, deletedAccount = 0): void {
    if (credentials?.sessionId !== this.#credentials?.sessionId) {
      this.#refreshes = new SingleFlight();
      this.#givenTokens = new Set();
    }
    this.#hold(credentials);
    this.#report(deletedAccount);
  }

  #hold(credentials: Credentials | undefined): void {
    this.#credentials = credentials;
    if (credentials?.accessToken) this.#givenTokens.add(credentials.accessToken);
    this.#tokenAnswer = answerToken(credentials);
  }

  #report(deletedAccount = 0): void {
    const { userId = 0, analyticsUserId = '' } = this.#credentials ?? {};
    const phase = this.#credentials ? AuthPhase.AUTH_PHASE_SIGNED_IN : AuthPhase.AUTH_PHASE_SIGNED_OUT;
    const old = this.#state;
    if (phase === old.phase && userId === old.userId && analyticsUserId === old.analyticsUserId) return;
    this.#state = { phase, userId, analyticsUserId, deletedAccount };
    this.#listeners.emit(this.#state);
  }
}
