import { useCallback, useEffect, useMemo, useRef } from 'react';
import { useServerRoute } from '../../server/auth-state.tsx';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { useToday } from '../../ui/use-today.ts';
import { useLasting } from '../../use-lasting.ts';
import type { SidekickEntry, SidekickStatus } from '../models.ts';
import { routineLibraryData } from '../routine-data.ts';
import { onRoutineShareWritten } from '../sharing/shared-routines.ts';
import { useRoutineList } from '../use-routine-list.ts';
import { EMPTY_LIST, homePageState, listPageState, sidekickHomeView, sidekickListView } from './directory-views.ts';

/** Longer than this, nobody is left waiting without a word. */
const PATIENCE_MS = 4000;

export type SidekickListViewModel = ReturnType<typeof useSidekickListViewModel>;

/** The user's routines and what can become one, always as they are now. */
export function useSidekickListViewModel() {
  const { enabled, locale } = useServerRoute();
  const today = useToday();
  const { data: list, error: refusal, isRetrying, mutate } = useRoutineList();
  const isOffline = useLasting(isRetrying, PATIENCE_MS);
  const error = refusal ?? (isOffline || undefined);
  const { data: library, error: libraryError, mutate: readLibrary } = useZeluQuery(routineLibraryData, zeluQueryOptions({ enabled }));

  // A template leaves its shelf when the user has a routine made from it, and returns when that is deleted. A draft is none yet.
  const ids = list?.sidekicks
    .filter(({ status }) => status !== 'draft')
    .map(({ id }) => id)
    .sort()
    .join();
  const knownIds = useRef<string>(undefined);
  useEffect(() => {
    if (ids === undefined) return;
    if (knownIds.current !== undefined && knownIds.current !== ids) readLibrary().catch(() => {});
    knownIds.current = ids;
  }, [ids, readLibrary]);

  const view = useMemo(() => sidekickListView(list ?? EMPTY_LIST, locale), [list, locale]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says when routines run next, which is another text on another day
  const home = useMemo(() => sidekickHomeView(list ?? EMPTY_LIST, library, locale), [list, library, locale, today]);

  const refresh = useCallback(() => mutate(), [mutate]);
  const retry = useCallback(() => void mutate().catch(() => {}), [mutate]);
  const patch = useCallback(
    (routineId: string, change: Partial<SidekickEntry>) => {
      const apply = (sidekick: SidekickEntry) => (sidekick.id === routineId ? { ...sidekick, ...change } : sidekick);
      void mutate((list) => list && { ...list, sidekicks: list.sidekicks.map(apply) }, { revalidate: false });
    },
    [mutate],
  );
  const applyOptimisticStatus = useCallback((routineId: string, status: SidekickStatus) => patch(routineId, { status }), [patch]);
  useEffect(() => onRoutineShareWritten((routineId, shared) => patch(routineId, { shared })), [patch]);
  // A new result is marked at once, also among so many routines that reading them takes a while.
  useEffect(
    () =>
      getZeluEventHub().onSidekick(({ header, kind }) => {
        if (header && kind?.$case === 'outputReady') patch(header.objectId, { hasUpdate: true });
      }),
    [patch],
  );
  return {
    state: listPageState({ data: list, error }, view),
    view,
    homeState: homePageState({ data: list, error }, home, library === undefined && !libraryError),
    home,
    library,
    retry,
    refresh,
    applyOptimisticStatus,
  };
}
