/*
 * Joins the storage, editing and sharing messages into one service description. It also exports
 * everything from those three modules again, so importers can take the service and its messages
 * from this one place. Nothing is handled here: each entry only ties a numbered operation to what
 * it takes and what it answers.
 */
import { call, service, stream } from '../../service.ts';
import * as editing from './editing.ts';
import * as records from './records.ts';
import * as sharing from './sharing.ts';

export * from './editing.ts';
export * from './records.ts';
export * from './sharing.ts';

/**
 * The calls use the numbers 1 to 17 once each, apart from the service's own 13. `downloadResource`
 * is the one `stream`: its reader goes on until a chunk has `done` or an `error`, and chunks that
 * stop before either are not a whole file. In its chunks and in the answer of
 * `createResourceShare`, `error` is a number with its words in `errorMessage`, so the test for an
 * empty string that suits the stored-file answers doesn't fit there.
 */
export const Resource = service(13, 'Resource', {
  uploadResource: call(1, records.UploadResourceRequest, records.UploadResourceResponse),
  fetchResources: call(2, records.FetchResourcesRequest, records.FetchResourcesResponse),
  fetchResourceDetail: call(3, records.FetchResourceDetailRequest, records.FetchResourceDetailResponse),
  deleteResource: call(4, records.DeleteResourceRequest, records.DeleteResourceResponse),
  fetchResourceVersions: call(5, records.FetchResourceVersionsRequest, records.FetchResourceVersionsResponse),
  activateResourceVersion: call(6, records.ActivateResourceVersionRequest, records.ActivateResourceVersionResponse),
  startResourceEdit: call(7, editing.StartResourceEditRequest, editing.StartResourceEditResponse),
  updateResourceContent: call(8, editing.UpdateResourceContentRequest, editing.UpdateResourceContentResponse),
  commitResourceEdit: call(9, editing.CommitResourceEditRequest, editing.CommitResourceEditResponse),
  discardResourceEdit: call(10, editing.DiscardResourceEditRequest, editing.DiscardResourceEditResponse),
  /** Makes no request itself. */
  resolveResourceDownload: call(11, sharing.ResolveResourceDownloadRequest, sharing.ResolveResourceDownloadResponse),
  downloadResource: stream(12, sharing.DownloadResourceRequest, sharing.ResourceDownloadChunk),
  /** A picture of the file's contents, small enough for a list. */
  fetchResourceScreenshot: call(13, records.FetchResourceScreenshotRequest, records.FetchResourceScreenshotResponse),
  createResourceShare: call(14, sharing.CreateResourceShareRequest, sharing.CreateResourceShareResponse),
  fetchResourceDraftStatus: call(15, editing.FetchResourceDraftStatusRequest, editing.FetchResourceDraftStatusResponse),
  fetchResourceDraftDiff: call(16, editing.FetchResourceDraftDiffRequest, editing.FetchResourceDraftDiffResponse),
  revertResourceDraftToTurn: call(17, editing.RevertResourceDraftToTurnRequest, editing.RevertResourceDraftToTurnResponse),
});
