import { useEffect, useState } from 'react';
import type { HomeConfirmResult } from '../../../common/home-feed.ts';
import { fetchRoutineDetailV2 } from '../../routines/routine-detail-v2.ts';
import { homeFailureReason } from '../feed/failures.ts';
import type { HomeFeedStore } from '../feed/home-feed-store.ts';
import { authorizeHomeRoutine } from './authorize.ts';
import { HomeRoutineConfirmationStore, NEEDS_CONNECTOR } from './confirmation-store.ts';

export interface HomeRoutineConfirmation {
  /** The one whose dialog is open. */
  readonly store: HomeRoutineConfirmationStore | null;
  open(itemId: string): void;
  /** Turns the routine on at once, unless something is missing that the user can see to. */
  enable(itemId: string, onEnabled: (result: HomeConfirmResult) => void): Promise<void>;
  close(): void;
}

/** Turns on what home suggests. What was read of a suggestion stays while home is there. */
export function useHomeRoutineConfirmation(feed: HomeFeedStore, enabled: boolean): HomeRoutineConfirmation {
  const [store, select] = useState<HomeRoutineConfirmationStore | null>(null);
  const [stores] = useState(() => new Map<string, HomeRoutineConfirmationStore>());
  // biome-ignore lint/correctness/useExhaustiveDependencies: another feed has other suggestions
  useEffect(() => {
    if (!enabled) return;
    return () => {
      for (const each of stores.values()) each.stop();
      stores.clear();
      select(null);
    };
  }, [feed, enabled, stores]);

  const open = (itemId: string) => {
    if (!enabled) return;
    const known = stores.get(itemId) ?? createStore(feed, itemId);
    stores.set(itemId, known);
    select(known);
  };
  return {
    store: enabled ? store : null,
    open,
    async enable(itemId, onEnabled) {
      if (!enabled) return;
      try {
        const result = await feed.confirmRoutine(itemId);
        if (result) onEnabled(result);
      } catch (failure) {
        if (homeFailureReason(failure) !== NEEDS_CONNECTOR) throw failure;
        open(itemId);
      }
    },
    close() {
      store?.stop();
      select(null);
    },
  };
}

function createStore(feed: HomeFeedStore, itemId: string): HomeRoutineConfirmationStore {
  const review = feed.captureRoutineConfirmation(itemId);
  if (!review) throw new Error('Routine recommendation unavailable');
  return new HomeRoutineConfirmationStore(review, {
    detail: (routineId) => fetchRoutineDetailV2(routineId),
    refresh: (id) => feed.readLatestRoutineConfirmation(id),
    confirm: (request) => feed.confirmRoutine(itemId, request),
    authorize: authorizeHomeRoutine,
  });
}
