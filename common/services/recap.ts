import { bool, int64, message, type Of, optional, plain, repeated, string, uint32, uint64 } from '../messages.ts';
import { call, service } from '../service.ts';
import { TimelineCapture } from './timeline.ts';

/** What the routines of an account do during a listening. A failure is a text in `error`. */

/** Something that a routine has made during a listening. */
export const RoutineListeningResult = message('RoutineListeningResult', {
  outputId: plain(1, string),
  /** What it made: "task", "todo" or "artifact", with its id and more of it as JSON. */
  type: plain(2, string),
  id: plain(3, string),
  title: plain(4, string),
  createdAt: plain(5, int64),
  detailJson: plain(6, string),
  capture: optional(7, TimelineCapture),
  markdown: plain(8, string),
  cardsJson: plain(9, string),
  /** The message that carries it. */
  chatId: optional(10, int64),
  msgId: optional(11, int64),
  chatType: plain(12, string),
  body: optional(13, string),
  changeBrief: plain(14, string),
});
export type RoutineListeningResult = Of<typeof RoutineListeningResult>;

export const RoutineListeningResultGroup = message('RoutineListeningResultGroup', {
  routineId: plain(1, string),
  name: plain(2, string),
  items: repeated(3, RoutineListeningResult),
});
export type RoutineListeningResultGroup = Of<typeof RoutineListeningResultGroup>;

export const FetchRoutineListeningResultsRequest = message('FetchRoutineListeningResultsRequest', {
  /** Those of every routine, in groups. */
  all: plain(7, bool),
  cursor: plain(6, string),
  routineId: optional(5, string),
  listeningId: plain(1, string),
  recapId: optional(2, string),
  offset: plain(3, uint64),
  limit: plain(4, uint32),
});
export type FetchRoutineListeningResultsRequest = Of<typeof FetchRoutineListeningResultsRequest>;

export const FetchRoutineListeningResultsResponse = message('FetchRoutineListeningResultsResponse', {
  listeningId: plain(1, string),
  recapId: optional(2, string),
  groups: repeated(12, RoutineListeningResultGroup),
  nextCursor: plain(13, string),
  routineId: optional(10, string),
  items: repeated(11, RoutineListeningResult),
  total: plain(4, uint64),
  offset: plain(5, uint64),
  limit: plain(6, uint64),
  hasMore: plain(7, bool),
  /** "settling" while more may come, then "settled". */
  settlementStatus: plain(8, string),
  error: plain(9, string),
});
export type FetchRoutineListeningResultsResponse = Of<typeof FetchRoutineListeningResultsResponse>;

export const RoutineListeningListOutput = message('RoutineListeningListOutput', {
  runId: plain(1, string),
  outputId: plain(2, string),
  title: plain(3, string),
  createdAt: plain(4, int64),
});

export const RoutineListeningListEntry = message('RoutineListeningListEntry', {
  id: plain(1, string),
  /** "listening" for one that works in it, "paused", or "background". */
  category: plain(2, string),
  name: plain(3, string),
  tagline: plain(4, string),
  icon: plain(5, string),
  iconUrl: plain(6, string),
  isBuiltin: plain(7, bool),
  status: plain(8, string),
  chatId: optional(9, int64),
  lastOutputAt: optional(10, int64),
  pausedAt: optional(11, int64),
  hasUnread: plain(12, bool),
  unreadCount: plain(13, uint64),
  latestOutput: optional(14, RoutineListeningListOutput),
});
export type RoutineListeningListEntry = Of<typeof RoutineListeningListEntry>;

export const FetchRoutineListeningListRequest = message('FetchRoutineListeningListRequest', { listeningId: plain(1, string) });
export const FetchRoutineListeningListResponse = message('FetchRoutineListeningListResponse', {
  listeningId: plain(1, string),
  routines: repeated(2, RoutineListeningListEntry),
  error: plain(3, string),
});
export type FetchRoutineListeningListResponse = Of<typeof FetchRoutineListeningListResponse>;

/** A question that a routine at work can answer. */
export const RoutineListeningStarter = message('RoutineListeningStarter', {
  routineId: plain(1, string),
  name: plain(2, string),
  iconUrl: plain(3, string),
  prompt: plain(4, string),
});
export type RoutineListeningStarter = Of<typeof RoutineListeningStarter>;

export const FetchRoutineListeningStartersRequest = message('FetchRoutineListeningStartersRequest', { limit: plain(1, uint32) });
export const FetchRoutineListeningStartersResponse = message('FetchRoutineListeningStartersResponse', {
  items: repeated(1, RoutineListeningStarter),
  /** How many are still being written. */
  pending: plain(2, uint32),
  error: plain(3, string),
});
export type FetchRoutineListeningStartersResponse = Of<typeof FetchRoutineListeningStartersResponse>;

export const Recap = service(11, 'Recap', {
  fetchRoutineListeningResults: call(8, FetchRoutineListeningResultsRequest, FetchRoutineListeningResultsResponse),
  fetchRoutineListeningList: call(13, FetchRoutineListeningListRequest, FetchRoutineListeningListResponse),
  fetchRoutineListeningStarters: call(14, FetchRoutineListeningStartersRequest, FetchRoutineListeningStartersResponse),
});
