import { bool, enumeration, int32, int64, message, type Of, optional, plain, repeated, string } from '../messages.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';

export const AppleCalendarAuthorization = enumeration({
  APPLE_CALENDAR_AUTHORIZATION_UNSPECIFIED: 0,
  APPLE_CALENDAR_AUTHORIZATION_NOT_DETERMINED: 1,
  APPLE_CALENDAR_AUTHORIZATION_RESTRICTED: 2,
  APPLE_CALENDAR_AUTHORIZATION_DENIED: 3,
  APPLE_CALENDAR_AUTHORIZATION_FULL_ACCESS: 4,
  APPLE_CALENDAR_AUTHORIZATION_WRITE_ONLY: 5,
});

/** Why the calendars are read. */
export const AppleCalendarReadTrigger = enumeration({
  APPLE_CALENDAR_READ_TRIGGER_UNSPECIFIED: 0,
  APPLE_CALENDAR_READ_TRIGGER_POLL: 1,
  APPLE_CALENDAR_READ_TRIGGER_STORE_CHANGED: 2,
  /** The application has started, or come back. */
  APPLE_CALENDAR_READ_TRIGGER_FOREGROUND: 3,
  APPLE_CALENDAR_READ_TRIGGER_PUSH_WAKE: 4,
  APPLE_CALENDAR_READ_TRIGGER_KEY_MOMENT: 5,
  APPLE_CALENDAR_READ_TRIGGER_REMINDER_PREFETCH: 6,
});

export const AppleCalendarError = enumeration({
  APPLE_CALENDAR_ERROR_UNSPECIFIED: 0,
  APPLE_CALENDAR_ERROR_OK: 1,
  APPLE_CALENDAR_ERROR_NOT_AUTHORIZED: 2,
  APPLE_CALENDAR_ERROR_INVALID_ARGUMENT: 3,
  APPLE_CALENDAR_ERROR_UNAVAILABLE: 4,
});

export const AppleCalendarSyncError = enumeration({
  APPLE_CALENDAR_SYNC_ERROR_UNSPECIFIED: 0,
  APPLE_CALENDAR_SYNC_ERROR_OK: 1,
  APPLE_CALENDAR_SYNC_ERROR_SIGNED_OUT: 2,
  APPLE_CALENDAR_SYNC_ERROR_NOT_AUTHORIZED: 3,
  APPLE_CALENDAR_SYNC_ERROR_UNAVAILABLE: 4,
  APPLE_CALENDAR_SYNC_ERROR_NOT_ENABLED: 5,
  APPLE_CALENDAR_SYNC_ERROR_DEVICE_LIMIT: 6,
});

export const AppleCalendarDeviceState = enumeration({
  APPLE_CALENDAR_DEVICE_STATE_UNSPECIFIED: 0,
  APPLE_CALENDAR_DEVICE_STATE_DISCONNECTED: 1,
  APPLE_CALENDAR_DEVICE_STATE_PENDING_INITIAL_SYNC: 2,
  APPLE_CALENDAR_DEVICE_STATE_CONNECTED: 3,
  APPLE_CALENDAR_DEVICE_STATE_PERMISSION_REVOKED: 4,
});

export const GetAppleCalendarAuthorizationRequest = message('GetAppleCalendarAuthorizationRequest', {});
export const RequestAppleCalendarAccessRequest = message('RequestAppleCalendarAccessRequest', {});
export const StartAppleCalendarCollectionRequest = message('StartAppleCalendarCollectionRequest', {});
export const StopAppleCalendarCollectionRequest = message('StopAppleCalendarCollectionRequest', {});
export const SubscribeAppleCalendarRequest = message('SubscribeAppleCalendarRequest', {});
export const ConnectAppleCalendarRequest = message('ConnectAppleCalendarRequest', {});
export const DisconnectAppleCalendarRequest = message('DisconnectAppleCalendarRequest', {});
export const GetAppleCalendarSyncStatusRequest = message('GetAppleCalendarSyncStatusRequest', {});
export const SetAppleCalendarCapabilityResponse = message('SetAppleCalendarCapabilityResponse', {});

export const AppleCalendarAuthorizationResponse = message('AppleCalendarAuthorizationResponse', {
  authorization: plain(1, AppleCalendarAuthorization),
});

export const ReadAppleCalendarRequest = message('ReadAppleCalendarRequest', {
  trigger: plain(1, AppleCalendarReadTrigger),
  wakeId: plain(2, string),
});
export type ReadAppleCalendarRequest = Of<typeof ReadAppleCalendarRequest>;

export const AppleCalendarInfo = message('AppleCalendarInfo', {
  id: plain(1, string),
  title: plain(2, string),
  kind: plain(3, int32),
  account: plain(4, string),
  accountKind: plain(5, int32),
  accountId: plain(6, string),
});
export type AppleCalendarInfo = Of<typeof AppleCalendarInfo>;

