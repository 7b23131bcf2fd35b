import type {
  MemoryImportAgent,
  MemoryImportBatches,
  MemoryImportOptions,
  MemoryImportPasteAnswer,
  MemoryImportPasteConfig,
  MemoryImportUpdate,
} from '../../common/memory-import.ts';
import { later, push, request } from '../rows.ts';

export const memory = {
  memoryFile: {
    list: later.request(),
    detail: later.request(),
    artifactVersions: later.request(),
    delete: later.request(),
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
