import type { UserEditRequest } from '../../common/server/api/user.ts';
import type { AuthUserInfo, AuthUserPermissions, EditUserInfoInput } from '../../common/sign-in.ts';

/** The record of the signed-in user: read from the server's profile, from the cached file, and from a page's edit. */

type Loose = Readonly<Record<string, unknown>>;

const isRecord = (value: unknown): value is Loose => typeof value === 'object' && value !== null && !Array.isArray(value);
const isText = (value: unknown): value is string => typeof value === 'string';
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean';

/** The value where it is of the right kind; else undefined, which leaves the field out. */
const when = <T>(isRight: (value: unknown) => value is T, value: unknown): T | undefined => (isRight(value) ? value : undefined);

/** Without the fields that hold undefined, so that absent and unset are the same. */
const compact = <T extends object>(record: T): T =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

export const isAnalyticsUserId = (value: unknown): value is string => isText(value) && /^au_[0-9a-f]{32}$/.test(value);

const featureKeys = (value: unknown): string[] | undefined =>
  Array.isArray(value) ? value.filter((key): key is string => isText(key) && key !== '') : undefined;

/** Both switches or nothing. Servers write snake case, older files too. */
function readPermissions(value: unknown): AuthUserPermissions | undefined {
  if (!isRecord(value)) return undefined;
  const notificationsEnabled = value.notifications_enabled ?? value.notificationsEnabled;
  const recaps = value.listening_recap_notifications_enabled ?? value.listeningRecapNotificationsEnabled;
  return isBoolean(notificationsEnabled) && isBoolean(recaps)
    ? { notificationsEnabled, listeningRecapNotificationsEnabled: recaps }
    : undefined;
}

/** From the server's profile; whatever is missing takes a default. */
export function toAuthUserInfo(user: unknown): AuthUserInfo {
  const profile = isRecord(user) ? user : {};
  const email = when(isText, profile.email) ?? '';
  return compact<AuthUserInfo>({
    id: when(isNumber, profile.id) ?? 0,
    analyticsUserId: when(isAnalyticsUserId, profile.analytics_user_id),
    email,
    nickname: when(isText, profile.nickname) ?? email.replace(/@.*$/s, ''),
    avatar: when(isText, profile.avatar) || null,
    language: when(isText, profile.language) ?? 'en',
    country: when(isText, profile.country) || undefined,
    onboardingAsk: when(isNumber, profile.onboarding_ask),
    permissions: readPermissions(profile.permissions),
    isSuperUser: when(isBoolean, profile.super_user),
    enabledFeatures: featureKeys(profile.enabled_features),
  });
}

/** From the content of the cached file; null when it is no user. */
export function parseAuthUserInfo(value: unknown): AuthUserInfo | null {
  if (!isRecord(value)) return null;
  const { id, email, nickname, avatar, language } = value;
  if (typeof id !== 'number' || !isText(email) || !isText(nickname) || !isText(language)) return null;
  if (avatar !== null && !isText(avatar)) return null;
  return compact<AuthUserInfo>({
    id,
    analyticsUserId: when(isAnalyticsUserId, value.analyticsUserId),
    email,
    nickname,
    avatar,
    language,
    country: when(isText, value.country),
    onboardingAsk: when(isNumber, value.onboardingAsk),
    permissions: readPermissions(value.permissions),
    isSuperUser: when(isBoolean, value.isSuperUser),
    enabledFeatures: featureKeys(value.enabledFeatures),
  });
}

const orNull =
  <T>(isRight: (value: unknown) => value is T) =>
  (value: unknown): value is T | null =>
    value === null || isRight(value);

function toPermissionsInput(value: unknown): EditUserInfoInput['permissions'] {
  if (value === null) return null;
  if (!isRecord(value)) return {};
  return compact({
    notificationsEnabled: when(orNull(isBoolean), value.notificationsEnabled ?? value.notifications_enabled),
    listeningRecapNotificationsEnabled: when(
      orNull(isBoolean),
      value.listeningRecapNotificationsEnabled ?? value.listening_recap_notifications_enabled,
    ),
  });
}

/** What a page wants to change. Null takes a value back; fields of a wrong kind are left out. */
export function toEditUserInfoInput(payload: unknown): EditUserInfoInput {
  const edit = isRecord(payload) ? payload : {};
  return compact<EditUserInfoInput>({
    avatar: when(orNull(isText), edit.avatar),
    language: when(orNull(isText), edit.language),
    nickname: when(orNull(isText), edit.nickname),
    onboardingAsk: when(orNull(isNumber), edit.onboardingAsk),
    permissions: 'permissions' in edit ? toPermissionsInput(edit.permissions) : undefined,
  });
}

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
  const segments = isText(token) ? token.split('.') : [];
  if (segments.length !== 3 || !segments[1]) return undefined;
  try {
    const claims: unknown = JSON.parse(Buffer.from(segments[1], 'base64url').toString('utf8'));
    return when(isAnalyticsUserId, isRecord(claims) ? claims.analytics_user_id : undefined);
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
