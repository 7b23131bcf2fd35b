import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type * as Server from '../../common/server/api/user.ts';
import type { Implementation } from '../../common/service-host.ts';
import { Outcome as NativeOutcome } from '../../common/services/outcome.ts';
import {
  DeviceSession,
  EditProfileError,
  type EditProfileRequest,
  EditProfileResponse,
  ListDeviceSessionsResponse,
  RefreshProfileError,
  RefreshProfileResponse,
  type User,
  UserProfile,
  UserProfileSnapshot,
  UserServerResult,
} from '../../common/services/user.ts';
import type { ApiClient, Outcome } from './api-client.ts';
import type { Session } from './session.ts';

const logger = createLogger('native');

const timeText = (seconds: number | undefined) => (seconds === undefined ? '' : String(seconds));

function toProfile(user: Server.UserProfile): UserProfile {
  const { permissions = {}, privacy: { content_review: consent } = {} } = user;
  return UserProfile.create({
    id: user.id,
    email: user.email,
    nickname: user.nickname,
    avatarUrl: user.avatar ?? '',
    language: user.language,
    country: user.country,
    notificationsEnabled: permissions.notifications_enabled ?? false,
    listeningRecapNotificationsEnabled: permissions.listening_recap_notifications_enabled ?? false,
    shouldAskOnboarding: user.onboarding_ask === 1,
    hasGoogle: user.has_google,
    hasApple: user.has_apple,
    superUser: user.super_user,
    enabledFeatures: [...(user.enabled_features ?? [])],
    createTime: timeText(user.create_time),
    lastLoginTime: timeText(user.last_login_time),
    privacy: consent && { contentReview: { enabled: consent.enabled, updatedAt: consent.updated_at ?? undefined } },
  });
}

/** Only what the request sets, or nothing when it sets nothing. */
function toEdit({ nickname, language, listeningRecapNotificationsEnabled: recaps, privacy }: EditProfileRequest) {
  const { enabled, copyLanguage } = privacy?.contentReview ?? {};
  const edit: Server.UserEditRequest = {
    ...(nickname !== undefined && { nickname }),
    ...(language !== undefined && { language }),
    ...(recaps !== undefined && { permissions: { listening_recap_notifications_enabled: recaps } }),
    ...((enabled ?? copyLanguage) !== undefined && { privacy: { content_review: { enabled, copy_language: copyLanguage } } }),
  };
  return Object.keys(edit).length > 0 ? edit : undefined;
}

/** The server's own verdict. Its text is empty when all went well, so that pages show their translated one. */
const serverResult = (outcome: Outcome<unknown>) =>
  outcome.kind === 'unavailable'
    ? undefined
    : UserServerResult.create(outcome.kind === 'refused' ? { code: outcome.code, message: outcome.message } : {});

const messageOf = (outcome: Outcome<unknown>) => (outcome.kind === 'answered' ? '' : outcome.message);

const nativeOutcome = {
  answered: NativeOutcome.OUTCOME_OK,
  refused: NativeOutcome.OUTCOME_REJECTED,
  unavailable: NativeOutcome.OUTCOME_UNAVAILABLE,
};

/** The signed-in user's own account. The cached profile changes only with an answer of the server. */
export class Profile {
  readonly #session: Session;
  readonly #api: ApiClient;
  readonly #onDeleted: (userId: number) => void;
  readonly #snapshots = new Listeners<[UserProfileSnapshot]>((failure) => logger.error('A listener failed:', failure));
  #cached: UserProfile | undefined;
  #userId = 0;

