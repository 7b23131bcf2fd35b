import { parseRecord } from '../common/loose-values.ts';
import { COPIED_ENTRIES, type CopiedEntry, type StorageCopy } from '../common/storage-copies.ts';

/** The local storage's side of the copies that the main process keeps. */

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

function hasEntry(key: CopiedEntry): boolean {
  try {
    return localStorage.getItem(key) !== null;
  } catch {
    return false;
  }
}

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
  for (const key of Object.keys(COPIED_ENTRIES) as CopiedEntry[])
    if (!copies.some((copy) => copy.key === key) && hasEntry(key)) keepStorageCopy(key);
}
