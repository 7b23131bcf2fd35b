/*
 * Describes the request for one routine's page and the answer to it, as messages nested in each
 * other. The answer is the root and holds the sections; its activity leads down through items and
 * runs to outputs and their attachments, with one more level where a time of listening groups its
 * runs. Each message stands above those that name it, because these constants are read while the
 * module loads and a later one could not be used yet. Some parts, such as the attention notice and
 * the activity mode, are shared with the first form, so a change to them reaches both.
 */
import { bool, int64, member, message, type Of, oneOf, optional, plain, repeated, string, uint32 } from '../../messages.ts';
import { RoutineCapabilities } from '../core.ts';
import { RoutineActivityMode, RoutineNeedsAttention } from './detail.ts';
import { RoutineError, RoutineViewedWatermark } from './records.ts';

/** The second form of a routine's detail: the sections of its page, as the service composes them. */

/** `date` is a day as in "2027-01-13", or empty. */
export const FetchRoutineDetailV2Request = message('FetchRoutineDetailV2Request', { id: plain(1, string), date: plain(2, string) });
/**
 * Bears the same name as the constant above, which TypeScript allows because types and values are
 * kept apart. One import brings both, and the type follows the fields without being written twice.
 */
export type FetchRoutineDetailV2Request = Of<typeof FetchRoutineDetailV2Request>;

/** It carries no id: whoever asks knows it. */
export const RoutineDetailV2Info = message('RoutineDetailV2Info', {
  name: plain(1, string),
  tagline: plain(2, string),
  iconUrl: plain(3, string),
  status: plain(4, string),
  isBuiltin: plain(5, bool),
  lastRunAt: optional(6, int64),
  chatId: plain(7, int64),
  shared: optional(8, bool),
  capabilities: optional(9, RoutineCapabilities),
});
export type RoutineDetailV2Info = Of<typeof RoutineDetailV2Info>;

/** The newest file that it works on. */
export const RoutineDetailV2Now = message('RoutineDetailV2Now', {
  changeBrief: plain(1, string),
  resTitle: plain(2, string),
  resId: plain(3, string),
  resType: plain(4, string),
  version: plain(5, uint32),
  at: optional(6, int64),
});
export type RoutineDetailV2Now = Of<typeof RoutineDetailV2Now>;

/**
 * The two parts are independent: either, both or neither may be there. `attention` is the first
 * form's message, but `now` is this form's own and has other fields than `RoutineNow`.
 */
export const RoutineDetailV2Header = message('RoutineDetailV2Header', {
  attention: optional(1, RoutineNeedsAttention),
  now: optional(2, RoutineDetailV2Now),
});
export type RoutineDetailV2Header = Of<typeof RoutineDetailV2Header>;

/**
 * Not interchangeable with `RoutineOutputSource`: `chatId` is field 1 here and 2 there, and this
 * one has no `listeningId`.
 */
export const RoutineDetailV2OutputSource = message('RoutineDetailV2OutputSource', {
  chatId: optional(1, int64),
  recapId: optional(2, string),
  at: optional(3, int64),
  snippet: plain(4, string),
});
export type RoutineDetailV2OutputSource = Of<typeof RoutineDetailV2OutputSource>;

export const RoutineDetailV2Attachment = message('RoutineDetailV2Attachment', {
  kind: plain(1, string),
  ref: plain(2, string),
  title: plain(3, string),
  resType: plain(4, string),
  cardId: plain(5, string),
});
export type RoutineDetailV2Attachment = Of<typeof RoutineDetailV2Attachment>;

/** An output of type "artifact" names its file, any other the thing with its `id`. */
export const RoutineDetailV2Output = message('RoutineDetailV2Output', {
  outputId: plain(1, string),
  type: plain(2, string),
  id: plain(3, string),
  title: plain(4, string),
  resId: plain(5, string),
  resTitle: plain(6, string),
  resType: plain(7, string),
  markdown: plain(8, string),
  cardsJson: repeated(9, string),
  chatId: optional(10, int64),
  createdAt: optional(11, int64),
  source: optional(12, RoutineDetailV2OutputSource),
  body: optional(13, string),
  attachments: repeated(14, RoutineDetailV2Attachment),
  changeBrief: plain(15, string),
});
/**
 * `body` can be absent, while `markdown` is a plain field. The cards stay strings at this level,
 * so nothing here checks what is in them.
 */
export type RoutineDetailV2Output = Of<typeof RoutineDetailV2Output>;

