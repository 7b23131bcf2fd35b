import { bool, int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';

/** The memory day by day, and whom a speaker can be taken for. Filters and sorting are the server's words. */

export const MemoryDataMemoryChronicleDaysRequest = message('MemoryDataMemoryChronicleDaysRequest', {
  month: plain(1, string),
  timezone: plain(2, string),
  filters: repeated(3, string),
});
export type MemoryDataMemoryChronicleDaysRequest = Of<typeof MemoryDataMemoryChronicleDaysRequest>;

export const MemoryDataChronicleDay = message('MemoryDataChronicleDay', {
  date: plain(1, string),
  week: plain(2, string),
  eventCount: plain(3, int64),
  hasEvents: plain(4, bool),
  selectable: plain(5, bool),
});
export type MemoryDataChronicleDay = Of<typeof MemoryDataChronicleDay>;

export const MemoryDataMemoryChronicleDays = message('MemoryDataMemoryChronicleDays', {
  month: plain(1, string),
  timezone: plain(2, string),
  days: repeated(3, MemoryDataChronicleDay),
});
export type MemoryDataMemoryChronicleDays = Of<typeof MemoryDataMemoryChronicleDays>;

export const MemoryDataMemoryChronicleRequest = message('MemoryDataMemoryChronicleRequest', {
  date: plain(1, string),
  timezone: plain(2, string),
  filters: repeated(3, string),
  sort: plain(4, string),
  cursor: optional(5, string),
  limit: plain(6, int64),
});
export type MemoryDataMemoryChronicleRequest = Of<typeof MemoryDataMemoryChronicleRequest>;

export const MemoryDataChatDailySummary = message('MemoryDataChatDailySummary', {
  title: plain(1, string),
  markdown: plain(2, string),
});
export type MemoryDataChatDailySummary = Of<typeof MemoryDataChatDailySummary>;

/** There is no field 5. */
export const MemoryDataMemoryChronicle = message('MemoryDataMemoryChronicle', {
  date: plain(1, string),
  timezone: plain(2, string),
  eventsJson: repeated(3, string),
  nextCursor: optional(4, string),
  chatDailySummary: optional(6, MemoryDataChatDailySummary),
});
export type MemoryDataMemoryChronicle = Of<typeof MemoryDataMemoryChronicle>;

export const MemoryDataSpeakerTargetSearchRequest = message('MemoryDataSpeakerTargetSearchRequest', {
  scope: plain(1, string),
  query: plain(2, string),
  cursor: optional(3, string),
  limit: plain(4, int64),
});
export type MemoryDataSpeakerTargetSearchRequest = Of<typeof MemoryDataSpeakerTargetSearchRequest>;

export const MemoryDataSpeakerTargetItem = message('MemoryDataSpeakerTargetItem', {
  /** "people_self" with the id "self" is the user. */
  targetKind: plain(1, string),
  targetId: plain(2, string),
  displayName: plain(3, string),
  provenance: repeated(4, string),
  labelId: optional(5, string),
  personId: optional(6, string),
  linkState: optional(7, string),
  linkRevision: optional(8, int64),
});
export type MemoryDataSpeakerTargetItem = Of<typeof MemoryDataSpeakerTargetItem>;

export const MemoryDataSpeakerTargetSearch = message('MemoryDataSpeakerTargetSearch', {
  items: repeated(1, MemoryDataSpeakerTargetItem),
  nextCursor: optional(2, string),
  mode: plain(3, string),
  peopleCandidatesAvailable: plain(4, bool),
});
export type MemoryDataSpeakerTargetSearch = Of<typeof MemoryDataSpeakerTargetSearch>;
