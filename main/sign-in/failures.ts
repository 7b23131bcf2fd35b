import { isApiError } from '../../common/server/errors.ts';
import {
  type LoginAppleResponse,
  LoginEmailError,
  type LoginEmailResponse,
  LoginError,
  type LoginGoogleResponse,
  SendEmailCodeError,
  type SendEmailCodeResponse,
} from '../../common/services/auth.ts';
import { AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE, type SignInFailure } from '../../common/sign-in.ts';

/** What the pages are told when signing in or a call to the servers fails. The native service's own texts are never shown. */

const failure = (reason: SignInFailure['reason'], message: string): SignInFailure => ({ ok: false, reason, message });

export const NETWORK_FAILURE = failure('network', 'Network error. Check your connection and try again.');
const GATEWAY_FAILURE = failure('gateway', 'The server refused the request.');
const PERSIST_FAILURE = failure(
  'credential-storage-unavailable',
  "Local credential storage is unavailable, so sign-in can't be completed.",
);
export const NOT_CONFIGURED_FAILURE = failure('not-configured', "Sign-in isn't configured in this build.");
export const SUPERSEDED_FAILURE = failure('superseded', 'The auth request was superseded by a newer auth state.');

/** Everything that isn't named is an outage: the service could not be reached, or has said nothing. */
const EMAIL_CODE_FAILURES = new Map<number, SignInFailure>([
  [SendEmailCodeError.SEND_EMAIL_CODE_ERROR_INVALID_EMAIL, GATEWAY_FAILURE],
  [SendEmailCodeError.SEND_EMAIL_CODE_ERROR_REJECTED, GATEWAY_FAILURE],
]);
const WRONG_CODE_FAILURE = { ...GATEWAY_FAILURE, errorCode: AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE };
const EMAIL_LOGIN_FAILURES = new Map<number, SignInFailure>([
  [LoginEmailError.LOGIN_EMAIL_ERROR_INCORRECT_CODE, WRONG_CODE_FAILURE],
  [LoginEmailError.LOGIN_EMAIL_ERROR_EXPIRED_CODE, WRONG_CODE_FAILURE],
  [LoginEmailError.LOGIN_EMAIL_ERROR_INVALID_INPUT, GATEWAY_FAILURE],
  [LoginEmailError.LOGIN_EMAIL_ERROR_REJECTED, GATEWAY_FAILURE],
  [LoginEmailError.LOGIN_EMAIL_ERROR_PERSIST_FAILED, PERSIST_FAILURE],
]);
const PROVIDER_LOGIN_FAILURES = new Map<number, SignInFailure>([
  [LoginError.LOGIN_ERROR_INVALID_INPUT, GATEWAY_FAILURE],
  [LoginError.LOGIN_ERROR_REJECTED, GATEWAY_FAILURE],
  [LoginError.LOGIN_ERROR_PERSIST_FAILED, PERSIST_FAILURE],
]);

/** The outcome of a native sign-in. */
export type LoginExchange = { readonly isNewUser: boolean } | SignInFailure;

export function sendEmailCodeFailure({ error }: SendEmailCodeResponse): SignInFailure | undefined {
  return error === SendEmailCodeError.SEND_EMAIL_CODE_ERROR_OK ? undefined : (EMAIL_CODE_FAILURES.get(error) ?? NETWORK_FAILURE);
}

export function loginEmailExchange({ error, isNewUser }: LoginEmailResponse): LoginExchange {
  return error === LoginEmailError.LOGIN_EMAIL_ERROR_OK ? { isNewUser } : (EMAIL_LOGIN_FAILURES.get(error) ?? NETWORK_FAILURE);
}

export function providerLoginExchange({ error, isNewUser }: LoginGoogleResponse | LoginAppleResponse): LoginExchange {
  return error === LoginError.LOGIN_ERROR_OK ? { isNewUser } : (PROVIDER_LOGIN_FAILURES.get(error) ?? NETWORK_FAILURE);
}

/** What a page is told of a failed call to a server. */
export function serverFailure(error: unknown): SignInFailure {
  if (!isApiError(error)) return NETWORK_FAILURE;
  const { message, code } = error as { readonly message?: unknown; readonly code?: number };
  const text = typeof message === 'string' ? message || 'Request failed.' : NETWORK_FAILURE.message;
  return { ...failure('gateway', text), ...(code !== undefined && { errorCode: code }) };
}
