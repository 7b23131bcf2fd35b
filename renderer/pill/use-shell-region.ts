import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { durationMs } from '../../common/motion.ts';
import { FLOATING_WINDOW_HIT_REGION_MAX_RECTS, type FloatingWindowGrowth, type FloatingWindowPart } from '../../common/pill.ts';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';
import { type FloatingWindowMode, floatingWindowHitRegion, floatingWindowRectGrows, floatingWindowShellRect } from './geometry.ts';
import { setFloatingWindowHitRegion } from './requests.ts';

const SHRINK_REGION_GRACE_MS = 32;

/**
 * Answers the mode whose shell the window has room for. A larger shell has it from its first frame,
 * and a shrinking one until its transition has ended.
 */
export function useSettledMode(mode: FloatingWindowMode, shell: RefObject<HTMLElement | null>): FloatingWindowMode | undefined {
  const [settled, setSettled] = useState<FloatingWindowMode>();
  const last = useRef<FloatingWindowMode>(undefined);

  useLayoutEffect(() => {
    if (last.current === mode) return;
    const settle = () => {
      last.current = mode;
      setSettled(mode);
    };
    if (!last.current || floatingWindowRectGrows(floatingWindowShellRect(last.current), floatingWindowShellRect(mode))) return settle();

    const element = shell.current;
    const onEnd = ({ target, propertyName }: TransitionEvent) => {
      if (target === element && (propertyName === 'width' || propertyName === 'height')) settle();
    };
    element?.addEventListener('transitionend', onEnd);
    const backstop = setTimeout(settle, prefersReducedMotion() ? 0 : durationMs('expand') + SHRINK_REGION_GRACE_MS);
    return () => {
      element?.removeEventListener('transitionend', onEnd);
      clearTimeout(backstop);
    };
  }, [mode, shell]);
  return settled;
}

/** Tells the main process which parts of the window can be seen and pressed: the shell, and what stands beside it. */
export function useHitRegion(
  settled: FloatingWindowMode | undefined,
  growth: FloatingWindowGrowth,
  closeButtonShown: boolean,
  others: readonly (FloatingWindowPart | undefined)[],
): void {
  const [shell, closeButton] = settled ? floatingWindowHitRegion(settled, growth) : [];
  const parts = [shell && { ...shell, needsRoom: true }, closeButtonShown ? closeButton : undefined, ...others].filter(
    (part) => part !== undefined,
  );
  const region = JSON.stringify(shell ? parts.slice(0, FLOATING_WINDOW_HIT_REGION_MAX_RECTS) : []);
  useEffect(() => {
    const parts: FloatingWindowPart[] = JSON.parse(region);
    if (parts.length > 0) setFloatingWindowHitRegion(parts);
  }, [region]);
}
