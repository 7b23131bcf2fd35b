/*
 * Defines what can happen to a listening session and gathers it in ListeningEvent. Two snapshots
 * recur in the payloads. Start, status change, close and finalization carry the control snapshot,
 * which includes the owning device; message ready, summary ready and the owner's link stage carry
 * the smaller business snapshot. Most other cases have a chat or listening id of their own, while
 * a muttering and a note have neither and depend on the header to say what they belong to.
 */
import { bool, int64, member, message, type Of, optional, plain, string } from '../../messages.ts';
import { ListeningEffort } from '../listening.ts';
import { moduleEvent } from './module-event.ts';

/** What happens to listening sessions, and what they bring forth. */

/** The state of a listening session and of the device that owns it. */
export const ListeningControlSnapshot = message('ListeningControlSnapshot', {
  chatId: plain(1, string),
  status: plain(2, string),
  stateSeq: plain(3, int64),
  chatStatus: plain(4, string),
  pausedReason: plain(5, string),
  ownerDeviceId: plain(6, string),
  ownerDeviceType: plain(7, string),
  ownerDeviceName: plain(8, string),
  previousOwnerDeviceId: plain(9, string),
  graceUntilAt: plain(10, int64),
  ownerOnline: plain(11, bool),
  ownerLastSeenAt: plain(12, int64),
  linkStage: plain(13, string),
  backlogSeconds: plain(14, int64),
  nextUploadSeq: plain(15, int64),
  startedAt: plain(16, int64),
  updatedAt: plain(17, int64),
  accumulatedMs: plain(18, int64),
  lastSeq: plain(19, int64),
  mainChatAnchorMessageId: plain(20, string),
  endAt: plain(21, int64),
  listeningId: plain(22, string),
});

/**
 * The snapshot may be absent, as in the other events that carry one, so a receiver must be ready
 * to work from the header alone.
 */
export const ListeningSessionStarted = message('ListeningSessionStarted', { snapshot: optional(1, ListeningControlSnapshot) });

/**
 * Each part can be missing by itself, so a device may be known by its id without a type or a name.
 */
export const ListeningRequester = message('ListeningRequester', {
  deviceId: optional(1, string),
  deviceType: optional(2, string),
  deviceName: optional(3, string),
});

/**
 * `requester` is a plain string and `requesterInfo` its structured companion, which may be absent;
 * do not rely on the second being there.
 */
export const ListeningStatusChanged = message('ListeningStatusChanged', {
  snapshot: optional(1, ListeningControlSnapshot),
  action: plain(2, string),
  requester: plain(3, string),
  requesterInfo: optional(4, ListeningRequester),
});

/** What a listening session holds. A message of its own: its numbers differ from those of the control snapshot. */
export const ListeningBusinessSnapshot = message('ListeningBusinessSnapshot', {
  chatId: plain(1, string),
  nextUploadSeq: plain(2, int64),
  startedAt: plain(3, int64),
  updatedAt: plain(4, int64),
  accumulatedMs: plain(5, int64),
  lastSeq: plain(6, int64),
  mainChatAnchorMessageId: plain(7, string),
  endAt: plain(8, int64),
  listeningId: plain(9, string),
});

/**
 * This is the business snapshot and must not be decoded as the control one. Its `startedAt` is
 * field 3, which in the control snapshot is `stateSeq`; both are int64, so the mix-up would show
 * no mismatch of types.
 */
export const ListeningMessageReady = message('ListeningMessageReady', {
  snapshot: optional(1, ListeningBusinessSnapshot),
  latestMessageId: plain(2, string),
  messageKind: plain(3, string),
  messageId: plain(4, string),
});

/**
 * The three flags are separate, so one event can announce a changed summary and a ready recap
 * together, or one without the other. `contentState` and `recapStatus` are optional here, whereas
 * ListeningRecapItem has its state and status as plain fields.
 */
export const ListeningSummaryReady = message('ListeningSummaryReady', {
  snapshot: optional(1, ListeningBusinessSnapshot),
  summaryUpdated: plain(2, bool),
  recapReady: plain(3, bool),
  recapTitle: plain(4, string),
  listeningSource: plain(5, string),
  recapId: plain(6, string),
  recapKind: plain(7, string),
  episodeId: plain(8, string),
  recapUpdated: plain(9, bool),
  recapUpdateReason: plain(10, string),
  recapAnnouncementRevision: plain(11, int64),
  contentState: optional(12, string),
  recapStatus: optional(13, string),
});

/**
 * `endAt` is also in the control snapshot; the copy here can be read even when the snapshot is
 * absent.
 */
export const ListeningSessionClosed = message('ListeningSessionClosed', {
  snapshot: optional(1, ListeningControlSnapshot),
  endAt: plain(2, int64),
});

/**
 * Has the fields of ListeningSessionClosed and adds `recapReady`. As that is a flag, finalization
 * by itself does not mean that there is a recap to open.
 */
export const ListeningFinalized = message('ListeningFinalized', {
  snapshot: optional(1, ListeningControlSnapshot),
  endAt: plain(2, int64),
  recapReady: plain(3, bool),
});

/**
 * This `seq` is an int64 of the payload, distinct from the uint64 `seq` in the header; the two
 * must not be compared.
 */
