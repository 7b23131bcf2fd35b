import {
  bool,
  enumeration,
  int32,
  int64,
  int64Text,
  map,
  message,
  type Of,
  optional,
  plain,
  repeated,
  string,
  uint32,
} from '../../messages.ts';
import { RoutineCapabilities } from '../core.ts';
import { ResourceRecord } from '../resource/resource.ts';

/** The outcome of every operation. No outcome is a failure: success is 1. */
export const RoutineError = enumeration({
  ROUTINE_ERROR_UNSPECIFIED: 0,
  ROUTINE_ERROR_OK: 1,
  ROUTINE_ERROR_INVALID_INPUT: 2,
  ROUTINE_ERROR_REJECTED: 3,
  ROUTINE_ERROR_UNAVAILABLE: 4,
});

export const RoutineReadPolicy = enumeration({
  ROUTINE_READ_POLICY_NETWORK: 0,
  ROUTINE_READ_POLICY_CACHE_ONLY: 1,
});

/** A job that the agent keeps doing. Times are Unix times in seconds, or in milliseconds above 10^10; `nextRunAt` is always in milliseconds. */
export const RoutineEntry = message('RoutineEntry', {
  id: plain(1, string),
  name: plain(2, string),
  goal: plain(3, string),
  icon: plain(4, string),
  iconUrl: plain(5, string),
  /** "draft", "active", "paused" or "closed", which is deleted. */
  status: plain(6, string),
  createdAt: optional(7, int64),
  updatedAt: optional(8, int64),
  lastRunAt: optional(9, int64),
  isBuiltin: plain(10, bool),
  /** Its own chat, or 0. */
  chatId: plain(11, int64),
  /** When it runs, in words; empty for one that runs while the user listens. */
  triggerText: plain(12, string),
  lastOutputAt: optional(13, int64),
  pausedAt: optional(14, int64),
  statusLive: plain(15, string),
  doneAt: optional(16, int64),
  doneReason: plain(17, string),
  pausedReason: plain(18, string),
  untilDone: plain(19, bool),
  tagline: plain(20, string),
  nextRunAt: optional(21, int64),
  unviewed: plain(22, bool),
  /** Absent where the service doesn't say. */
  shared: optional(23, bool),
  goalFull: optional(24, string),
  goalEditable: plain(25, bool),
  triggerKind: plain(26, string),
  capabilities: optional(27, RoutineCapabilities),
});
export type RoutineEntry = Of<typeof RoutineEntry>;

/** What the user can make a routine from. */
export const RoutineTemplate = message('RoutineTemplate', {
  templateId: plain(1, string),
  name: plain(2, string),
  goal: plain(3, string),
  icon: plain(4, string),
  iconUrl: plain(5, string),
  triggerText: plain(6, string),
  tagline: plain(7, string),
});
export type RoutineTemplate = Of<typeof RoutineTemplate>;

export const ListRoutinesRequest = message('ListRoutinesRequest', {
  policy: plain(1, RoutineReadPolicy),
});
export type ListRoutinesRequest = Of<typeof ListRoutinesRequest>;

export const ListRoutinesResponse = message('ListRoutinesResponse', {
  error: plain(1, RoutineError),
  routines: repeated(2, RoutineEntry),
  templates: repeated(3, RoutineTemplate),
  cached: plain(4, bool),
});
export type ListRoutinesResponse = Of<typeof ListRoutinesResponse>;

export const EnableRoutineTemplateRequest = message('EnableRoutineTemplateRequest', {
  templateId: plain(1, string),
  /** Names this one enabling: a repeated request with it makes no second routine. */
  enableRequestId: plain(2, string),
});
export type EnableRoutineTemplateRequest = Of<typeof EnableRoutineTemplateRequest>;

export const EnableRoutineTemplateResponse = message('EnableRoutineTemplateResponse', {
  error: plain(1, RoutineError),
  routineId: plain(2, string),
  status: plain(3, string),
});
export type EnableRoutineTemplateResponse = Of<typeof EnableRoutineTemplateResponse>;

export const UpdateRoutineStatusRequest = message('UpdateRoutineStatusRequest', {
  id: plain(1, string),
  status: plain(2, string),
});
export type UpdateRoutineStatusRequest = Of<typeof UpdateRoutineStatusRequest>;

export const UpdateRoutineStatusResponse = message('UpdateRoutineStatusResponse', {
  error: plain(1, RoutineError),
  routine: optional(2, RoutineEntry),
});
export type UpdateRoutineStatusResponse = Of<typeof UpdateRoutineStatusResponse>;

export const RoutineArtifactTaskLink = message('RoutineArtifactTaskLink', {
  url: plain(1, string),
  title: plain(2, string),
});

/** The brief that a task works to. */
export const RoutineArtifactTaskContext = message('RoutineArtifactTaskContext', {
  recipient: plain(1, string),
  tone: plain(2, string),
  constraints: plain(3, string),
  source: plain(4, string),
  /** In words. */
  deadline: plain(5, string),
});

/** Names one output of a routine: how far the user has seen what it made. */
export const RoutineViewedWatermark = message('RoutineViewedWatermark', { runId: plain(1, string), outputId: plain(2, string) });

/** May come again with the same output. */
export const MarkRoutineOutputsViewedRequest = message('MarkRoutineOutputsViewedRequest', {
  /** The routine's id. */
  registrationId: plain(1, string),
  watermark: optional(2, RoutineViewedWatermark),
});

