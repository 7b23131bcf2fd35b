import { useCallback, useEffect, useRef } from 'react';
import type { Operation } from '../../common/server/operations.ts';
import { useLatest } from '../use-latest.ts';
import { type CacheSettings, isZeluApiError, queryCache } from './query-cache.ts';
import { createZeluQueryKey, serializeKey } from './query-keys.ts';
import { useDataOrPrevious, useQueryState } from './query-state.ts';
import { type RevalidationOptions, registerRevalidation } from './revalidation.ts';

/** How pages read the servers: `useZeluQuery(operation, ...arguments)` always shows the present state of the answer. */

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
  /** It counts as loading, but no server has answered so far. */
  readonly isRetrying: boolean;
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

  // Reads between two drawings use the newest arguments and options.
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
    const timer = setInterval(() => {
      const { id, fetch } = query.current;
      if (id !== undefined && !document.hidden) queryCache.readShared(id, fetch);
    }, refreshInterval);
    return () => clearInterval(timer);
  }, [id, refreshInterval, query]);

  // Without an answer of the server the query is still being retried: to the page that is loading, not a failure.
  const isRetrying = state.error !== undefined && data === undefined && !isZeluApiError(state.error);
  return {
    data,
    error: isRetrying ? undefined : state.error,
    isLoading: isRetrying || state.isLoading,
    isRetrying,
    get isValidating() {
      watchesValidating.current = true;
      return state.isValidating;
    },
    mutate,
  };
}
