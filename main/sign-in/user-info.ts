import * as v from 'valibot';
import { ANALYTICS_USER_ID_PATTERN } from '../../common/analytics/user-id.ts';
import { fitting } from '../../common/fitting.ts';
import type { UserEditRequest } from '../../common/server/api/user.ts';
import type { AuthUserInfo, EditUserInfoInput } from '../../common/sign-in.ts';

/** The record of the signed-in user: read from the server's profile, from the cached file, and from a page's edit. */

type Loose = Readonly<Record<string, unknown>>;

/** Without the fields that hold undefined, so that absent and unset are the same. */
const compact = <T extends object>(record: T): T =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

const finite = v.pipe(v.number(), v.finite());
const analyticsUserId = v.pipe(v.string(), v.regex(ANALYTICS_USER_ID_PATTERN));

const featureKeys = v.pipe(
  v.array(v.unknown()),
  v.transform((keys) => keys.filter((key): key is string => typeof key === 'string' && key !== '')),
);

/** Both switches or nothing. Servers write snake case, older files too. */
const permissions = v.pipe(
  v.looseObject({}),
  v.transform((switches: Loose) => ({
    notificationsEnabled: switches.notifications_enabled ?? switches.notificationsEnabled,
    listeningRecapNotificationsEnabled: switches.listening_recap_notifications_enabled ?? switches.listeningRecapNotificationsEnabled,
  })),
  v.object({ notificationsEnabled: v.boolean(), listeningRecapNotificationsEnabled: v.boolean() }),
);

const SERVER_PROFILE = {
  id: finite,
  analytics_user_id: analyticsUserId,
  email: v.string(),
  nickname: v.string(),
  avatar: v.string(),
  language: v.string(),
  country: v.string(),
  onboarding_ask: finite,
  permissions,
  super_user: v.boolean(),
  enabled_features: featureKeys,
};

/** From the server's profile; whatever is missing takes a default. */
export function toAuthUserInfo(user: unknown): AuthUserInfo {
  const profile = fitting(SERVER_PROFILE, user);
  const { email = '' } = profile;
  return compact<AuthUserInfo>({
    id: profile.id ?? 0,
    analyticsUserId: profile.analytics_user_id,
    email,
    nickname: profile.nickname ?? email.replace(/@.*$/s, ''),
    avatar: profile.avatar || null,
    language: profile.language ?? 'en',
    country: profile.country || undefined,
    onboardingAsk: profile.onboarding_ask,
    permissions: profile.permissions,
    isSuperUser: profile.super_user,
    enabledFeatures: profile.enabled_features,
  });
}

const CACHED_DETAILS = {
  analyticsUserId,
  country: v.string(),
  onboardingAsk: finite,
  permissions,
  isSuperUser: v.boolean(),
  enabledFeatures: featureKeys,
};

/** The content of the cached file. Without one of the five fields that are named here it is no user. */
export const CachedUserInfo = v.pipe(
  v.looseObject({ id: v.number(), email: v.string(), nickname: v.string(), avatar: v.nullable(v.string()), language: v.string() }),
  v.transform(
    ({ id, email, nickname, avatar, language, ...details }): AuthUserInfo => ({
      id,
      email,
      nickname,
      avatar,
      language,
      ...fitting(CACHED_DETAILS, details),
    }),
  ),
);

const switchInput = v.nullable(v.boolean());
/** A page may write the switches in snake case too, but its own spelling comes first. */
const permissionsInput = v.pipe(
  v.fallback(v.looseObject({}), {}),
  v.transform((switches: Loose) =>
    fitting(
      { notificationsEnabled: switchInput, listeningRecapNotificationsEnabled: switchInput },
      {
        notificationsEnabled: switches.notificationsEnabled ?? switches.notifications_enabled,
        listeningRecapNotificationsEnabled: switches.listeningRecapNotificationsEnabled ?? switches.listening_recap_notifications_enabled,
      },
    ),
  ),
);

const EDIT = {
  avatar: v.nullable(v.string()),
  language: v.nullable(v.string()),
  nickname: v.nullable(v.string()),
  onboardingAsk: v.nullable(finite),
  permissions: v.nullable(permissionsInput),
};

/** What a page wants to change. Null takes a value back; fields of a wrong kind are left out. */
export const toEditUserInfoInput = (payload: unknown): EditUserInfoInput => fitting(EDIT, payload);

export function toEditRequest({ avatar, language, nickname, onboardingAsk, permissions }: EditUserInfoInput): UserEditRequest {
  return compact<UserEditRequest>({
    avatar,
    language,
    nickname,
    onboarding_ask: onboardingAsk,
    permissions:
      permissions &&
      compact({
        notifications_enabled: permissions.notificationsEnabled,
        listening_recap_notifications_enabled: permissions.listeningRecapNotificationsEnabled,
      }),
  });
}

/** The analytics id that an access token names. Its signature isn't checked: the id serves analytics only. */
export function getJwtAnalyticsUserId(token: unknown): string | undefined {
  const segments = typeof token === 'string' ? token.split('.') : [];
  if (segments.length !== 3 || !segments[1]) return undefined;
  try {
    const claims: unknown = JSON.parse(Buffer.from(segments[1], 'base64url').toString('utf8'));
    return fitting({ analytics_user_id: analyticsUserId }, claims).analytics_user_id;
  } catch {
    return undefined;
  }
}

/** The same user with the analytics id that profile and token agree on; with none when they differ. */
export function resolveAuthAnalyticsIdentity(user: AuthUserInfo, token: string | null): AuthUserInfo {
  const named = getJwtAnalyticsUserId(token);
  const known = user.analyticsUserId;
  return withAnalyticsUserId(user, known && named && known !== named ? undefined : (known ?? named));
}

export function withAnalyticsUserId(user: AuthUserInfo, analyticsUserId: string | undefined): AuthUserInfo {
  return user.analyticsUserId === analyticsUserId ? user : compact({ ...user, analyticsUserId });
}
