/*
 * Declares what can be asked about the user's account: reading and editing the profile, listing
 * and ending device sessions, and deleting the account. The profile reaches a caller in two ways,
 * as part of the answer to a refresh or an edit, and as snapshots on a stream. Edits travel in
 * messages of their own, whose fields can all be absent. Every answer to a call has an `error` and
 * a `message`, and those about the profile can add a server result.
 */
import { bool, int32, int64, message, type Of, optional, plain, repeated, string } from '../messages.ts';
import { EditProfileError, RefreshProfileError } from '../native-enumerations.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';
import { Outcome } from './outcome.ts';

/**
 * Passed on so that whoever compares an `error` finds its values beside the messages.
 */
export { EditProfileError, RefreshProfileError };

export const ContentReviewConsent = message('ContentReviewConsent', {
  enabled: plain(1, bool),
  updatedAt: optional(2, int64),
});
export type ContentReviewConsent = Of<typeof ContentReviewConsent>;

export const UserPrivacy = message('UserPrivacy', {
  contentReview: optional(1, ContentReviewConsent),
});
export type UserPrivacy = Of<typeof UserPrivacy>;

/**
 * Number 13 is skipped, and `privacy` is the one field that can be absent. The two times are
 * strings here, unlike the int64 `updatedAt` of the consent.
 */
export const UserProfile = message('UserProfile', {
  id: plain(1, int64),
  email: plain(2, string),
  nickname: plain(3, string),
  avatarUrl: plain(4, string),
  language: plain(5, string),
  country: plain(6, string),
  notificationsEnabled: plain(7, bool),
  listeningRecapNotificationsEnabled: plain(8, bool),
  shouldAskOnboarding: plain(9, bool),
  hasGoogle: plain(10, bool),
  hasApple: plain(11, bool),
  superUser: plain(12, bool),
  enabledFeatures: repeated(14, string),
  createTime: plain(15, string),
  lastLoginTime: plain(16, string),
  privacy: optional(17, UserPrivacy),
});
export type UserProfile = Of<typeof UserProfile>;

/**
 * An absent `retryable` isn't the same as false: it means that nothing was said about a retry.
 */
export const UserServerResult = message('UserServerResult', {
  code: plain(1, int32),
  message: plain(2, string),
  retryable: optional(3, bool),
  action: optional(4, string),
});
export type UserServerResult = Of<typeof UserServerResult>;

/**
 * `profile` can be absent, so a subscriber has to be ready for a snapshot without one.
 */
export const UserProfileSnapshot = message('UserProfileSnapshot', {
  profile: optional(1, UserProfile),
  fromServer: plain(2, bool),
});
export type UserProfileSnapshot = Of<typeof UserProfileSnapshot>;

export const RefreshProfileRequest = message('RefreshProfileRequest', {});
export const ListDeviceSessionsRequest = message('ListDeviceSessionsRequest', {});
/**
 * Has no fields, so the request itself names neither the account nor a confirmation.
 */
export const DeleteAccountRequest = message('DeleteAccountRequest', {});
export const SubscribeProfileRequest = message('SubscribeProfileRequest', {});

export const RefreshProfileResponse = message('RefreshProfileResponse', {
  error: plain(1, RefreshProfileError),
  message: plain(2, string),
  profile: optional(3, UserProfile),
  serverResult: optional(4, UserServerResult),
});
export type RefreshProfileResponse = Of<typeof RefreshProfileResponse>;

export const ContentReviewConsentUpdate = message('ContentReviewConsentUpdate', {
  enabled: optional(1, bool),
  copyLanguage: optional(3, string),
});
export type ContentReviewConsentUpdate = Of<typeof ContentReviewConsentUpdate>;

export const UserPrivacyUpdate = message('UserPrivacyUpdate', {
  contentReview: optional(1, ContentReviewConsentUpdate),
});
export type UserPrivacyUpdate = Of<typeof UserPrivacyUpdate>;

/**
 * An absent field can be told from an empty or false one: `listeningRecapNotificationsEnabled:
 * false` sends a value, leaving it out sends none. `notificationsEnabled`, `avatarUrl` and
 * `country` are in the profile but have no place here.
 */
export const EditProfileRequest = message('EditProfileRequest', {
  nickname: optional(1, string),
  language: optional(2, string),
  listeningRecapNotificationsEnabled: optional(3, bool),
  privacy: optional(4, UserPrivacyUpdate),
});
export type EditProfileRequest = Of<typeof EditProfileRequest>;

/**
 * `outcomeUnknown` is a field beside `error`, so a caller has to read both before it treats an
 * edit as not made.
 */
export const EditProfileResponse = message('EditProfileResponse', {
  error: plain(1, EditProfileError),
  message: plain(2, string),
  profile: optional(3, UserProfile),
  serverResult: optional(4, UserServerResult),
  outcomeUnknown: plain(5, bool),
});
export type EditProfileResponse = Of<typeof EditProfileResponse>;

export const DeviceSession = message('DeviceSession', {
  sessionId: plain(1, string),
  deviceType: plain(2, string),
  deviceName: plain(3, string),
  deviceModel: plain(4, string),
  osVersion: plain(5, string),
  appVersion: plain(6, string),
  countryCode: plain(7, string),
  city: plain(8, string),
  loginMethod: plain(9, string),
  isActive: plain(10, bool),
  isCurrent: plain(11, bool),
  lastActiveTime: plain(12, string),
  createdAt: plain(13, string),
  expiresAt: plain(14, string),
});
export type DeviceSession = Of<typeof DeviceSession>;

/**
 * `total` is sent as a number of its own, apart from the length of `sessions`.
 */
export const ListDeviceSessionsResponse = message('ListDeviceSessionsResponse', {
  error: plain(1, Outcome),
  message: plain(2, string),
  sessions: repeated(3, DeviceSession),
  total: plain(4, int32),
  maxDevices: plain(5, int32),
});
export type ListDeviceSessionsResponse = Of<typeof ListDeviceSessionsResponse>;

/**
 * An entry of the session list supplies the `sessionId`, which `DeviceSession` carries under the
 * same name.
 */
export const SignOutDeviceRequest = message('SignOutDeviceRequest', {
  sessionId: plain(1, string),
});
export type SignOutDeviceRequest = Of<typeof SignOutDeviceRequest>;

export const SignOutDeviceResponse = message('SignOutDeviceResponse', {
  error: plain(1, Outcome),
  message: plain(2, string),
});
export type SignOutDeviceResponse = Of<typeof SignOutDeviceResponse>;

export const DeleteAccountResponse = message('DeleteAccountResponse', {
  error: plain(1, Outcome),
  message: plain(2, string),
});
export type DeleteAccountResponse = Of<typeof DeleteAccountResponse>;

export const User = service(12, 'User', {
  refreshProfile: call(1, RefreshProfileRequest, RefreshProfileResponse),
  editProfile: call(2, EditProfileRequest, EditProfileResponse),
  listDeviceSessions: call(3, ListDeviceSessionsRequest, ListDeviceSessionsResponse),
  signOutDevice: call(4, SignOutDeviceRequest, SignOutDeviceResponse),
  deleteAccount: call(5, DeleteAccountRequest, DeleteAccountResponse),
  subscribeProfile: stream(6, SubscribeProfileRequest, UserProfileSnapshot),
});
export type UserProxy = ProxyOf<typeof User>;
