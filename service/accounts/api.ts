import type { AddressInfo } from 'node:net';
import { check, type InferOutput, nullish, object, pipe, transform } from 'valibot';
import { APPLE_SIGN_IN_HOST, GOOGLE_SIGN_IN_HOST, PRODUCT_WEB_HOST } from '../../common/addresses.ts';
import type { OpenedSession, RefreshedSession } from '../../common/server/api/auth.ts';
import type { UserProfile } from '../../common/server/api/user.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import {
  Auth,
  CancelGoogleDesktopLoginResponse,
  GoogleDesktopLoginError,
  GoogleDesktopLoginStatus,
  PollGoogleDesktopLoginResponse,
} from '../../common/services/auth.ts';
import type { ServiceContext } from '../context.ts';
import { drawSmallPicture } from '../files/small-picture.ts';
import { ApiFailure, type ApiRequest, NOT_FOUND, type SignedIn } from '../http.ts';
import { boolean, file, integer, optionalBoolean, optionalRecord, optionalText, requiredText, text } from '../input.ts';
import { isEmail, type LoginMethod, normalizeEmail, type Person } from './accounts.ts';
import { CODE_INTERVAL_SECONDS } from './email-codes.ts';
import { identityPage } from './identity-page.ts';
import { ATTEMPT_SECONDS, type AttemptStatus, type Provider } from './identity-provider.ts';
import { toPictureAddress, toPicturePath } from './pictures.ts';
import type { DeviceInfo } from './sessions.ts';

/** Signing in and out, the signed-in account, and the pages of the providers. */

/** The sites on which the providers ask their users. The application's shell opens them at this service. */
const SITES: Readonly<Record<Provider, string>> = { google: GOOGLE_SIGN_IN_HOST, apple: APPLE_SIGN_IN_HOST };

const IDENTITY_REFUSED = 10007;

function deviceOf({ headers }: Pick<ApiRequest, 'headers'>): DeviceInfo {
  try {
    const info: unknown = JSON.parse(String(headers['zelu-client-info']));
    return typeof info === 'object' && info !== null ? (info as DeviceInfo) : {};
  } catch {
    return {};
  }
}

const emailAddress = pipe(requiredText, transform(normalizeEmail), check(isEmail, 'that is no email address'));

export function accounts(context: ServiceContext): void {
  signIn(context);
  account(context);
  pictures(context);
  for (const provider of ['google', 'apple'] as const) providerSite(context, provider);
  googleAttempts(context);
  appleAttempts(context);
}

const EmailLogin = object({ email: emailAddress, code: requiredText, nickname: optionalText });
const ProviderLogin = object({ id_token: requiredText, google_grant_id: optionalText });
const Refresh = object({ refresh_token: requiredText });

/** Only the native runtime signs in, refreshes and signs out, so all of it asks for the secret. */
function signIn({ api, control, identity: { accounts, sessions, codes, provider } }: ServiceContext): void {
  const open = (request: Pick<ApiRequest, 'headers'>, person: Person, method: LoginMethod): OpenedSession => {
    const device = deviceOf(request);
    const { account, isNewUser } = accounts.enter({ language: String(device.language ?? ''), ...person }, method);
    const { session, refreshToken } = sessions.open(account, method, device);
    return { ...tokens({ account, session }), refresh_token: refreshToken, is_new_user: isNewUser };
  };
  const tokens = (signedIn: SignedIn): RefreshedSession => {
    const analyticsUserId = accounts.profile(signedIn.account).analytics_user_id ?? '';
    return {
      access_token: sessions.accessToken(signedIn.session, analyticsUserId),
      session_id: signedIn.session,
      user_id: signedIn.account,
      analytics_user_id: analyticsUserId,
    };
  };
  const redeem = (from: Provider, { id_token, google_grant_id }: InferOutput<typeof ProviderLogin>): Person => {
    const person = provider.redeem(from, id_token, google_grant_id);
    if (!person) throw new ApiFailure(IDENTITY_REFUSED, 'the identity token is not valid');
    return person;
  };

  api
    .onPrivate('POST /user/send_email_code', object({ email: emailAddress }), ({ body: { email } }) => {
      const interval = control.get<number>('codeIntervalSeconds') ?? CODE_INTERVAL_SECONDS;
      const code = codes.create(email, interval);
      control.send(email, `Your sign-in code is ${code}`, `Enter ${code} in Zelu to sign in. The code is valid for ten minutes.`);
      return { cooldown_seconds: interval };
    })
    .onPrivate('POST /user/login_email', EmailLogin, (request) => {
      const { email, code, nickname } = request.body;
      codes.spend(email, code);
      return open(request, { email, name: nickname }, 'email');
    })
    .onPrivate('POST /user/login_google', ProviderLogin, (request) => open(request, redeem('google', request.body), 'google'))
    .onPrivate('POST /user/login_apple', ProviderLogin, (request) => open(request, redeem('apple', request.body), 'apple'))
    .onPrivate('POST /auth/refresh', Refresh, (request) => tokens(sessions.use(request.body.refresh_token, deviceOf(request))))
    .onPrivate('POST /auth/logout', Refresh, ({ body }) => sessions.endByToken(body.refresh_token))
    .onPrivate('POST /control/expire-access-tokens', () => sessions.expireAccessTokens());
}

