import type { BridgeResult } from '../../common/bridge-result.ts';
import type { ResourceRecord, ScreenshotSize } from '../../common/services/resource/resource.ts';
import { later, request } from '../rows.ts';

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

export interface ResourceScreenshot {
  readonly data: Uint8Array;
  readonly contentType: string;
}

export const files = {
  resource: {
    upload: request<(upload: ResourceUpload) => BridgeResult<{ resourceId: string }>>(),
    download: later.request(),
    exportPdf: later.request(),
    previewHtml: later.request(),
    readBytes: later.request(),
    screenshot: request<(request: { resourceId: string; imageSize?: ScreenshotSize }) => BridgeResult<{ value: ResourceScreenshot }>>(),
    detail: request<(request: { resourceId: string }) => BridgeResult<{ value: ResourceRecord }>>(),
    delete: later.request(),
    versions: later.request(),
    activateVersion: later.request(),
    editStart: later.request(),
    updateContent: later.request(),
    editCommit: later.request(),
    editDiscard: later.request(),
    createShare: later.request(),
  },
};
