import { useEffect, useState } from 'react';
import { idleListeningState, type ListeningState } from '../../common/listening.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from '../pushed-values.ts';

export interface ListeningStateSnapshot {
  readonly state: ListeningState;
  /** False until the main process has told the first state. */
  readonly hydrated: boolean;
}

const coldSnapshot: ListeningStateSnapshot = { state: idleListeningState, hydrated: false };

/** The account's listening session, whichever device records it. */
export function useListeningStateSnapshot(): ListeningStateSnapshot {
  const [snapshot, setSnapshot] = useState(coldSnapshot);
  useEffect(() => {
    const listening = window.zelu?.listening;
    if (!listening) return;
    return subscribeBeforeInitialSnapshot({
      subscribe: listening.onState,
      getSnapshot: listening.getState,
      onValue: (state) => setSnapshot({ state, hydrated: true }),
      onError: (error) => captureRendererException(error, { error_origin: 'listening-state' }),
    });
  }, []);
  return snapshot;
}

export const useListeningState = (): ListeningState => useListeningStateSnapshot().state;
