import type { QueryResponse } from '../../server/query.ts';
import { isZeluApiError } from '../../server/query-cache.ts';

export type LoadStatus = 'loading' | 'error' | 'ready';

interface LoadStatusOptions<Disabled> {
  readonly whenDisabled?: Disabled;
  /** A list that the server refuses counts as empty. */
  readonly apiErrorIsEmpty?: boolean;
}

/** What a page shows for a query. Data that is there wins over a later failure. */
export function resolveLoadStatus<Disabled extends string = 'ready'>(
  enabled: boolean,
  { isLoading, data, error }: Pick<QueryResponse<unknown>, 'isLoading' | 'data' | 'error'>,
  { whenDisabled, apiErrorIsEmpty = false }: LoadStatusOptions<Disabled> = {},
): LoadStatus | Disabled {
  if (!enabled) return whenDisabled ?? 'ready';
  if (data !== undefined) return 'ready';
  if (isLoading) return 'loading';
  return error && !(apiErrorIsEmpty && isZeluApiError(error)) ? 'error' : 'ready';
}
