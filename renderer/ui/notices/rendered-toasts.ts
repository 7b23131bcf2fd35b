/*
 * Keeps closed notices in the list until their exit is over, although the queue has already
 * dropped them. Each new queue snapshot is merged with the previous list, and dropLeaver takes a
 * closed entry out once its item reports that it has left.
 */
import { useCallback, useState } from 'react';
import type { QueuedToast } from './toast-queue.ts';

/** A notice on the screen. It stays there, closed, until it has left. */
export interface RenderedToast {
  readonly toast: QueuedToast;
  readonly open: boolean;
  /** Its place in the stack, 0 in front. */
  readonly stackIndex: number;
}

export function useRenderedToasts(queued: readonly QueuedToast[]) {
  const [last, setLast] = useState<readonly QueuedToast[]>([]);
  const [rendered, setRendered] = useState<readonly RenderedToast[]>([]);
  // Setting state while rendering makes React render again before anything reaches the screen; the
  // comparison keeps this from looping.
  if (last !== queued) {
    setLast(queued);
    setRendered(withLeavers(queued, rendered));
  }
  const dropLeaver = useCallback((key: string) => {
    setRendered((entries) => {
      // A notice queued again under the same key is open once more and must survive a late report.
      const rest = entries.filter(({ toast, open }) => open || toast.key !== key);
      return rest.length === entries.length ? entries : rest;
    });
  }, []);
  return { rendered, dropLeaver };
}

function withLeavers(queued: readonly QueuedToast[], rendered: readonly RenderedToast[]): RenderedToast[] {
  const keys = new Set(queued.map(({ key }) => key));
  const leavers = rendered.filter(({ toast }) => !keys.has(toast.key));
  return [
    ...queued.map((toast, stackIndex) => ({ toast, open: true, stackIndex })),
    ...leavers.map((entry) => ({ ...entry, open: false })),
  ];
}
