import type { BridgeResult } from '../../common/bridge-result.ts';
import type { FileDetail, FileListPage, FileVersionsPage } from '../../common/memory-files.ts';
import { later, request } from '../rows.ts';

export interface FileListRequest {
  readonly tab: string;
  readonly query: string;
  readonly sort: string;
  /** Where the page before has ended. */
  readonly cursor?: string | null;
  /** From 1 to 200. */
  readonly limit: number;
}

type Answer<T> = BridgeResult<{ readonly data: T }>;

export const memory = {
  memoryFile: {
    list: request<(request: FileListRequest) => Answer<FileListPage>>(),
    /** `include` names the sections to answer. */
    detail: request<(request: { fileId: string; include: string[] }) => Answer<FileDetail>>(),
    artifactVersions: request<(request: { artifactId: string; cursor?: string | null; limit?: number }) => Answer<FileVersionsPage>>(),
    /** `surface` names the place in the pages that asks for it. */
    delete: request<(request: { fileId: string; surface: string }) => BridgeResult>(),
  },
  /** The one namespace whose requests reject instead of answering failure records. */
  memoryImport: {
    getOptions: later.request(),
    prepareAgent: later.request(),
    discardAgentDraft: later.request(),
    cancel: later.request(),
    startAgent: later.request(),
    getPasteConfig: later.request(),
    submitPaste: later.request('batchId', 'content'),
    getSnapshot: later.request(),
    onChanged: later.push(),
  },
};
