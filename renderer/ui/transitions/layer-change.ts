import { type TransitionEvent, useCallback, useEffect, useState } from 'react';
import type { MotionCase } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../reduced-motion.ts';
import { transitionBackstopMs } from './backstop.ts';

/** How one layer takes the place of another, for whatever shows one layer at a time. */
export interface LayerChange<Key, Direction> {
  /** The layer that is on its way out. */
  readonly leaving: Key | undefined;
  readonly direction: Direction | undefined;
  /** The look of the current layer: "start" until it has been painted once. */
  readonly state: 'start' | 'active';
}

interface Options<Direction> {
  /** Without a direction the layers change at once. */
  readonly direction: Direction | undefined;
  readonly motion: MotionCase;
  /** The property whose transition, once ended on the leaving layer, ends the change. */
  readonly property: string;
}

export function useLayerChange<Key, Direction>(
  key: Key,
  { direction, motion, property }: Options<Direction>,
): LayerChange<Key, Direction> & { onTransitionEnd(event: TransitionEvent): void } {
  const [change, setChange] = useState<LayerChange<Key, Direction> & { key: Key }>({
    key,
    leaving: undefined,
    direction: undefined,
    state: 'active',
  });
  const { leaving, state } = change;

  // Within the same render, so that the new layer is never drawn at rest first.
  if (change.key !== key) {
    const animated = direction !== undefined && !prefersReducedMotion();
    setChange(
      animated
        ? { key, leaving: change.key, direction, state: 'start' }
        : { key, leaving: undefined, direction: undefined, state: 'active' },
    );
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: Every new layer is to be painted once.
  useEffect(() => {
    if (state !== 'start') return;
    // The first frame paints the start look; only then can the layer move out of it.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setChange((last) => ({ ...last, state: 'active' })));
    });
    return () => cancelAnimationFrame(frame);
  }, [state, key]);

  const endLeave = useCallback(() => setChange((last) => ({ ...last, leaving: undefined, direction: undefined })), []);

  useEffect(() => {
    if (leaving === undefined) return;
    const backstop = setTimeout(endLeave, transitionBackstopMs(motion));
    return () => clearTimeout(backstop);
  }, [leaving, motion, endLeave]);

  return {
    ...change,
    onTransitionEnd: ({ target, currentTarget, propertyName }) => {
      if (target === currentTarget && propertyName === property) endLeave();
    },
  };
}
