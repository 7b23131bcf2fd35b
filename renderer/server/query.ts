import { useCallback, useEffect, useLayoutEffect, useReducer, useRef, useSyncExternalStore } from 'react';
import type { Operation } from '../../common/server/operations.ts';
import { type CacheSettings, isZeluApiError, QueryCache, type QueryState } from './query-cache.ts';
import { createZeluQueryKey, serializeKey } from './query-keys.ts';
import { type RevalidationOptions, registerRevalidation } from './revalidation.ts';

/** How pages read the servers: `useZeluQuery(operation, ...arguments)` always shows the present state of the answer. */

const queryCache = new QueryCache();

window.addEventListener('focus', () => queryCache.readFocused());
document.addEventListener('visibilitychange', () => {
  if (!document.hidden) queryCache.readFocused();
});
window.addEventListener('online', () => queryCache.readMounted());

// Options

const OPTIONS = Symbol('zelu.query.options');

export interface QueryOptionFields {
  /** False: nothing is read and there is no data. */
  readonly enabled?: boolean;
  /** Handed to the operation as one more argument. Queries that differ only in it share their data. */
  readonly request?: unknown;
  readonly cacheSettings?: CacheSettings;
  /** The server events that make the query read again. */
  readonly revalidate?: RevalidationOptions;
}

export type ZeluQueryOptions = QueryOptionFields & { readonly [OPTIONS]: true };

/** Marks options, so that a query tells them from an argument. */
export const zeluQueryOptions = (fields: QueryOptionFields): ZeluQueryOptions => ({ ...fields, [OPTIONS]: true });

export function isZeluQueryOptions(value: unknown): value is ZeluQueryOptions {
  return typeof value === 'object' && value !== null && (value as Partial<ZeluQueryOptions>)[OPTIONS] === true;
}

/** Arguments, of which optional ones may be left out, and then the options. */
type ArgumentsAndOptions<A extends unknown[]> = number extends A['length']
  ? [...A] | [...A, ZeluQueryOptions]
  :
      | ([] extends A ? [] | [ZeluQueryOptions] : never)
      | (A extends [] ? never : A extends [(infer First)?, ...infer Others] ? [First, ...ArgumentsAndOptions<Others>] : never);

// The hook

export interface QueryResponse<T> {
  readonly data: T | undefined;
  /** A refusal of the server, or with data on screen whatever keeps it from being renewed. */
  readonly error: unknown;
  readonly isLoading: boolean;
  readonly isValidating: boolean;
  readonly mutate: Mutate<T>;
}

type Change<T> = T | undefined | ((data: T | undefined) => T | undefined);

/**
 * Without arguments: reads again and answers the new data, or rejects. With data or an updater: puts it in place,
 * and then reads again unless told not to.
 */
export type Mutate<T> = (...change: [] | [change: Change<T>, options?: { readonly revalidate?: boolean }]) => Promise<T | undefined>;

export function useZeluQuery<A extends unknown[], R>(
  operation: ((...args: A) => R) | null | undefined,
  ...rest: ArgumentsAndOptions<A>
): QueryResponse<Awaited<R>> {
  type Data = Awaited<R>;
  const last = rest.at(-1);
  const options: QueryOptionFields = isZeluQueryOptions(last) ? last : {};
  const args: unknown[] = isZeluQueryOptions(last) ? rest.slice(0, -1) : rest;
  const { enabled = true, request, cacheSettings = {}, revalidate } = options;
  const key = operation && enabled ? createZeluQueryKey(operation, ...args) : undefined;
  const id = key && serializeKey(key);

  // Whatever happens between two drawings goes by the newest arguments and options.
  const query = useLatest({
    id,
    fetch: () => (operation as Operation)(...args, ...(request ? [request] : [])),
    settings: cacheSettings,
    revalidate,
  });

  const mutate = useCallback<Mutate<Data>>(
    (...change) => {
      const { id, fetch } = query.current;
      if (id === undefined) return Promise.resolve(undefined);
      if (change.length > 0) {
        const [news, { revalidate = true } = {}] = change;
        const old = queryCache.stateOf(id).data as Data | undefined;
        const data = typeof news === 'function' ? (news as (data: Data | undefined) => Data | undefined)(old) : news;
        queryCache.write(id, data);
        if (!revalidate) return Promise.resolve(data);
      }
      return queryCache.read(id, fetch) as Promise<Data>;
    },
    [query],
  );

  const watchesValidating = useRef(false);
  const state = useQueryState(id, query, watchesValidating);
  const data = useDataOrPrevious(id, state, cacheSettings.keepPreviousData ?? true) as Data | undefined;

  const followsEvents = revalidate !== undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key is new with each drawing, its text isn't
  useEffect(() => {
    if (!key || id === undefined || !followsEvents) return;
    const [, operationKey, args] = key;
    return registerRevalidation({
      id,
      context: { operationKey, args },
      options: () => query.current.revalidate,
      revalidate: () => mutate(),
    });
  }, [id, followsEvents, query, mutate]);

  const { refreshInterval = 0 } = cacheSettings;
  useEffect(() => {
    if (id === undefined || refreshInterval <= 0) return;
    const timer = setInterval(() => document.hidden || queryCache.readShared(id, query.current.fetch), refreshInterval);
    return () => clearInterval(timer);
  }, [id, refreshInterval, query]);

  // Without an answer of the server the query is still being retried: to the page that is loading, not a failure.
  const isRetrying = state.error !== undefined && data === undefined && !isZeluApiError(state.error);
  return {
    data,
    error: isRetrying ? undefined : state.error,
    isLoading: isRetrying || state.isLoading,
    get isValidating() {
      watchesValidating.current = true;
      return state.isValidating;
    },
    mutate,
  };
}

/** Clears every query without reading any. */
export async function clearZeluQueryCache(): Promise<void> {
  queryCache.clear();
}

/** Reads all queries on screen, as after a change of account. */
export const readMountedQueries = () => queryCache.readMounted();

// Parts of the hook

function useLatest<T>(value: T): { readonly current: T } {
  const ref = useRef(value);
  useLayoutEffect(() => {
    ref.current = value;
  });
  return ref;
}

interface LatestQuery {
  readonly current: { readonly fetch: () => unknown; readonly settings: CacheSettings };
}

const NO_QUERY: QueryState = { data: undefined, error: undefined, isLoading: false, isValidating: false, epoch: 0 };

/** The state of a query for as long as it is on screen. Begin and end of a read count only for who looks at `isValidating`. */
function useQueryState(id: string | undefined, query: LatestQuery, watchesValidating: { readonly current: boolean }): QueryState {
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
      return queryCache.mount(id, { onChange, fetch: () => query.current.fetch(), settings: () => query.current.settings });
    },
    [id, query],
  );
  const state = useSyncExternalStore(mount, getState);

  // A screen that was kept alive out of sight hears of no change. It catches up before it is painted again.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the screen comes back, not with each drawing
  useLayoutEffect(() => {
    if (getState() !== state) redraw();
  }, []);
  return state;
}

/** While a query loads for new arguments, the data of the previous ones; never what was there before a clearing. */
function useDataOrPrevious(id: string | undefined, { data, isLoading, epoch }: QueryState, keepPreviousData: boolean): unknown {
  const previous = useRef<{ readonly id?: string; readonly data?: unknown; readonly epoch?: number }>({});
  useLayoutEffect(() => {
    if (data !== undefined || id === undefined) previous.current = { id, data, epoch };
  });
  const { current } = previous;
  const isUseful = keepPreviousData && isLoading && current.id !== id && current.epoch === epoch;
  return data === undefined && isUseful ? current.data : data;
}
