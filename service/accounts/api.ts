import { APPLE_SIGN_IN_HOST, GOOGLE_SIGN_IN_HOST } from '../../common/addresses.ts';
import type { OpenedSession, RefreshedSession } from '../../common/server/api/auth.ts';
import type { UserEditRequest } from '../../common/server/api/user.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import {
  Auth,
  CancelGoogleDesktopLoginResponse,
  GoogleDesktopLoginError,
  GoogleDesktopLoginStatus,
  PollGoogleDesktopLoginResponse,
} from '../../common/services/auth.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, type ApiRequest } from '../http.ts';
import { type Body, optionalField, requiredText } from '../input.ts';
import { isEmail, type LoginMethod, normalizeEmail, type Person } from './accounts.ts';
import { CODE_INTERVAL_SECONDS } from './email-codes.ts';
import { identityPage } from './identity-page.ts';
import { ATTEMPT_SECONDS, type AttemptStatus, type Provider } from './identity-provider.ts';
import type { DeviceInfo } from './sessions.ts';

/** Signing in and out, the signed-in account, and the pages of the providers. */

/** The sites on which the providers ask their users. The application's shell opens them at this service. */
const SITES: Readonly<Record<Provider, string>> = { google: GOOGLE_SIGN_IN_HOST, apple: APPLE_SIGN_IN_HOST };

const IDENTITY_REFUSED = 10007;

function deviceOf({ headers }: ApiRequest): DeviceInfo {
  try {
    const info: unknown = JSON.parse(String(headers['zelu-client-info']));
    return typeof info === 'object' && info !== null ? (info as DeviceInfo) : {};
  } catch {
    return {};
  }
}

function emailOf(body: Body): string {
  const email = normalizeEmail(requiredText(body, 'email'));
  if (!isEmail(email)) throw new ApiFailure(ERROR_INVALID_FIELD, 'that is no email address');
  return email;
}

export function accounts(context: ServiceContext): void {
  signIn(context);
  account(context);
  for (const provider of ['google', 'apple'] as const) providerSite(context, provider);
  googleAttempts(context);
  appleAttempts(context);
}

function signIn({ api, control, identity: { accounts, sessions, codes, provider } }: ServiceContext): void {
  const open = (request: ApiRequest, person: Person, method: LoginMethod): OpenedSession => {
    const device = deviceOf(request);
    const { account, isNewUser } = accounts.enter({ language: String(device.language ?? ''), ...person }, method);
    const { session, refreshToken } = sessions.open(account, method, device);
    return { ...tokens({ account, session }), refresh_token: refreshToken, is_new_user: isNewUser };
  };
  const tokens = (signedIn: { account: number; session: string }): RefreshedSession => {
    const analyticsUserId = accounts.profile(signedIn.account).analytics_user_id ?? '';
    return {
      access_token: sessions.accessToken(signedIn.session, analyticsUserId),
      session_id: signedIn.session,
      user_id: signedIn.account,
      analytics_user_id: analyticsUserId,
    };
  };
  const redeem = (from: Provider, body: Body): Person => {
    const person = provider.redeem(from, requiredText(body, 'id_token'), optionalField(body, 'google_grant_id', 'text'));
    if (!person) throw new ApiFailure(IDENTITY_REFUSED, 'the identity token is not valid');
    return person;
  };

  api
    .on('POST /user/send_email_code', ({ body }) => {
      const email = emailOf(body);
      const interval = control.get<number>('codeIntervalSeconds') ?? CODE_INTERVAL_SECONDS;
      const code = codes.create(email, interval);
      control.send(email, `Your sign-in code is ${code}`, `Enter ${code} in Zelu to sign in. The code is valid for ten minutes.`);
      return { cooldown_seconds: interval };
    })
    .on('POST /user/login_email', (request) => {
      const email = emailOf(request.body);
      codes.spend(email, requiredText(request.body, 'code'));
      return open(request, { email, name: optionalField(request.body, 'nickname', 'text') }, 'email');
    })
    .on('POST /user/login_google', (request) => open(request, redeem('google', request.body), 'google'))
    .on('POST /user/login_apple', (request) => open(request, redeem('apple', request.body), 'apple'))
    .on('POST /auth/refresh', (request) => tokens(sessions.use(requiredText(request.body, 'refresh_token'), deviceOf(request))))
    .onPrivate('POST /control/expire-access-tokens', () => sessions.expireAccessTokens())
    .on('POST /auth/logout', ({ body }) => sessions.endByToken(requiredText(body, 'refresh_token')));
}

/** The fields of an edit, each of the right type. Null is a value of its own. */
function toEdit(body: Body): UserEditRequest {
  const field = <K extends 'text' | 'integer' | 'boolean'>(from: Body, name: string, type: K) =>
    from[name] === null ? null : optionalField(from, name, type);
  const record = (from: Body, name: string) => (typeof from[name] === 'object' ? (from[name] as Body | null) : undefined);
  const permissions = record(body, 'permissions');
  const consent = record(record(body, 'privacy') ?? {}, 'content_review') ?? {};
  return {
    avatar: field(body, 'avatar', 'text'),
    language: field(body, 'language', 'text'),
    nickname: field(body, 'nickname', 'text'),
    onboarding_ask: field(body, 'onboarding_ask', 'integer'),
    permissions: permissions && {
      notifications_enabled: field(permissions, 'notifications_enabled', 'boolean'),
      listening_recap_notifications_enabled: field(permissions, 'listening_recap_notifications_enabled', 'boolean'),
    },
    privacy: {
      content_review: {
        enabled: optionalField(consent, 'enabled', 'boolean'),
        copy_language: optionalField(consent, 'copy_language', 'text'),
      },
    },
  };
}

