import { createContext, useContext } from 'react';
import type {
  MemoryImportAgent,
  MemoryImportBatch,
  MemoryImportOptions,
  MemoryImportSource,
  MemoryImportStatus,
} from '../../../common/memory-import.ts';

/** How far the imports are, as the pages of the memory show it. */

/** Announced when an import has added to the document about the user, so that whoever shows it reads it again. */
export const ABOUT_YOU_IMPORT_INVALIDATION = 'memory:about-you-import';

export type MemoryImportFailureReason = 'interrupted' | 'contentExpired' | 'organizeFailed';

export type MemoryImportProgress =
  | { readonly kind: 'waiting' }
  | { readonly kind: 'reading' | 'writing'; readonly offline: boolean }
  | { readonly kind: 'done' | 'partial'; readonly written: number }
  | { readonly kind: 'nothingNew' | 'unrecognized' }
  | { readonly kind: 'failed'; readonly reason?: MemoryImportFailureReason };

const FAILURE_REASONS = { content_expired: 'contentExpired', organize_failed: 'organizeFailed' } as const;

export function toProgress(status: MemoryImportStatus): MemoryImportProgress {
  switch (status.state) {
    case 'waiting':
      return { kind: 'waiting' };
    case 'started':
    case 'reading':
      return { kind: 'reading', offline: status.offline === true };
    case 'processing':
      return { kind: 'writing', offline: status.offline === true };
    case 'written':
      return { kind: 'done', written: status.written };
    case 'partial':
      return { kind: 'partial', written: status.written };
    case 'nothing_new':
      return { kind: 'nothingNew' };
    case 'unrecognized':
      return { kind: 'unrecognized' };
    case 'stalled':
      return { kind: 'failed', reason: 'interrupted' };
    case 'failed':
      return { kind: 'failed', ...(status.failure && { reason: FAILURE_REASONS[status.failure] }) };
  }
}

export const isMemoryImportInFlight = ({ kind }: MemoryImportProgress): boolean =>
  kind === 'waiting' || kind === 'reading' || kind === 'writing';

export interface TrackedMemoryImport extends MemoryImportBatch {
  readonly progress: MemoryImportProgress;
}

export interface MemoryImportTracker {
  /** Without those that the user has put away. */
  readonly tracked: Readonly<Partial<Record<MemoryImportSource, TrackedMemoryImport>>>;
  /** Puts a settled import away. */
  readonly clear: (source: MemoryImportSource) => void;
  /** Absent until the main process has answered. */
  readonly options?: MemoryImportOptions;
  /** Says which import the dialog shows, until the answered function is called. */
  readonly registerDialogBatch: (batchId: string) => () => void;
}

export const MemoryImportContext = createContext<MemoryImportTracker>({
  tracked: {},
  clear: () => {},
  registerDialogBatch: () => () => {},
});

export const useMemoryImportTracker = (): MemoryImportTracker => useContext(MemoryImportContext);

/** Whether an import is running; "waiting" when each of them waits for the user. */
export function useMemoryImporting(): boolean | 'waiting' {
  const running = Object.values(useMemoryImportTracker().tracked).filter(({ progress }) => isMemoryImportInFlight(progress));
  if (running.length === 0) return false;
  return running.every(({ progress }) => progress.kind === 'waiting') ? 'waiting' : true;
}

/** These names are the same in every language. */
export const memoryImportAgentLabels: Readonly<Record<MemoryImportAgent, string>> = { claude_code: 'Claude Code', codex: 'Codex' };
