import type { BridgeResult } from './bridge-result.ts';

/** The sign-in session as main process and pages speak of it. */

export interface AuthUserPermissions {
  readonly notificationsEnabled: boolean;
  readonly listeningRecapNotificationsEnabled: boolean;
}

/** The signed-in user. */
export interface AuthUserInfo {
  readonly id: number;
  /** Only present when well formed. */
  readonly analyticsUserId?: string;
  readonly email: string;
  readonly nickname: string;
  readonly avatar: string | null;
  readonly language: string;
  readonly country?: string;
  readonly onboardingAsk?: number;
  readonly permissions?: AuthUserPermissions;
  readonly isSuperUser?: boolean;
  readonly enabledFeatures?: readonly string[];
}

export interface SignInState {
  /** The session is being checked with the server. */
  readonly isValidating: boolean;
  /** A sign-in that the user started is running. */
  readonly isLoading: boolean;
  readonly userinfo: AuthUserInfo | null;
}

/** Whether somebody is signed in, or may be: the session is still being checked. */
export const hasAuthSession = ({ userinfo, isValidating, isLoading }: SignInState): boolean =>
  userinfo !== null || isValidating || isLoading;

export type SignInFailureReason =
  'not-configured' | 'network' | 'gateway' | 'credential-storage-unavailable' | 'superseded' | 'cancelled' | 'provider';

export interface SignInFailure {
  readonly ok: false;
  readonly reason: SignInFailureReason;
  readonly message: string;
  readonly errorCode?: number;
}

type Answer<Fields> = Extract<BridgeResult<Fields>, { ok: true }> | SignInFailure;

export type EmailCodeAnswer = Answer<{ readonly cooldownSeconds?: number }>;
export type SignInAnswer = Answer<{ readonly state: SignInState; readonly isNewUser: boolean }>;

export type LogoutOthersAnswer = Answer<{ readonly loggedOutCount: number }>;

/** A change of the profile. Null takes a value back, and what is absent stays. */
export interface EditUserInfoInput {
  readonly avatar?: string | null;
  readonly language?: string | null;
  readonly nickname?: string | null;
  readonly onboardingAsk?: number | null;
  readonly permissions?: { readonly [K in keyof AuthUserPermissions]?: boolean | null } | null;
}

export type EditUserInfoAnswer = Answer<{ readonly user: AuthUserInfo }> & { readonly state: SignInState };

/** What the service says with a refusal. */
export const AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE = 10005;
export const AUTH_ERROR_EXPIRED_CODE = 10006;
export const AUTH_ERROR_TOO_FREQUENT = 10009;
export const AUTH_ERROR_REGISTRATION_NOT_ALLOWED = 10010;
