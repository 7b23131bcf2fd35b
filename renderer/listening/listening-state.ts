import { idleListeningState, type ListeningState } from '../../common/listening.ts';
import { usePushedValue } from '../pushed-values.ts';

export interface ListeningStateSnapshot {
  readonly state: ListeningState;
  /** False until the main process has told the first state. */
  readonly hydrated: boolean;
}

const coldSnapshot: ListeningStateSnapshot = { state: idleListeningState, hydrated: false };

/** The account's listening session, whichever device records it. */
export function useListeningStateSnapshot(): ListeningStateSnapshot {
  const listening = window.zelu?.listening;
  const state = usePushedValue({ subscribe: listening?.onState, getSnapshot: listening?.getState, errorOrigin: 'listening-state' });
  return state ? { state, hydrated: true } : coldSnapshot;
}

export const useListeningState = (): ListeningState => useListeningStateSnapshot().state;
