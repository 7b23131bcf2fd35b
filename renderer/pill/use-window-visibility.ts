import { useEffect, useState } from 'react';
import { subscribeBeforeInitialSnapshot } from '../pushed-values.ts';
import { getFloatingWindowVisibility, onFloatingWindowVisibilityChanged } from './requests.ts';

/** Whether the pill's window can be seen. Each change takes the focus from the element that has it. */
export function useFloatingWindowVisibility(): boolean {
  const [visible, setVisible] = useState(false);
  useEffect(() => {
    let frame = 0;
    let last = false;
    const apply = (next: boolean) => {
      // The main process also reports a visibility that hasn't changed.
      if (next === last) return;
      last = next;
      cancelAnimationFrame(frame);
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
      // The shell must have been painted in its hidden pose before it can move out of it.
      if (next) frame = requestAnimationFrame(() => setVisible(true));
      else setVisible(false);
    };
    const stop = subscribeBeforeInitialSnapshot({
      subscribe: onFloatingWindowVisibilityChanged,
      getSnapshot: getFloatingWindowVisibility,
      onValue: apply,
      onError: () => apply(true),
    });
    return () => {
      cancelAnimationFrame(frame);
      stop();
    };
  }, []);
  return visible;
}
