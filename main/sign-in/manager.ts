import { isAnalyticsUserId } from '../../common/analytics/user-id.ts';
import type { ClientInfo } from '../../common/client-info.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { createLogger } from '../../common/logger.ts';
import { isUnauthorizedError } from '../../common/server/errors.ts';
import { createZeluServerSdkClient, type ZeluServerSdk } from '../../common/server/sdk.ts';
import { AuthPhase, type AuthProxy, type AuthState, GetAccessTokenError } from '../../common/services/auth.ts';
import type {
  EditUserInfoAnswer,
  EditUserInfoInput,
  EmailCodeAnswer,
  LogoutOthersAnswer,
  SignInAnswer,
  SignInState,
} from '../../common/sign-in.ts';
import type { ServerRuntimeConfig } from '../shell/server-config.ts';
import { AccessTokens } from './access-tokens.ts';
import { AppleWebOAuthCoordinator } from './apple.ts';
import type { OpenPage } from './browser.ts';
import { NETWORK_FAILURE, NOT_CONFIGURED_FAILURE, SUPERSEDED_FAILURE, sendEmailCodeFailure, serverFailure } from './failures.ts';
import { CachedUser, LegacyCredentialFile } from './files.ts';
import { GoogleOAuthCoordinator } from './google.ts';
import { InteractiveLogin } from './interactive-login.ts';
import { AuthReports, type WarningWriter } from './reports.ts';
import { offlineSession, SessionState, SIGNED_OUT } from './session-state.ts';
import { resolveAuthAnalyticsIdentity, toAuthUserInfo, toEditRequest, withAnalyticsUserId } from './user-info.ts';

export interface AuthManagerOptions {
  readonly userDataDirectory: string;
  readonly config: Pick<ServerRuntimeConfig, 'apiBaseUrl' | 'agentApiBaseUrl' | 'authOrigin'>;
  /** None when the native runtime didn't accept its configuration: then nobody can sign in. */
  readonly auth: AuthProxy | undefined;
  readonly fetch: typeof fetch;
  readonly clientInfo: () => ClientInfo;
  readonly openPage: OpenPage;
  /** The session has ended because the account was deleted, be it from another device. */
  readonly onAccountDeleted?: () => void;
  readonly logger?: WarningWriter;
  readonly now?: () => number;
}

const REQUEST = { timeoutMs: 10_000 };
/** The waits before a profile that was never read is asked for again; the last one repeats. */
const PROFILE_RETRY_DELAYS_MS = [1000, 2000, 4000, 5000];

/**
 * The one owner of the sign-in in the main process. The native service holds the session and its tokens;
 * this is the application's view of it, with the user's profile, and what pages and services ask.
 */
export class AuthManager {
  /** Set while the user has the account deleted, with which the session ends. */
  isDeletingAccount = false;
  /** Whether the last session has ended with its account, which another device has deleted. */
  isAccountDeleted = false;
  readonly #auth: AuthProxy | undefined;
  readonly #authOrigin: string;
  readonly #onAccountDeleted: () => void;
  readonly #api: ZeluServerSdk;
  readonly #agent: ZeluServerSdk;
  readonly #logger: WarningWriter;
  readonly #reports: AuthReports;
  readonly #state: SessionState;
  readonly #tokens: AccessTokens;
  readonly #cachedUser: CachedUser;
  readonly #legacyFile: LegacyCredentialFile;
  readonly #login: InteractiveLogin;
  readonly #revalidations = new SingleFlight<SignInState>();
  readonly #edits = new SerialQueue();
  /** A profile that was asked for before one of them is out of date. */
  #landedEdits = 0;
  readonly #launchRestore: Promise<void>;
  /** The older credential file goes when the native service has settled what it took over. */
  #hasImported = false;
  #hasNativeSession = false;
  #profileRetry: NodeJS.Timeout | undefined;
  #profileRetries = 0;