export const AppleCalendarParticipant = message('AppleCalendarParticipant', {
  name: plain(1, string),
  email: plain(2, string),
  status: plain(3, int32),
  role: plain(4, int32),
  type: plain(5, int32),
  currentUser: plain(6, bool),
});

export const AppleCalendarEvent = message('AppleCalendarEvent', {
  key: plain(1, string),
  /** The same in every calendar that holds the event. */
  externalId: plain(2, string),
  calendarId: plain(3, string),
  title: plain(4, string),
  startAt: plain(5, int64),
  endAt: plain(6, int64),
  allDay: plain(7, bool),
  startDate: plain(8, string),
  endDate: plain(9, string),
  timeZone: plain(10, string),
  recurring: plain(11, bool),
  originalStartAt: plain(12, int64),
  /** Whether this date of a recurring event differs from the others. */
  detached: plain(13, bool),
  status: plain(14, int32),
  selfResponse: plain(15, int32),
  organizer: optional(16, AppleCalendarParticipant),
  attendees: repeated(17, AppleCalendarParticipant),
  location: plain(18, string),
  notes: plain(19, string),
  url: plain(20, string),
  createdAt: plain(21, int64),
  lastModifiedAt: plain(22, int64),
  originalStartDate: plain(23, string),
});
export type AppleCalendarEvent = Of<typeof AppleCalendarEvent>;

export const AppleCalendarCollection = message('AppleCalendarCollection', {
  windowStartAt: plain(1, int64),
  windowEndAt: plain(2, int64),
  readAt: plain(3, int64),
  timeZone: plain(4, string),
  calendars: repeated(5, AppleCalendarInfo),
  events: repeated(6, AppleCalendarEvent),
});

export const AppleCalendarChange = message('AppleCalendarChange', {
  key: plain(1, string),
  kind: plain(2, int32),
  lastModifiedAt: plain(3, int64),
});

export const AppleCalendarRead = message('AppleCalendarRead', {
  error: plain(1, AppleCalendarError),
  message: plain(2, string),
  trigger: plain(3, AppleCalendarReadTrigger),
  collection: optional(4, AppleCalendarCollection),
  changes: repeated(5, AppleCalendarChange),
  /** How its upload ended. */
  upload: plain(6, int32),
});
export type AppleCalendarRead = Of<typeof AppleCalendarRead>;

export const AppleCalendarCollectionResponse = message('AppleCalendarCollectionResponse', {
  error: plain(1, int32),
  message: plain(2, string),
});

export const AppleCalendarSyncStatus = message('AppleCalendarSyncStatus', {
  error: plain(1, AppleCalendarSyncError),
  message: plain(2, string),
  deviceState: plain(3, AppleCalendarDeviceState),
  accountConnected: plain(4, bool),
  cachedDataAvailable: plain(5, bool),
  lastConfirmedAt: plain(6, int64),
});
export type AppleCalendarSyncStatus = Of<typeof AppleCalendarSyncStatus>;

export const SetAppleCalendarCapabilityRequest = message('SetAppleCalendarCapabilityRequest', {
  backgroundRefresh: plain(1, bool),
  notifications: plain(2, bool),
});

/** The calendars of the device itself, which it uploads once the user has connected them. */
export const AppleCalendar = service(28, 'AppleCalendar', {
  getAppleCalendarAuthorization: call(1, GetAppleCalendarAuthorizationRequest, AppleCalendarAuthorizationResponse),
  requestAppleCalendarAccess: call(2, RequestAppleCalendarAccessRequest, AppleCalendarAuthorizationResponse),
  readAppleCalendar: call(3, ReadAppleCalendarRequest, AppleCalendarRead),
  startAppleCalendarCollection: call(4, StartAppleCalendarCollectionRequest, AppleCalendarCollectionResponse),
  stopAppleCalendarCollection: call(5, StopAppleCalendarCollectionRequest, AppleCalendarCollectionResponse),
  subscribeAppleCalendar: stream(6, SubscribeAppleCalendarRequest, AppleCalendarRead),
  connectAppleCalendar: call(7, ConnectAppleCalendarRequest, AppleCalendarSyncStatus),
  disconnectAppleCalendar: call(8, DisconnectAppleCalendarRequest, AppleCalendarSyncStatus),
  getAppleCalendarSyncStatus: call(9, GetAppleCalendarSyncStatusRequest, AppleCalendarSyncStatus),
  setAppleCalendarCapability: call(10, SetAppleCalendarCapabilityRequest, SetAppleCalendarCapabilityResponse),
});
export type AppleCalendarProxy = ProxyOf<typeof AppleCalendar>;
