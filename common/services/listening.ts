import { bool, enumeration, int32, int64, message, type Of, optional, plain, repeated, string, uint32 } from '../messages.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';

/** Where this device's own listening pipeline is. */
export const ListeningPhase = enumeration({
  LISTENING_PHASE_UNSPECIFIED: 0,
  LISTENING_PHASE_IDLE: 1,
  LISTENING_PHASE_STARTING: 2,
  LISTENING_PHASE_RECORDING: 3,
  LISTENING_PHASE_STOPPING: 4,
  /** The issue code of the statistics says why. */
  LISTENING_PHASE_ERROR: 5,
});

/** What the listening control offers for the account's current session. */
export const ListeningControlKind = enumeration({
  LISTENING_CONTROL_KIND_UNSPECIFIED: 0,
  LISTENING_CONTROL_KIND_START: 1,
  /** This device's own session broke off; a start picks it up again. */
  LISTENING_CONTROL_KIND_RECOVER: 2,
  /** Another device holds the session; a start takes it over. */
  LISTENING_CONTROL_KIND_SWITCH_HERE: 3,
  LISTENING_CONTROL_KIND_STOP: 4,
  LISTENING_CONTROL_KIND_BUSY: 5,
});

/** How the device that holds the session is connected. */
export const ListeningLinkStage = enumeration({
  LISTENING_LINK_STAGE_UNSPECIFIED: 0,
  LISTENING_LINK_STAGE_ONLINE: 1,
  LISTENING_LINK_STAGE_WEAK: 2,
  LISTENING_LINK_STAGE_SYNCING: 3,
  LISTENING_LINK_STAGE_OFFLINE_PAUSED: 4,
  LISTENING_LINK_STAGE_ENDED: 5,
});

/** The link that carries this device's audio. */
export const ListeningLinkHealth = enumeration({
  LISTENING_LINK_HEALTH_UNSPECIFIED: 0,
  LISTENING_LINK_HEALTH_LIVE: 1,
  LISTENING_LINK_HEALTH_UNSTABLE: 2,
  LISTENING_LINK_HEALTH_OFFLINE: 3,
});

/** What is wrong with the pipeline. Every number but the first two is an issue, also one without a name. */
export const ListeningIssueCode = enumeration({
  LISTENING_ISSUE_CODE_UNSPECIFIED: 0,
  LISTENING_ISSUE_CODE_OK: 1,
  LISTENING_ISSUE_CODE_NOT_OWNER: 2,
  LISTENING_ISSUE_CODE_SESSION_PAUSED: 3,
  LISTENING_ISSUE_CODE_SESSION_CLOSED: 4,
  LISTENING_ISSUE_CODE_ASR_PROVIDER_FAILED: 5,
  LISTENING_ISSUE_CODE_UPLOAD_HTTP_4XX: 6,
  LISTENING_ISSUE_CODE_UPLOAD_HTTP_5XX: 7,
  LISTENING_ISSUE_CODE_UPLOAD_NETWORK: 8,
  LISTENING_ISSUE_CODE_UPLOAD_TIMEOUT: 9,
  LISTENING_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: 10,
  LISTENING_ISSUE_CODE_TIMED_OUT: 11,
  LISTENING_ISSUE_CODE_INTERNAL: 12,
});

export const ListeningError = enumeration({
  LISTENING_ERROR_UNSPECIFIED: 0,
  LISTENING_ERROR_OK: 1,
  LISTENING_ERROR_INVALID_ARGUMENTS: 2,
  /** There was nothing to stop. */
  LISTENING_ERROR_NO_SESSION: 3,
  LISTENING_ERROR_INVALID_STATE: 4,
  LISTENING_ERROR_TIMED_OUT: 5,
  LISTENING_ERROR_UNAVAILABLE: 6,
  LISTENING_ERROR_INTERNAL: 7,
});

export const StartListeningRequest = message('StartListeningRequest', {
  /** "treatment", "control" or empty: whether the assistant speaks up by itself in a new session. */
  listeningProactiveVariant: plain(1, string),
  /** The calendar meeting that the user started listening for. */
  meetingOccurrenceId: plain(2, string),
  /** A fresh UUID for each start that names a meeting, else empty. */
  clientSessionId: plain(3, string),
});
export type StartListeningRequest = Of<typeof StartListeningRequest>;

export const StopListeningRequest = message('StopListeningRequest', {});
export const SetListeningMuteRequest = message('SetListeningMuteRequest', { muted: plain(1, bool) });
export const SubscribeListeningStateRequest = message('SubscribeListeningStateRequest', {});
export const SubscribeListeningStatisticsRequest = message('SubscribeListeningStatisticsRequest', {});
export const SubscribeListeningTranscriptRequest = message('SubscribeListeningTranscriptRequest', {});

/** What the meeting application last told about who speaks, as a JSON object. */
export const PushMeetingReadingRequest = message('PushMeetingReadingRequest', { readingJson: plain(1, string) });

export const ListeningResponse = message('ListeningResponse', {
  error: plain(1, ListeningError),
  /** Explains a failure, for logs. */
  message: plain(2, string),
});
export type ListeningResponse = Of<typeof ListeningResponse>;

export const ListeningStateEvent = message('ListeningStateEvent', {
  phase: plain(1, ListeningPhase),
  /** Decimal, or empty without a session. */
  chatId: plain(2, string),
  isThisDevice: plain(3, bool),
  ownerDeviceId: plain(4, string),
  ownerDeviceType: plain(5, string),
  ownerDeviceName: plain(6, string),
  muted: plain(7, bool),
  ownerLinkStage: plain(9, ListeningLinkStage),
  controlKind: plain(12, ListeningControlKind),
  /** Decimal, or empty without a session. */
  listeningId: plain(13, string),
});
export type ListeningStateEvent = Of<typeof ListeningStateEvent>;