export const ListeningMuttering = message('ListeningMuttering', { text: plain(1, string), state: plain(2, string), seq: plain(3, int64) });

/**
 * The business snapshot has neither link stage nor backlog, so the event brings both itself. With
 * `previousStage` beside `stage`, a receiver can tell the transition without remembering the last
 * event.
 */
export const ListeningOwnerLinkStage = message('ListeningOwnerLinkStage', {
  snapshot: optional(1, ListeningBusinessSnapshot),
  stage: plain(2, string),
  previousStage: plain(3, string),
  backlogSeconds: plain(4, int64),
  offlineOwnerDeviceId: plain(5, string),
  offlineOwnerDeviceType: plain(6, string),
  enteredAt: plain(7, int64),
});

export const ListeningLivePoint = message('ListeningLivePoint', {
  pointId: plain(1, string),
  text: plain(2, string),
  createdAt: plain(3, int64),
  chatId: plain(4, string),
});

/**
 * Gives one point as a boundary instead of a list of points. To apply it, a receiver needs the ids
 * from earlier ListeningLivePoint events and their order.
 */
export const ListeningLivePointsSediment = message('ListeningLivePointsSediment', {
  upToPointId: plain(1, string),
  chatId: plain(2, string),
});

export const ListeningNote = message('ListeningNote', { text: plain(1, string), noteKind: plain(2, string) });

export const ListeningSweepContext = message('ListeningSweepContext', { chatId: plain(1, string), text: plain(2, string) });

export const ListeningBackgroundDelivery = message('ListeningBackgroundDelivery', {
  chatId: plain(1, string),
  messageId: plain(2, string),
  text: plain(3, string),
});

export const ListeningTopicCard = message('ListeningTopicCard', {
  chatId: plain(1, string),
  messageId: plain(2, string),
  topicId: plain(3, string),
  momentId: plain(4, string),
  eventType: plain(5, string),
  text: plain(6, string),
});

/** An entry of a session's timeline as events carry it; the timeline service has a record of its own. */
export const ListeningTimelineItem = message('ListeningTimelineItem', {
  listeningId: plain(1, string),
  seq: plain(2, int64),
  createdAt: plain(3, int64),
  objectType: plain(4, string),
  objectId: plain(5, string),
  actorType: plain(6, string),
  actorId: plain(7, string),
  iconUrl: plain(8, string),
  title: plain(9, string),
  collapseKey: plain(10, string),
  detailJson: plain(11, string),
  updatedAt: plain(12, int64),
  sortSeq: plain(13, int64),
});

/**
 * Carries title, summary and read flag along with the ids, enough to show the recap in a list
 * without another call. `contentVersion` and `updatedAt` help to tell a newer item from an older
 * one.
 */
export const ListeningRecapItem = message('ListeningRecapItem', {
  listeningId: plain(1, string),
  recapId: plain(2, string),
  recapKind: plain(3, string),
  episodeId: plain(4, string),
  status: plain(5, string),
  contentState: plain(6, string),
  title: plain(7, string),
  summary: plain(8, string),
  startedAt: plain(9, int64),
  endAt: plain(10, int64),
  read: plain(11, bool),
  contentVersion: plain(12, int64),
  updatedAt: plain(13, int64),
});

/**
 * Has `listeningId` and `collapseKey` in common with ListeningTimelineItem, but holds a single
 * line of status and no `seq` or `sortSeq` to place it by.
 */
export const ListeningTimelineStatus = message('ListeningTimelineStatus', {
  listeningId: plain(1, string),
  runId: plain(2, string),
  collapseKey: plain(3, string),
  statusLine: plain(4, string),
  updatedAt: plain(5, int64),
});

/**
 * The effort is the message of the listening service, so a change there also changes this event.
 * It may be absent even though the event reports a change.
 */
export const ListeningEffortChanged = message('ListeningEffortChanged', {
  listeningId: plain(1, string),
  chatId: plain(2, string),
  cause: plain(3, string),
  effort: optional(4, ListeningEffort),
});

/**
 * Cases use 2 to 19, so the next free number is 20. `moduleEvent` spreads these cases before it
 * adds its own `unrecognized`, so a case of that name here would be replaced by the fallback.
 */
export const ListeningEvent = moduleEvent('ListeningEvent', {
  sessionStarted: member(2, ListeningSessionStarted),
  statusChanged: member(3, ListeningStatusChanged),
  messageReady: member(4, ListeningMessageReady),
  summaryReady: member(5, ListeningSummaryReady),
  sessionClosed: member(6, ListeningSessionClosed),
  finalized: member(7, ListeningFinalized),
  muttering: member(8, ListeningMuttering),
  ownerLinkStage: member(9, ListeningOwnerLinkStage),
  livePoint: member(10, ListeningLivePoint),
  livePointsSediment: member(11, ListeningLivePointsSediment),
  note: member(12, ListeningNote),
  sweepContext: member(13, ListeningSweepContext),
  backgroundDelivery: member(14, ListeningBackgroundDelivery),
  topicCard: member(15, ListeningTopicCard),
  timelineItem: member(16, ListeningTimelineItem),
  recapItem: member(17, ListeningRecapItem),
  timelineStatus: member(18, ListeningTimelineStatus),
  effort: member(19, ListeningEffortChanged),
});
export type ListeningEvent = Of<typeof ListeningEvent>;
