import {
  bool,
  bytes,
  enumeration,
  int64,
  member,
  message,
  type Of,
  oneOf,
  optional,
  plain,
  repeated,
  string,
  uint32,
  uint64,
} from '../messages.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';

/** Where in a listening something comes from. */
export const ListeningSource = message('ListeningSource', {
  listeningId: plain(1, string),
  chatId: plain(2, string),
  recapId: optional(3, string),
  asrStartMs: optional(4, int64),
  asrEndMs: optional(5, int64),
  at: optional(6, int64),
});

/** What the assistant says in a listening. */
export const ListeningMessage = message('ListeningMessage', {
  /** The output of a routine that it delivers. */
  outputId: plain(1, string),
  title: plain(2, string),
  text: plain(3, string),
  actor: plain(4, string),
  cardsJson: repeated(5, string),
  source: optional(6, ListeningSource),
  /** "writing" while it grows, "withdrawn" once it was taken back. */
  status: plain(7, string),
  statusLine: plain(8, string),
});
export type ListeningMessage = Of<typeof ListeningMessage>;

export const TimelineChapter = message('TimelineChapter', {
  chapterId: plain(1, string),
  title: plain(2, string),
  startMs: plain(3, int64),
  endMs: plain(4, int64),
  /** In seconds, or 0. */
  startedAt: plain(5, int64),
  endAt: plain(6, int64),
});
export type TimelineChapter = Of<typeof TimelineChapter>;

/** Something that the user adds to a listening. Milliseconds count from the session's start. */
export const TimelineCapture = message('TimelineCapture', {
  captureId: plain(1, string),
  /** "highlight", "note", "photo", "video", "file" or "recording". */
  captureType: plain(2, string),
  title: plain(3, string),
  text: plain(4, string),
  summary: plain(5, string),
  markerMs: plain(6, int64),
  rangeStartMs: plain(7, int64),
  rangeEndMs: plain(8, int64),
  /** "processing" or "ready". */
  status: plain(9, string),
  /** In seconds. */
  createdAt: plain(10, int64),
  /** The stored file. */
  resourceId: plain(11, string),
  fileType: plain(12, string),
  chatId: plain(13, string),
  listeningId: plain(14, string),
});
export type TimelineCapture = Of<typeof TimelineCapture>;

export const TimelineRoutine = message('TimelineRoutine', {
  routineId: plain(1, string),
  name: plain(2, string),
  goal: plain(3, string),
  iconUrl: plain(4, string),
  status: plain(5, string),
  triggerKind: plain(6, string),
  triggerText: plain(7, string),
  untilDone: plain(8, bool),
  tagline: plain(9, string),
});

export const TimelineRecap = message('TimelineRecap', {
  recapId: plain(1, string),
  /** "session_full", "session_rollup" for one made of episodes, "episode", or "manual" for one that was asked for. */
  recapKind: plain(2, string),
  episodeId: plain(3, string),
  /** "processing", "ready" or "failed". */
  status: plain(4, string),
  /** "substantive", "low_signal", or "no_signal" and "empty" where nothing was said. */
  contentState: plain(5, string),
  title: plain(6, string),
  summary: plain(7, string),
  startedAt: plain(8, int64),
  endAt: plain(9, int64),
  read: plain(10, bool),
  updatedAt: plain(11, int64),
  contentVersion: plain(12, int64),
});

/** One row of a listening's ledger. What is stored under the same `id` is replaced whole. */
export const TimelineItem = message('TimelineItem', {
  id: plain(16, string),
  /** What it stands for isn't finished. */
  isLoading: plain(17, bool),
  /** Its place in the ledger. Pages are cut by it. */
  seq: plain(1, uint64),
  /** In seconds. */
  createdAt: plain(2, int64),
  /** Its place on the screen. */
  sortSeq: plain(18, uint64),
  updatedAt: plain(19, int64),
  /** "listening_message", "chapter", "capture", "routine", "recap", "task", "todo", "status" or "topic". */
  objectType: plain(3, string),
  objectId: plain(4, string),
  /** "user", or "sidekick" for a routine. */
  actorType: plain(5, string),
  actorId: plain(6, string),
  iconUrl: plain(7, string),
  title: plain(8, string),
  /** Of the rows with the same key, only the newest is shown. */
  collapseKey: plain(9, string),
  detail: oneOf({
    listeningMessage: member(10, ListeningMessage),
    chapter: member(11, TimelineChapter),
    capture: member(12, TimelineCapture),
    routine: member(13, TimelineRoutine),
    detailJson: member(14, string),
    recap: member(15, TimelineRecap),
  }),
});
export type TimelineItem = Of<typeof TimelineItem>;

export const TimelineStatus = enumeration({
  TIMELINE_STATUS_UNSPECIFIED: 0,
  /** All rows of the first read are there. */
  TIMELINE_STATUS_READY: 1,
  /** These two end the stream. */
  TIMELINE_STATUS_INVALID_LISTENING_ID: 2,
  TIMELINE_STATUS_UNAVAILABLE: 3,
});

