import { useEffect, useState } from 'react';
import { durationMs } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../reduced-motion.ts';

/** When the place of something that loads may show a skeleton: short waits show none. */

/** Turns true once `loading` has lasted as long as content takes to be swapped, and false with it. */
export function useDeferredLoading(loading: boolean): boolean {
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    if (!loading) return;
    const timer = setTimeout(setDue, prefersReducedMotion() ? 0 : durationMs('contentSwap'), true);
    return () => {
      clearTimeout(timer);
      setDue(false);
    };
  }, [loading]);
  return loading && isDue;
}

/** What the body of a list shows: its skeleton ("loading"), nothing yet ("pending"), or what its status says. */
export function useMemoryBodyStatus<Status extends string>(status: Status, hasData: boolean): Status | 'loading' | 'pending' | 'ready' {
  const isFirstLoad = status === 'loading' && !hasData;
  const isSkeletonDue = useDeferredLoading(isFirstLoad);
  if (isFirstLoad) return isSkeletonDue ? 'loading' : 'pending';
  return status === 'loading' ? 'ready' : status;
}

/** What a page shows of its very first load: nothing, its skeleton, or what it has. Later loads change nothing. */
export function useLatchedMemoryPhase(loading: boolean): 'pending' | 'loading' | 'ready' {
  const [hasLoaded, setLoaded] = useState(!loading);
  if (!loading && !hasLoaded) setLoaded(true);
  const isFirstLoad = loading && !hasLoaded;
  const isSkeletonDue = useDeferredLoading(isFirstLoad);
  if (isFirstLoad) return isSkeletonDue ? 'loading' : 'pending';
  return 'ready';
}
