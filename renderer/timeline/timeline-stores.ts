import type { Disposer } from '../../common/concurrency/disposers.ts';
import { onAccountChange } from '../store.ts';
import { TimelineStore } from './timeline-store.ts';

interface SharedStore {
  readonly store: TimelineStore;
  holders: number;
}

/** Stores keep their rows after the last view has gone, so that a page that comes back shows them at once. */
const MAX_STORES = 10;

/** All views of a listening share one store. The one used last stands last. */
const stores = new Map<number, SharedStore>();

export function timelineStoreOf(chatId: number): SharedStore {
  const shared = stores.get(chatId) ?? { store: new TimelineStore(chatId), holders: 0 };
  stores.set(chatId, shared);
  return shared;
}

/** The store follows its listening until every view that holds it has let go. */
export function holdTimelineStore(chatId: number, shared: SharedStore): Disposer {
  stores.delete(chatId);
  stores.set(chatId, shared);
  shared.holders++;
  shared.store.open();
  return () => {
    shared.holders--;
    if (shared.holders === 0) shared.store.close();
    const idle = [...stores].filter(([, { holders }]) => holders === 0);
    for (const [idleChatId] of idle.slice(0, Math.max(0, stores.size - MAX_STORES))) stores.delete(idleChatId);
  };
}

onAccountChange(() => {
  for (const { store } of stores.values()) store.clear();
  stores.clear();
});
