import { bool, bytes, int64, message, type Of, optional, plain, repeated, string, uint32 } from '../../messages.ts';

/** Stored files. Each answer names its failure in `error`, which is empty on success. */

/** A file travels whole, in one request. */
export const RESOURCE_UPLOAD_MAX_BYTES = 50 * 1024 * 1024;

export const UploadResourceRequest = message('UploadResourceRequest', {
  content: plain(1, bytes),
  fileName: plain(2, string),
  /** The name under which it is shown. */
  resName: plain(3, string),
  /** What it is, in the manner of a file extension: "md", "png", "other". */
  resType: plain(4, string),
  /** Where it comes from: "uploads…" is the user's, "artifacts…" the assistant's. */
  resFrom: plain(5, string),
  /** The id of what it comes from, such as a chat. */
  resFromId: plain(6, string),
  resTag: plain(7, string),
});
export type UploadResourceRequest = Of<typeof UploadResourceRequest>;

export const UploadResourceResponse = message('UploadResourceResponse', {
  resourceId: plain(1, string),
  error: plain(2, string),
  resUrl: optional(3, string),
});
export type UploadResourceResponse = Of<typeof UploadResourceResponse>;

export const ResourceImageMetadata = message('ResourceImageMetadata', {
  format: plain(1, string),
  width: plain(2, uint32),
  height: plain(3, uint32),
});

/** A stored file without its contents. */
export const ResourceRecord = message('ResourceRecord', {
  id: plain(1, int64),
  resourceId: plain(2, string),
  name: plain(3, string),
  resType: plain(4, string),
  resSize: plain(5, int64),
  resFrom: plain(6, string),
  resFromId: plain(7, string),
  resPath: plain(8, string),
  desc: plain(9, string),
  resTag: plain(10, string),
  semName: plain(11, string),
  createAt: plain(12, int64),
  updateAt: plain(13, int64),
  activeVersion: plain(14, int64),
  latestVersion: plain(15, int64),
  hasDraft: plain(16, bool),
  draftOwnerChatId: optional(17, string),
  draftBaseVersion: optional(18, int64),
  draftStartedAt: optional(19, int64),
  draftCurrentTurnSeq: plain(20, int64),
  draftLatestTurnSeq: plain(21, int64),
  imageMetadata: optional(22, ResourceImageMetadata),
});
export type ResourceRecord = Of<typeof ResourceRecord>;

export const FetchResourceDetailRequest = message('FetchResourceDetailRequest', { resourceId: plain(1, string) });

export const FetchResourceDetailResponse = message('FetchResourceDetailResponse', {
  resource: optional(1, ResourceRecord),
  error: plain(2, string),
});

/** "large" suits lists, "original" whole pages. */
export type ScreenshotSize = 'large' | 'original';

export const FetchResourceScreenshotRequest = message('FetchResourceScreenshotRequest', {
  resourceId: plain(1, string),
  /** A `ScreenshotSize`. */
  imageSize: plain(2, string),
  resType: plain(3, string),
  contentVersion: optional(4, int64),
});
export type FetchResourceScreenshotRequest = Of<typeof FetchResourceScreenshotRequest>;

export const FetchResourceScreenshotResponse = message('FetchResourceScreenshotResponse', {
  data: plain(1, bytes),
  contentType: plain(2, string),
  error: plain(3, string),
});
export type FetchResourceScreenshotResponse = Of<typeof FetchResourceScreenshotResponse>;

/** One state of a file that was kept. `cause` says what made it, in the service's words. */
export const ResourceVersion = message('ResourceVersion', {
  resourceId: plain(1, string),
  version: plain(2, int64),
  resPath: plain(3, string),
  resSize: plain(4, int64),
  createdAt: plain(5, int64),
  cause: plain(6, string),
  composedFromTurns: plain(7, int64),
  chatId: optional(8, string),
});
export type ResourceVersion = Of<typeof ResourceVersion>;

/** Files that fit every filter that is given. */
export const FetchResourcesRequest = message('FetchResourcesRequest', {
  resType: optional(1, string),
  resFrom: optional(2, string),
  resFromId: plain(3, string),
  resTag: optional(4, string),
  resourceIds: repeated(5, string),
  offset: optional(6, int64),
  limit: optional(7, int64),
});
export type FetchResourcesRequest = Of<typeof FetchResourcesRequest>;

export const FetchResourcesResponse = message('FetchResourcesResponse', { items: repeated(1, ResourceRecord), error: plain(2, string) });
export type FetchResourcesResponse = Of<typeof FetchResourcesResponse>;

export const DeleteResourceRequest = message('DeleteResourceRequest', { resourceId: plain(1, string) });
export type DeleteResourceRequest = Of<typeof DeleteResourceRequest>;

export const DeleteResourceResponse = message('DeleteResourceResponse', { deleted: optional(1, ResourceRecord), error: plain(2, string) });
export type DeleteResourceResponse = Of<typeof DeleteResourceResponse>;

export const FetchResourceVersionsRequest = message('FetchResourceVersionsRequest', {
  resourceId: plain(1, string),
  limit: optional(2, int64),
});
export type FetchResourceVersionsRequest = Of<typeof FetchResourceVersionsRequest>;

/** The newest first. */
export const FetchResourceVersionsResponse = message('FetchResourceVersionsResponse', {
  resourceId: plain(1, string),
  activeVersion: plain(2, int64),
  latestVersion: plain(3, int64),
  versions: repeated(4, ResourceVersion),
  error: plain(5, string),
});
export type FetchResourceVersionsResponse = Of<typeof FetchResourceVersionsResponse>;

/** Makes an older version the contents of the file again. */
export const ActivateResourceVersionRequest = message('ActivateResourceVersionRequest', {
  resourceId: plain(1, string),
  version: plain(2, int64),
});
export type ActivateResourceVersionRequest = Of<typeof ActivateResourceVersionRequest>;

export const ActivateResourceVersionResponse = message('ActivateResourceVersionResponse', {
  resourceId: plain(1, string),
  previousActive: plain(2, int64),
  activeVersion: plain(3, int64),
  latestVersion: plain(4, int64),
  resSize: plain(5, int64),
  error: plain(6, string),
});
export type ActivateResourceVersionResponse = Of<typeof ActivateResourceVersionResponse>;
