/** Bringing in what other AI tools know about the user: what the main process tells the pages of it. */

/** The tools that hand their memory over by themselves. */
export const AGENTS = ['claude_code', 'codex'] as const;
export type MemoryImportAgent = (typeof AGENTS)[number];

/** From each source comes one import at a time. "paste" is the reply of any other AI, which the user has pasted. */
export const SOURCES = [...AGENTS, 'paste'] as const;
export type MemoryImportSource = (typeof SOURCES)[number];

export type MemoryImportFailure = 'content_expired' | 'organize_failed';

export type RunningMemoryImportStatus =
  /** The user has yet to send the prompt to the agent. */
  | { readonly state: 'waiting'; readonly offline?: undefined }
  /** `offline`: the service could not be reached when it was last asked. */
  | { readonly state: 'started' | 'reading' | 'processing'; readonly offline?: boolean };

export type SettledMemoryImportStatus =
  | { readonly state: 'written' | 'partial'; readonly written: number }
  | { readonly state: 'nothing_new' | 'unrecognized' | 'stalled' }
  | { readonly state: 'failed'; readonly failure?: MemoryImportFailure };

export type MemoryImportStatus = RunningMemoryImportStatus | SettledMemoryImportStatus;

export interface MemoryImportBatch {
  readonly batchId: string;
  readonly status: MemoryImportStatus;
  /** Only while an agent's import is waiting. */
  readonly prompt?: string;
  readonly cancelling?: true;
}

export type MemoryImportBatches = Readonly<Partial<Record<MemoryImportSource, MemoryImportBatch>>>;

/** An import that has just settled. */
export interface MemoryImportCompletion {
  readonly source: MemoryImportSource;
  readonly batchId: string;
  readonly status: SettledMemoryImportStatus;
}

export interface MemoryImportUpdate {
  readonly batches: MemoryImportBatches;
  readonly completed?: MemoryImportCompletion;
}

export interface MemoryImportOptions {
  readonly agents: readonly MemoryImportAgent[];
  /** Starting an import also opens the agent's application. */
  readonly opensApp: boolean;
}

export interface MemoryImportPasteConfig {
  readonly prompt: string;
  readonly maxChars: number;
}

export type MemoryImportPasteAnswer =
  | { readonly accepted: true }
  /** "empty", "too_long", "is_prompt", or another word of the service. */
  | { readonly accepted: false; readonly reason: string; readonly maxChars?: number };
