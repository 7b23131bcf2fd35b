import { createContext, type ReactNode, useContext } from 'react';
import type { RemovableTarget } from '../history/reducer.ts';

type RemoveRecord = (target: RemovableTarget) => void;

const RecordRemoval = createContext<RemoveRecord>(() => {});

export function WorkspaceRecordRemovalProvider({ removeRecord, children }: { removeRecord: RemoveRecord; children: ReactNode }) {
  return <RecordRemoval value={removeRecord}>{children}</RecordRemoval>;
}

/** Whoever has deleted a record takes its pages out of the history with this, wherever they are. */
export const useWorkspaceRecordRemoval = (): RemoveRecord => useContext(RecordRemoval);
