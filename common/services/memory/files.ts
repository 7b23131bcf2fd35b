import { bool, int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';
import { ResourceImageMetadata } from '../resource/records.ts';

/** All that stands in one place: files, notes, links and recaps. Fields that end in "Json" carry JSON texts. */

export const MemoryDataTopicPill = message('MemoryDataTopicPill', {
  topicId: plain(1, string),
  title: plain(2, string),
  status: optional(3, string),
  badge: optional(4, string),
  name: optional(5, string),
});
export type MemoryDataTopicPill = Of<typeof MemoryDataTopicPill>;

// The list

export const MemoryDataMemoryFileListRequest = message('MemoryDataMemoryFileListRequest', {
  tab: plain(1, string),
  query: plain(2, string),
  sort: plain(3, string),
  /** Absent for the first page. */
  cursor: optional(4, string),
  limit: plain(5, int64),
});
export type MemoryDataMemoryFileListRequest = Of<typeof MemoryDataMemoryFileListRequest>;

/** A file as lists have it. It can't be read as a `MemoryDataMemoryFileCard`, nor that as this. */
export const MemoryDataMemoryFile = message('MemoryDataMemoryFile', {
  fileId: plain(1, string),
  resourceId: optional(2, string),
  title: plain(3, string),
  summary: optional(4, string),
  fileType: optional(5, string),
  previewMode: optional(6, string),
  thumbnail: optional(7, string),
  size: optional(8, int64),
  createdAt: optional(9, int64),
  updatedAt: optional(10, int64),
  sourceJson: optional(11, string),
  listeningChatId: optional(12, int64),
  recapId: optional(13, string),
  insightId: optional(14, string),
  id: optional(15, string),
  taskId: optional(16, string),
  artifactId: optional(17, string),
  artifactType: optional(18, string),
  format: optional(19, string),
  mimeType: optional(20, string),
  status: optional(21, string),
  deletedAt: optional(22, int64),
  versionCount: optional(23, int64),
  origin: optional(24, string),
  sourceKind: optional(25, string),
  topics: repeated(26, MemoryDataTopicPill),
  activeVersion: optional(27, int64),
  assetKind: optional(28, string),
  category: optional(29, string),
  categories: repeated(30, string),
  sourceRefJson: optional(31, string),
  imageMetadata: optional(32, ResourceImageMetadata),
});
export type MemoryDataMemoryFile = Of<typeof MemoryDataMemoryFile>;

export const MemoryDataMemoryFileList = message('MemoryDataMemoryFileList', {
  files: repeated(1, MemoryDataMemoryFile),
  nextCursor: optional(2, string),
  tab: plain(3, string),
});
export type MemoryDataMemoryFileList = Of<typeof MemoryDataMemoryFileList>;

// One file

export const MemoryDataFileDetailRequest = message('MemoryDataFileDetailRequest', {
  fileId: plain(1, string),
  /** The names of the sections to answer. */
  include: repeated(2, string),
});
export type MemoryDataFileDetailRequest = Of<typeof MemoryDataFileDetailRequest>;

export const MemoryDataMemoryFileCard = message('MemoryDataMemoryFileCard', {
  id: plain(1, string),
  fileId: plain(2, string),
  assetKind: plain(3, string),
  title: plain(4, string),
  summary: plain(5, string),
  category: plain(6, string),
  categories: repeated(7, string),
  origin: plain(8, string),
  fileType: plain(9, string),
  mimeType: optional(10, string),
  artifactType: optional(11, string),
  format: plain(12, string),
  previewMode: plain(13, string),
  status: plain(14, string),
  deletedAt: optional(15, int64),
  resourceId: optional(16, string),
  taskId: optional(17, string),
  sourceRefJson: optional(18, string),
  topics: repeated(19, MemoryDataTopicPill),
  versionCount: optional(20, int64),
  sizeBytes: plain(21, int64),
  createdAt: plain(22, int64),
  updatedAt: plain(23, int64),
  sourceKind: plain(24, string),
  thumbnail: optional(25, string),
  artifactId: optional(26, string),
  activeVersion: optional(27, int64),
  imageMetadata: optional(28, ResourceImageMetadata),
});
export type MemoryDataMemoryFileCard = Of<typeof MemoryDataMemoryFileCard>;

export const MemoryDataMemoryAssetPreview = message('MemoryDataMemoryAssetPreview', {
  mode: plain(1, string),
  resourceId: optional(2, string),
  url: optional(3, string),
  contentDigest: optional(4, string),
  schema: optional(5, string),
  payloadJson: optional(6, string),
  text: optional(7, string),
  highlightsJson: repeated(8, string),
});
export type MemoryDataMemoryAssetPreview = Of<typeof MemoryDataMemoryAssetPreview>;

export const MemoryDataArtifactVersion = message('MemoryDataArtifactVersion', {
  versionId: plain(1, string),
  versionNo: plain(2, int64),
  changeSummary: plain(3, string),
  createdAt: plain(4, int64),
  isCurrent: plain(5, bool),
});
export type MemoryDataArtifactVersion = Of<typeof MemoryDataArtifactVersion>;

export const MemoryDataMemoryFileVersions = message('MemoryDataMemoryFileVersions', {
  items: repeated(1, MemoryDataArtifactVersion),
  nextCursor: optional(2, string),
});
export type MemoryDataMemoryFileVersions = Of<typeof MemoryDataMemoryFileVersions>;

export const MemoryDataMemoryFileDetail = message('MemoryDataMemoryFileDetail', {
  file: optional(1, MemoryDataMemoryFileCard),
  preview: optional(2, MemoryDataMemoryAssetPreview),
  topics: repeated(3, MemoryDataTopicPill),
  sourceJson: optional(4, string),
  /** The first page of them. */
  versions: optional(5, MemoryDataMemoryFileVersions),
});
export type MemoryDataMemoryFileDetail = Of<typeof MemoryDataMemoryFileDetail>;

// Its versions

export const MemoryDataMemoryArtifactVersionsRequest = message('MemoryDataMemoryArtifactVersionsRequest', {
  artifactId: plain(1, string),
  cursor: optional(2, string),
  limit: optional(3, int64),
});
export type MemoryDataMemoryArtifactVersionsRequest = Of<typeof MemoryDataMemoryArtifactVersionsRequest>;

export const MemoryDataMemoryArtifactVersions = message('MemoryDataMemoryArtifactVersions', {
  artifactId: plain(1, string),
  versions: repeated(2, MemoryDataArtifactVersion),
  nextCursor: optional(3, string),
});
export type MemoryDataMemoryArtifactVersions = Of<typeof MemoryDataMemoryArtifactVersions>;

// Deletion

export const MemoryDataMemoryFileDeleteRequest = message('MemoryDataMemoryFileDeleteRequest', {
  fileId: plain(1, string),
  /** Where in the application it was asked for. */
  clientContextJson: optional(2, string),
});
export type MemoryDataMemoryFileDeleteRequest = Of<typeof MemoryDataMemoryFileDeleteRequest>;

export const MemoryDataMemoryFileDeleteRemovedFrom = message('MemoryDataMemoryFileDeleteRemovedFrom', {
  files: plain(1, bool),
  search: plain(2, bool),
  injection: plain(3, bool),
  topics: repeated(4, string),
  versions: optional(5, string),
});
export type MemoryDataMemoryFileDeleteRemovedFrom = Of<typeof MemoryDataMemoryFileDeleteRemovedFrom>;

export const MemoryDataMemoryFileDelete = message('MemoryDataMemoryFileDelete', {
  fileId: plain(1, string),
  assetKind: plain(2, string),
  artifactId: optional(3, string),
  status: plain(4, string),
  deletedAt: plain(5, int64),
  removedFrom: optional(6, MemoryDataMemoryFileDeleteRemovedFrom),
});
export type MemoryDataMemoryFileDelete = Of<typeof MemoryDataMemoryFileDelete>;
