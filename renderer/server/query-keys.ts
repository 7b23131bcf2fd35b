import { isRecord } from '../../common/server/answers.ts';
import { getZeluQueryOperationKey, type Operation } from '../../common/server/operations.ts';

/** What names a query's data: the operation and its arguments. */
export type QueryKey = readonly ['zelu-query', operationKey: string, args: readonly unknown[]];

export function createZeluQueryKey(operation: Operation, ...args: unknown[]): QueryKey {
  return ['zelu-query', getZeluQueryOperationKey(operation), args];
}

export function isZeluQueryKey(key: unknown): key is QueryKey {
  return Array.isArray(key) && key[0] === 'zelu-query';
}

/** The same text for equal keys, whatever the order of their fields. */
export function serializeKey(key: QueryKey): string {
  return JSON.stringify(key, (_, value) =>
    isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value,
  );
}

/** Whether another page knows the data by the same key. Operations without a name are only counted, each time anew. */
export const isLastingKey = (id: string): boolean => id.startsWith('["zelu-query","') && !id.startsWith('["zelu-query","anonymous.');

export const parseKey = (id: string): QueryKey => JSON.parse(id);
