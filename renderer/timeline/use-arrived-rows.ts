import { useLayoutEffect, useRef } from 'react';

/** Tells which rows have just come. Those that are there at first, or when it is enabled again, haven't. */
export function useArrivedRowKeys(keys: readonly string[], enabled: boolean): (key: string) => boolean {
  const seen = useRef<Set<string>>(undefined);
  useLayoutEffect(() => {
    if (!enabled) seen.current = undefined;
    else if (!seen.current) seen.current = new Set(keys);
    else for (const key of keys) seen.current.add(key);
  }, [keys, enabled]);
  return (key) => enabled && seen.current !== undefined && !seen.current.has(key);
}
