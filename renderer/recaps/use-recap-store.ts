import { useEffect, useMemo } from 'react';
import { useSignedInAccountId } from '../server/auth-state.tsx';
import { useStore } from '../store.ts';
import type { RecapStoreState } from './recap-state.ts';
import { RecapStore } from './recap-store.ts';

export interface UseRecapStoreOptions {
  /** A finished session is then read from its first paragraph on. */
  readonly readFromStart?: boolean;
}

export type RecapStoreView = { readonly state: RecapStoreState } & Pick<
  RecapStore,
  'loadMore' | 'loadOlder' | 'retry' | 'applySavedEdit' | 'applySpeakerBinding'
>;

/** What a listening has brought forth, read again while it changes. Without a `recapId`, all of its chat. */
export function useRecapStore(
  chatId: number | undefined,
  recapId: string | undefined,
  enabled: boolean,
  { readFromStart = false }: UseRecapStoreOptions = {},
): RecapStoreView {
  const accountId = useSignedInAccountId();
  const store = useMemo(
    () => new RecapStore(chatId ?? 0, recapId, { readsFromStart: readFromStart, accountId }),
    [chatId, recapId, readFromStart, accountId],
  );
  const isStarted = enabled && chatId !== undefined;
  useEffect(() => {
    if (!isStarted) return;
    store.start();
    return () => store.stop();
  }, [store, isStarted]);
  const state = useStore(store);
  const { loadMore, loadOlder, retry, applySavedEdit, applySpeakerBinding } = store;
  return { state, loadMore, loadOlder, retry, applySavedEdit, applySpeakerBinding };
}
