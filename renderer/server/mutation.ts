import { useCallback, useRef, useState } from 'react';

export interface MutationResponse<A extends unknown[], T> {
  /** Runs the operation. Each call answers the outcome of its own run. */
  readonly trigger: (...args: A) => Promise<T>;
  /** Whether any run is under way. */
  readonly isMutating: boolean;
  /** The outcome of the newest run. */
  readonly data: T | undefined;
  readonly error: unknown;
}

/** A write to the servers. The caller reports its failures. */
export function useZeluMutation<A extends unknown[], R>(operation: (...args: A) => R): MutationResponse<A, Awaited<R>> {
  type Data = Awaited<R>;
  const [state, setState] = useState<{ running: number; data?: Data; error?: unknown }>({ running: 0 });
  const newest = useRef(0);
  const trigger = useCallback(
    async (...args: A): Promise<Data> => {
      const run = ++newest.current;
      const end = (outcome: { data?: Data; error?: unknown }) =>
        setState((state) => ({ ...(run === newest.current ? outcome : state), running: state.running - 1 }));
      setState((state) => ({ ...state, running: state.running + 1 }));
      try {
        const data = await operation(...args);
        end({ data });
        return data;
      } catch (error) {
        end({ error });
        throw error;
      }
    },
    [operation],
  );
  return { trigger, isMutating: state.running > 0, data: state.data, error: state.error };
}
