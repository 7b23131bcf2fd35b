import { bool, bytes, enumeration, int32, int64, message, type Of, optional, plain, string, uint64 } from '../../messages.ts';

/** How the contents of a file leave the service. */

export const ResourceError = enumeration({
  RESOURCE_ERROR_UNSPECIFIED: 0,
  RESOURCE_ERROR_OK: 1,
  RESOURCE_ERROR_INVALID_INPUT: 2,
  RESOURCE_ERROR_NOT_FOUND: 3,
  RESOURCE_ERROR_UNAVAILABLE: 4,
  RESOURCE_ERROR_REJECTED: 5,
});

export const ResolveResourceDownloadRequest = message('ResolveResourceDownloadRequest', { resourceId: plain(1, string) });
export type ResolveResourceDownloadRequest = Of<typeof ResolveResourceDownloadRequest>;

/** Where a file can be loaded from, and the header that this takes. */
export const ResolveResourceDownloadResponse = message('ResolveResourceDownloadResponse', {
  url: plain(1, string),
  authorization: plain(2, string),
  expiresAt: plain(3, int64),
  error: plain(4, string),
});
export type ResolveResourceDownloadResponse = Of<typeof ResolveResourceDownloadResponse>;

export const DownloadResourceRequest = message('DownloadResourceRequest', { resourceId: plain(1, string) });
export type DownloadResourceRequest = Of<typeof DownloadResourceRequest>;

/** The next bytes of a file. Only one with `done` ends it well; one with an `error` ends it, too. */
export const ResourceDownloadChunk = message('ResourceDownloadChunk', {
  data: plain(1, bytes),
  offset: plain(2, uint64),
  totalSize: optional(3, uint64),
  contentType: plain(4, string),
  done: plain(5, bool),
  error: plain(6, int32),
  errorMessage: plain(7, string),
});
export type ResourceDownloadChunk = Of<typeof ResourceDownloadChunk>;

export const CreateResourceShareRequest = message('CreateResourceShareRequest', { resourceId: plain(1, string) });
export type CreateResourceShareRequest = Of<typeof CreateResourceShareRequest>;

/** `error` is a `ShareError`. */
export const CreateResourceShareResponse = message('CreateResourceShareResponse', {
  shareUrl: plain(1, string),
  sharePath: plain(2, string),
  shareToken: plain(3, string),
  expiresAt: plain(4, string),
  errorMessage: plain(5, string),
  error: plain(6, int32),
});
export type CreateResourceShareResponse = Of<typeof CreateResourceShareResponse>;