function account({ api, accountOf, identity: { accounts, sessions } }: ServiceContext): void {
  api
    .on('GET /user/info', ({ accessToken }) => accounts.profile(accountOf(accessToken)))
    .on('POST /user/edit', ({ accessToken, body }) => accounts.edit(accountOf(accessToken), toEdit(body)))
    .on('GET /user/devices', ({ accessToken }) => {
      const list = sessions.list(sessions.check(accessToken));
      return { sessions: list, total: list.length, max_devices: 0 };
    })
    .on('POST /user/logout_device', ({ accessToken, body }) => sessions.end(accountOf(accessToken), requiredText(body, 'session_id')))
    .on('POST /user/logout_others', ({ accessToken }) => ({ logged_out_count: sessions.endOthers(sessions.check(accessToken)) }))
    .on('DELETE /user/account', ({ accessToken }) => {
      accounts.delete(accountOf(accessToken));
      return { success: true };
    });
}

function providerSite({ api, identity: { provider } }: ServiceContext, name: Provider): void {
  const attemptOf = (id: string) => (provider.waiting(id) === name ? id : '');
  api
    .on(`GET ${SITES[name]}/auth/authorize`, ({ query }) => identityPage(attemptOf(query.get('attempt') ?? '') ? name : undefined))
    .on(`POST ${SITES[name]}/auth/decide`, ({ body }) => {
      const email = optionalField(body, 'email', 'text');
      const person = email === undefined ? undefined : { email, name: optionalField(body, 'name', 'text') };
      const isTaken = provider.decide(attemptOf(requiredText(body, 'attempt')), person);
      if (!isTaken) throw new ApiFailure(IDENTITY_REFUSED, 'this sign-in has ended', { status: 410 });
    });
}

const authorizationUrl = (provider: Provider, attempt: string) => `https://${SITES[provider]}/auth/authorize?attempt=${attempt}`;

const GOOGLE_STATUS: Readonly<Record<AttemptStatus, number>> = {
  pending: GoogleDesktopLoginStatus.GOOGLE_DESKTOP_LOGIN_STATUS_PENDING,
  completed: GoogleDesktopLoginStatus.GOOGLE_DESKTOP_LOGIN_STATUS_COMPLETED,
  denied: GoogleDesktopLoginStatus.GOOGLE_DESKTOP_LOGIN_STATUS_FAILED,
  cancelled: GoogleDesktopLoginStatus.GOOGLE_DESKTOP_LOGIN_STATUS_CANCELLED,
  expired: GoogleDesktopLoginStatus.GOOGLE_DESKTOP_LOGIN_STATUS_EXPIRED,
};
const { GOOGLE_DESKTOP_LOGIN_ERROR_OK: OK, GOOGLE_DESKTOP_LOGIN_ERROR_INVALID_ATTEMPT: INVALID_ATTEMPT } = GoogleDesktopLoginError;

/** Google's attempts come through the native runtime, from callers without a session. */
function googleAttempts({ native, identity: { provider } }: ServiceContext): void {
  native.add(Auth, {
    startGoogleDesktopLogin: () => {
      const { id, pollToken } = provider.start('google');
      const url = authorizationUrl('google', id);
      return { error: OK, message: '', attemptId: id, pollToken, authorizationUrl: url, expiresInSeconds: ATTEMPT_SECONDS };
    },
    pollGoogleDesktopLogin: ({ attemptId, pollToken }) => {
      const state = provider.poll(attemptId, pollToken);
      if (!state) return PollGoogleDesktopLoginResponse.create({ error: INVALID_ATTEMPT });
      return PollGoogleDesktopLoginResponse.create({
        error: OK,
        status: GOOGLE_STATUS[state.status],
        idToken: state.idToken,
        googleGrantId: state.grantId,
        errorCode: state.status === 'denied' ? 'authorization_denied' : '',
      });
    },
    cancelGoogleDesktopLogin: ({ attemptId, pollToken }) => {
      const state = provider.cancel(attemptId, pollToken);
      return CancelGoogleDesktopLoginResponse.create(
        state ? { error: OK, status: GOOGLE_STATUS[state.status] } : { error: INVALID_ATTEMPT },
      );
    },
  });
}

/** Apple's attempts come from the main process itself. */
function appleAttempts({ api, identity: { provider } }: ServiceContext): void {
  const attempt = (body: Body): [string, string] => [requiredText(body, 'attempt_id'), requiredText(body, 'poll_token')];
  api
    .on('POST /user/login_apple/desktop/start', () => {
      const { id, pollToken } = provider.start('apple');
      return { attempt_id: id, poll_token: pollToken, authorization_url: authorizationUrl('apple', id), expires_in: ATTEMPT_SECONDS };
    })
    .on('POST /user/login_apple/desktop/poll', ({ body }) => {
      const { status, idToken, person } = provider.poll(...attempt(body)) ?? { status: 'failed' };
      if (!person) return { status: status === 'denied' ? 'cancelled' : status };
      const user = { name: { firstName: person.name, lastName: '' }, email: person.email };
      return { status, id_token: idToken, user_info: user };
    })
    .on('POST /user/login_apple/desktop/cancel', ({ body }) => void provider.cancel(...attempt(body)));
}