export const ListeningStatisticsEvent = message('ListeningStatisticsEvent', {
  /** Recorded in the current session. */
  audioMilliseconds: plain(1, int64),
  /** The part of it that the servers hold. */
  committedAudioMilliseconds: plain(2, int64),
  pendingSegmentCount: plain(3, uint32),
  linkHealth: plain(4, ListeningLinkHealth),
  issueCode: plain(5, ListeningIssueCode),
});
export type ListeningStatisticsEvent = Of<typeof ListeningStatisticsEvent>;

export const ListeningTranscriptToken = message('ListeningTranscriptToken', { text: plain(1, string), speaker: plain(2, string) });

export const ListeningTranscriptEvent = message('ListeningTranscriptEvent', {
  /** Finalised since the previous event, and never repeated. */
  finalTokens: repeated(1, ListeningTranscriptToken),
  /** What follows them but may still change; it replaces the previous one. */
  partialTail: plain(2, string),
  /** The same of the computer's own sound, where that is recognised by itself. */
  systemPartialTail: optional(3, string),
});
export type ListeningTranscriptEvent = Of<typeof ListeningTranscriptEvent>;

/** A level of the assistant's own contributions to a meeting. */
export const ListeningEffortLevel = message('ListeningEffortLevel', {
  id: plain(1, string),
  /** At most about one contribution in so many seconds; 0 for none. */
  paceSeconds: plain(2, int32),
  isDefault: plain(4, bool),
});

export const ListeningEffortModel = message('ListeningEffortModel', {
  id: plain(1, string),
  name: plain(2, string),
  isDefault: plain(4, bool),
});

/** How much the assistant does while it listens. */
export const ListeningEffort = message('ListeningEffort', {
  level: plain(1, string),
  /** The level in force, which may differ from the chosen one. */
  effectiveLevel: plain(2, string),
  model: plain(5, string),
  levels: repeated(6, ListeningEffortLevel),
  models: repeated(7, ListeningEffortModel),
  /** A higher one is newer; 0 before a session. */
  revision: plain(8, int64),
  updatedAt: plain(9, int64),
});
export type ListeningEffort = Of<typeof ListeningEffort>;

export const ListeningEffortError = enumeration({
  LISTENING_EFFORT_ERROR_UNSPECIFIED: 0,
  LISTENING_EFFORT_ERROR_OK: 1,
  LISTENING_EFFORT_ERROR_INVALID_ARGUMENTS: 2,
  LISTENING_EFFORT_ERROR_NOT_FOUND: 4,
  LISTENING_EFFORT_ERROR_SESSION_ENDED: 5,
  LISTENING_EFFORT_ERROR_UNAUTHORIZED: 6,
  LISTENING_EFFORT_ERROR_UNAVAILABLE: 7,
  LISTENING_EFFORT_ERROR_INTERNAL: 8,
});

/** An empty id names what new sessions begin with, here and below. */
export const FetchListeningEffortRequest = message('FetchListeningEffortRequest', { listeningId: plain(1, string) });

/** What is empty stays as it is. */
export const UpdateListeningEffortRequest = message('UpdateListeningEffortRequest', {
  listeningId: plain(1, string),
  level: plain(2, string),
  model: plain(3, string),
});
export type UpdateListeningEffortRequest = Of<typeof UpdateListeningEffortRequest>;

export const SubscribeListeningEffortRequest = message('SubscribeListeningEffortRequest', {});

export const ListeningEffortResponse = message('ListeningEffortResponse', {
  error: plain(1, ListeningEffortError),
  message: plain(2, string),
  /** The state in force, also after a refusal. */
  effort: optional(3, ListeningEffort),
});
export type ListeningEffortResponse = Of<typeof ListeningEffortResponse>;

export const ListeningEffortStateEvent = message('ListeningEffortStateEvent', {
  listeningId: plain(1, string),
  /** False from the start of a session until its own state has come. */
  ready: plain(2, bool),
  unavailable: plain(3, bool),
  effort: optional(4, ListeningEffort),
  /** What brought this event about, for diagnostics. */
  lastCause: plain(5, string),
});
export type ListeningEffortStateEvent = Of<typeof ListeningEffortStateEvent>;

/** The account's listening session, and this device's part in it. All streams outlive sessions and begin with the current values. */
export const Listening = service(3, 'Listening', {
  /** Creates a session, picks up this device's own or takes over another device's. */
  start: call(1, StartListeningRequest, ListeningResponse),
  /** Ends the session on whichever device runs it. */
  stop: call(2, StopListeningRequest, ListeningResponse),
  setMute: call(3, SetListeningMuteRequest, ListeningResponse),
  subscribeState: stream(4, SubscribeListeningStateRequest, ListeningStateEvent),
  subscribeStatistics: stream(5, SubscribeListeningStatisticsRequest, ListeningStatisticsEvent),
  subscribeTranscript: stream(6, SubscribeListeningTranscriptRequest, ListeningTranscriptEvent),
  pushMeetingReading: call(7, PushMeetingReadingRequest, ListeningResponse),
  fetchEffort: call(8, FetchListeningEffortRequest, ListeningEffortResponse),
  /** Holds at once in the running session, and from then on in new ones. */
  updateEffort: call(9, UpdateListeningEffortRequest, ListeningEffortResponse),
  subscribeEffort: stream(10, SubscribeListeningEffortRequest, ListeningEffortStateEvent),
});
export type ListeningProxy = ProxyOf<typeof Listening>;
