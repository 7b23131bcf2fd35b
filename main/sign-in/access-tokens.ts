import { type AuthProxy, GetAccessTokenError, type GetAccessTokenResponse, RefreshAccessTokenError } from '../../common/services/auth.ts';
import { type AuthReports, ReportedFailure } from './reports.ts';
import type { SessionState } from './session-state.ts';
import { resolveAuthAnalyticsIdentity } from './user-info.ts';

const NOT_RENEWED = 'The access token could not be renewed';

export interface AccessTokensOptions {
  readonly auth: AuthProxy | undefined;
  readonly state: SessionState;
  readonly reports: AuthReports;
  /** Resolves once the native service was asked to restore the last session. Before that, it says "signed out" even if it has one. */
  readonly whenRestored: () => Promise<void>;
}

/** The tokens for requests to the servers. The native service holds them and is asked each time, so that none outlives its session. */
export class AccessTokens {
  readonly #options: AccessTokensOptions;
  /** The one that was given out last. */
  #last: string | null = null;

  constructor(options: AccessTokensOptions) {
    this.#options = options;
  }

  get last(): string | null {
    return this.#last;
  }

  forget(): void {
    this.#last = null;
  }

  /** What the native service says; nothing when it can't be asked. */
  async read(): Promise<GetAccessTokenResponse | undefined> {
    const { auth, reports, whenRestored } = this.#options;
    await whenRestored();
    try {
      return await auth?.getAccessToken({});
    } catch (failure) {
      reports.local('[auth] Failed to read the access token.', failure);
      return undefined;
    }
  }

  /** Null when nobody is signed in; empty when there is no token to be had just now. */
  async get(): Promise<string | null> {
    const { error, accessToken = '' } = (await this.read()) ?? {};
    return error === GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT ? null : (this.#handOut(accessToken) ?? '');
  }

  /**
   * Answers a fresh token in place of the refused one, or of the last one; null when nobody is signed in any more.
   * Fails while there is a session but no fresh token can be had, so that nobody takes an outage for a sign-out.
   */
  async refresh(refusedToken?: string): Promise<string | null> {
    const { auth, reports, whenRestored } = this.#options;
    if (!auth) return null;
    await whenRestored();
    const accessToken = refusedToken || this.#last || (await this.read())?.accessToken || '';
    const answer = await auth.refreshAccessToken({ accessToken }).catch((failure) => {
      reports.local('[auth] Failed to refresh the access token.', failure);
      throw new ReportedFailure(NOT_RENEWED);
    });
    switch (answer.error) {
      case RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_OK:
        reports.restored();
        return this.#handOut(answer.accessToken);
      case RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_UNAVAILABLE:
        reports.lost('fetch_failed');
        throw new ReportedFailure(NOT_RENEWED);
      case RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_PERSIST_FAILED:
        reports.local('[auth] Refreshed tokens could not be persisted.', new Error(answer.message || 'persist failed'));
        throw new ReportedFailure(NOT_RENEWED);
      default:
        // A refused session ends through the native service's own report.
        return null;
    }
  }

  #handOut(token: string): string | null {
    if (!token) return null;
    if (token !== this.#last) {
      this.#last = token;
      const { state } = this.#options;
      if (state.user) state.setUser(resolveAuthAnalyticsIdentity(state.user, token));
    }
    return token;
  }
}
