import { answer, area, fields, get, nothing, post, remove, request } from '../area.ts';
import type { RequestOptions } from '../http-client.ts';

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
  readonly has_google?: boolean;
  readonly has_apple?: boolean;
  /** Seconds since 1970, like all times of an account. */
  readonly create_time?: number;
  readonly last_login_time?: number;
  readonly privacy?: { readonly content_review?: { readonly enabled: boolean; readonly updated_at?: number | null } };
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
  /** The consent to a review of contents, with the language in which the user has read its text. */
  readonly privacy?: { readonly content_review?: { readonly enabled?: boolean; readonly copy_language?: string } };
}

/** A device that is signed in. */
export interface DeviceSession {
  readonly session_id: string;
  readonly device_type: string;
  readonly device_name: string;
  readonly device_model: string;
  readonly os_version: string;
  readonly app_version: string;
  readonly login_method: string;
  readonly last_active_time: number;
  readonly created_at: number;
  readonly expires_at: number;
  readonly is_active: boolean;
  readonly is_current: boolean;
}

export interface DeviceSessions {
  readonly sessions: readonly DeviceSession[];
  readonly total: number;
  /** 0 where there is no limit. */
  readonly max_devices: number;
}

/** The signed-in account, on the API server. */
export class UserApi extends area({
  info: get('/user/info', nothing, answer<UserProfile>),
  edit: post('/user/edit', request<UserEditRequest>(), answer<UserProfile>),
  devices: get('/user/devices', nothing, answer<DeviceSessions>),
  logoutDevice: post('/user/logout_device', fields<[sessionId: string]>('session_id'), answer<null>),
  deleteAccount: remove('/user/account', nothing, answer<{ success: boolean }>),
}) {
  /** Ends every other session of the account. The server tells the own one by the refresh token or else by the access token. */
  logoutOthers(refreshToken?: string, options: RequestOptions = {}): Promise<{ logged_out_count: number }> {
    if (!refreshToken) return this.http.post('/user/logout_others', {}, options);
    const headers = new Headers(options.headers);
    headers.set('X-Refresh-Token', refreshToken);
    return this.http.post('/user/logout_others', {}, { ...options, headers });
  }
}
