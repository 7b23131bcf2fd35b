/*
 * Gives views the folded rows of a listening and a way to retry, from one TimelineStore per chat
 * id. Rendering finds or makes the store, and a layout effect then holds it. The first hold opens
 * the stream, and the last release closes it and takes the store out of the map.
 */
import { useLayoutEffect, useMemo } from 'react';
import { useStore } from '../../store.ts';
import { foldCollapsed, type TimelineRow, timelineRowOf } from './timeline-rows.ts';
import { NO_TIMELINE, type TimelineSnapshot, TimelineStore } from './timeline-store.ts';

export interface TimelineVM extends Pick<TimelineSnapshot, 'status' | 'listeningId'> {
  readonly rows: readonly TimelineRow[];
}

/**
 * Followed when there is no chat: its snapshot stays at loading and it opens no stream.
 */
const NOWHERE = { subscribe: () => () => {}, getSnapshot: () => NO_TIMELINE };

interface SharedStore {
  readonly store: TimelineStore;
  holders: number;
}

/** All views of a listening share one store, which lasts as long as one of them. */
const stores = new Map<number, SharedStore>();

function storeOf(chatId: number): SharedStore {
  const shared = stores.get(chatId) ?? { store: new TimelineStore(chatId), holders: 0 };
  stores.set(chatId, shared);
  return shared;
}

function hold(chatId: number, shared: SharedStore): () => void {
  // An earlier release may have deleted the entry while this view still remembers the store, as
  // when Strict Mode runs effects twice. Without this, a later view would make a second store.
  stores.set(chatId, shared);
  shared.holders++;
  shared.store.open();
  return () => {
    shared.holders--;
    if (shared.holders > 0) return;
    shared.store.close();
    stores.delete(chatId);
  };
}

/** Follows what a listening brings forth. */
export function useListeningTimeline(chatId: number | null) {
  const store = useSharedStore(chatId);
  const { status, items, listeningId } = useStore(store ?? NOWHERE);
  const rows = useMemo(() => foldCollapsed(items).map(timelineRowOf), [items]);
  const timeline = useMemo<TimelineVM>(() => ({ status, listeningId, rows }), [status, listeningId, rows]);
  return { timeline, retry: store?.retry ?? noRetry };
}

const noRetry = () => {};

function useSharedStore(chatId: number | null): TimelineStore | undefined {
  const shared = useMemo(() => (chatId === null ? undefined : storeOf(chatId)), [chatId]);
  useLayoutEffect(() => (chatId === null || !shared ? undefined : hold(chatId, shared)), [chatId, shared]);
  return shared?.store;
}