  /** `api` asks with the session's token. `onDeleted` hears of the end of the account. */
  constructor(session: Session, api: ApiClient, onDeleted: (userId: number) => void = () => {}) {
    this.#session = session;
    this.#api = api;
    this.#onDeleted = onDeleted;
    session.onChange(({ userId }) => {
      if (userId === this.#userId) return;
      this.#userId = userId;
      this.#cached = undefined;
      this.#snapshots.emit(UserProfileSnapshot.create());
    });
  }

  subscribe(emit: (snapshot: UserProfileSnapshot) => void): Disposer {
    emit(UserProfileSnapshot.create({ profile: this.#cached }));
    return this.#snapshots.add(emit);
  }

  async refresh(): Promise<RefreshProfileResponse> {
    const session = await this.#currentSession();
    if (!session) return RefreshProfileResponse.create({ error: RefreshProfileError.REFRESH_PROFILE_ERROR_SIGNED_OUT });
    const outcome = await this.#api.ask(({ user }, options) => user.info(options));
    if (session !== this.#session.id) {
      return RefreshProfileResponse.create({ error: RefreshProfileError.REFRESH_PROFILE_ERROR_SUPERSEDED });
    }
    const errors = {
      answered: RefreshProfileError.REFRESH_PROFILE_ERROR_OK,
      refused: RefreshProfileError.REFRESH_PROFILE_ERROR_REJECTED,
      unavailable: RefreshProfileError.REFRESH_PROFILE_ERROR_UNAVAILABLE,
    };
    return RefreshProfileResponse.create({
      error: errors[outcome.kind],
      message: messageOf(outcome),
      profile: outcome.kind === 'answered' ? this.#publish(outcome.data) : undefined,
      serverResult: serverResult(outcome),
    });
  }

  async edit(request: EditProfileRequest): Promise<EditProfileResponse> {
    const edit = toEdit(request);
    if (!edit) return EditProfileResponse.create({ error: EditProfileError.EDIT_PROFILE_ERROR_INVALID_INPUT });
    const session = await this.#currentSession();
    if (!session) return EditProfileResponse.create({ error: EditProfileError.EDIT_PROFILE_ERROR_SIGNED_OUT });
    const outcome = await this.#api.ask(({ user }, options) => user.edit(edit, options));
    const errors = {
      answered: EditProfileError.EDIT_PROFILE_ERROR_OK,
      refused: EditProfileError.EDIT_PROFILE_ERROR_REJECTED,
      unavailable: EditProfileError.EDIT_PROFILE_ERROR_UNAVAILABLE,
    };
    const isSameUser = session === this.#session.id;
    return EditProfileResponse.create({
      error: errors[outcome.kind],
      message: messageOf(outcome),
      profile: outcome.kind === 'answered' ? (isSameUser ? this.#publish(outcome.data) : toProfile(outcome.data)) : undefined,
      serverResult: serverResult(outcome),
      outcomeUnknown: outcome.kind === 'unavailable' && outcome.wasSent,
    });
  }

  async devices(): Promise<ListDeviceSessionsResponse> {
    if (!(await this.#currentSession())) return ListDeviceSessionsResponse.create({ error: NativeOutcome.OUTCOME_SIGNED_OUT });
    const outcome = await this.#api.ask(({ user }, options) => user.devices(options));
    const answer = { error: nativeOutcome[outcome.kind], message: messageOf(outcome) };
    if (outcome.kind !== 'answered') return ListDeviceSessionsResponse.create(answer);
    const { sessions, total, max_devices: maxDevices } = outcome.data;
    return ListDeviceSessionsResponse.create({ ...answer, total, maxDevices, sessions: sessions.map(toDeviceSession) });
  }

  async signOutDevice(sessionId: string): Promise<{ error: number; message: string }> {
    if (!sessionId) return { error: NativeOutcome.OUTCOME_INVALID_INPUT, message: 'no session was named' };
    const own = await this.#currentSession();
    if (!own) return { error: NativeOutcome.OUTCOME_SIGNED_OUT, message: '' };
    if (own === sessionId) return { error: NativeOutcome.OUTCOME_REJECTED, message: 'this device signs itself out another way' };
    const outcome = await this.#api.ask(({ user }, options) => user.logoutDevice(sessionId, options));
    return { error: nativeOutcome[outcome.kind], message: messageOf(outcome) };
  }

  /** The local session stays until the caller ends it. */
  async deleteAccount(): Promise<{ error: number; message: string }> {
    if (!(await this.#currentSession())) return { error: NativeOutcome.OUTCOME_SIGNED_OUT, message: '' };
    const userId = this.#userId;
    const outcome = await this.#api.ask(({ user }, options) => user.deleteAccount(options));
    const isRefused = outcome.kind === 'answered' && !outcome.data.success;
    if (outcome.kind === 'answered' && !isRefused) this.#onDeleted(userId);
    return { error: isRefused ? NativeOutcome.OUTCOME_REJECTED : nativeOutcome[outcome.kind], message: messageOf(outcome) };
  }

  /** Waits for the launch restore; empty without a session. */
  async #currentSession(): Promise<string> {
    await this.#session.accessToken();
    return this.#session.id;
  }

  #publish(user: Server.UserProfile): UserProfile {
    this.#cached = toProfile(user);
    this.#snapshots.emit({ profile: this.#cached, fromServer: true });
    return this.#cached;
  }
}

const toDeviceSession = (session: Server.DeviceSession): DeviceSession =>
  DeviceSession.create({
    sessionId: session.session_id,
    deviceType: session.device_type,
    deviceName: session.device_name,
    deviceModel: session.device_model,
    osVersion: session.os_version,
    appVersion: session.app_version,
    loginMethod: session.login_method,
    isActive: session.is_active,
    isCurrent: session.is_current,
    lastActiveTime: timeText(session.last_active_time),
    createdAt: timeText(session.created_at),
    expiresAt: timeText(session.expires_at),
  });

export function userMethods(profile: Profile): Implementation<typeof User, void> {
  return {
    refreshProfile: () => profile.refresh(),
    editProfile: (request) => profile.edit(request),
    listDeviceSessions: () => profile.devices(),
    signOutDevice: ({ sessionId }) => profile.signOutDevice(sessionId),
    deleteAccount: () => profile.deleteAccount(),
    subscribeProfile: (_, emit) => profile.subscribe(emit),
  };
}