/** One run, or several that are told as one. */
export const RoutineDetailV2Run = message('RoutineDetailV2Run', {
  runId: plain(1, string),
  at: optional(2, int64),
  outcome: plain(3, string),
  notice: plain(4, string),
  actionCount: plain(5, uint32),
  runCount: plain(6, uint32),
  firstAt: optional(7, int64),
  viewedWatermark: optional(8, RoutineViewedWatermark),
  outputs: repeated(9, RoutineDetailV2Output),
});
/**
 * Several runs told as one still have a single `runId`: three of them give one id with a
 * `runCount` of 3. The outputs carry no run id, so they can't be divided among those runs.
 */
export type RoutineDetailV2Run = Of<typeof RoutineDetailV2Run>;

/**
 * `ongoing` is told separately from `endAt`, so a missing end alone doesn't say that the listening
 * goes on. The first form hangs outputs directly on a session; here they are one level deeper, in
 * the runs.
 */
export const RoutineDetailV2Listening = message('RoutineDetailV2Listening', {
  chatId: plain(1, int64),
  startAt: optional(2, int64),
  endAt: optional(3, int64),
  ongoing: plain(4, bool),
  runs: repeated(5, RoutineDetailV2Run),
});
export type RoutineDetailV2Listening = Of<typeof RoutineDetailV2Listening>;

/** A time of listening with the runs in it, or an ordinary run. */
export const RoutineDetailV2ActivityItem = message('RoutineDetailV2ActivityItem', {
  kind: oneOf({ listening: member(1, RoutineDetailV2Listening), normal: member(2, RoutineDetailV2Run) }),
});
/**
 * Readers must tell the two kinds apart first, as a normal item is itself the run while a
 * listening one holds a list of them.
 */
export type RoutineDetailV2ActivityItem = Of<typeof RoutineDetailV2ActivityItem>;

/**
 * Both kinds of item share one list, where the first form keeps `sessions` and `looseOutputs`
 * apart. `mode` can also be 0, which names neither arrangement.
 */
export const RoutineDetailV2Activity = message('RoutineDetailV2Activity', {
  mode: plain(1, RoutineActivityMode),
  dates: repeated(2, string),
  date: optional(3, string),
  items: repeated(4, RoutineDetailV2ActivityItem),
});
export type RoutineDetailV2Activity = Of<typeof RoutineDetailV2Activity>;

/**
 * References and connectors are separate messages here, so no type "connector" has to be looked
 * for as in `RoutineEnvironmentItem`.
 */
export const RoutineDetailV2Reference = message('RoutineDetailV2Reference', {
  type: plain(1, string),
  title: plain(2, string),
  ref: plain(3, string),
});
export type RoutineDetailV2Reference = Of<typeof RoutineDetailV2Reference>;

export const RoutineDetailV2Connector = message('RoutineDetailV2Connector', { connector: plain(1, string), auth: plain(2, string) });
export type RoutineDetailV2Connector = Of<typeof RoutineDetailV2Connector>;

/** What the routine is told to do. */
export const RoutineDetailV2Instructions = message('RoutineDetailV2Instructions', {
  goal: plain(1, string),
  when: plain(2, string),
  references: repeated(3, RoutineDetailV2Reference),
  connectors: repeated(4, RoutineDetailV2Connector),
  goalFull: plain(5, string),
  goalEditable: plain(6, bool),
});
export type RoutineDetailV2Instructions = Of<typeof RoutineDetailV2Instructions>;

/**
 * This is a chat in every case, with a numeric id; it has no `kind` or `action` as
 * `RoutineRelatedItem` has.
 */
export const RoutineDetailV2Related = message('RoutineDetailV2Related', {
  chatId: plain(1, int64),
  chatType: plain(2, string),
  title: plain(3, string),
  subtitle: plain(4, string),
});
export type RoutineDetailV2Related = Of<typeof RoutineDetailV2Related>;

/**
 * `notifications` is a string, not a flag: any text in it, even "off", would count as true in a
 * bare condition.
 */
export const RoutineDetailV2Settings = message('RoutineDetailV2Settings', {
  notifications: plain(1, string),
  showOnListeningTimeline: plain(2, bool),
});
export type RoutineDetailV2Settings = Of<typeof RoutineDetailV2Settings>;

/**
 * The sections are optional one by one, so a reader must allow for each being absent, while
 * `related` is a list.
 */
export const FetchRoutineDetailV2Response = message('FetchRoutineDetailV2Response', {
  error: plain(1, RoutineError),
  info: optional(2, RoutineDetailV2Info),
  header: optional(3, RoutineDetailV2Header),
  activity: optional(4, RoutineDetailV2Activity),
  instructions: optional(5, RoutineDetailV2Instructions),
  related: repeated(6, RoutineDetailV2Related),
  settings: optional(7, RoutineDetailV2Settings),
});
export type FetchRoutineDetailV2Response = Of<typeof FetchRoutineDetailV2Response>;
