import type { MemoryImportAgent } from '../../../common/memory-import.ts';
import type { MemoryImportProgress } from './import-status.ts';

/** What the dialog shows: the list of sources, or the steps of an import from one of them. */
export type MemoryImportStep = SourcesStep | AgentStep | PasteStep;

export interface SourcesStep {
  readonly kind: 'sources';
  /** Absent while they aren't known. */
  readonly sources?: readonly MemoryImportSourceRow[];
}

export interface MemoryImportSourceRow {
  readonly icon: MemoryImportAgent | 'other';
  readonly label: string;
  readonly importing: boolean;
  readonly offline: boolean;
  readonly cancelling?: boolean;
  readonly onSelect?: () => void;
  readonly onStop: () => void;
}

export interface AgentStep {
  readonly kind: 'agent';
  /** Its name. */
  readonly agent: string;
  /** Starting also opens its application. */
  readonly opensApp: boolean;
  /** Absent while it is being prepared, and after a failure. */
  readonly prompt?: string;
  readonly promptError: boolean;
  readonly busy: boolean;
  /** Absent before the start. */
  readonly progress?: MemoryImportProgress;
  readonly cancelling?: boolean;
  readonly onRetry: () => void;
  readonly onStart: () => void;
  /** Answers whether the prompt was copied. */
  readonly onRecopy: () => Promise<boolean>;
  readonly onRestart: () => void;
  readonly onStop: () => void;
  readonly onOpenAboutYou?: () => void;
}

export interface PasteStep {
  readonly kind: 'paste';
  readonly prompt?: string;
  readonly promptError: boolean;
  readonly content: string;
  readonly error?: string;
  readonly busy: boolean;
  readonly onContentChange: (text: string) => void;
  /** Answers whether the prompt was copied. */
  readonly onCopy: () => Promise<boolean>;
  readonly onRetry: () => void;
  readonly onImport: () => void;
}
