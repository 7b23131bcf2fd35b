import type { ModuleEvents } from '../../common/agent-events.ts';
import { AccountStore } from '../store.ts';

/** The ids of files that were deleted, here or elsewhere. Lists leave them out at once, also in parts that nobody reads again. */
export const deletedFiles = new AccountStore<ReadonlySet<string>>(new Set());

export function noteDeletedFile(id: string): void {
  deletedFiles.set(new Set(deletedFiles.getSnapshot()).add(id));
}

export function followDeletions({ header, kind }: ModuleEvents['resource']): void {
  const id = header?.objectId;
  if (!id) return;
  if (kind?.$case === 'deleted') return noteDeletedFile(id);
  // A recap can leave the list and come back.
  const others = new Set(deletedFiles.getSnapshot());
  if (others.delete(id)) deletedFiles.set(others);
}
