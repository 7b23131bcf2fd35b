import type { BridgeResult } from '../../common/bridge-result.ts';
import type { FileDetail, FileListPage, FileVersionsPage } from '../../common/memory-files.ts';
import type {
  MemoryImportAgent,
  MemoryImportBatches,
  MemoryImportOptions,
  MemoryImportPasteAnswer,
  MemoryImportPasteConfig,
  MemoryImportUpdate,
} from '../../common/memory-import.ts';
import { push, request } from '../rows.ts';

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
    getOptions: request<() => MemoryImportOptions>(),
    prepareAgent: request<(agent: MemoryImportAgent) => { batchId: string; prompt: string }>(),
    discardAgentDraft: request<(batchId: string) => void>(),
    cancel: request<(batchId: string) => 'cancelled' | 'too_late' | 'finished'>(),
    /** Also copies the prompt, and opens the agent where it can. */
    startAgent: request<(batchId: string) => { appOpenFailed: boolean }>(),
    getPasteConfig: request<() => MemoryImportPasteConfig>(),
    submitPaste: request<(batchId: string, content: string) => MemoryImportPasteAnswer>('batchId', 'content'),
    getSnapshot: request<() => MemoryImportBatches>(),
    onChanged: push<MemoryImportUpdate>(),
  },
};
