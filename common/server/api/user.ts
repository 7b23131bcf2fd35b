import type { HttpClient, RequestOptions } from '../http-client.ts';

/** The signed-in account as the server words it. */
export interface UserProfile {
  readonly id: number;
  readonly analytics_user_id?: string;
  readonly email: string;
  readonly nickname?: string;
  readonly avatar?: string | null;
  readonly language?: string;
  readonly country?: string;
  readonly onboarding_ask?: number;
  readonly super_user?: boolean;
  readonly permissions?: UserPermissions;
  readonly enabled_features?: readonly string[];
}

export interface UserPermissions {
  readonly notifications_enabled?: boolean | null;
  readonly listening_recap_notifications_enabled?: boolean | null;
}

/** The fields to change; what is absent stays. */
export interface UserEditRequest {
  readonly avatar?: string | null;
  readonly language?: string | null;
  readonly nickname?: string | null;
  readonly onboarding_ask?: number | null;
  readonly permissions?: UserPermissions | null;
}

/** The signed-in account, on the API server. */
export class UserApi {
  readonly http: HttpClient;

  constructor(http: HttpClient) {
    this.http = http;
  }

  info(options?: RequestOptions): Promise<UserProfile> {
    return this.http.get('/user/info', {}, options);
  }

  edit(request: UserEditRequest, options?: RequestOptions): Promise<UserProfile> {
    return this.http.post('/user/edit', request, options);
  }

  /** Ends every other session of the account. The server tells the own one by the refresh token or else by the access token. */
  logoutOthers(refreshToken?: string, options: RequestOptions = {}): Promise<{ logged_out_count: number }> {
    if (!refreshToken) return this.http.post('/user/logout_others', {}, options);
    const headers = new Headers(options.headers);
    headers.set('X-Refresh-Token', refreshToken);
    return this.http.post('/user/logout_others', {}, { ...options, headers });
  }
}
