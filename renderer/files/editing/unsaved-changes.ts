import { isRecord } from '../../../common/server/answers.ts';
import { readJsonEntry, writeEntry } from '../../storage-copies.ts';
import type { FileChange } from './file-editing.ts';

/** What is typed into files and isn't saved yet, for the next start: Zelu may end without a question, as in a power cut. */

const STORAGE_KEY = 'zelu.files.unsaved.v1';

/** Chats share the storage, and whatever changes in it is copied with all the rest. */
const MOST_LETTERS = 1_000_000;

export interface UnsavedChange {
  /** The version of the file that was opened. */
  readonly version: number;
  readonly change: FileChange;
}

type UnsavedChanges = Readonly<Record<string, UnsavedChange>>;

/** Those of another account go. */
function readChanges(accountId: number): UnsavedChanges {
  const stored = readJsonEntry(STORAGE_KEY);
  if (isRecord(stored) && stored.accountId === accountId && isRecord(stored.changes)) return stored.changes as UnsavedChanges;
  writeEntry(STORAGE_KEY, '');
  return {};
}

function writeChanges(accountId: number, changes: UnsavedChanges): boolean {
  const entry = Object.keys(changes).length > 0 ? JSON.stringify({ accountId, changes }) : '';
  return entry.length <= MOST_LETTERS && writeEntry(STORAGE_KEY, entry);
}

export function findUnsavedChange(accountId: number, resourceId: string): UnsavedChange | undefined {
  const changes = readChanges(accountId);
  return Object.hasOwn(changes, resourceId) ? changes[resourceId] : undefined;
}

/** Where there is no room for it, an older change of the file mustn't return in its place. */
export function keepUnsavedChange(accountId: number, resourceId: string, unsaved: UnsavedChange): void {
  const { [resourceId]: _, ...others } = readChanges(accountId);
  if (!writeChanges(accountId, { ...others, [resourceId]: unsaved })) writeChanges(accountId, others);
}

/** Whichever account it belongs to. */
export function forgetUnsavedChange(resourceId: string): void {
  const stored = readJsonEntry(STORAGE_KEY);
  if (!isRecord(stored) || typeof stored.accountId !== 'number') return;
  const { [resourceId]: _, ...others } = readChanges(stored.accountId);
  writeChanges(stored.accountId, others);
}
