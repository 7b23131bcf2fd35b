import { useCallback, useLayoutEffect, useReducer, useRef, useSyncExternalStore } from 'react';
import { onReturnToWindow } from '../on-return.ts';
import { type CacheSettings, type QueryState, queryCache } from './query-cache.ts';

/** When the page's cache is read anew or cleared as a whole, and how a component follows an entry of it. */

onReturnToWindow(() => queryCache.readFocused());
window.addEventListener('online', () => queryCache.readMounted());

/** Clears every query without reading any. */
export async function clearZeluQueryCache(): Promise<void> {
  queryCache.clear();
}

/** Reads all queries on screen, as after a change of account or language. What is being read already counts as old. */
export function readMountedQueries(): void {
  queryCache.noteChange();
  queryCache.readMounted();
}

interface LatestQuery {
  readonly current: { readonly id?: string; readonly fetch: () => unknown; readonly settings: CacheSettings };
}

const NO_QUERY: QueryState = { data: undefined, error: undefined, isLoading: false, isValidating: false, epoch: 0 };

/** The state of a query for as long as it is on screen. Begin and end of a read count only for who looks at `isValidating`. */
export function useQueryState(id: string | undefined, query: LatestQuery, watchesValidating: { readonly current: boolean }): QueryState {
  const drawn = useRef(NO_QUERY);
  const getState = () => {
    const next = id === undefined ? NO_QUERY : queryCache.stateOf(id);
    const { data, error, isLoading, isValidating, epoch } = drawn.current;
    const isSame = data === next.data && error === next.error && isLoading === next.isLoading && epoch === next.epoch;
    if (!isSame || (watchesValidating.current && isValidating !== next.isValidating)) drawn.current = next;
    return drawn.current;
  };
  const mount = useCallback(
    (onChange: () => void) => {
      if (id === undefined) return () => {};
      // The query may have new arguments already, whose data must not go into this entry.
      const own = query.current;
      const latest = () => (query.current.id === id ? query.current : own);
      return queryCache.mount(id, { onChange, fetch: () => latest().fetch(), settings: () => latest().settings });
    },
    [id, query],
  );
  const state = useSyncExternalStore(mount, getState);

  // A hidden screen isn't told of changes. It reads the present state before it is painted again.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the screen comes back, not with each drawing
  useLayoutEffect(() => {
    if (getState() !== state) redraw();
  }, []);
  return state;
}

/** While a query loads for new arguments, the data of the previous ones; never what was there before a clearing. */
export function useDataOrPrevious(id: string | undefined, { data, isLoading, epoch }: QueryState, keepPreviousData: boolean): unknown {
  const previous = useRef<{ readonly id?: string; readonly data?: unknown; readonly epoch?: number }>({});
  useLayoutEffect(() => {
    if (data !== undefined || id === undefined) previous.current = { id, data, epoch };
  });
  const { current } = previous;
  const isUseful = keepPreviousData && isLoading && current.id !== id && current.epoch === epoch;
  return data === undefined && isUseful ? current.data : data;
}
