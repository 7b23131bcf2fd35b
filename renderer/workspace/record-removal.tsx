import { createContext, type ReactNode, useContext } from 'react';
import type { RouteDetailTarget } from './navigation/targets.ts';

/** A record whose page path no other record shares, as all chats do. */
export type RemovableTarget = Exclude<RouteDetailTarget, { routeId: 'chat' | 'sidekick-template' | 'sidekick-all' }>;

type RemoveRecord = (target: RemovableTarget) => void;

const RecordRemoval = createContext<RemoveRecord>(() => {});

export function WorkspaceRecordRemovalProvider({ removeRecord, children }: { removeRecord: RemoveRecord; children: ReactNode }) {
  return <RecordRemoval value={removeRecord}>{children}</RecordRemoval>;
}

/** Whoever has deleted a record takes its pages out of the history with this, wherever they are. */
export const useWorkspaceRecordRemoval = (): RemoveRecord => useContext(RecordRemoval);
