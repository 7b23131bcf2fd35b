import { useCallback } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { AccountStore, useStore } from '../../store.ts';
import { holdUnsavedEdit } from '../../workspace/unsaved-edits.ts';

/** What the user has typed in place of a stored text; undefined while it is the stored one that shows. */
export type Edited = string | undefined;
export type ChangeEdited = (edit: (edited: Edited) => Edited) => void;

/** Instructions that were changed and not saved, by the routine. They outlive the panels that show them. */
const drafts = new AccountStore<ReadonlyMap<string, string>>(new Map());

let release: Disposer | undefined;
drafts.subscribe(() => {
  if (drafts.getSnapshot().size > 0) release ??= holdUnsavedEdit();
  else {
    release?.();
    release = undefined;
  }
});

function changeDraft(routineId: string, edit: (edited: Edited) => Edited): void {
  const next = new Map(drafts.getSnapshot());
  const text = edit(next.get(routineId));
  if (text === next.get(routineId)) return;
  if (text === undefined) next.delete(routineId);
  else next.set(routineId, text);
  drafts.set(next);
}

/** For a routine that was deleted: nobody can save it any more. */
export const forgetInstructionsDraft = (routineId: string): void => changeDraft(routineId, () => undefined);

export function useInstructionsDraft(routineId: string): [Edited, ChangeEdited] {
  const edited = useStore(drafts).get(routineId);
  return [edited, useCallback((edit) => changeDraft(routineId, edit), [routineId])];
}
