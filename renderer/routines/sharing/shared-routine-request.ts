import { AccountStore, useStore } from '../../store.ts';

/** A link to somebody's routine that was opened. It waits for the page of the routines to take it. */
export interface SharedRoutineRequest {
  readonly token: string;
}

const slot = new AccountStore<SharedRoutineRequest | null>(null);

/** A later one takes the place of one that still waits. */
export const requestSharedRoutine = (token: string): void => slot.set({ token });

export function takeSharedRoutineRequest(request: SharedRoutineRequest): void {
  if (slot.getSnapshot() === request) slot.set(null);
}

export const useSharedRoutineRequest = (): SharedRoutineRequest | null => useStore(slot);
