import { parseRecord } from '../common/loose-values.ts';
import { COPIED_ENTRIES, type CopiedEntry, type StorageCopy } from '../common/storage-copies.ts';
import { onAccountChange } from './store.ts';

/** The local storage's side of the copies that the main process keeps. */

const ENTRIES = Object.keys(COPIED_ENTRIES) as CopiedEntry[];
const CHANGES_STORAGE_KEY = 'zelu.storage-changes.v1';

const readChanges = () => parseRecord(localStorage.getItem(CHANGES_STORAGE_KEY) ?? '') ?? {};

/** When the entry was last changed, as far as this storage knows. */
function changeOf(key: CopiedEntry): number {
  const time = readChanges()[key];
  return typeof time === 'number' ? time : 0;
}

const noteChange = (key: CopiedEntry, changedAt: number) =>
  localStorage.setItem(CHANGES_STORAGE_KEY, JSON.stringify({ ...readChanges(), [key]: changedAt }));

/** Call it after each change of such an entry. */
export function keepStorageCopy(key: CopiedEntry): void {
  try {
    // The clock may have been set back.
    const changedAt = Math.max(Date.now(), changeOf(key) + 1);
    window.zelu?.storageCopies?.keep({ key, value: localStorage.getItem(key), changedAt });
    noteChange(key, changedAt);
  } catch {
    // There is no storage, or no room in it.
  }
}

export function readEntry(key: CopiedEntry): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** An empty text removes the key. So does a failed write: what was there before must not return as the current draft. */
export function writeEntry(key: CopiedEntry, text: string): boolean {
  if ((readEntry(key) ?? '') === text) return text !== '';
  const isWritten = replace(key, text);
  keepStorageCopy(key);
  return isWritten;
}

function replace(key: string, text: string): boolean {
  try {
    if (text) {
      localStorage.setItem(key, text);
      return true;
    }
  } catch {
    // The storage is full.
  }
  try {
    localStorage.removeItem(key);
  } catch {
    // There is no storage.
  }
  return false;
}

export function readJsonEntry(key: CopiedEntry): unknown {
  try {
    return JSON.parse(readEntry(key) ?? 'null');
  } catch {
    return null;
  }
}

/** What was written for the servers belongs to the account. */
onAccountChange(() => {
  for (const key of ENTRIES) if (COPIED_ENTRIES[key].isOfServers) writeEntry(key, '');
});

/** Brings back what the browser didn't live to write, and copies what an older version has stored without a copy. */
export function restoreStorage(copies: readonly StorageCopy[]): void {
  for (const { key, value, changedAt } of copies) {
    try {
      if (changedAt <= changeOf(key)) continue;
      if (value === null) localStorage.removeItem(key);
      else localStorage.setItem(key, value);
      noteChange(key, changedAt);
    } catch {
      // The others may find room.
    }
  }
  for (const key of ENTRIES) if (!copies.some((copy) => copy.key === key) && readEntry(key) !== null) keepStorageCopy(key);
}
