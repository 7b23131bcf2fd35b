import { bool, enumeration, int64, message, type Of, optional, plain, string, uint32 } from '../messages.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';

export const SendEmailCodeError = enumeration({
  SEND_EMAIL_CODE_ERROR_UNSPECIFIED: 0,
  SEND_EMAIL_CODE_ERROR_OK: 1,
  SEND_EMAIL_CODE_ERROR_INVALID_EMAIL: 2,
  SEND_EMAIL_CODE_ERROR_REJECTED: 3,
  SEND_EMAIL_CODE_ERROR_UNAVAILABLE: 4,
});

export const LoginEmailError = enumeration({
  LOGIN_EMAIL_ERROR_UNSPECIFIED: 0,
  LOGIN_EMAIL_ERROR_OK: 1,
  LOGIN_EMAIL_ERROR_INVALID_INPUT: 2,
  LOGIN_EMAIL_ERROR_INCORRECT_CODE: 3,
  LOGIN_EMAIL_ERROR_EXPIRED_CODE: 4,
  LOGIN_EMAIL_ERROR_REJECTED: 5,
  LOGIN_EMAIL_ERROR_UNAVAILABLE: 6,
  LOGIN_EMAIL_ERROR_PERSIST_FAILED: 7,
});

export const LoginError = enumeration({
  LOGIN_ERROR_UNSPECIFIED: 0,
  LOGIN_ERROR_OK: 1,
  LOGIN_ERROR_INVALID_INPUT: 2,
  LOGIN_ERROR_REJECTED: 3,
  LOGIN_ERROR_UNAVAILABLE: 4,
  LOGIN_ERROR_PERSIST_FAILED: 5,
});

export const GetAccessTokenError = enumeration({
  GET_ACCESS_TOKEN_ERROR_UNSPECIFIED: 0,
  GET_ACCESS_TOKEN_ERROR_OK: 1,
  GET_ACCESS_TOKEN_ERROR_SIGNED_OUT: 2,
  GET_ACCESS_TOKEN_ERROR_UNAVAILABLE: 3,
});

export const RefreshAccessTokenError = enumeration({
  REFRESH_ACCESS_TOKEN_ERROR_UNSPECIFIED: 0,
  REFRESH_ACCESS_TOKEN_ERROR_OK: 1,
  REFRESH_ACCESS_TOKEN_ERROR_INVALID_INPUT: 2,
  REFRESH_ACCESS_TOKEN_ERROR_SIGNED_OUT: 3,
  REFRESH_ACCESS_TOKEN_ERROR_REJECTED: 4,
  REFRESH_ACCESS_TOKEN_ERROR_UNAVAILABLE: 5,
  REFRESH_ACCESS_TOKEN_ERROR_NO_REFRESH_TOKEN: 6,
  REFRESH_ACCESS_TOKEN_ERROR_PERSIST_FAILED: 7,
});

export const AuthPhase = enumeration({
  AUTH_PHASE_UNSPECIFIED: 0,
  AUTH_PHASE_RESTORING: 1,
  AUTH_PHASE_SIGNED_OUT: 2,
  AUTH_PHASE_SIGNED_IN: 3,
});

export const GoogleDesktopLoginError = enumeration({
  GOOGLE_DESKTOP_LOGIN_ERROR_UNSPECIFIED: 0,
  GOOGLE_DESKTOP_LOGIN_ERROR_OK: 1,
  GOOGLE_DESKTOP_LOGIN_ERROR_INVALID_INPUT: 2,
  GOOGLE_DESKTOP_LOGIN_ERROR_INVALID_ATTEMPT: 3,
  GOOGLE_DESKTOP_LOGIN_ERROR_REJECTED: 4,
  GOOGLE_DESKTOP_LOGIN_ERROR_UNAVAILABLE: 5,
});

