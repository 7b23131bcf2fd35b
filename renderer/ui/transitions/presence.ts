import { type TransitionEvent, useCallback, useEffect, useState } from 'react';
import { durationMs, type MotionCase } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../reduced-motion.ts';

/** Keeps a closing layer on the page until it has left, and tells its style sheet which phase it is in. */

export type PresenceState = 'entering' | 'visible' | 'leaving';

export interface Presence {
  /** Render nothing while this is false. */
  readonly mounted: boolean;
  /** The layer's `data-state`. "entering" and "leaving" have the off look, so that both ways are transitions. */
  readonly state: PresenceState;
  /** Belongs on the layer. */
  onTransitionEnd(event: TransitionEvent): void;
}

const LEAVE_CAP_GRACE_MS = 60;

function unmountDelayMs(motion: MotionCase, reducedMotion: boolean): number {
  const duration = reducedMotion ? 0 : durationMs(motion);
  return duration && duration + LEAVE_CAP_GRACE_MS;
}

function presenceState(open: boolean, visible: boolean): PresenceState {
  if (!open) return 'leaving';
  return visible ? 'visible' : 'entering';
}

export function usePresence(open: boolean, motion: MotionCase): Presence {
  const [mounted, setMounted] = useState(open);
  const [shown, setShown] = useState(false);

  useEffect(() => {
    if (open) {
      setMounted(true);
      return;
    }
    setShown(false);
    const cap = setTimeout(() => setMounted(false), unmountDelayMs(motion, prefersReducedMotion()));
    return () => clearTimeout(cap);
  }, [open, motion]);

  useEffect(() => {
    if (!mounted || !open) return;
    // The layer must have been painted in its off look before it can move out of it.
    const frame = requestAnimationFrame(() => setShown(true));
    return () => cancelAnimationFrame(frame);
  }, [mounted, open]);

  const onTransitionEnd = useCallback(
    ({ target, currentTarget }: TransitionEvent) => {
      // Transitions of elements inside the layer end here, too, and are ignored.
      if (!open && target === currentTarget) setMounted(false);
    },
    [open],
  );
  return { mounted, state: presenceState(open, shown), onTransitionEnd };
}
