import { bool, int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';
import { ResourceImageMetadata } from '../resource/records.ts';
import { MemoryDataTopicDetailSummary } from './topic-summary.ts';

/** What the user's work is about. */

// The list

export const MemoryDataTopicListRequest = message('MemoryDataTopicListRequest', {
  status: plain(1, string),
  query: plain(2, string),
  sort: plain(3, string),
  cursor: optional(4, string),
  limit: plain(5, int64),
  includeCounts: plain(6, bool),
});
export type MemoryDataTopicListRequest = Of<typeof MemoryDataTopicListRequest>;

/** From its sixth field on it differs from `MemoryDataTopicDetailHeader`: neither can be read as the other. */
export const MemoryDataTopicCard = message('MemoryDataTopicCard', {
  topicId: plain(1, string),
  title: plain(2, string),
  summary: optional(3, string),
  status: optional(4, string),
  badge: optional(5, string),
  isNew: optional(6, bool),
  lastActiveAt: optional(7, int64),
  lastUpdateText: optional(8, string),
  sourceCount: optional(9, int64),
  taskCount: optional(10, int64),
  fileCount: optional(11, int64),
});
export type MemoryDataTopicCard = Of<typeof MemoryDataTopicCard>;

export const MemoryDataTopicList = message('MemoryDataTopicList', {
  topics: repeated(1, MemoryDataTopicCard),
  nextCursor: optional(2, string),
});
export type MemoryDataTopicList = Of<typeof MemoryDataTopicList>;

// The page of one topic

export const MemoryDataTopicDetailRequest = message('MemoryDataTopicDetailRequest', {
  topicId: plain(1, string),
  tab: plain(2, string),
  include: repeated(3, string),
  timezone: plain(4, string),
  anchorId: optional(5, string),
  cursor: optional(6, string),
  limit: optional(7, int64),
});
export type MemoryDataTopicDetailRequest = Of<typeof MemoryDataTopicDetailRequest>;

export const MemoryDataTopicDetailHeaderCounts = message('MemoryDataTopicDetailHeaderCounts', {
  sourceCount: optional(1, int64),
  taskCount: optional(2, int64),
  fileCount: optional(3, int64),
  artifactCount: optional(4, int64),
});

/** It carries its counts twice, and either may be missing. */
export const MemoryDataTopicDetailHeader = message('MemoryDataTopicDetailHeader', {
  topicId: plain(1, string),
  title: plain(2, string),
  summary: optional(3, string),
  status: optional(4, string),
  badge: optional(5, string),
  lastActiveAt: optional(6, int64),
  lastUpdateText: optional(7, string),
  sourceCount: optional(8, int64),
  taskCount: optional(9, int64),
  fileCount: optional(10, int64),
  artifactCount: optional(11, int64),
  counts: optional(12, MemoryDataTopicDetailHeaderCounts),
});

export const MemoryDataTopicDetailTab = message('MemoryDataTopicDetailTab', {
  key: plain(1, string),
  title: optional(2, string),
  label: optional(3, string),
  selected: optional(4, bool),
  count: optional(5, int64),
});

export const MemoryDataTopicDetailSourceReference = message('MemoryDataTopicDetailSourceReference', {
  taskId: optional(1, string),
  fileId: optional(2, string),
  resourceId: optional(3, string),
});

/** The section tells whether it is a task or a file. */
export const MemoryDataTopicDetailSectionItem = message('MemoryDataTopicDetailSectionItem', {
  id: optional(1, string),
  linkId: optional(2, string),
  targetId: optional(3, string),
  taskId: optional(4, string),
  fileId: optional(5, string),
  resourceId: optional(6, string),
  title: plain(7, string),
  summary: optional(8, string),
  status: optional(9, string),
  time: optional(10, string),
  updatedAt: optional(11, int64),
  occurredAt: optional(12, int64),
  fileType: optional(13, string),
  format: optional(14, string),
  previewMode: optional(15, string),
  thumbnail: optional(16, string),
  source: optional(17, MemoryDataTopicDetailSourceReference),
  imageMetadata: optional(18, ResourceImageMetadata),
});

export const MemoryDataTopicDetailSection = message('MemoryDataTopicDetailSection', {
  title: optional(1, string),
  items: repeated(2, MemoryDataTopicDetailSectionItem),
  nextCursor: optional(3, string),
});

/** Only the selected tab has its content. */
export const MemoryDataTopicDetail = message('MemoryDataTopicDetail', {
  header: optional(1, MemoryDataTopicDetailHeader),
  tabs: repeated(2, MemoryDataTopicDetailTab),
  summary: optional(3, MemoryDataTopicDetailSummary),
  tasks: optional(4, MemoryDataTopicDetailSection),
  files: optional(5, MemoryDataTopicDetailSection),
  metaJson: optional(6, string),
});
export type MemoryDataTopicDetail = Of<typeof MemoryDataTopicDetail>;

// Changes. `clientContextJson` tells where in the client one was asked for.

export const MemoryDataTopicDeleteRequest = message('MemoryDataTopicDeleteRequest', {
  topicId: plain(1, string),
  clientContextJson: optional(2, string),
});

export const MemoryDataTopicMergeRequest = message('MemoryDataTopicMergeRequest', {
  sourceTopicId: plain(1, string),
  targetTopicId: plain(2, string),
  clientContextJson: optional(3, string),
});

export const MemoryDataTopicRenameRequest = message('MemoryDataTopicRenameRequest', {
  topicId: plain(1, string),
  title: plain(2, string),
  clientContextJson: optional(3, string),
});
