import type { TFunction } from 'i18next';
import {
  AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE,
  AUTH_ERROR_REGISTRATION_NOT_ALLOWED,
  AUTH_ERROR_TOO_FREQUENT,
  type SignInFailure,
} from '../../common/sign-in.ts';

/** What went wrong with a sign-in, in the user's words. */

export type Provider = 'google' | 'apple';

export const providerFailureMessage = (provider: Provider, t: TFunction): string =>
  t(provider === 'google' ? 'auth.login.alert.googleFailed' : 'auth.login.alert.appleFailed');

/** `provider` is that of the attempt that failed; only such attempts answer the reason "provider". */
export function authFailureMessage(
  { reason, errorCode }: Pick<SignInFailure, 'reason' | 'errorCode'>,
  t: TFunction,
  provider: Provider = 'google',
): string {
  switch (reason) {
    case 'credential-storage-unavailable':
      return t('auth.error.credentialStorageUnavailable');
    case 'gateway':
      return gatewayAuthErrorMessage(errorCode, t);
    case 'network':
      return t('auth.error.network');
    case 'not-configured':
      return t('auth.error.notConfigured');
    case 'provider':
      return providerFailureMessage(provider, t);
    default:
      return t('auth.error.generic');
  }
}

export function gatewayAuthErrorMessage(errorCode: number | undefined, t: TFunction): string {
  switch (errorCode) {
    case AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE:
      return t('auth.error.incorrectOrExpiredCode');
    case AUTH_ERROR_TOO_FREQUENT:
      return t('auth.error.tooFrequent');
    case AUTH_ERROR_REGISTRATION_NOT_ALLOWED:
      return t('auth.error.registrationNotAllowed');
    default:
      return t('auth.error.gateway');
  }
}

interface GatewayAuthError {
  readonly code: number;
  readonly message?: string;
}

/** Tells a refusal of the service from the browser's own failures, which carry a numeric code as well. */
export function isGatewayAuthError(error: unknown): error is GatewayAuthError {
  if (typeof error !== 'object' || error === null || error.constructor?.name === 'DOMException') return false;
  const { code, message } = error as Record<string, unknown>;
  return Number.isFinite(code) && (message === undefined || typeof message === 'string');
}

export const sendCodeErrorMessage = (error: unknown, t: TFunction): string =>
  isGatewayAuthError(error) ? gatewayAuthErrorMessage(error.code, t) : t('auth.error.network');
