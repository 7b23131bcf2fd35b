/**
 * Chromium writes the pages' local storage to the disk late, so that a crash or a power cut takes the last minute of it.
 * The main process keeps a copy of the entries that hold what the user has written or chosen.
 */

/** Those that belong to the servers mean nothing to others. */
export const COPIED_ENTRIES = {
  'zelu.uiLanguageChoice': { isOfServers: false },
  'zelu.chat.drafts.v1': { isOfServers: true },
  'zelu.chat.main.draft.v1': { isOfServers: true },
  'zelu.chat.main.attachments.v1': { isOfServers: true },
  'zelu.files.unsaved.v1': { isOfServers: true },
} as const;

export type CopiedEntry = keyof typeof COPIED_ENTRIES;

export interface StorageCopy {
  readonly key: CopiedEntry;
  /** Null where the entry was removed. */
  readonly value: string | null;
  /** In milliseconds. Of an entry and its copy, the newer one counts. */
  readonly changedAt: number;
}
