import { useEffect, useRef } from 'react';

/** Reads the file again whenever the occasion is another one. */
export function useRefresh(occasion: unknown, refresh: () => Promise<unknown>): void {
  const last = useRef(occasion);
  useEffect(() => {
    if (last.current === occasion) return;
    last.current = occasion;
    refresh().catch(() => {});
  }, [occasion, refresh]);
}