  constructor(options: AuthManagerOptions) {
    const { userDataDirectory, config, auth, fetch, clientInfo, openPage, logger = createLogger('main'), now = Date.now } = options;
    this.#auth = auth;
    this.#authOrigin = config.authOrigin;
    this.#onAccountDeleted = options.onAccountDeleted ?? (() => {});
    this.#logger = logger;
    this.#reports = new AuthReports(logger, now);
    this.#state = new SessionState(this.#reports);
    this.#tokens = new AccessTokens({ auth, state: this.#state, reports: this.#reports, whenRestored: () => this.#launchRestore });
    this.#cachedUser = new CachedUser(userDataDirectory, this.#reports);
    this.#legacyFile = new LegacyCredentialFile(userDataDirectory);

    const server = (baseUrl: string) => createZeluServerSdkClient({ baseUrl, fetch, clientInfo, tokenProvider: this });
    this.#api = server(config.apiBaseUrl);
    this.#agent = config.agentApiBaseUrl === config.apiBaseUrl ? this.#api : server(config.agentApiBaseUrl);

    this.#login = new InteractiveLogin({
      auth,
      google: new GoogleOAuthCoordinator({ auth, openPage }),
      apple: new AppleWebOAuthCoordinator({ baseUrl: config.apiBaseUrl, fetch, clientInfo, openPage, now }),
      state: this.#state,
      reports: this.#reports,
      confirm: () => this.#revalidate(),
      onEnded: () => void this.revalidate(),
    });
    this.#followNativeState();
    this.#launchRestore = this.#restoreAtLaunch();
  }

  getState(): SignInState {
    return this.#state.signInState;
  }

  subscribe(listener: (state: SignInState) => void): Disposer {
    return this.#state.subscribe(listener);
  }

  isInteractiveLoginActive(): boolean {
    return this.#login.isActive;
  }

  /** The client of the agent server, for the services that follow the signed-in user. */
  getAgentServerSdk(): ZeluServerSdk {
    return this.#agent;
  }

  // Tokens

  getAccessToken(): Promise<string | null> {
    return this.#tokens.get();
  }

  /** Name the refused token: then many refusals of it cost one refresh. Fails while there is a session but no fresh token. */
  refreshAccessToken(refusedToken?: string): Promise<string | null> {
    return this.#tokens.refresh(refusedToken);
  }

  /** A server has refused a fresh token too. */
  async onAuthFailure(error: unknown): Promise<void> {
    if (isUnauthorizedError(error)) await this.refreshAccessToken().catch(() => {});
  }

  // The session

  /** Compares the state with the session and the profile as they are now. A running sign-in settles both by itself. */
  async revalidate(): Promise<SignInState> {
    return this.#login.isActive ? this.getState() : this.#revalidations.run(() => this.#revalidate());
  }

  async sendEmailCode(email: string): Promise<EmailCodeAnswer> {
    if (!this.#auth) return NOT_CONFIGURED_FAILURE;
    const message = '[auth] Failed to send email code.';
    try {
      const answer = await this.#auth.sendEmailCode({ email });
      const failure = sendEmailCodeFailure(answer);
      if (failure) {
        this.#reports.refusal(message, failure);
        return failure;
      }
      this.#reports.restored();
      return { ok: true, cooldownSeconds: answer.retryAfterSeconds };
    } catch (failure) {
      this.#reports.local(message, failure);
      return NETWORK_FAILURE;
    }
  }

  loginEmail(email: string, code: string): Promise<SignInAnswer> {
    return this.#login.email(email, code);
  }

  loginGoogle(): Promise<SignInAnswer> {
    return this.#login.google();
  }

  loginApple(): Promise<SignInAnswer> {
    return this.#login.apple();
  }

  cancelGoogleLogin(): void {
    this.#login.cancel('google');
  }

  cancelAppleLogin(): void {
    this.#login.cancel('apple');
  }

  /** Ends the session. When the native service can't, this fails and everything stays as it was. */
  async logout(): Promise<SignInState> {
    const before = this.#login.interrupt();
    try {
      await this.#auth?.signOut({});
    } catch (failure) {
      this.#reports.local('[auth] Failed to sign the session out.', failure);
      this.#state.set(before);
      void this.revalidate();
      throw failure;
    }
    this.#forgetSession();
    await this.#cachedUser.clear();
    await this.#legacyFile.remove().catch((failure) => this.#reports.local('[auth] Failed to clear the legacy credential file.', failure));
    this.#state.set(SIGNED_OUT);
    return this.getState();
  }

  async logoutOtherDevices(): Promise<LogoutOthersAnswer> {
    if (!this.#auth) return NOT_CONFIGURED_FAILURE;
    try {
      const { logged_out_count: loggedOutCount } = await this.#api.user.logoutOthers(undefined, REQUEST);
      this.#reports.restored();
      return { ok: true, loggedOutCount };
    } catch (failure) {
      if (!isUnauthorizedError(failure)) this.#reports.server('[auth] Failed to log out other devices.', failure);
      return serverFailure(failure);
    }
  }

  /** Changes the profile. Edits run one after another, so that a failed one takes back only itself. */
  edit(input: EditUserInfoInput): Promise<EditUserInfoAnswer> {
    const { isCurrent } = this.#state;
    return this.#edits.run(async () => {
      // While it waited for an earlier edit, another user may have signed in.
      const outcome = isCurrent() ? await this.#edit(input) : SUPERSEDED_FAILURE;
      return { ...outcome, state: this.getState() };
    });
  }

  async #edit(input: EditUserInfoInput) {
    if (!this.#auth) return NOT_CONFIGURED_FAILURE;
    const { isCurrent, session: before } = this.#state;
    this.#state.set({ phase: 'validating', userinfo: this.#state.user });
    try {
      const profile = await this.#api.user.edit(toEditRequest(input), REQUEST);
      const user = resolveAuthAnalyticsIdentity(toAuthUserInfo(profile), this.#tokens.last);
      this.#reports.restored();
      this.#landedEdits++;
      if (!(await this.#cachedUser.write(user, isCurrent))) return SUPERSEDED_FAILURE;
      this.#state.set({ phase: 'signed-in', userinfo: user });
      return { ok: true as const, user };
    } catch (failure) {
      if (isUnauthorizedError(failure)) {
        // Only the native service knows whether the session has ended.
        void this.revalidate();
      } else {
        this.#reports.server('[auth] Failed to edit user info.', failure);
        // The user's profile may have been confirmed while the edit was under way.
        if (isCurrent()) this.#state.set(this.#state.user ? offlineSession(this.#state.user) : before);
      }
      return serverFailure(failure);
    }
  }

  async #revalidate(): Promise<SignInState> {
    if (!this.#auth) {
      this.#logger.warn('[auth] Cannot revalidate auth state because sign-in is not configured.');
      return this.getState();
    }
    await this.#compareSession();
    this.#retryMissingProfile();
    return this.getState();
  }

  async #compareSession(): Promise<void> {
    const { isCurrent } = this.#state;
    const answer = await this.#tokens.read();
    if (!isCurrent()) return;
    if (answer?.error === GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT) await this.#end();
    else if (answer) await this.#readProfile(isCurrent);
    else if (this.#state.session.phase !== 'signed-out') this.#state.set(offlineSession(this.#state.user));
  }

  async #readProfile(isCurrent: () => boolean): Promise<void> {
    const known = this.#state.user ?? (await this.#cachedUser.read());
    if (!isCurrent()) return;
    if (this.#state.session.phase !== 'signed-in') this.#state.set({ phase: 'validating', userinfo: known });
    const edits = this.#landedEdits;
    const isNewest = () => isCurrent() && edits === this.#landedEdits;
    try {
      const profile = await this.#api.user.info(REQUEST);
      const user = resolveAuthAnalyticsIdentity(toAuthUserInfo(profile), this.#tokens.last);
      this.#reports.restored();
      if (await this.#cachedUser.write(user, isNewest)) this.#state.set({ phase: 'signed-in', userinfo: user });
    } catch (failure) {
      if (!isCurrent()) return;
      // A refused token doesn't end the session: only the native service says that it has ended.
      if (!isUnauthorizedError(failure)) this.#reports.server('[auth] Failed to revalidate auth state.', failure);
      this.#state.set(offlineSession(this.#state.user));
    }
  }

  /**
   * Asks again for a missing profile. Without it the workspace can't open, and a user who doesn't touch the window causes no
   * other request.
   */
  #retryMissingProfile(): void {
    clearTimeout(this.#profileRetry);
    if (this.#state.session.phase !== 'validating' || this.#state.user) {
      this.#profileRetries = 0;
      return;
    }
    const delay = PROFILE_RETRY_DELAYS_MS[this.#profileRetries++] ?? PROFILE_RETRY_DELAYS_MS.at(-1);
    this.#profileRetry = setTimeout(() => void this.revalidate(), delay).unref();
  }

  #forgetSession(): void {
    this.#state.startAnew();
    this.#tokens.forget();
    this.#reports.forget();
  }

  /** The native service has no session any more. */
  async #end(): Promise<void> {
    if (this.#state.session.phase === 'signed-out') return;
    this.#login.interrupt();
    this.#forgetSession();
    const { isCurrent } = this.#state;
    await this.#cachedUser.clear();
    if (isCurrent()) this.#state.set(SIGNED_OUT);
  }

  // The native service's side

  async #restoreAtLaunch(): Promise<void> {
    if (!this.#auth) return;
    try {
      const { isCurrent } = this.#state;
      const user = await this.#cachedUser.read();
      const credential = await this.#legacyFile.read(this.#authOrigin);
      if (isCurrent() && (user || credential)) this.#state.set({ phase: 'validating', userinfo: user });
      this.#hasImported = credential !== null;
      await this.#auth.restoreSession(credential ? { imported: { ...credential, userId: user?.id ?? 0 } } : {});
    } catch (failure) {
      this.#reports.local('[auth] Failed to restore the session at launch.', failure);
    }
  }

  #followNativeState(): void {
    const states = new SerialQueue();
    this.#auth?.authState({}, (event) => {
      if (event.type === 'failed') this.#reports.local('[auth] The session state stream failed.', event.error);
      if (event.type !== 'message') return;
      states
        .run(() => this.#applyNativeState(event.value))
        .catch((failure) => this.#reports.local('[auth] Failed to apply a session state change.', failure));
    });
  }

  async #applyNativeState({ phase, userId, analyticsUserId, deletedAccount }: AuthState): Promise<void> {
    this.isAccountDeleted = deletedAccount > 0;
    if (this.isAccountDeleted) this.#onAccountDeleted();
    const isSignedIn = phase === AuthPhase.AUTH_PHASE_SIGNED_IN;
    if (!isSignedIn && phase !== AuthPhase.AUTH_PHASE_SIGNED_OUT) return;
    if (this.#hasImported) {
      this.#hasImported = false;
      await this.#legacyFile
        .remove()
        .catch((failure) => this.#reports.local('[auth] Failed to delete the migrated credential file.', failure));
    }
    const hadSession = this.#hasNativeSession;
    this.#hasNativeSession = isSignedIn;
    // The launch restore that finds nothing ends no sign-in that has begun meanwhile.
    if (!isSignedIn) return this.#login.isActive && !hadSession ? undefined : this.#end();
    // The running sign-in reads the new session's profile itself.
    if (this.#login.isActive) return;

    let { isCurrent } = this.#state;
    let user = this.#state.user ?? (await this.#cachedUser.read());
    if (!isCurrent()) return;
    if (user && userId > 0 && user.id !== userId) {
      // The servers were changed: the file still knows who was signed in at the others.
      isCurrent = this.#state.startAnew();
      user = null;
      await this.#cachedUser.clear();
      if (!isCurrent()) return;
    }
    if (user && isAnalyticsUserId(analyticsUserId)) user = withAnalyticsUserId(user, analyticsUserId);
    const wasSignedIn = this.#state.session.phase === 'signed-in';
    this.#state.set(offlineSession(user));
    if (!wasSignedIn || !user) void this.revalidate();
  }
}
