import { useEffect, useState } from 'react';

/** How the title bar comes and goes with the page below it. */

/** True from a change of the bar's presence until that has been painted: what belongs to the last page must not fade. */
export function useSnapOnRouteChange(hidden: boolean): boolean {
  const [change, setChange] = useState({ hidden, snaps: false });
  if (change.hidden !== hidden) setChange({ hidden, snaps: true });

  useEffect(() => {
    if (!change.snaps) return;
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setChange((last) => ({ ...last, snaps: false })));
    });
    return () => cancelAnimationFrame(frame);
  }, [change]);

  return change.snaps;
}

/** What the bar has become with the latest change of the page; nothing while it stayed. The leaving page stands as before. */
export function useTitlebarFlip(hidden: boolean, currentKey: number): 'hidden' | 'shown' | undefined {
  const [last, setLast] = useState({ hidden, currentKey, isFlip: false });
  if (last.hidden !== hidden || last.currentKey !== currentKey) setLast({ hidden, currentKey, isFlip: last.hidden !== hidden });
  if (!last.isFlip) return undefined;
  return hidden ? 'hidden' : 'shown';
}
