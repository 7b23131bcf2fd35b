import { useMemo } from 'react';
import { Store, useStore } from '../../store.ts';

/** The same set when it holds the id, or lacks it, already. */
export function busyIdsWith(ids: ReadonlySet<string>, id: string, busy: boolean): ReadonlySet<string> {
  if (ids.has(id) === busy) return ids;
  return new Set(busy ? [...ids, id] : [...ids].filter((each) => each !== id));
}

/** Things on which something runs. A claim holds at once, before it is drawn, so that two quick presses begin one run. */
export function useClaimableBusyIds() {
  const claims = useMemo(() => {
    const store = new Store<ReadonlySet<string>>(new Set());
    return {
      store,
      isBusy: (id: string) => store.getSnapshot().has(id),
      setBusy: (id: string, busy: boolean) => store.set(busyIdsWith(store.getSnapshot(), id, busy)),
    };
  }, []);
  const ids = useStore(claims.store);
  return { ids, isBusy: claims.isBusy, setBusy: claims.setBusy };
}
