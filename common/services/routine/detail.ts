import { bool, enumeration, int64, message, type Of, optional, plain, repeated, string, uint32, uint64 } from '../../messages.ts';
import { RoutineEntry, RoutineError, RoutineSettings, RoutineViewedWatermark } from './records.ts';

/** The first form of a routine's detail: its outputs, run by run. */

/** How the activity of a routine is arranged: as one stream, or day by day. */
export const RoutineActivityMode = enumeration({
  ROUTINE_ACTIVITY_MODE_UNSPECIFIED: 0,
  ROUTINE_ACTIVITY_MODE_FLAT: 1,
  ROUTINE_ACTIVITY_MODE_DAILY: 2,
});

/** A file that an output is. One without an id is none. */
export const RoutineResource = message('RoutineResource', {
  id: plain(1, string),
  name: plain(2, string),
  description: plain(3, string),
  resourceType: plain(4, string),
  sizeBytes: plain(5, uint64),
  createdAt: optional(6, int64),
  updatedAt: optional(7, int64),
  semanticName: plain(8, string),
  activeVersion: plain(9, uint32),
  latestVersion: plain(10, uint32),
  hasDraft: plain(11, bool),
});
export type RoutineResource = Of<typeof RoutineResource>;

/** Where in a listening session it was found. */
export const RoutineOutputSource = message('RoutineOutputSource', {
  listeningId: plain(1, int64),
  chatId: optional(2, int64),
  recapId: optional(3, string),
  asrStartMs: optional(4, int64),
  asrEndMs: optional(5, int64),
  at: optional(6, int64),
  snippet: optional(7, string),
});
export type RoutineOutputSource = Of<typeof RoutineOutputSource>;

/** One thing that a routine has made. */
export const RoutineOutput = message('RoutineOutput', {
  outputId: plain(1, string),
  type: plain(2, string),
  id: plain(3, string),
  title: plain(4, string),
  markdown: optional(5, string),
  cardsJson: repeated(6, string),
  chatId: optional(7, int64),
  createdAt: optional(8, int64),
  msgId: optional(9, int64),
  chatType: optional(10, string),
  resource: optional(11, RoutineResource),
  source: optional(12, RoutineOutputSource),
  runId: optional(13, string),
  viewedWatermark: optional(14, RoutineViewedWatermark),
});
export type RoutineOutput = Of<typeof RoutineOutput>;

/** What one run has made. */
export const RoutineOutputGroup = message('RoutineOutputGroup', {
  groupId: optional(1, string),
  runId: optional(2, string),
  triggeredAt: optional(3, int64),
  label: optional(4, string),
  items: repeated(5, RoutineOutput),
  viewedWatermark: optional(6, RoutineViewedWatermark),
});
export type RoutineOutputGroup = Of<typeof RoutineOutputGroup>;

export const RoutineListeningActivity = message('RoutineListeningActivity', {
  chatId: plain(1, int64),
  listeningId: plain(2, int64),
  startAt: optional(3, int64),
  endAt: optional(4, int64),
  ongoing: plain(5, bool),
  outputs: repeated(6, RoutineOutput),
});
export type RoutineListeningActivity = Of<typeof RoutineListeningActivity>;

/** What a routine did, by listening session. */
export const RoutineActivity = message('RoutineActivity', {
  mode: plain(1, RoutineActivityMode),
  since: optional(2, int64),
  outputDates: repeated(3, string),
  date: optional(4, string),
  sessions: repeated(5, RoutineListeningActivity),
  looseOutputs: repeated(6, RoutineOutput),
});
export type RoutineActivity = Of<typeof RoutineActivity>;

/** A reference that the routine works with, or a connector, whose type is "connector". */
export const RoutineEnvironmentItem = message('RoutineEnvironmentItem', {
  type: plain(1, string),
  title: plain(2, string),
  ref: plain(3, string),
  connector: plain(4, string),
  auth: plain(5, string),
  addedBy: plain(6, string),
  addedAt: optional(7, int64),
});
export type RoutineEnvironmentItem = Of<typeof RoutineEnvironmentItem>;

/** A chat, whose kind is "chat", or something that `action` opens. */
export const RoutineRelatedItem = message('RoutineRelatedItem', {
  kind: plain(1, string),
  id: plain(2, string),
  title: plain(3, string),
  subtitle: plain(4, string),
  updatedAt: optional(5, int64),
  action: optional(6, string),
  chatId: optional(7, int64),
  chatType: optional(8, string),
});
export type RoutineRelatedItem = Of<typeof RoutineRelatedItem>;

/** What the routine keeps current. */
export const RoutineNow = message('RoutineNow', {
  artifactId: plain(1, string),
  title: plain(2, string),
  version: plain(3, uint32),
  versionCount: plain(4, uint32),
  at: optional(5, int64),
  runId: plain(6, string),
  changeBrief: plain(7, string),
  resourceId: plain(8, string),
  resourceVersion: plain(9, uint32),
  url: plain(10, string),
  draftDirty: plain(11, bool),
});
export type RoutineNow = Of<typeof RoutineNow>;

export const RoutineNeedsAttentionAction = message('RoutineNeedsAttentionAction', { type: plain(1, string), toolkit: plain(2, string) });
export type RoutineNeedsAttentionAction = Of<typeof RoutineNeedsAttentionAction>;

/** What the routine waits for until the user acts. */
export const RoutineNeedsAttention = message('RoutineNeedsAttention', {
  kind: plain(1, string),
  connectors: repeated(2, string),
  reason: plain(3, string),
  since: optional(4, int64),
  action: optional(5, RoutineNeedsAttentionAction),
});
export type RoutineNeedsAttention = Of<typeof RoutineNeedsAttention>;

/** One run of the time line, or several that are told as one. */
export const RoutineRunNode = message('RoutineRunNode', {
  runId: plain(1, string),
  at: optional(2, int64),
  label: plain(3, string),
  triggerSource: plain(4, string),
  outcome: plain(5, string),
  outputCount: plain(6, uint32),
  errorCode: optional(7, string),
  notice: optional(8, string),
  runCount: plain(9, uint32),
  firstAt: optional(10, int64),
  actionCount: plain(11, uint32),
});
export type RoutineRunNode = Of<typeof RoutineRunNode>;

/** A routine with all that it has made, a group for each run. */
export const FetchRoutineDetailResponse = message('FetchRoutineDetailResponse', {
  error: plain(1, RoutineError),
  routine: optional(2, RoutineEntry),
  outputs: repeated(3, RoutineOutputGroup),
  limit: plain(4, uint32),
  offset: plain(5, uint32),
  hasMore: plain(6, bool),
  activity: optional(7, RoutineActivity),
  settings: optional(8, RoutineSettings),
  environment: repeated(9, RoutineEnvironmentItem),
  related: repeated(10, RoutineRelatedItem),
  now: optional(11, RoutineNow),
  needsAttention: optional(12, RoutineNeedsAttention),
  timeline: repeated(13, RoutineRunNode),
});
export type FetchRoutineDetailResponse = Of<typeof FetchRoutineDetailResponse>;