export const MarkRoutineOutputsViewedResponse = message('MarkRoutineOutputsViewedResponse', {
  error: plain(1, RoutineError),
  watermark: optional(2, RoutineViewedWatermark),
  viewedAt: optional(3, int64),
  /** Whether it wasn't seen before. */
  created: plain(4, bool),
  isLatest: plain(5, bool),
});

/** A task that a routine began. */
export const RoutineArtifactTask = message('RoutineArtifactTask', {
  id: plain(1, int64Text),
  /** The id by which the pages open it; a task without it isn't listed. */
  idStr: plain(2, string),
  /** "suggested", "scheduled", "in_progress", "needs_you", "paused", "failed", "done" or "cancelled". */
  status: plain(3, string),
  title: plain(4, string),
  doing: plain(5, string),
  /** What it is to reach; its title where it has no other. */
  target: plain(6, string),
  createScene: plain(7, string),
  /** Ids of the things that it is about, by kind. */
  referIds: map(8, string),
  referContextJson: plain(9, string),
  outputSubline: plain(10, string),
  outputSummary: plain(11, string),
  /** The files that it made. Names and types stand at the same places as the ids; an empty name stands for the id. */
  outputResourceIdStrs: repeated(12, string),
  outputResourceName: repeated(13, string),
  outputResourceType: repeated(14, string),
  outputLinks: repeated(15, RoutineArtifactTaskLink),
  progressStep: plain(16, int32),
  progressTotal: plain(17, int32),
  createdAt: plain(18, int64),
  updatedAt: plain(19, int64),
  startedAt: optional(20, int64),
  finishedAt: optional(21, int64),
  needsYouAt: optional(22, int64),
  read: plain(23, bool),
  statusBeforeCancel: optional(24, string),
  failedRecoverable: plain(25, bool),
  failureReason: optional(26, string),
  sessionEpoch: plain(27, int64),
  context: optional(28, RoutineArtifactTaskContext),
});
export type RoutineArtifactTask = Of<typeof RoutineArtifactTask>;

export const FetchRoutineArtifactsRequest = message('FetchRoutineArtifactsRequest', { id: plain(1, string) });

/** Everything that a routine has made, in the order in which it is to be shown. */
export const FetchRoutineArtifactsResponse = message('FetchRoutineArtifactsResponse', {
  error: plain(1, RoutineError),
  routineId: plain(2, string),
  files: repeated(3, ResourceRecord),
  tasks: repeated(4, RoutineArtifactTask),
});
export type FetchRoutineArtifactsResponse = Of<typeof FetchRoutineArtifactsResponse>;

/** What is absent stays as it is. */
export const UpdateRoutineSettingsRequest = message('UpdateRoutineSettingsRequest', {
  id: plain(1, string),
  showOnListeningTimeline: optional(2, bool),
  notifications: optional(3, string),
});
export type UpdateRoutineSettingsRequest = Of<typeof UpdateRoutineSettingsRequest>;

/** `notifications` is "important_updates", also where it is empty, or "off". */
export const RoutineSettings = message('RoutineSettings', {
  listeningBound: plain(1, bool),
  showOnListeningTimeline: plain(2, bool),
  notifications: plain(3, string),
});
export type RoutineSettings = Of<typeof RoutineSettings>;

export const UpdateRoutineSettingsResponse = message('UpdateRoutineSettingsResponse', {
  error: plain(1, RoutineError),
  settings: optional(2, RoutineSettings),
});
export type UpdateRoutineSettingsResponse = Of<typeof UpdateRoutineSettingsResponse>;

export const FetchRoutineNoteRequest = message('FetchRoutineNoteRequest', { id: plain(1, string) });
export type FetchRoutineNoteRequest = Of<typeof FetchRoutineNoteRequest>;

export const UpdateRoutineNoteRequest = message('UpdateRoutineNoteRequest', {
  id: plain(1, string),
  title: optional(2, string),
  content: optional(3, string),
});
export type UpdateRoutineNoteRequest = Of<typeof UpdateRoutineNoteRequest>;

/** The one note that a routine keeps. */
export const RoutineNote = message('RoutineNote', {
  title: plain(1, string),
  content: plain(2, string),
  exists: plain(3, bool),
  createdAt: optional(4, int64),
  updatedAt: optional(5, int64),
});
export type RoutineNote = Of<typeof RoutineNote>;

/** The note as it is stored then. */
export const RoutineNoteResponse = message('RoutineNoteResponse', { error: plain(1, RoutineError), note: optional(2, RoutineNote) });
export type RoutineNoteResponse = Of<typeof RoutineNoteResponse>;

/** `date` is a day as in "2027-01-13", or empty. */
export const FetchRoutineDetailRequest = message('FetchRoutineDetailRequest', {
  id: plain(1, string),
  limit: plain(2, uint32),
  offset: plain(3, uint32),
  date: plain(4, string),
});
export type FetchRoutineDetailRequest = Of<typeof FetchRoutineDetailRequest>;

/** Replaces the whole instructions by the user's words. */
export const UpdateRoutineGoalRequest = message('UpdateRoutineGoalRequest', { id: plain(1, string), goal: plain(2, string) });
export type UpdateRoutineGoalRequest = Of<typeof UpdateRoutineGoalRequest>;

export const UpdateRoutineGoalResponse = message('UpdateRoutineGoalResponse', {
  error: plain(1, RoutineError),
  routine: optional(2, RoutineEntry),
  changed: plain(3, bool),
  chatId: plain(4, int64),
});
export type UpdateRoutineGoalResponse = Of<typeof UpdateRoutineGoalResponse>;
