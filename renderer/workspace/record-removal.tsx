import { createContext, type ReactNode, useContext } from 'react';
import type { RouteDetailTarget } from './navigation/targets.ts';

/** A record whose page path no other record shares, as all chats do. */
export type RemovableTarget = Exclude<RouteDetailTarget, { routeId: 'chat' | 'sidekick-template' | 'sidekick-all' }>;

type RemoveRecord = (target: RemovableTarget) => void;

const RecordRemoval = createContext<RemoveRecord>(() => {});

export function WorkspaceRecordRemovalProvider({ removeRecord, children }: { removeRecord: RemoveRecord; children: ReactNode }) {
  return <RecordRemoval value={removeRecord}>{children}</RecordRemoval>;
}

/** Removes all pages of a record from the history. Call it after the record was deleted. */
export const useWorkspaceRecordRemoval = (): RemoveRecord => useContext(RecordRemoval);