export const GoogleDesktopLoginStatus = enumeration({
  GOOGLE_DESKTOP_LOGIN_STATUS_UNSPECIFIED: 0,
  GOOGLE_DESKTOP_LOGIN_STATUS_PENDING: 1,
  GOOGLE_DESKTOP_LOGIN_STATUS_COMPLETED: 2,
  GOOGLE_DESKTOP_LOGIN_STATUS_FAILED: 3,
  GOOGLE_DESKTOP_LOGIN_STATUS_CANCELLED: 4,
  GOOGLE_DESKTOP_LOGIN_STATUS_EXPIRED: 5,
});

export const SendEmailCodeRequest = message('SendEmailCodeRequest', {
  email: plain(1, string),
});
export type SendEmailCodeRequest = Of<typeof SendEmailCodeRequest>;

export const SendEmailCodeResponse = message('SendEmailCodeResponse', {
  error: plain(1, SendEmailCodeError),
  retryAfterSeconds: plain(2, uint32),
  message: plain(3, string),
});
export type SendEmailCodeResponse = Of<typeof SendEmailCodeResponse>;

export const LoginEmailRequest = message('LoginEmailRequest', {
  email: plain(1, string),
  code: plain(2, string),
  nickname: plain(3, string),
});
export type LoginEmailRequest = Of<typeof LoginEmailRequest>;

export const LoginEmailResponse = message('LoginEmailResponse', {
  error: plain(1, LoginEmailError),
  message: plain(2, string),
  isNewUser: plain(3, bool),
});
export type LoginEmailResponse = Of<typeof LoginEmailResponse>;

export const LoginGoogleRequest = message('LoginGoogleRequest', {
  idToken: plain(1, string),
  googleServerAuthCode: optional(3, string),
  googleGrantId: optional(4, string),
});
export type LoginGoogleRequest = Of<typeof LoginGoogleRequest>;

export const LoginGoogleResponse = message('LoginGoogleResponse', {
  error: plain(1, LoginError),
  message: plain(2, string),
  isNewUser: plain(3, bool),
});
export type LoginGoogleResponse = Of<typeof LoginGoogleResponse>;

export const AppleUserName = message('AppleUserName', {
  firstName: plain(1, string),
  lastName: plain(2, string),
});
export type AppleUserName = Of<typeof AppleUserName>;

export const AppleUserInfo = message('AppleUserInfo', {
  name: optional(1, AppleUserName),
  email: plain(2, string),
});
export type AppleUserInfo = Of<typeof AppleUserInfo>;

export const LoginAppleRequest = message('LoginAppleRequest', {
  idToken: plain(1, string),
  userInfo: optional(2, AppleUserInfo),
});
export type LoginAppleRequest = Of<typeof LoginAppleRequest>;

export const LoginAppleResponse = message('LoginAppleResponse', {
  error: plain(1, LoginError),
  message: plain(2, string),
  isNewUser: plain(3, bool),
});
export type LoginAppleResponse = Of<typeof LoginAppleResponse>;

export const ImportedCredentials = message('ImportedCredentials', {
  refreshToken: plain(1, string),
  sessionId: plain(2, string),
  userId: plain(3, int64),
});
export type ImportedCredentials = Of<typeof ImportedCredentials>;

export const RestoreSessionRequest = message('RestoreSessionRequest', {
  imported: optional(1, ImportedCredentials),
});
export type RestoreSessionRequest = Of<typeof RestoreSessionRequest>;

export const RestoreSessionResponse = message('RestoreSessionResponse', {});
export const GetAccessTokenRequest = message('GetAccessTokenRequest', {});

export const GetAccessTokenResponse = message('GetAccessTokenResponse', {
  error: plain(1, GetAccessTokenError),
  accessToken: plain(2, string),
});
export type GetAccessTokenResponse = Of<typeof GetAccessTokenResponse>;

export const RefreshAccessTokenRequest = message('RefreshAccessTokenRequest', {
  accessToken: plain(1, string),
});
export type RefreshAccessTokenRequest = Of<typeof RefreshAccessTokenRequest>;

