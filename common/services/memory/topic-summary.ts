import { int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';

/** The first tab of a topic's page: where the topic stands, and how it came there. Display texts are worded by the server. */

export const MemoryDataTopicDetailSummaryOverview = message('MemoryDataTopicDetailSummaryOverview', { summary: optional(1, string) });

export const MemoryDataTopicDetailSummaryRecentUpdate = message('MemoryDataTopicDetailSummaryRecentUpdate', {
  title: optional(1, string),
  summary: optional(2, string),
  body: optional(3, string),
  bullets: repeated(4, string),
  updatedAt: optional(5, int64),
});

/** `day` and `month` stand the other way round than in a `MemoryDataTopicDetailSummaryLegacyRecap`. */
export const MemoryDataTopicDetailSummaryProgressItem = message('MemoryDataTopicDetailSummaryProgressItem', {
  id: optional(1, string),
  momentId: optional(2, string),
  title: plain(3, string),
  summary: optional(4, string),
  displayTime: optional(5, string),
  occurredAt: optional(6, int64),
  day: optional(7, string),
  month: optional(8, string),
});

export const MemoryDataTopicDetailSummaryProgressRecap = message('MemoryDataTopicDetailSummaryProgressRecap', {
  items: repeated(1, MemoryDataTopicDetailSummaryProgressItem),
  nextCursor: optional(2, string),
});

export const MemoryDataTopicDetailSummaryLegacyRecap = message('MemoryDataTopicDetailSummaryLegacyRecap', {
  id: optional(1, string),
  month: optional(2, string),
  day: optional(3, string),
  text: plain(4, string),
});

export const MemoryDataTopicDetailSummary = message('MemoryDataTopicDetailSummary', {
  title: optional(1, string),
  currentSummary: optional(2, string),
  bullets: repeated(3, string),
  overview: optional(4, MemoryDataTopicDetailSummaryOverview),
  recentUpdate: optional(5, MemoryDataTopicDetailSummaryRecentUpdate),
  progressRecap: optional(6, MemoryDataTopicDetailSummaryProgressRecap),
  recap: repeated(7, MemoryDataTopicDetailSummaryLegacyRecap),
});
export type MemoryDataTopicDetailSummary = Of<typeof MemoryDataTopicDetailSummary>;
