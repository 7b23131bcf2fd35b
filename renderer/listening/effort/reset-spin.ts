/*
 * Spins an icon by writing its `rotate` style from animation frames, without rendering React
 * again. Spring and frame handle live in refs, so calls during a turn share one loop, and
 * unmounting cancels it.
 */
import { useCallback, useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { SpringValue, springOfResponse } from './slider/spring-value.ts';

const RESET_SPIN_SPRING = springOfResponse(0.55, 0.66);
const LONGEST_FRAME_SECONDS = 1 / 20;

/** Turns an icon once against the clock with each call. */
export function useResetSpin() {
  const icon = useRef<SVGSVGElement>(null);
  const degrees = useRef(new SpringValue(0));
  const frame = useRef<number>(undefined);
  const stop = useCallback(() => {
    if (frame.current !== undefined) cancelAnimationFrame(frame.current);
    frame.current = undefined;
  }, []);
  useEffect(() => stop, [stop]);

  const spin = useCallback(() => {
    if (prefersReducedMotion()) return;
    const spring = degrees.current;
    // Counts from the target, not the present angle: a second call during the first turn aims at
    // -720, so no turn is cut short.
    spring.animateTo(spring.target - 360, RESET_SPIN_SPRING);
    if (frame.current !== undefined) return;
    let last: number | undefined;
    const turn = (time: number) => {
      // The first frame advances by 0, and a long pause counts as 0.05 seconds at most.
      spring.advance(Math.min((time - (last ?? time)) / 1000, LONGEST_FRAME_SECONDS));
      last = time;
      // A full turn looks like none, so the angle can go back to 0 unseen.
      if (!spring.isActive) spring.jumpTo(0);
      if (icon.current) icon.current.style.rotate = spring.isActive ? `${spring.current.toFixed(2)}deg` : '';
      frame.current = spring.isActive ? requestAnimationFrame(turn) : undefined;
    };
    frame.current = requestAnimationFrame(turn);
  }, []);
  return { icon, spin };
}
