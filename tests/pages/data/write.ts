import { useZeluMutation } from '../../../renderer/server/mutation.ts';
import type { QueryResponse } from '../../../renderer/server/query.ts';
import { appliedWhenChanged, revalidateUntilApplied } from '../../../renderer/server/revalidation.ts';

/** A write whose list is read until it shows the change, so that it appears without events too. */
export function useWrite<A extends unknown[], R, T>(
  operation: (...args: A) => R,
  { data, mutate }: Pick<QueryResponse<T>, 'data' | 'mutate'>,
) {
  const { trigger, isMutating, data: answer, error } = useZeluMutation(operation);
  const write = async (...args: A): Promise<boolean> => {
    try {
      await trigger(...args);
    } catch {
      return false;
    }
    void revalidateUntilApplied(mutate, appliedWhenChanged(JSON.stringify, data));
    return true;
  };
  return { write, isWriting: isMutating, answer, error };
}
