import { useEffect, useLayoutEffect, useMemo } from 'react';
import type { TimelineItem } from '../../common/services/timeline.ts';
import { sidekickListData } from '../routines/routine-data.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { sidekickIdentityRevalidation } from '../server/revalidation-options.ts';
import { useStore } from '../store.ts';
import { useQuietLines } from './quiet-lines.ts';
import {
  type RecapPlaceholder,
  recapPlaceholderRow,
  recapPlaceholders,
  recapPlaceholdersOf,
  removeRecapPlaceholder,
} from './recap-placeholders.ts';
import { foldCollapsed, type SidekickLookup, type TimelineRow, timelineRowFromItem } from './timeline-rows.ts';
import { NO_TIMELINE, type TimelineSnapshot, type TimelineStore } from './timeline-store.ts';
import { holdTimelineStore, timelineStoreOf } from './timeline-stores.ts';

export interface TimelineVM extends Omit<TimelineSnapshot, 'items'> {
  readonly rows: readonly TimelineRow[];
  readonly canLoadOlder: boolean;
}

export interface ListeningTimeline {
  readonly timeline: TimelineVM;
  readonly retry: () => void;
  readonly loadOlder: () => void;
}

const NOWHERE = { subscribe: () => () => {}, getSnapshot: () => NO_TIMELINE };
const nothing = () => {};

/**
 * Follows what a listening brings forth. In a live view, a message that was being written and came to nothing
 * stays for a moment, as "withdrawn", so that the view can say so.
 */
export function useListeningTimeline(chatId: number | null, live = false): ListeningTimeline {
  const store = useSharedStore(chatId);
  const snapshot = useStore(store ?? NOWHERE);
  const { items } = snapshot;
  const rowOf = useRowMaker();
  const quiet = useQuietLines(live ? chatId : null, items);
  const serverRows = useMemo(() => foldCollapsed(items, quiet).map(rowOf), [items, quiet, rowOf]);
  const awaited = useAwaitedRecaps(chatId, serverRows);
  const rows = useMemo(() => (awaited.length > 0 ? [...serverRows, ...awaited] : serverRows), [serverRows, awaited]);
  const timeline = useMemo(() => {
    const { items: _items, ...state } = snapshot;
    return { ...state, rows, canLoadOlder: state.status === 'ready' && state.olderBeforeSeq > 0 && !state.loadingOlder };
  }, [snapshot, rows]);
  return { timeline, retry: store?.retry ?? nothing, loadOlder: store?.loadOlder ?? nothing };
}

function useSharedStore(chatId: number | null): TimelineStore | undefined {
  const shared = useMemo(() => (chatId === null ? undefined : timelineStoreOf(chatId)), [chatId]);
  useLayoutEffect(() => (chatId === null || !shared ? undefined : holdTimelineStore(chatId, shared)), [chatId, shared]);
  return shared?.store;
}

/** Makes the same row of the same item, so that nothing is drawn again for others. */
function useRowMaker(): (item: TimelineItem) => TimelineRow {
  const { enabled } = useServerRoute();
  const { data } = useZeluQuery(sidekickListData, zeluQueryOptions({ enabled, revalidate: sidekickIdentityRevalidation }));
  // The list changes with each run of a routine; only names and icons matter here.
  const identities = JSON.stringify(data?.sidekicks.map(({ id, name, icon, iconUrl }) => [id, { name, icon, iconUrl }]) ?? []);
  return useMemo(() => {
    const sidekicks = new Map<string, ReturnType<SidekickLookup>>(JSON.parse(identities));
    const rows = new WeakMap<TimelineItem, TimelineRow>();
    return (item) => {
      const row = rows.get(item) ?? timelineRowFromItem(item, (id) => sidekicks.get(id));
      rows.set(item, row);
      return row;
    };
  }, [identities]);
}

/** The rows of recaps that the service has none for yet. */
function useAwaitedRecaps(chatId: number | null, rows: readonly TimelineRow[]): readonly TimelineRow[] {
  const placeholders = recapPlaceholdersOf(chatId, useStore(recapPlaceholders));
  const arrived = useMemo(() => {
    const ids = new Set(rows.flatMap((row) => (row.kind === 'recap' ? [row.recap.recapId] : [])));
    return new Set(placeholders.filter(({ recapId }) => recapId && ids.has(recapId)));
  }, [rows, placeholders]);
  useEffect(() => {
    if (chatId !== null) for (const { id } of arrived) removeRecapPlaceholder(chatId, id);
  }, [chatId, arrived]);
  return useMemo(() => {
    // The row may come before the service has named its recap; it tells only the second.
    const isHere = ({ recapId, createdAt }: RecapPlaceholder) =>
      !recapId && rows.some((row) => row.kind === 'recap' && row.createdAt >= createdAt - (createdAt % 1000));
    return placeholders.filter((each) => !arrived.has(each) && !isHere(each)).map(recapPlaceholderRow);
  }, [placeholders, arrived, rows]);
}
