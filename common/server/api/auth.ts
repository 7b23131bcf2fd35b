import { answer, area, fields, get, nothing, post, request } from '../area.ts';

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

const byRefreshToken = fields<[refreshToken: string]>('refresh_token');

/** Signing in and out, and joining another device, on the API server. */
export class AuthApi extends area({
  sendEmailCode: post('/user/send_email_code', request<{ readonly email: string }>(), answer<{ cooldown_seconds: number }>),
  loginEmail: post(
    '/user/login_email',
    request<{ readonly email: string; readonly code: string; readonly nickname?: string }>(),
    answer<OpenedSession>,
  ),
  loginGoogle: post(
    '/user/login_google',
    request<{ readonly id_token: string; readonly google_grant_id?: string }>(),
    answer<OpenedSession>,
  ),
  loginApple: post('/user/login_apple', request<{ readonly id_token: string; readonly user?: AppleUser }>(), answer<OpenedSession>),
  /** The sign-in with Apple that runs in the browser; asked for by `pollAppleDesktop` until it has ended. */
  startAppleDesktop: post('/user/login_apple/desktop/start', nothing),
  pollAppleDesktop: post('/user/login_apple/desktop/poll', request()),
  cancelAppleDesktop: post('/user/login_apple/desktop/cancel', request()),
  refresh: post('/auth/refresh', byRefreshToken, answer<RefreshedSession>),
  logout: post('/auth/logout', byRefreshToken, answer<null>),
  createPair: post('/auth/pair/create', request()),
  completePair: post('/auth/pair/complete', request()),
  requestPairCode: post('/auth/pair/request', request()),
  verifyPairCode: post('/auth/pair/verify-code', fields<[pairCode: string]>('pair_code')),
  pairStatus: get('/auth/pair/status', fields<[requestId: string]>('request_id')),
}) {}
