import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import { type Call, Status } from '../../common/service.ts';
import type { Implementation } from '../../common/service-host.ts';
import {
  Auth,
  GoogleDesktopLoginError,
  LoginEmailError,
  LoginError,
  SendEmailCodeError,
  type SendEmailCodeResponse,
} from '../../common/services/auth.ts';
import { AUTH_ERROR_EXPIRED_CODE, AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE, AUTH_ERROR_TOO_FREQUENT } from '../../common/sign-in.ts';
import { withTimeLimit } from '../../common/time.ts';
import { type ApiClient, TIMEOUT_MS } from './api-client.ts';
import type { GatewayLine } from './gateway-line.ts';
import type { Session, SignInOutcome } from './session.ts';
import type { Telemetry } from './telemetry.ts';

/** The sign-in service: the session's operations in the words of its messages. */

async function sendEmailCode(api: ApiClient, email: string): Promise<SendEmailCodeResponse> {
  const { SEND_EMAIL_CODE_ERROR_OK: OK, SEND_EMAIL_CODE_ERROR_UNAVAILABLE: UNAVAILABLE } = SendEmailCodeError;
  const { SEND_EMAIL_CODE_ERROR_INVALID_EMAIL: INVALID, SEND_EMAIL_CODE_ERROR_REJECTED: REJECTED } = SendEmailCodeError;
  const outcome = await api.ask(({ auth }, options) => auth.sendEmailCode({ email }, options));
  if (outcome.kind === 'answered') return { error: OK, retryAfterSeconds: outcome.data.cooldown_seconds, message: '' };
  const { message } = outcome;
  if (outcome.kind === 'unavailable') return { error: UNAVAILABLE, retryAfterSeconds: 0, message };
  if (outcome.code === AUTH_ERROR_TOO_FREQUENT) {
    // The code that was sent before still counts.
    const { cooldown_seconds = 0 } = (outcome.data ?? {}) as { cooldown_seconds?: number };
    return { error: OK, retryAfterSeconds: cooldown_seconds, message };
  }
  return { error: outcome.code === ERROR_INVALID_FIELD ? INVALID : REJECTED, retryAfterSeconds: 0, message };
}

/** How the outcomes of a sign-in are called in its answer; first those that the server's own codes tell apart. */
interface LoginErrors extends Readonly<Record<SignInOutcome['kind'], number>> {
  readonly codes: Readonly<Record<number, number>>;
}

const EMAIL_LOGIN: LoginErrors = {
  codes: {
    [ERROR_INVALID_FIELD]: LoginEmailError.LOGIN_EMAIL_ERROR_INVALID_INPUT,
    [AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE]: LoginEmailError.LOGIN_EMAIL_ERROR_INCORRECT_CODE,
    [AUTH_ERROR_EXPIRED_CODE]: LoginEmailError.LOGIN_EMAIL_ERROR_EXPIRED_CODE,
  },
  answered: LoginEmailError.LOGIN_EMAIL_ERROR_OK,
  refused: LoginEmailError.LOGIN_EMAIL_ERROR_REJECTED,
  superseded: LoginEmailError.LOGIN_EMAIL_ERROR_REJECTED,
  unavailable: LoginEmailError.LOGIN_EMAIL_ERROR_UNAVAILABLE,
  'not-stored': LoginEmailError.LOGIN_EMAIL_ERROR_PERSIST_FAILED,
};

const PROVIDER_LOGIN: LoginErrors = {
  codes: { [ERROR_INVALID_FIELD]: LoginError.LOGIN_ERROR_INVALID_INPUT },
  answered: LoginError.LOGIN_ERROR_OK,
  refused: LoginError.LOGIN_ERROR_REJECTED,
  superseded: LoginError.LOGIN_ERROR_REJECTED,
  unavailable: LoginError.LOGIN_ERROR_UNAVAILABLE,
  'not-stored': LoginError.LOGIN_ERROR_PERSIST_FAILED,
};

function loginAnswer(outcome: SignInOutcome, errors: LoginErrors) {
  if (outcome.kind === 'answered') return { error: errors.answered, message: '', ...outcome.data };
  const named = outcome.kind === 'refused' ? errors.codes[outcome.code] : undefined;
  return { error: named ?? errors[outcome.kind], message: outcome.message, isNewUser: false };
}

/** The steps of Google's browser sign-in are the server's. While it can't be reached, a poll may simply be repeated. */
function googleStep<Q, A extends { error: number }>(line: GatewayLine, { id, request, answer }: Call<Q, A>) {
  return async (message: Q): Promise<A> => {
    const call = line.call(Auth.serviceId, id, request.encode(message).finish());
    const result = await withTimeLimit(call, TIMEOUT_MS, () => new Error('The server took too long')).catch(() => undefined);
    if (result?.status === Status.OK && result.payload) return answer.decode(result.payload);
    return answer.create({ error: GoogleDesktopLoginError.GOOGLE_DESKTOP_LOGIN_ERROR_UNAVAILABLE } as Partial<A>);
  };
}

export function authMethods(session: Session, api: ApiClient, line: GatewayLine, telemetry: Telemetry): Implementation<typeof Auth, void> {
  return {
    sendEmailCode: ({ email }) => sendEmailCode(api, email),
    loginEmail: async (request) => loginAnswer(await session.signIn(({ auth }, options) => auth.loginEmail(request, options)), EMAIL_LOGIN),
    loginGoogle: async ({ idToken, googleGrantId }) =>
      loginAnswer(
        await session.signIn(({ auth }, options) => auth.loginGoogle({ id_token: idToken, google_grant_id: googleGrantId }, options)),
        PROVIDER_LOGIN,
      ),
    loginApple: async ({ idToken, userInfo }) => {
      const { name, email } = userInfo ?? {};
      const user = userInfo && { email, name: name && { first_name: name.firstName, last_name: name.lastName } };
      return loginAnswer(
        await session.signIn(({ auth }, options) => auth.loginApple({ id_token: idToken, user }, options)),
        PROVIDER_LOGIN,
      );
    },
    // The answer acknowledges; the outcome comes on the stream.
    restoreSession: ({ imported }) => {
      const start = performance.now();
      void session.restore(imported).then(() => {
        const outcome = session.id ? 'signed_in' : 'signed_out';
        telemetry.record('native_session_restored', { outcome, duration_ms: Math.round(performance.now() - start) });
      });
      return {};
    },
    getAccessToken: () => session.accessToken(),
    refreshAccessToken: ({ accessToken }) => session.refresh(accessToken),
    signOut: async () => {
      await session.signOut();
      return {};
    },
    startGoogleDesktopLogin: googleStep(line, Auth.methods.startGoogleDesktopLogin),
    pollGoogleDesktopLogin: googleStep(line, Auth.methods.pollGoogleDesktopLogin),
    cancelGoogleDesktopLogin: googleStep(line, Auth.methods.cancelGoogleDesktopLogin),
    authState: (_, emit) => {
      emit(session.state);
      return session.onChange(emit);
    },
  };
}