export const TimelineItemChanged = message('TimelineItemChanged', { item: optional(1, TimelineItem) });
export const TimelineItemRemoved = message('TimelineItemRemoved', { id: plain(1, string) });
export const TimelineStatusChanged = message('TimelineStatusChanged', {
  status: plain(1, TimelineStatus),
  message: plain(2, string),
  /** Decimal, or empty while it isn't known. */
  listeningId: plain(3, string),
});

export const TimelineEvent = message('TimelineEvent', {
  kind: oneOf({
    itemChanged: member(1, TimelineItemChanged),
    statusChanged: member(2, TimelineStatusChanged),
    itemRemoved: member(3, TimelineItemRemoved),
  }),
});
export type TimelineEvent = Of<typeof TimelineEvent>;

export const TimelineBatch = message('TimelineBatch', {
  events: repeated(1, TimelineEvent),
  /** Rows below it haven't been delivered; 0 when all have, absent when nothing has changed about that. */
  olderBeforeSeq: optional(2, uint64),
  olderFetchSettled: optional(3, bool),
});
export type TimelineBatch = Of<typeof TimelineBatch>;

/** A listening is named by its own id or by that of its chat, here and below. */
export const SubscribeTimelineRequest = message('SubscribeTimelineRequest', {
  listeningId: plain(1, string),
  /** How many of the newest rows come first; 0 for all. */
  pageSize: plain(2, uint32),
  chatId: plain(3, string),
});

export const LoadOlderTimelineItemsRequest = message('LoadOlderTimelineItemsRequest', {
  listeningId: plain(1, string),
  chatId: plain(2, string),
});
export const LoadOlderTimelineItemsResponse = message('LoadOlderTimelineItemsResponse', {});

export const CreateQuickCaptureRequest = message('CreateQuickCaptureRequest', {
  listeningId: plain(1, string),
  captureType: plain(2, string),
  text: plain(3, string),
  title: plain(4, string),
  rangeStartMs: optional(5, int64),
  rangeEndMs: optional(6, int64),
  resourceId: plain(7, string),
  chatId: plain(8, string),
  markerMs: optional(9, int64),
  /** In milliseconds since 1970. */
  highlightedAtMs: optional(10, int64),
});
export type CreateQuickCaptureRequest = Of<typeof CreateQuickCaptureRequest>;

/** In this and the other answers, a text in `error` says why the request was refused, whatever else is there. */
export const CreateQuickCaptureResponse = message('CreateQuickCaptureResponse', {
  capture: optional(1, TimelineCapture),
  error: plain(2, string),
});

export const UploadQuickCaptureRequest = message('UploadQuickCaptureRequest', {
  listeningId: plain(1, string),
  chatId: plain(2, string),
  captureType: plain(3, string),
  fileName: plain(4, string),
  content: plain(5, bytes),
});
export type UploadQuickCaptureRequest = Of<typeof UploadQuickCaptureRequest>;

export const UploadQuickCaptureResponse = message('UploadQuickCaptureResponse', {
  capture: optional(1, TimelineCapture),
  error: plain(2, string),
});

export const FetchTimelineRowsRequest = message('FetchTimelineRowsRequest', {
  listeningId: plain(1, string),
  objectType: plain(2, string),
  /** 0 begins with the newest row. */
  beforeSeq: plain(3, uint64),
  /** 0 for all rows. */
  limit: plain(4, uint32),
  /** Names the rows, in place of all other filters. */
  seqs: repeated(5, uint64),
  chatId: plain(6, string),
});
export type FetchTimelineRowsRequest = Of<typeof FetchTimelineRowsRequest>;

export const FetchTimelineRowsResponse = message('FetchTimelineRowsResponse', {
  items: repeated(1, TimelineItem),
  /** The newest one of the whole ledger. */
  latestSeq: plain(2, uint64),
  error: plain(3, string),
  listeningId: plain(4, string),
});

export const FetchQuickCaptureListRequest = message('FetchQuickCaptureListRequest', {
  recapId: optional(2, string),
  listeningId: plain(1, string),
});

export const FetchQuickCaptureListResponse = message('FetchQuickCaptureListResponse', {
  items: repeated(1, TimelineCapture),
  error: plain(2, string),
});

/** The ledger of what a listening has brought forth, and what the user adds to it. */
export const Timeline = service(10, 'Timeline', {
  subscribeTimeline: stream(1, SubscribeTimelineRequest, TimelineBatch),
  /** The rows come on the streams of the listening. */
  loadOlderTimelineItems: call(2, LoadOlderTimelineItemsRequest, LoadOlderTimelineItemsResponse),
  createQuickCapture: call(3, CreateQuickCaptureRequest, CreateQuickCaptureResponse),
  fetchTimelineRows: call(4, FetchTimelineRowsRequest, FetchTimelineRowsResponse),
  fetchQuickCaptureList: call(5, FetchQuickCaptureListRequest, FetchQuickCaptureListResponse),
  uploadQuickCapture: call(6, UploadQuickCaptureRequest, UploadQuickCaptureResponse),
});
export type TimelineProxy = ProxyOf<typeof Timeline>;