/** Null is a value of its own: it brings a field's first value back. */
const Edit = object({
  avatar: nullish(text),
  language: nullish(text),
  nickname: nullish(text),
  onboarding_ask: nullish(integer),
  permissions: optionalRecord({
    notifications_enabled: nullish(boolean),
    listening_recap_notifications_enabled: nullish(boolean),
  }),
  privacy: optionalRecord({ content_review: optionalRecord({ enabled: optionalBoolean, copy_language: optionalText }) }),
});

const portOf = ({ http }: ServiceContext['api']) => (http.address() as AddressInfo).port;

function account({ api, broker, files, identity: { accounts, sessions, pictures } }: ServiceContext): void {
  const profileFor = ({ avatar, ...profile }: UserProfile): UserProfile => ({
    ...profile,
    avatar: avatar && toPictureAddress(avatar, portOf(api)),
  });
  accounts.forgetAlso((account) => broker.forget(account));
  accounts.forgetAlso((account) => files.removeAll(account));
  api
    .on('GET /user/info', ({ account }) => profileFor(accounts.profile(account)))
    .on('POST /user/edit', Edit, ({ account, body }) => {
      const { content_review } = body.privacy ?? {};
      const { avatar: before } = accounts.profile(account);
      const avatar = body.avatar && toPicturePath(body.avatar);
      const profile = accounts.edit(account, { ...body, avatar, privacy: { content_review: content_review ?? undefined } });
      if (before && before !== profile.avatar) pictures.remove(account, before);
      return profileFor(profile);
    })
    .on('GET /user/devices', (signedIn) => {
      const list = sessions.list(signedIn);
      return { sessions: list, total: list.length, max_devices: 0 };
    })
    .on('POST /user/logout_device', object({ session_id: requiredText }), ({ account, body }) => sessions.end(account, body.session_id))
    .on('POST /user/logout_others', (signedIn) => ({ logged_out_count: sessions.endOthers(signedIn) }))
    .on('DELETE /user/account', async ({ account }) => {
      sessions.noteDeletion(account);
      await accounts.delete(account);
      return { success: true };
    });
}

/** What the application itself lets through, and room for the form around it. */
const MAX_PICTURE_FORM_BYTES = 5 * 1024 * 1024 + 64 * 1024;

function pictures({ api, identity: { pictures } }: ServiceContext): void {
  api
    .on(
      'POST /upload/image',
      object({ file }),
      async ({ account, body }) => {
        // Drawn anew, it says nothing any more about where it was taken.
        const picture = await drawSmallPicture(Buffer.from(await body.file.arrayBuffer())).catch(() => {
          throw new ApiFailure(ERROR_INVALID_FIELD, 'This file holds no picture.');
        });
        return { url: toPictureAddress(pictures.add(account, picture), portOf(api)) };
      },
      MAX_PICTURE_FORM_BYTES,
    )
    .onSite(`GET ${PRODUCT_WEB_HOST}/picture/:name`, ({ params: { name = '' } }) => {
      const bytes = pictures.find(name);
      if (!bytes) throw new ApiFailure(NOT_FOUND, 'there is no such picture', { status: 404 });
      return { bytes, type: 'image/webp' };
    });
}

const Decision = object({ attempt: requiredText, email: optionalText, name: optionalText });

function providerSite({ api, identity: { provider } }: ServiceContext, name: Provider): void {
  const attemptOf = (id: string) => (provider.waiting(id) === name ? id : '');
  api
    .onSite(`GET ${SITES[name]}/auth/authorize`, ({ query }) => identityPage(attemptOf(query.get('attempt') ?? '') ? name : undefined))
    .onSite(`POST ${SITES[name]}/auth/decide`, Decision, ({ body: { attempt, email, name } }) => {
      const isTaken = provider.decide(attemptOf(attempt), email === undefined ? undefined : { email, name });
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

const AppleAttempt = object({ attempt_id: requiredText, poll_token: requiredText });

/** Apple's attempts come from the main process itself. */
function appleAttempts({ api, identity: { provider } }: ServiceContext): void {
  api
    .onPrivate('POST /user/login_apple/desktop/start', () => {
      const { id, pollToken } = provider.start('apple');
      return { attempt_id: id, poll_token: pollToken, authorization_url: authorizationUrl('apple', id), expires_in: ATTEMPT_SECONDS };
    })
    .onPrivate('POST /user/login_apple/desktop/poll', AppleAttempt, ({ body }) => {
      const { status, idToken, person } = provider.poll(body.attempt_id, body.poll_token) ?? { status: 'failed' };
      if (!person) return { status: status === 'denied' ? 'cancelled' : status };
      const user = { name: { firstName: person.name, lastName: '' }, email: person.email };
      return { status, id_token: idToken, user_info: user };
    })
    .onPrivate('POST /user/login_apple/desktop/cancel', AppleAttempt, ({ body }) => void provider.cancel(body.attempt_id, body.poll_token));
}
