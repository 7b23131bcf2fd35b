import { bool, double, enumeration, int32, message, type Of, optional, plain, string } from '../messages.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';

export const SetEnvironmentError = enumeration({
  SET_ENVIRONMENT_ERROR_UNSPECIFIED: 0,
  SET_ENVIRONMENT_ERROR_OK: 1,
  SET_ENVIRONMENT_ERROR_INVALID_URL: 2,
});

export const ApplicationState = enumeration({
  APPLICATION_STATE_UNSPECIFIED: 0,
  APPLICATION_STATE_FOREGROUND: 1,
  APPLICATION_STATE_BACKGROUND: 2,
});

/** The outcome of creating a share link. */
export const ShareError = enumeration({
  SHARE_ERROR_UNSPECIFIED: 0,
  SHARE_ERROR_OK: 1,
  SHARE_ERROR_INVALID_INPUT: 2,
  SHARE_ERROR_UNAVAILABLE: 3,
  SHARE_ERROR_SIGNED_OUT: 4,
  SHARE_ERROR_REJECTED: 5,
});

export const GetVersionRequest = message('GetVersionRequest', {});
export const GetVersionResponse = message('GetVersionResponse', {
  commit: plain(2, string),
  buildTime: plain(3, string),
});
export type GetVersionResponse = Of<typeof GetVersionResponse>;

/** What the runtime tells the servers of this installation with every request. */
export const SetClientInfoRequest = message('SetClientInfoRequest', {
  deviceType: plain(1, string),
  deviceId: plain(2, string),
  deviceName: plain(3, string),
  deviceModel: plain(4, string),
  osVersion: plain(5, string),
  appVersion: plain(6, string),
  language: plain(7, string),
  timezone: plain(8, string),
  /** Both are -1 where no position is known. */
  latitude: plain(9, double),
  longitude: plain(10, double),
  buildType: plain(11, string),
});
export type SetClientInfoRequest = Of<typeof SetClientInfoRequest>;
export const SetClientInfoResponse = message('SetClientInfoResponse', {});

export const SetEnvironmentRequest = message('SetEnvironmentRequest', {
  mainBaseUrl: plain(1, string),
  agentBaseUrl: plain(2, string),
  webBaseUrl: plain(3, string),
  listeningGatewayBaseUrl: plain(4, string),
});
export type SetEnvironmentRequest = Of<typeof SetEnvironmentRequest>;
export const SetEnvironmentResponse = message('SetEnvironmentResponse', {
  error: plain(1, SetEnvironmentError),
  message: plain(2, string),
});

export const SetApplicationStateRequest = message('SetApplicationStateRequest', { state: plain(1, ApplicationState) });
export const SetApplicationStateResponse = message('SetApplicationStateResponse', {});
export const SubscribeNetworkFailuresRequest = message('SubscribeNetworkFailuresRequest', {});
export const NetworkFailure = message('NetworkFailure', {
  code: plain(1, int32),
  description: plain(2, string),
});
export type NetworkFailure = Of<typeof NetworkFailure>;

/** What the user may do with a routine. What is absent is not stated, and differs from false. */
export const RoutineCapabilities = message('RoutineCapabilities', {
  builtin: plain(1, string),
  canPause: optional(2, bool),
  canDelete: optional(3, bool),
  canEdit: optional(4, bool),
  pinned: optional(5, bool),
});
export type RoutineCapabilities = Of<typeof RoutineCapabilities>;

export const Core = service(1, 'Core', {
  getVersion: call(1, GetVersionRequest, GetVersionResponse),
  setClientInfo: call(2, SetClientInfoRequest, SetClientInfoResponse),
  setEnvironment: call(3, SetEnvironmentRequest, SetEnvironmentResponse),
  setApplicationState: call(4, SetApplicationStateRequest, SetApplicationStateResponse),
  subscribeNetworkFailures: stream(5, SubscribeNetworkFailuresRequest, NetworkFailure),
});
export type CoreProxy = ProxyOf<typeof Core>;
