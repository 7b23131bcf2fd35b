import type { BridgeResult } from '../../common/bridge-result.ts';
import type {
  ActivateResourceVersionResponse,
  CommitResourceEditResponse,
  CreateResourceShareResponse,
  FetchResourceVersionsResponse,
  ResourceRecord,
  ScreenshotSize,
  StartResourceEditResponse,
  UpdateResourceContentResponse,
} from '../../common/services/resource/resource.ts';
import { request } from '../rows.ts';

export interface ResourceUpload {
  /** At most `RESOURCE_UPLOAD_MAX_BYTES`, and not empty. */
  readonly content: Uint8Array;
  readonly fileName: string;
  readonly resType: string;
  readonly resFrom: string;
  /** Digits. */
  readonly resFromId: string;
  readonly resTag?: string;
}

export interface SaveRequest {
  readonly resourceId: string;
  /** The proposed name, where it isn't that of the file. */
  readonly fileName?: string;
}

/** A file, or a picture of it. */
export interface ResourceContent {
  readonly data: Uint8Array;
  readonly contentType: string;
}

export type ResourceShare = Omit<CreateResourceShareResponse, 'error' | 'errorMessage'>;

/** What the service answers, without its own word on failures. */
type Answer<T> = BridgeResult<{ value: Omit<T, 'error'> }>;

export const files = {
  resource: {
    upload: request<(upload: ResourceUpload) => BridgeResult<{ resourceId: string }>>(),
    /** Asks the user where to save it. The answer "cancelled" is no failure to tell. */
    download: request<(request: SaveRequest) => BridgeResult<{ path: string }>>(),
    /** Only for Markdown. Otherwise like `download`. */
    exportPdf: request<(request: SaveRequest) => BridgeResult<{ path: string }>>(),
    /** Answers the address at which a frame finds the file, whatever that holds. */
    previewHtml: request<(request: { resourceId: string }) => BridgeResult<{ url: string }>>(),
    /** The same for a PDF, whose viewer shows the end of the address as its name. */
    previewPdf: request<(request: { resourceId: string; name: string }) => BridgeResult<{ url: string }>>(),
    /** Refuses a file with more than `maxBytes`. */
    readBytes: request<(request: { resourceId: string; maxBytes?: number }) => BridgeResult<{ value: ResourceContent }>>(),
    screenshot: request<(request: { resourceId: string; imageSize?: ScreenshotSize }) => BridgeResult<{ value: ResourceContent }>>(),
    detail: request<(request: { resourceId: string }) => BridgeResult<{ value: ResourceRecord }>>(),
    /** Answers the record as it was. */
    delete: request<(request: { resourceId: string }) => BridgeResult<{ value: ResourceRecord }>>(),
    versions: request<(request: { resourceId: string; limit?: number }) => Answer<FetchResourceVersionsResponse>>(),
    activateVersion:
      request<(request: { resourceId: string; version: number }) => Answer<Omit<ActivateResourceVersionResponse, 'resourceId'>>>(),
    editStart:
      request<
        (request: {
          resourceId: string;
          ownerChatId?: string;
        }) => Answer<Pick<StartResourceEditResponse, 'baseVersion' | 'currentTurnSeq' | 'latestTurnSeq'>>
      >(),
    /** Replaces the whole draft. */
    updateContent:
      request<(request: { resourceId: string; content: string }) => Answer<Omit<UpdateResourceContentResponse, 'resourceId'>>>(),
    editCommit: request<(request: { resourceId: string }) => Answer<Omit<CommitResourceEditResponse, 'resourceId'>>>(),
    editDiscard: request<(request: { resourceId: string }) => Answer<{ discarded: boolean }>>(),
    createShare: request<(request: { resourceId: string }) => Answer<ResourceShare>>(),
  },
};
