import type { HttpClient, RequestOptions } from '../http-client.ts';

/** What a sign-in opens. The refresh token stays the same for the life of the session. */
export interface OpenedSession {
  readonly access_token: string;
  readonly refresh_token: string;
  readonly session_id: string;
  readonly user_id: number;
  readonly analytics_user_id: string;
  readonly is_new_user: boolean;
}

export type RefreshedSession = Pick<OpenedSession, 'access_token' | 'session_id' | 'user_id' | 'analytics_user_id'>;

export interface AppleUser {
  readonly name?: { readonly first_name: string; readonly last_name: string };
  readonly email?: string;
}

/** Signing in and out, on the API server. */
export class AuthApi {
  readonly http: HttpClient;

  constructor(http: HttpClient) {
    this.http = http;
  }

  sendEmailCode(request: { readonly email: string }, options?: RequestOptions): Promise<{ cooldown_seconds: number }> {
    return this.http.post('/user/send_email_code', request, options);
  }

  loginEmail(
    request: { readonly email: string; readonly code: string; readonly nickname?: string },
    options?: RequestOptions,
  ): Promise<OpenedSession> {
    return this.http.post('/user/login_email', request, options);
  }

  loginGoogle(request: { readonly id_token: string; readonly google_grant_id?: string }, options?: RequestOptions): Promise<OpenedSession> {
    return this.http.post('/user/login_google', request, options);
  }

  loginApple(request: { readonly id_token: string; readonly user?: AppleUser }, options?: RequestOptions): Promise<OpenedSession> {
    return this.http.post('/user/login_apple', request, options);
  }

  refresh(refreshToken: string, options?: RequestOptions): Promise<RefreshedSession> {
    return this.http.post('/auth/refresh', { refresh_token: refreshToken }, options);
  }

  logout(refreshToken: string, options?: RequestOptions): Promise<null> {
    return this.http.post('/auth/logout', { refresh_token: refreshToken }, options);
  }
}