export const RefreshAccessTokenResponse = message('RefreshAccessTokenResponse', {
  error: plain(1, RefreshAccessTokenError),
  accessToken: plain(2, string),
  message: plain(3, string),
});
export type RefreshAccessTokenResponse = Of<typeof RefreshAccessTokenResponse>;

export const SignOutRequest = message('SignOutRequest', {});
export const SignOutResponse = message('SignOutResponse', {});
export const AuthStateRequest = message('AuthStateRequest', {});

export const AuthState = message('AuthState', {
  phase: plain(1, AuthPhase),
  userId: plain(2, int64),
  analyticsUserId: plain(3, string),
  /** The session has ended because this account was deleted, and nothing of it is to stay on the device. */
  deletedAccount: plain(4, int64),
});
export type AuthState = Of<typeof AuthState>;

export const StartGoogleDesktopLoginRequest = message('StartGoogleDesktopLoginRequest', {});

export const StartGoogleDesktopLoginResponse = message('StartGoogleDesktopLoginResponse', {
  error: plain(1, GoogleDesktopLoginError),
  message: plain(2, string),
  attemptId: plain(3, string),
  pollToken: plain(4, string),
  authorizationUrl: plain(5, string),
  expiresInSeconds: plain(6, uint32),
});
export type StartGoogleDesktopLoginResponse = Of<typeof StartGoogleDesktopLoginResponse>;

export const GoogleDesktopLoginAttemptRequest = message('GoogleDesktopLoginAttemptRequest', {
  attemptId: plain(1, string),
  pollToken: plain(2, string),
});
export type GoogleDesktopLoginAttemptRequest = Of<typeof GoogleDesktopLoginAttemptRequest>;

export const PollGoogleDesktopLoginResponse = message('PollGoogleDesktopLoginResponse', {
  error: plain(1, GoogleDesktopLoginError),
  message: plain(2, string),
  status: plain(3, GoogleDesktopLoginStatus),
  idToken: optional(4, string),
  googleGrantId: optional(5, string),
  errorCode: plain(6, string),
});
export type PollGoogleDesktopLoginResponse = Of<typeof PollGoogleDesktopLoginResponse>;

export const CancelGoogleDesktopLoginResponse = message('CancelGoogleDesktopLoginResponse', {
  error: plain(1, GoogleDesktopLoginError),
  message: plain(2, string),
  status: plain(3, GoogleDesktopLoginStatus),
});
export type CancelGoogleDesktopLoginResponse = Of<typeof CancelGoogleDesktopLoginResponse>;

export const Auth = service(2, 'Auth', {
  sendEmailCode: call(1, SendEmailCodeRequest, SendEmailCodeResponse),
  loginEmail: call(2, LoginEmailRequest, LoginEmailResponse),
  loginGoogle: call(3, LoginGoogleRequest, LoginGoogleResponse),
  loginApple: call(4, LoginAppleRequest, LoginAppleResponse),
  restoreSession: call(5, RestoreSessionRequest, RestoreSessionResponse),
  getAccessToken: call(6, GetAccessTokenRequest, GetAccessTokenResponse),
  authState: stream(7, AuthStateRequest, AuthState),
  refreshAccessToken: call(8, RefreshAccessTokenRequest, RefreshAccessTokenResponse),
  signOut: call(9, SignOutRequest, SignOutResponse),
  startGoogleDesktopLogin: call(10, StartGoogleDesktopLoginRequest, StartGoogleDesktopLoginResponse),
  pollGoogleDesktopLogin: call(11, GoogleDesktopLoginAttemptRequest, PollGoogleDesktopLoginResponse),
  cancelGoogleDesktopLogin: call(12, GoogleDesktopLoginAttemptRequest, CancelGoogleDesktopLoginResponse),
});
export type AuthProxy = ProxyOf<typeof Auth>;
